/*
 * Plays events through the sound engine and measures what comes out. The fixture writes wave files
 * of constant level and a bank into a folder of its own, then starts the engine in manual mode,
 * where no sound is made until a test asks for milliseconds of it. A test posts an event, moves
 * time on and compares the last sample with the level of the file, changed by volume, fade or
 * position. Notices of ended events come on another thread and are collected under a lock. All
 * samples are kept, so that a test can look for clicks over its whole length.
 */
#include "platform/base/random.h"
#include "platform/sound/start.h"
#include "platform/sound/testing.h"
#include "tests/support/board/level_wave.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <gmock/gmock.h>
#include <mutex>
#include <thread>

using namespace testing;

namespace {

constexpr int rate = LevelWave::rate;

// The files carry their level in their name, so the level heard tells which one was chosen. Under
// "cases" stands what replaces "play" for a given switch or state. Strength maps 0 to 10 onto
// volumes 0 to 1, Height maps 0 to 1 onto 0 to 12 semitones.
const char* const bank = R"({"events": [
  {"name": "Tone", "actions": [{"play": ["half.wav"]}]},
  {"name": "Music", "actions": [{"play": ["quarter.wav"], "bus": "music", "loop": true, "once": true}]},
  {"name": "Music_stop", "actions": [{"stop": "Music", "fade": 200}]},
  {"name": "muteBGM", "actions": [{"mute": "music"}]},
  {"name": "unmuteBGM", "actions": [{"unmute": "music"}]},
  {"name": "Step", "actions": [{"play": ["half.wav"], "switch": "Ground", "cases": {"Sand": ["quarter.wav"]}}]},
  {"name": "Day", "actions": [{"play": ["half.wav"], "state": "Time", "cases": {"Night": ["quarter.wav"]}}]},
  {"name": "Wind", "actions": [{"play": ["half.wav"], "parameters": [{"name": "Strength", "to": 10, "volume": [0, 1], "initial": 10}]}]},
  {"name": "High", "actions": [{"play": ["half.wav"], "parameters": [{"name": "Height", "to": 1, "pitch": [0, 12]}]}]},
  {"name": "Lost", "actions": [{"play": ["no such file.wav"]}]}
]})";

class Sound : public Test {
protected:
    static constexpr sound::ObjectId listener = 1, other = 2;

    void SetUp() override
    {
        // The process id keeps test runs going on side by side out of each other's files.
        folder = std::filesystem::temp_directory_path() / ("sound_test_" + std::to_string(getpid()));
        std::filesystem::create_directories(folder);
        LevelWave::write(folder + "/half.wav", 0.5f);
        LevelWave::write(folder + "/quarter.wav", 0.25f);
        // The stream is a temporary and closes at the end of the statement, so the bank is
        // complete on disk before start loads it.
        std::ofstream(folder + "/Test.bnk") << bank;
        start();
    }

    void TearDown() override
    {
        // The engine ends before the files it reads from, and the folder goes last. Manual mode is
        // global and has to be switched back for whatever runs next.
        sound::engine::term();
        sound::files::term();
        sound::setManual(false);
        std::filesystem::remove_all(folder);
    }

    // Kept apart from SetUp so that a test can end the engine and start it anew in real time. The
    // mode is set before init. A failed ASSERT leaves only this function, but when SetUp called
    // it, gtest skips the test body.
    void start(bool manual = true)
    {
        sound::setManual(manual);
        ASSERT_TRUE(sound::engine::init({}, {}));
        ASSERT_TRUE(sound::files::addBasePath(folder));
        for (sound::ObjectId object : { listener, other })
            sound::registerGameObj(object);
        sound::setDefaultListeners(&listener, 1);
        sound::Id id = 0;
        ASSERT_TRUE(sound::loadBank("Test.bnk", id));
        // A bank's id comes from its name without the ending, and upper or lower case makes no
        // difference.
        EXPECT_EQ(id, sound::getIDFromString("test"));
    }

    // Gives 0 if the event is refused. The notice arrives on another thread, hence the lock around
    // what it writes.
    sound::PlayingId post(const std::string& event, sound::ObjectId object = listener)
    {
        return sound::postEvent(event, object, sound::EndOfEvent, [this](const sound::Notice& notice) {
            std::lock_guard guard(lock);
            ended.push_back(notice.playing);
            noticeThread = std::this_thread::get_id();
        });
    }

    std::vector<float> advance(int milliseconds)
    {
        // Comes first so that the calls made since the last step take effect in the samples of
        // this one.
        sound::renderAudio();
        auto samples = sound::advance(milliseconds);
        heard.insert(heard.end(), samples.begin(), samples.end());
        return samples;
    }

    // The level of the left channel after that time.
    float levelAfter(int milliseconds) { return advance(milliseconds).end()[-2]; }

    float steepestStep() const
    {
        // Samples alternate between left and right, so steps of two stay on the left channel. The
        // first sample is measured against silence, which catches a sound that starts at full
        // level.
        float steepest = std::abs(heard[0]);
        for (size_t i = 2; i < heard.size(); ++i)
            steepest = std::max(steepest, std::abs(heard[i] - heard[i - 2]));
        return steepest;
    }

    std::string folder;
    std::vector<float> heard;
    std::mutex lock;
    std::vector<sound::PlayingId> ended;
    std::thread::id noticeThread;
};

// At a rate of 48000, for example, 3 ms are 144 samples and the limit is 0.5 / 144 with a tenth
// added, about 0.0038 per sample.
constexpr float smooth = 0.5f / (rate * 0.003f) * 1.1f; // half of full level within 3 ms

TEST_F(Sound, anEventStartsAndEndsWithoutAClick)
{
    auto playing = post("Tone");
    EXPECT_NEAR(levelAfter(500), 0.5, 1e-4);
    EXPECT_THAT(ended, IsEmpty());
    // The file lasts one second, so 1100 ms lie beyond its end.
    EXPECT_EQ(levelAfter(600), 0);
    EXPECT_THAT(ended, ElementsAre(playing));
    EXPECT_NE(noticeThread, std::this_thread::get_id());
    EXPECT_LT(steepestStep(), smooth);
}

TEST_F(Sound, anEventPostedTwiceAtOnceIsNoLouder)
{
    // No time passes between the two posts, so they sound as one, yet each has its own id and gets
    // its own notice. The third comes 50 ms later and does add to the level.
    const auto first = post("Tone"), second = post("Tone");
    EXPECT_NEAR(levelAfter(50), 0.5, 1e-4);
    post("Tone");
    EXPECT_NEAR(levelAfter(50), 1, 0.2);
    advance(1000);
    EXPECT_THAT(ended, IsSupersetOf({ first, second }));
}

TEST_F(Sound, anEventTakesNoNumberFromTheGamesGenerator)
{
    const std::mt19937 before = os::randomEngine();
    EXPECT_NE(post("Tone"), 0U);
    // Comparing generators compares their whole state, so even a single number drawn would show.
    EXPECT_TRUE(os::randomEngine() == before);
}

TEST_F(Sound, stoppingFadesAndIsReportedOnce)
{
    auto slow = post("Tone");
    advance(100);
    // Halfway through a linear fade of 200 ms the level is half of 0.5. The notice waits until the
    // fade is over.
    sound::stopPlayingID(slow, 200, sound::Linear);
    EXPECT_NEAR(levelAfter(100), 0.25, 0.01);
    EXPECT_THAT(ended, IsEmpty());
    EXPECT_EQ(levelAfter(101), 0);
    EXPECT_THAT(ended, ElementsAre(slow));

    auto sudden = post("Tone");
    advance(100);
    // Even with no fade asked for, the level must come down gradually enough for the check of the
    // steepest step below.
    sound::stopPlayingID(sudden, 0, sound::Linear);
    EXPECT_EQ(levelAfter(10), 0);
    advance(2000);
    // The 2000 ms go well past the natural end of both tones, which must not bring a second
    // notice.
    EXPECT_THAT(ended, ElementsAre(slow, sudden));
    EXPECT_LT(steepestStep(), smooth);
}

TEST_F(Sound, aPausedEventStandsStill)
{
    post("Tone");
    // About 100 ms of the tone are left. If it ran on during the pause, it would be over before
    // the resume; instead it is heard 50 ms after it and ends in the next 50.
    advance(900);
    sound::executeActionOnEvent(sound::getIDFromString("Tone"), sound::Pause, listener, 20, sound::Linear);
    EXPECT_EQ(levelAfter(1000), 0);
    EXPECT_THAT(ended, IsEmpty());
    sound::executeActionOnEvent(sound::getIDFromString("Tone"), sound::Resume, listener, 20, sound::Linear);
    EXPECT_NEAR(levelAfter(50), 0.5, 1e-4);
    advance(50);
    EXPECT_THAT(ended, SizeIs(1));
    EXPECT_LT(steepestStep(), smooth);
}

TEST_F(Sound, suspendedTimeStandsStillAndPostsWait)
{
    post("Tone");
    advance(900);
    sound::suspend();
    EXPECT_EQ(levelAfter(1000), 0);
    // Posted while suspended, this tone makes no sound until the engine wakes. Then the first one
    // plays its last 100 ms and ends, while the second goes on at 0.5.
    post("Tone");
    EXPECT_EQ(levelAfter(1000), 0);
    EXPECT_THAT(ended, IsEmpty());
    sound::wakeupFromSuspend();
    advance(120);
    EXPECT_THAT(ended, SizeIs(1));
    EXPECT_NEAR(levelAfter(10), 0.5, 1e-4);
    EXPECT_LT(steepestStep(), 3 * smooth); // both tones rise, and the whole with them
}

TEST_F(Sound, refusedPostsGiveNoIdAndNoNotice)
{
    EXPECT_EQ(post("Unknown"), 0u);
    // No object 77 has been registered.
    EXPECT_EQ(post("Tone", 77), 0u);
    // An event whose file is missing is still accepted: it gets an id, and its end is reported
    // soon after. Exactly 20 notices also prove that the two refused posts above gave none.
    for (int i = 0; i < 20; ++i)
        EXPECT_THAT(post("Lost"), AllOf(Ne(0u), Ne(14u)));
    advance(2);
    EXPECT_THAT(ended, SizeIs(20));
}

TEST_F(Sound, switchesAndStatesChooseTheSound)
{
    auto levelOf = [&](const char* event, sound::ObjectId object) {
        auto playing = post(event, object);
        float level = levelAfter(50);
        sound::stopPlayingID(playing, 0, sound::Linear);
        // Lets the stopped sound die away so that it isn't part of the next measurement.
        advance(10);
        return level;
    };
    // A switch belongs to one object, so "other" still hears the default. A state holds for all
    // objects, and "Noon", for which there is no case, falls back to the default too.
    sound::setSwitch("Ground", "Sand", listener);
    EXPECT_NEAR(levelOf("Step", listener), 0.25, 1e-4);
    EXPECT_NEAR(levelOf("Step", other), 0.5, 1e-4);
    sound::setState("Time", "Night");
    EXPECT_NEAR(levelOf("Day", other), 0.25, 1e-4);
    sound::setState("Time", "Noon");
    EXPECT_NEAR(levelOf("Day", other), 0.5, 1e-4);
}

TEST_F(Sound, parametersMoveVolumeAndPitch)
{
    auto wind = post("Wind");
    EXPECT_NEAR(levelAfter(50), 0.5, 1e-4);
    sound::setRTPCValue("Strength", 5, listener);
    EXPECT_NEAR(levelAfter(50), 0.25, 1e-4);
    // 2 of 10 is a volume of 0.2, and 0.2 times 0.5 is 0.1. From here on the value of the object
    // no longer reaches this instance.
    sound::setRTPCValueByPlayingID("Strength", 2, wind);
    EXPECT_NEAR(levelAfter(50), 0.1, 1e-4);
    sound::setRTPCValue("Strength", 50, listener); // the instance's own value holds
    EXPECT_NEAR(levelAfter(50), 0.1, 1e-4);
    EXPECT_LT(steepestStep(), smooth);

    advance(1000);
    // The wind has ended by now, and its notice must not be counted with that of "High".
    ended.clear();
    sound::setRTPCValue("Height", 1, listener);
    post("High"); // an octave up: half as long
    // Twelve semitones double the speed, so the second of sound takes 500 ms, which lies between
    // the two checks.
    advance(490);
    EXPECT_THAT(ended, IsEmpty());
    advance(20);
    EXPECT_THAT(ended, SizeIs(1));
}

TEST_F(Sound, musicLoopsOnceAndCanBeMuted)
{
    post("Music");
    post("Music"); // already sounding
    // At 2500 ms the file of one second has begun anew twice.
    EXPECT_NEAR(levelAfter(2500), 0.25, 1e-4);
    post("muteBGM");
    EXPECT_EQ(levelAfter(50), 0);
    // The tone is not on the music bus, so the mute doesn't touch it. The muted music goes on
    // unheard and is back at its level after the unmute.
    post("Tone");
    EXPECT_NEAR(levelAfter(50), 0.5, 1e-4);
    post("unmuteBGM");
    EXPECT_NEAR(levelAfter(2000), 0.25, 1e-4);
    post("Music_stop");
    EXPECT_NEAR(levelAfter(100), 0.125, 0.01);
    EXPECT_EQ(levelAfter(101), 0);
    EXPECT_LT(steepestStep(), smooth);
}

TEST_F(Sound, objectsHaveListenersVolumesAndPositions)
{
    auto levels = [&] {
        auto samples = advance(50);
        return std::pair(samples.end()[-2], samples.end()[-1]);
    };
    auto near = [](float left, float right) { return Pair(FloatNear(left, 1e-4f), FloatNear(right, 1e-4f)); };
    post("Tone", other);
    sound::setHalfWidth(100);
    // Halfway to the right edge the left channel falls by half and the right one stays full. The
    // height of 30 has no effect. Further out than the half width, as at -700, counts as the edge.
    sound::setPosition(other, { {}, {}, { 50, 30, 0 } });
    EXPECT_THAT(levels(), near(0.25, 0.5));
    sound::setPosition(other, { {}, {}, { -700, 0, 0 } });
    EXPECT_THAT(levels(), near(0.5, 0));
    sound::setGameObjectOutputBusVolume(other, 0.5);
    EXPECT_THAT(levels(), near(0.25, 0));
    // An object without listeners of its own is heard by the default ones. With none left the tone
    // runs on in silence, and a listener given to the object itself makes it audible again.
    sound::setDefaultListeners(nullptr, 0);
    EXPECT_THAT(levels(), near(0, 0));
    sound::addListener(other, listener);
    EXPECT_THAT(levels(), near(0.25, 0));

    // Stops what was posted on that object, not what it hears, so the tone of "other" goes on
    // until its object is unregistered, which also brings the notice.
    sound::stopAll(listener);
    EXPECT_THAT(levels(), near(0.25, 0));
    sound::unregisterGameObj(other);
    EXPECT_THAT(levels(), near(0, 0));
    EXPECT_THAT(ended, SizeIs(1));
}

TEST_F(Sound, banksLoadInTheBackgroundAndStopTheirSoundsWhenUnloaded)
{
    std::vector<std::pair<sound::Id, bool>> results;
    auto note = [&](sound::Id id, bool success) { results.emplace_back(id, success); };
    sound::Id missing = 0;
    post("Tone");
    advance(50);
    sound::unloadBank("Test.bnk", note);
    // No time passes, but the work waiting in the background is done, so the bank is gone and its
    // tone stopped.
    advance(0);
    EXPECT_EQ(levelAfter(10), 0);
    EXPECT_EQ(post("Tone"), 0u);
    sound::Id id = 0;
    sound::loadBank("Test.bnk", note, id);
    sound::loadBank("Missing.bnk", note, missing);
    advance(0);
    // The first result is the unloading, under the same id as the load after it. A bank that can't
    // be found gets an id as well, and is reported with false.
    EXPECT_THAT(results, ElementsAre(Pair(id, true), Pair(id, true), Pair(missing, false)));
    EXPECT_NE(post("Tone"), 0u);
}

TEST_F(Sound, damagedBanksAreRefused)
{
    // From text that is no JSON, through wrong types and an empty action, to a path that leaves
    // the folder, a bus that doesn't exist and a volume that is a word. Each round overwrites the
    // same file.
    for (const char* text : { "", "[]", "{\"events\": 3}", "{\"events\": [{}]}",
             R"({"events": [{"name": "A", "actions": [{}]}]})", R"({"events": [{"name": "A", "actions": [{"play": "a.wav"}]}]})",
             R"({"events": [{"name": "A", "actions": [{"play": ["../half.wav"]}]}]})",
             R"({"events": [{"name": "A", "actions": [{"mute": "voices"}]}]})",
             R"({"events": [{"name": "A", "actions": [{"play": [], "volume": "loud"}]}]})" }) {
        std::ofstream(folder + "/Damaged.bnk") << text;
        sound::Id id = 0;
        EXPECT_FALSE(sound::loadBank("Damaged.bnk", id)) << text;
    }
}

TEST_F(Sound, samplesThatAreNoNumbersDoNoHarm)
{
    std::filesystem::copy(SOURCE_FOLDER "/tests/sound/damaged/not_numbers.wav", folder);
    std::ofstream(folder + "/Odd.bnk") << R"({"events": [{"name": "Odd", "actions": [{"play": ["not_numbers.wav"]}]}]})";
    sound::Id id = 0;
    ASSERT_TRUE(sound::loadBank("Odd.bnk", id));
    post("Odd");
    const std::vector<float> samples = advance(50);
    // A sample that is not a number fails both comparisons, so this rules it out along with values
    // beyond full level. The next check makes sure that the file is not simply silent.
    EXPECT_THAT(samples, Each(AllOf(Ge(-1), Le(1))));
    EXPECT_THAT(samples, Contains(Gt(0.3f)));
}

TEST_F(Sound, withoutADeviceTimeRunsAllTheSame)
{
    sound::engine::term();
    sound::files::term();
    // Has to be set before start, because the engine looks for its device in init.
    setenv("SDL_AUDIODRIVER", "none of these", 1);
    // A twentieth of a second, since this test waits in real time.
    LevelWave::write(folder + "/half.wav", 0.5f, rate / 20);
    start(false);
    unsetenv("SDL_AUDIODRIVER");
    post("Tone");
    sound::renderAudio();
    for (int i = 0; i < 200; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // The guard ends with each round, so the thread that brings the notice can take the lock
        // during the next sleep. The wait gives up after about two seconds.
        std::lock_guard guard(lock);
        if (!ended.empty())
            break;
    }
    std::lock_guard guard(lock);
    EXPECT_THAT(ended, SizeIs(1));
}

}
