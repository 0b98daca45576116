/*
 * Plays short videos through AndroidMediaEngine and watches its events, state and frames. Events
 * are gathered under a mutex as they arrive, while a frame is delivered inside transferVideoFrame,
 * so a test has to call that to see one. Playback takes real time, hence waitFor; the last test
 * does without it and hands layouts and samples to the engine directly.
 */
#include "src/engine_ext/video/android_media_engine.h"

#include "tests/app/java_fixture.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

using namespace vestra;
using namespace std::chrono_literals;

namespace {

// Up to 1000 tries 10 milliseconds apart, so ten seconds or a little more. The condition may do
// work of its own, such as fetching a frame.
template <typename Condition> bool waitFor(Condition condition)
{
    for (int i = 0; i < 1000; ++i) {
        if (condition())
            return true;
        std::this_thread::sleep_for(10ms);
    }
    return false;
}

class MediaEngineTest : public JavaTest {
protected:
    MediaEngineTest()
    {
        engine->setCallbacks(
            [this](MEMediaEventType event) {
                std::lock_guard lock(mutex);
                events.push_back(event);
                // Asked during the event, so it tells an end that was reached from a stop() by the
                // caller.
                ended = engine->isPlaybackEnded();
            },
            [this](const MEVideoFrame& frame) {
                ++frames;
                last = frame;
                // The last pixel of the first row. It is read here because the copy in last holds
                // pointers only, and the pixels need not outlive the call.
                lightest = frame.data[frame.width - 1];
            });
        engine->setAutoPlay(true);
    }

    size_t count(MEMediaEventType event)
    {
        std::lock_guard lock(mutex);
        return std::ranges::count(events, event);
    }

    std::unique_ptr<AndroidMediaEngine> engine = std::make_unique<AndroidMediaEngine>();
    std::mutex mutex;
    std::vector<MEMediaEventType> events;
    bool ended = false;
    int frames = 0;
    MEVideoFrame last;
    int lightest = 0;
};

TEST_F(MediaEngineTest, playsToTheEnd)
{
    ASSERT_TRUE(engine->open("test:64x32:0.3"));
    ASSERT_TRUE(waitFor([&] {
        engine->transferVideoFrame();
        return count(MEMediaEventType::Stopped) == 1;
    }));
    EXPECT_TRUE(ended);
    EXPECT_EQ(engine->getState(), MEMediaState::Stopped);
    EXPECT_GT(frames, 1);
    EXPECT_EQ(last.format, MEVideoFrame::I420);
    EXPECT_EQ(last.videoWidth, 64);
    // The brightness plane of 64 * 32 = 2048 bytes comes first, without padding.
    EXPECT_EQ(last.cbcrData - last.data, 64 * 32);
    EXPECT_GT(lightest, 120);
    EXPECT_DOUBLE_EQ(engine->getDuration(), 0.3);
    EXPECT_FLOAT_EQ(engine->getVideoOriginAspectRatio(), 2);

    EXPECT_TRUE(engine->play()); // from the start
    EXPECT_TRUE(engine->pause());
    EXPECT_FALSE(engine->pause());
    EXPECT_EQ(engine->getState(), MEMediaState::Paused);
    EXPECT_TRUE(engine->stop());
    EXPECT_FALSE(ended);
}

TEST_F(MediaEngineTest, isSilentOnceDestroyed)
{
    std::atomic<int> calls = 0;
    for (int i = 0; i < 20; ++i) {
        auto other = std::make_unique<AndroidMediaEngine>();
        other->setCallbacks([&](MEMediaEventType) { ++calls; }, [](const MEVideoFrame&) {});
        other->setAutoPlay(true);
        other->open("test:16x16:0.01");
        // Between 0 and 19 milliseconds for a video of 10, so that the engine is destroyed at
        // different stages of playing.
        std::this_thread::sleep_for(i * 1ms);
        other.reset();
        const int before = calls;
        std::this_thread::sleep_for(5ms);
        EXPECT_EQ(calls, before);
    }
}

TEST_F(MediaEngineTest, tellsWhenThereIsNoVideo)
{
    engine->open("/no/such/file.mp4");
    ASSERT_TRUE(waitFor([&] { return count(MEMediaEventType::Error) == 1; }));
    EXPECT_EQ(engine->getState(), MEMediaState::Error);
    EXPECT_FALSE(engine->play());
}

TEST_F(MediaEngineTest, decodesFiles)
{
    const std::string path = folder().writable() + "white.mp4";
    const std::string make = "ffmpeg -v error -y -f lavfi -i color=white:size=63x48:rate=20:duration=0.5 " + path;
    ASSERT_EQ(std::system(make.c_str()), 0);
    engine->open(path);
    ASSERT_TRUE(waitFor([&] { return engine->transferVideoFrame(); }));
    // Colour is kept at half the width, so the odd 63 is cut to an even 62.
    EXPECT_EQ(last.width, 62);
    EXPECT_EQ(last.height, 48);
    // White in limited video range is 235, not 255.
    EXPECT_NEAR(lightest, 235, 3);
    EXPECT_NEAR(engine->getDuration(), 0.5, 0.1);
}

TEST_F(MediaEngineTest, refusesSamplesThatAreTooShort)
{
    const std::vector<uint8_t> bytes(100);
    // 8 * 8 bytes of brightness and, from offset 64, 8 * 4 of colour make 96: 95 bytes are too
    // few, 96 just enough.
    AndroidMediaEngine::Layout layout { 8, 8, 8, 8, 64, 0, MEVideoFrame::NV12 };
    engine->storeLayout(layout);
    engine->storeSample(bytes.data(), 95);
    EXPECT_FALSE(engine->transferVideoFrame());
    engine->storeSample(bytes.data(), 96);
    layout.height = 80; // of the next sample: this one keeps its own
    engine->storeLayout(layout);
    EXPECT_TRUE(engine->transferVideoFrame());
    EXPECT_EQ(last.height, 8);
    for (auto edit : { +[](AndroidMediaEngine::Layout& wrong) { wrong.chromaOffset = -1; },
             +[](AndroidMediaEngine::Layout& wrong) { wrong.width = wrong.height = 1 << 30; },
             +[](AndroidMediaEngine::Layout& wrong) { wrong.width = 0; } }) {
        // Begun afresh for each edit, so that the faults don't add up: an offset before the
        // buffer, a size whose product of 2^60 overflows 32 bits, and no width.
        AndroidMediaEngine::Layout wrong { 8, 8, 8, 8, 64, 0, MEVideoFrame::NV12 };
        edit(wrong);
        engine->storeLayout(wrong);
        engine->storeSample(bytes.data(), bytes.size());
        EXPECT_FALSE(engine->transferVideoFrame());
    }
}

}
