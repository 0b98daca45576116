// Plays a video file or address and draws it like any other picture.
#pragma once

#include "platform/engine/widget/widget.h"
#include "src/engine_ext/video/media_engine.h"
#include "src/engine_ext/video/video_picture.h"

#include <atomic>
#include <memory>
#include <mutex>

namespace vestra {

class MediaController;

class MediaPlayer : public Widget {
public:
    enum class State { CLOSED, PREPARING, PLAYING, PAUSED, STOPPED, ERROR = 6 };
    enum class EventType { PLAYING, PAUSED, STOPPED, COMPLETED, ERROR, FULLSCREEN_SWITCH };
    enum class StyleType : int {};
    using EventListener = std::function<void(MediaPlayer*, EventType)>;

    static MediaPlayer* create();
    MediaPlayer();
    ~MediaPlayer() override;
    bool init() override;
    MediaPlayer* clone(); // with the same source, settings and listener, and not yet playing

    // --- What is played. Another source closes the one before. ----------------------------------------------------
    void setFileName(const std::string& name);
    void setURL(const std::string& url);
    const std::string& getFileName() const { return source; }
    const std::string& getURL() const { return source; }

    // --- Playing --------------------------------------------------------------------------------------------------
    void play();
    void stop();
    void pausePlayback();
    void resumePlayback();
    void pause() override; // with the node's actions and timers; so does leaving the scene
    void resume() override;
    void seekTo(float seconds);
    void setLooping(bool on);
    void setPlayRate(float rate);

    State getState() const;
    float getCurrentTime() const;
    float getDuration() const;
    bool isPlaying() const { return playing; } // The state that the media engine reported last.
    bool isLooping() const { return looping; }

    // --- Looks ----------------------------------------------------------------------------------------------------
    void setContentSize(const Size& size) override;
    void setKeepAspectRatioEnabled(bool on); // off: stretched to the widget
    bool isKeepAspectRatioEnabled() const { return keepAspectRatio; }
    void setFullScreenEnabled(bool on);
    bool isFullScreenEnabled() const { return fullScreen; }
    void setStyle(StyleType newStyle) { style = newStyle; } // of no effect
    Node* getVirtualRenderer() override { return engine ? picture.getSprite() : nullptr; }

    // --- Control and news -----------------------------------------------------------------------------------------
    void setUserInputEnabled(bool on); // brings the usual controls
    bool isUserInputEnabled() const { return userInput; }
    void setMediaController(MediaController* newController);
    void updateMediaController();
    // There is one listener. It is called on the engine thread, and dropped when the widget leaves the scene.
    void addEventListener(EventListener listener);
    void onPlayEvent(EventType event); // from any thread
    void sendEvent(EventType event);

    void onExit() override;
    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

private:
    void setSource(const std::string& newSource);
    bool canPlay() const { return engine && !source.empty(); }
    void onEngineEvent(MEMediaEventType event, bool ended);
    void arrange();
    void fitController(const Size& shown);

    struct Destroy {
        void operator()(MediaEngine* engine) const { MediaEngineFactory::getInstance()->destroyMediaEngine(engine); }
    };

    std::string source;
    std::atomic<bool> playing = false;
    bool looping = false;
    bool fullScreen = false;
    bool keepAspectRatio = false;
    bool userInput = false;
    StyleType style {};
    Size windowedSize;

    VideoPicture picture;
    bool layoutDirty = false;
    RefPtr<MediaController> controller;

    std::mutex listenerMutex;
    std::shared_ptr<const EventListener> listener;
    std::unique_ptr<MediaEngine, Destroy> engine; // Declared last, because its threads use the members above.
};

}
