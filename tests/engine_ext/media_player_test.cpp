/*
 * Tests the media player against an engine that plays nothing: it notes the calls, sets its state
 * at once and reports events or pictures when a test says so. The fixture is itself the factory
 * from which players get their engines. Events from an engine are held back until the director
 * advances, so a test must let a little time pass before it looks at what the listener heard.
 * Pictures are fetched while drawing, and touches go through the dispatcher to the controls.
 */
#include "src/engine_ext/video/media_player.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/input/event_dispatcher.h"
#include "src/engine_ext/video/basic_media_controller.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>
#include <thread>

using namespace vestra;
using testing::ElementsAre;
using News = MediaPlayer::EventType;

namespace {

// Writes down what it is asked to do and does as the test says.
class FakeEngine : public MediaEngine {
public:
    void setCallbacks(EventCallback event, FrameCallback frame) override
    {
        onEvent = std::move(event);
        onFrame = std::move(frame);
    }
    void setAutoPlay(bool) override { }
    bool open(const std::string& source) override { return note("open " + source, MEMediaState::Preparing); }
    bool close() override { return note("close", MEMediaState::Closed); }
    bool setLoop(bool) override { return true; }
    bool setRate(double) override { return true; }
    bool setCurrentTime(double seconds) override
    {
        time = seconds;
        return true;
    }
    double getCurrentTime() const override { return time; }
    double getDuration() const override { return 10; }
    bool play() override { return note("play", MEMediaState::Playing); }
    // Pausing an engine that is not playing leaves its state alone.
    bool pause() override { return note("pause", state == MEMediaState::Playing ? MEMediaState::Paused : state); }
    bool stop() override { return note("stop", MEMediaState::Stopped); }
    bool isPlaybackEnded() const override { return ended; }
    MEMediaState getState() const override { return state; }
    // Passes the picture on within the call. Until a test has set one there is no data, and the
    // answer is false.
    bool transferVideoFrame() override
    {
        if (frame.data)
            onFrame(frame);
        return frame.data;
    }
    float getVideoOriginAspectRatio() const override { return ratio; }

    // The state changes without an event, as tests send the events themselves.
    bool note(const std::string& call, MEMediaState next)
    {
        calls.push_back(call);
        state = next;
        return true;
    }

    void start()
    {
        // The state is set first, so whoever asks the engine during the event finds it playing.
        state = MEMediaState::Playing;
        onEvent(MEMediaEventType::Playing);
    }

    // One colour all over.
    void showColor(int format, int width, int height, uint8_t y, uint8_t u, uint8_t v)
    {
        // Colour has half the resolution both ways. A 6 by 4 picture has 24 bytes of brightness
        // and 3 * 2 = 6 samples each of u and v, 36 bytes in all.
        const int colors = (width / 2) * (height / 2);
        bytes.assign(width * height, y);
        // NV12 alternates u and v, while I420 has all u before all v.
        for (int i = 0; i < 2 * colors; ++i)
            bytes.push_back((format == MEVideoFrame::NV12 ? i % 2 == 0 : i < colors) ? u : v);
        // The frame points into bytes without owning it, so the pointers are taken after the last
        // push_back, which may move the buffer. The colour part begins right behind width * height
        // bytes.
        frame = { bytes.data(), bytes.size(), bytes.data() + width * height, format, width, height, width, height, 0, true };
    }

    EventCallback onEvent;
    FrameCallback onFrame;
    std::vector<std::string> calls;
    MEMediaState state = MEMediaState::Closed;
    MEVideoFrame frame;
    std::vector<uint8_t> bytes;
    double time = 0;
    float ratio = 1;
    bool ended = false;
};

class MediaPlayerTest : public Stage, MediaEngineFactory {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        // Must come before the player is made, or its engine would not be a fake one.
        MediaEngineFactory::setInstance(this);
        player = MediaPlayer::create();
        player->setContentSize({ 200, 100 });
        player->setPosition(200, 300);
        scene->addChild(player);
        player->addEventListener([this](MediaPlayer*, News event) { events.push_back(event); });
        player->setURL("http://host/a.mp4");
        // Forgets what setting the source caused, so tests start with an empty list.
        engine->calls.clear();
    }

    void TearDown() override
    {
        // The player has to go while the stage and the factory are still there.
        player = nullptr;
        Stage::TearDown();
        MediaEngineFactory::setInstance(nullptr);
    }

    // Remembers the latest engine, so after a clone this pointer no longer means the first
    // player's engine.
    MediaEngine* createMediaEngine() override { return engine = new FakeEngine; }

    void touch(Vec2 point)
    {
        constexpr int64_t finger = 0;
        auto* dispatcher = director->getEventDispatcher();
        dispatcher->dispatchTouches(EventDispatcher::TouchPhase::Began, 1, &finger, &point);
        dispatcher->dispatchTouches(EventDispatcher::TouchPhase::Ended, 1, &finger, &point);
    }

    FakeEngine* engine = nullptr;
    RefPtr<MediaPlayer> player;
    std::vector<News> events;
};

TEST_F(MediaPlayerTest, opensOnceAndGoesOn)
{
    player->play();
    // The first play opens the source and sends no play of its own. After a pause it resumes, and
    // setting the same address again changes nothing.
    EXPECT_THAT(engine->calls, ElementsAre("open http://host/a.mp4"));
    engine->start();
    player->pausePlayback();
    player->play();
    player->setURL("http://host/a.mp4");
    EXPECT_THAT(engine->calls, ElementsAre("open http://host/a.mp4", "pause", "play"));
    player->setURL("http://host/b.mp4");
    // Another source ends the old one first.
    EXPECT_EQ(engine->calls.back(), "close");
    engine->state = MEMediaState::Error;
    EXPECT_EQ(player->getState(), MediaPlayer::State::ERROR);
    player->setURL("");
    EXPECT_EQ(player->getState(), MediaPlayer::State::CLOSED);
}

TEST_F(MediaPlayerTest, tellsItsListenerOnTheEngineThread)
{
    std::thread([&] {
        engine->start();
        // Playing is reported a second time without a change, which the listener must not hear.
        engine->onEvent(MEMediaEventType::Playing);
        engine->onEvent(MEMediaEventType::Stopped);
        engine->ended = true;
        // The same event as before, but now the engine says it has reached the end, so it becomes
        // COMPLETED.
        engine->onEvent(MEMediaEventType::Stopped);
        engine->onEvent(MEMediaEventType::Error);
    }).join();
    // The thread has finished, yet nobody has been told: delivery waits for the next frame.
    EXPECT_TRUE(events.empty());
    advance(0.1f);
    EXPECT_THAT(events, ElementsAre(News::PLAYING, News::STOPPED, News::COMPLETED, News::ERROR));

    engine->start();
    player->removeFromParent();
    scene->addChild(player);
    // Sent after the player is back in the scene and still not passed on, which is why a listener
    // is added again below.
    engine->onEvent(MEMediaEventType::Error);
    advance(0.1f);
    EXPECT_EQ(events.size(), 4) << "who leaves the scene is told no more";

    player->addEventListener([this](MediaPlayer*, News event) { events.push_back(event); });
    engine->start();
    player->removeFromParent();
    // Drops the test's reference while an event is still waiting. It must not be delivered to a
    // player that is gone.
    player = nullptr;
    advance(0.1f);
    EXPECT_EQ(events.size(), 4);
}

TEST_F(MediaPlayerTest, drawsBothFormatsInTheirColors)
{
    // Pure red of BT.709 in video range is (63, 102, 240).
    for (int format : { MEVideoFrame::I420, MEVideoFrame::NV12 }) {
        // Brightness gives 1.164 * (63 - 16) = 55. Red adds 1.793 * (240 - 128) = 201 and comes to
        // about 255, while the colour terms bring green and blue down to about 0.
        engine->showColor(format, 6, 4, 63, 102, 240);
        engine->start();
        draw();
        const Color3B red = pixel(200, 300);
        EXPECT_NEAR(red.r, 255, 3) << format;
        EXPECT_NEAR(red.g, 0, 3) << format;
        EXPECT_NEAR(red.b, 0, 3) << format;
        // The player covers x from 100 to 300 and y from 250 to 350, so this is 5 points inside
        // the lower left corner and the next check 5 points outside.
        EXPECT_EQ(pixel(105, 255), red) << "stretched to the corners";
        EXPECT_EQ(pixel(95, 300), Color3B::BLACK);
    }
    engine->showColor(MEVideoFrame::I420, 6, 4, 235, 128, 128); // the same layout: in place
    draw();
    // The loop ended with NV12, so this is the picture that meets one of its own layout. Green
    // goes from 0 to 255 with white and shows that new pixels have arrived.
    engine->showColor(MEVideoFrame::I420, 6, 4, 235, 128, 128);
    draw();
    EXPECT_NEAR(pixel(200, 300).g, 255, 2);
    engine->onEvent(MEMediaEventType::Paused);
    draw();
    EXPECT_EQ(pixel(200, 300), Color3B::BLACK) << "shown only while it plays";
}

TEST_F(MediaPlayerTest, fitsThePicture)
{
    engine->showColor(MEVideoFrame::I420, 16, 16, 128, 128, 128);
    engine->ratio = 0.5f;
    engine->start();
    draw();
    Node* picture = player->getVirtualRenderer();
    // Without the ratio the 16 pixels are simply stretched over the width of 200.
    EXPECT_FLOAT_EQ(picture->getScaleX(), 200 / 16.f);
    EXPECT_EQ(picture->getPosition(), Vec2(100, 50));

    player->setKeepAspectRatioEnabled(true);
    draw();
    // The ratio of 0.5 comes from the engine, not from the square picture: at full height 100 the
    // width is 50, centred in the player.
    EXPECT_FLOAT_EQ(picture->getScaleX(), 50 / 16.f);
    EXPECT_FLOAT_EQ(picture->getScaleY(), 100 / 16.f);
    EXPECT_EQ(picture->getPosition(), Vec2(100, 50));

    player->setKeepAspectRatioEnabled(false);
    engine->frame.rotation = 90;
    draw();
    // Turned by 90 degrees the picture's width runs along the player's height, so the two scales
    // change places.
    EXPECT_FLOAT_EQ(picture->getScaleX(), 100 / 16.f);
    EXPECT_FLOAT_EQ(picture->getScaleY(), 200 / 16.f);
    EXPECT_EQ(picture->getRotation(), 90);

    player->setFullScreenEnabled(true);
    EXPECT_EQ(player->getContentSize(), Size(width, height));
    // Switching on twice must neither lose the old size nor count as a switch.
    player->setFullScreenEnabled(true);
    player->setFullScreenEnabled(false);
    EXPECT_EQ(player->getContentSize(), Size(200, 100));
    events.clear();
    advance(0.1f);
    EXPECT_EQ(std::ranges::count(events, News::FULLSCREEN_SWITCH), 2);
}

TEST_F(MediaPlayerTest, showsControlsAtATouch)
{
    player->setContentSize({ 300, 200 });
    player->setUserInputEnabled(true);
    engine->start();
    player->play();
    advance(0.1f);
    engine->calls.clear();

    // The player covers x from 50 to 350 and y from 200 to 400. The bar is hit 25 points above its
    // lower edge, in the middle of its width.
    const Vec2 left { 200 - 75 / 2.f, 300 }, bar { 200, 300 - 100 + 20 + 5 };
    touch(left);
    EXPECT_TRUE(engine->calls.empty()) << "hidden buttons do nothing";
    // The first touch has only begun to show the controls, so the bar does not react yet.
    touch(bar);
    EXPECT_EQ(engine->time, 0);
    advance(0.7f);
    touch(bar);
    // The middle of the bar stands for half of the engine's 10 seconds.
    EXPECT_NEAR(engine->time, 5, 0.1);
    touch(left);
    EXPECT_THAT(engine->calls, ElementsAre("pause"));
    touch(left);
    EXPECT_THAT(engine->calls, ElementsAre("pause", "play"));

    // Long enough without a touch for the controls to hide, so the next touch merely brings them
    // back.
    advance(4.5f);
    touch(left);
    EXPECT_THAT(engine->calls, ElementsAre("pause", "play")) << "faded out";
}

TEST_F(MediaPlayerTest, drawsItsIcons)
{
    auto* button = MediaPlayerControl::create(MediaPlayerControl::frameOf(MediaPlayerControl::Play));
    button->setPosition(200, 300);
    // The player stands in the same place and would cover the button or lie beneath it.
    player->removeFromParent();
    scene->addChild(button);
    draw();
    EXPECT_EQ(pixel(190, 300), Color3B::WHITE);
    EXPECT_EQ(pixel(190, 310), Color3B::WHITE);
    // The sign narrows to the right: 10 points above the middle it is still white on the left, but
    // no longer 12 points right of the centre.
    EXPECT_EQ(pixel(212, 310), Color3B::BLACK);
    EXPECT_EQ(MediaPlayerControl::frameOf(MediaPlayerControl::FullScreen)->getRect(), Rect(224, 2, 64, 64));
    EXPECT_EQ(button->getContentSize(), Size(64, 64));
}

TEST_F(MediaPlayerTest, aCloneHasTheSourceAndTheListenerAndAnEngineOfItsOwn)
{
    player->setLooping(true);
    // Kept before cloning, because the copy's engine takes over the fixture's pointer.
    const FakeEngine* first = engine;
    const RefPtr<MediaPlayer> copy = player->clone();
    EXPECT_TRUE(copy->isLooping());
    copy->play();
    EXPECT_THAT(engine->calls, testing::Contains("open http://host/a.mp4"));
    EXPECT_THAT(first->calls, testing::Not(testing::Contains("open http://host/a.mp4")));
    // Sent by the copy, which is in no scene, and heard by the listener that was added to the
    // original.
    copy->sendEvent(News::COMPLETED);
    advance(0.1f);
    EXPECT_THAT(events, testing::Contains(News::COMPLETED));
}

}
