// Decodes videos for the player widget, which draws them.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace vestra {

enum class MEMediaState { Closed, Preparing, Playing, Paused, Stopped, Error };
enum class MEMediaEventType { Playing, Paused, Stopped, Error };

// One decoded picture. Valid while it is being handed over.
struct MEVideoFrame {
    enum Format { None = -1, NV12 = 3, I420 = 4 }; // brightness, then U and V: interleaved, or one after the other

    const uint8_t* data = nullptr;
    uint64_t dataLen = 0;
    const uint8_t* cbcrData = nullptr; // the colours, within the data
    int32_t format = None;
    int32_t width = 0, height = 0; // of the buffer
    int32_t videoWidth = 0, videoHeight = 0; // of the picture in it
    int32_t rotation = 0; // degrees
    bool videoRange = true; // black is 16, not 0
};

class MediaEngine {
public:
    using EventCallback = std::function<void(MEMediaEventType)>; // from any thread
    using FrameCallback = std::function<void(const MEVideoFrame&)>; // within transferVideoFrame()

    virtual ~MediaEngine() = default;
    virtual void setCallbacks(EventCallback onEvent, FrameCallback onFrame) = 0;

    virtual void setAutoPlay(bool on) = 0;
    virtual bool open(const std::string& source) = 0;
    virtual bool close() = 0;
    virtual bool setLoop(bool on) = 0;
    virtual bool setRate(double rate) = 0;
    virtual bool setCurrentTime(double seconds) = 0;
    virtual double getCurrentTime() const = 0;
    virtual double getDuration() const = 0;
    virtual bool play() = 0;
    virtual bool pause() = 0;
    virtual bool stop() = 0;
    virtual bool isPlaybackEnded() const = 0; // played to the end, not stopped
    virtual MEMediaState getState() const = 0;
    virtual bool transferVideoFrame() = 0; // hands over the newest picture, if there is one
    virtual float getVideoOriginAspectRatio() const = 0; // width / height
};

class MediaEngineFactory {
public:
    static MediaEngineFactory* getInstance();
    static void setInstance(MediaEngineFactory* factory); // for tests; null gives the platform's back

    virtual ~MediaEngineFactory() = default;
    virtual MediaEngine* createMediaEngine() = 0; // may be null: no videos
    virtual void destroyMediaEngine(MediaEngine* engine) { delete engine; }
};

}
