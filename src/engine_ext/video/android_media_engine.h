// The application layer's video engine, reached through Java.
#pragma once

#include "platform/engine/java/jni.h"
#include "src/engine_ext/video/media_engine.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace vestra {

class AndroidMediaEngine : public MediaEngine {
public:
    AndroidMediaEngine();
    ~AndroidMediaEngine() override; // no callback comes once it has begun

    void setCallbacks(EventCallback onEvent, FrameCallback onFrame) override;
    void setAutoPlay(bool on) override;
    bool open(const std::string& source) override;
    bool close() override;
    bool setLoop(bool on) override;
    bool setRate(double rate) override;
    bool setCurrentTime(double seconds) override;
    double getCurrentTime() const override { return currentTime; }
    double getDuration() const override { return duration; }
    bool play() override;
    bool pause() override;
    bool stop() override;
    bool isPlaybackEnded() const override;
    MEMediaState getState() const override;
    bool transferVideoFrame() override;
    float getVideoOriginAspectRatio() const override;

    // What the application layer's threads bring.
    struct Layout {
        int32_t width = 0, height = 0, videoWidth = 0, videoHeight = 0, chromaOffset = 0, rotation = 0;
        int32_t format = MEVideoFrame::None;
        bool fits(uint64_t length) const; // whether a sample of that length holds the whole picture
    };
    void fireEvent(MEMediaEventType event) const;
    void storeLayout(const Layout& layout); // of the samples that follow
    void storeSample(const uint8_t* bytes, uint64_t length); // takes the place of one not yet drawn
    void storeDuration(double seconds) { duration = seconds; }
    void storeCurrentTime(double seconds) { currentTime = seconds; }

private:
    struct Sample {
        Layout layout;
        std::vector<uint8_t> bytes;
    };

    template <typename R, typename... Arguments> R call(const char* method, const Arguments&... arguments) const;

    jni::GlobalRef engine;
    EventCallback eventCallback;
    FrameCallback frameCallback;
    std::atomic<double> currentTime = 0, duration = 0;

    std::mutex mutex; // guards the incoming sample, and exchanging the two
    Layout layout;
    Sample incoming, current;
};

}
