/*
 * Plays events through the audio manager with the sound engine in manual mode, and judges them by
 * the levels of the samples that come out. SetUp writes small waves, banks and tables to a
 * temporary folder; a test then posts, stops or changes something and calls advance(), which moves
 * frames, sound and queued callbacks on together. The manager is a singleton and its switches are
 * saved in the user defaults, so TearDown has to reset both, or one test would leak into the next.
 */
#include "src/audio/kiv_wise.h"

#include "platform/base/device.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/director.h"
#include "platform/sound/testing.h"
#include "src/audio/kiv_audio.h"
#include "tests/support/board/level_wave.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <thread>

using namespace testing;

namespace {

// The waves have constant levels, so an expected level is a product: half.wav at a volume of 50
// percent gives 0.5 * 0.5 = 0.25.
class Audio : public Test {
protected:
    void SetUp() override
    {
        // The process id keeps runs at the same time apart. The empty last part leaves a slash at
        // the end, which the plain string additions below rely on.
        folder = std::filesystem::temp_directory_path() / ("audio_test_" + std::to_string(getpid())) / "";
        std::filesystem::create_directories(folder);
        os::setAssetFolder(folder);
        LevelWave::write(folder + "half.wav", 0.5f);
        LevelWave::write(folder + "quarter.wav", 0.25f);
        std::ofstream(folder + "Init.bnk") << R"({"events": []})";
        // The manager posts these itself, when it starts and when a switch of the player changes.
        writeBank("Common", { "muteBGM", "unmuteBGM", "muteSFX", "unmuteSFX" }, R"({"events": [
            {"name": "muteBGM"}, {"name": "unmuteBGM"}, {"name": "muteSFX"}, {"name": "unmuteSFX"}]})");
        // Wind's volume follows Strength, from 0 to 1. Step plays half.wav unless Ground is set to
        // Sand, which selects quarter.wav.
        writeBank("Board", { "Tone", "Wind", "Step" }, R"({"events": [
            {"name": "Tone", "actions": [{"play": ["half.wav"]}]},
            {"name": "Wind", "actions": [{"play": ["half.wav"], "parameters": [{"name": "Strength", "volume": [0, 1], "initial": 1}]}]},
            {"name": "Step", "actions": [{"play": ["half.wav"], "switch": "Ground", "cases": {"Sand": ["quarter.wav"]}}]}]})",
            "Switch Group\tID\tName\tPath\tNotes\n\t1\tGround\t-\tStep\n\nSwitch\tID\tName\tGroup\n\t2\tSand\tGround\n\n"
            "Game Parameter\tID\tName\tPath\tNotes\n\t3\tStrength\t-\tWind\n");
        sound::setManual(true);
    }

    void TearDown() override
    {
        KivWise::getInstance()->clearAndReset();
        vestra::UserDefaults::getInstance()->deleteValueForKey("_2021_02_27_KivWise");
        vestra::Director::getInstance()->reset();
        sound::failStart("");
        sound::setManual(false);
        os::setAssetFolder("");
        std::filesystem::remove_all(folder);
    }

    // Writes the bank for the engine and the table for the manager. The ids in the table come from
    // the engine's own function, so both sides agree on them. The blank line before `more` ends
    // the Event section.
    void writeBank(const std::string& name, const std::vector<std::string>& events, const char* bank, const char* more = "")
    {
        std::ofstream(folder + name + ".bnk") << bank;
        std::ofstream table(folder + name + ".txt");
        table << "Event\tID\tName\n";
        for (const std::string& event : events)
            table << '\t' << sound::getIDFromString(event) << '\t' << event << '\n';
        table << '\n' << more;
    }

    // Frames and sound go on together; gives the levels heard last.
    std::pair<float, float> advance(int milliseconds)
    {
        // The frame comes before the sound, so that a node moved by the test is heard from its new
        // place. The queued functions come last, so that end callbacks have run when this returns.
        vestra::Director::getInstance()->runFrame(0.016f, vestra::Director::FrameEnd::Visited);
        auto samples = sound::advance(milliseconds);
        vestra::runQueuedFunctions();
        // The samples alternate between left and right, so the last two are one pair. No samples
        // count as silence.
        return samples.empty() ? std::pair(0.f, 0.f) : std::pair(samples.end()[-2], samples.end()[-1]);
    }

    static auto level(float left, float right) { return Pair(FloatNear(left, 1e-3f), FloatNear(right, 1e-3f)); }

    KivWise& audio() { return *KivWise::getInstance(); }

    std::string folder;
};

TEST_F(Audio, anEventSoundsOnceUnlessForced)
{
    int ended = 0;
    std::thread::id endThread;
    auto onEnd = [&] { ++ended, endThread = std::this_thread::get_id(); };
    EXPECT_EQ(audio().postEvent("Tone", false, onEnd).code, RWReturn::Posted);
    EXPECT_THAT(advance(50), level(0.5, 0.5));
    RWReturn second = audio().postEvent("Tone", false, onEnd);
    // A post without force is refused while the event sounds, yet `posted` is true. The level
    // stays at 0.5, where a second copy would make it 1.
    EXPECT_EQ(second.code, RWReturn::StillPlaying);
    EXPECT_TRUE(second.posted);
    EXPECT_THAT(advance(50), level(0.5, 0.5));
    EXPECT_EQ(audio().postEvent("Tone", true, onEnd).code, RWReturn::PostedWithForce);
    advance(2000);
    // Three posts but two ends: the refused one brings no callback.
    EXPECT_EQ(ended, 2);
    // Callbacks may touch the game's objects without a lock, as they run on the thread that runs
    // the queued functions.
    EXPECT_EQ(endThread, std::this_thread::get_id());
    EXPECT_EQ(audio().postEvent("Tone", false).code, RWReturn::Posted);

    RWReturn unknown = audio().postEventByBnk("Board.bnk", "Nothing");
    EXPECT_FALSE(unknown.posted);
    EXPECT_EQ(unknown.errors, "Error:事件`Nothing`不存在\n");
    EXPECT_EQ(audio().postEventByBnk("Missing.bnk", "Tone").errors, "Error : 找不到文件`Missing.bnk`!\n");
}

TEST_F(Audio, aRefusedPostDoesNotBlockLaterOnes)
{
    // Starts the manager while Board.bnk is still in place, so that what fails below is the post.
    audio();
    std::filesystem::rename(folder + "Board.bnk", folder + "away");
    EXPECT_EQ(audio().postEvent("Tone", false).playingID, 0u);
    std::filesystem::rename(folder + "away", folder + "Board.bnk");
    // Not forced: had the failed post been remembered as playing, this one would be refused.
    EXPECT_NE(audio().postEvent("Tone", false).playingID, 0u);
}

TEST_F(Audio, stopsByNameByResultAndAllAtOnce)
{
    audio().postEvent("Tone", true);
    advance(50);
    audio().stop("Tone");
    EXPECT_THAT(advance(20), level(0, 0));
    RWReturn posted = audio().postEvent("Tone", false);
    EXPECT_THAT(advance(50), level(0.5, 0.5));
    audio().stop(posted, 100);
    // Halfway through a fade of 100 milliseconds, 0.5 has fallen to about 0.25.
    EXPECT_THAT(advance(50), Pair(FloatNear(0.25, 0.01), _));
    advance(100);
    audio().postEvent("Tone", true);
    advance(50);
    audio().pauseAllEvent(0);
    // 2000 milliseconds would be enough for Tone to end, so the level after resuming shows that
    // the pause held its position.
    EXPECT_THAT(advance(2000), level(0, 0));
    audio().resumeAllEvent(0);
    EXPECT_THAT(advance(50), level(0.5, 0.5));
    // In seconds, unlike the milliseconds of stop(). The two steps of 60 milliseconds below
    // outlast the fade of 100.
    audio().stopAllEvent(0.1f);
    advance(60);
    EXPECT_THAT(advance(60), level(0, 0));
}

TEST_F(Audio, switchesAndParametersReachTheEventsTheyDrive)
{
    EXPECT_FALSE(audio().postEventBySwitch("", true));
    EXPECT_FALSE(audio().postEventBySwitch("Lava", true));
    // Sand leads to its group Ground, and Ground to its owner event Step, which then plays
    // quarter.wav.
    EXPECT_TRUE(audio().postEventBySwitch("Sand", true));
    EXPECT_THAT(advance(50), level(0.25, 0.25));
    // Otherwise Step could still be heard in the level of Wind.
    audio().stop("Step");
    advance(50);

    RWReturn posted = audio().postEventByBnk("Board.bnk", "Wind", { { "Strength", 0.5f } }, false);
    // Half of Strength's range halves the volume: 0.5 * 0.5 = 0.25.
    EXPECT_THAT(advance(50), level(0.25, 0.25));
    EXPECT_THAT(posted.warnings, HasSubstr("Tip:Wind(Event)未生效")); // setting it posts its owner event again
    EXPECT_THAT(audio().getEventsByBnk("Board.bnk").events, SizeIs(3));
    // Unlike an unknown switch, an unknown state gives true.
    EXPECT_TRUE(audio().postEventByState("Unknown", true));
}

TEST_F(Audio, eventsCanHaveVolumesOfTheirOwn)
{
    EXPECT_EQ(audio().setEventVolume("Board.bnk", "Tone", 50).code, RWReturn::VolumeSet);
    EXPECT_EQ(audio().setEventVolume("Board.bnk", "Nothing", 50).code, RWReturn::VolumeNotSet);
    audio().postEvent("Tone", true);
    EXPECT_THAT(advance(50), level(0.25, 0.25));
    audio().setVolume(-20); // of all that has no volume of its own
    audio().postEvent("Wind", true);
    // Tone still sounds at its own 0.25. Wind would add 0.5 at full volume but adds nothing, so
    // -20 counts as 0.
    EXPECT_THAT(advance(50), level(0.25, 0.25));
}

TEST_F(Audio, aNodeSoundsFromWhereItIs)
{
    vestra::RefPtr<vestra::Node> node = vestra::Node::create();
    int ended = 0;
    node->setPosition({ 100000, 0 });
    audio().post3DEvent("Tone", node, [&] { ++ended; });
    audio().post3DEvent("Tone", node, [&] { ++ended; }); // sounds already
    advance(10);
    EXPECT_THAT(advance(50), level(0, 0.5));
    // Moving the node while the event sounds is enough; it is not posted again.
    node->setPosition({ -100000, 0 });
    EXPECT_THAT(advance(50), level(0.5, 0));
    advance(1000);
    // The second post was ignored together with its callback.
    EXPECT_EQ(ended, 1);
    // The count is back to the test's own reference, so a finished sound does not keep its node
    // alive.
    EXPECT_EQ(node->getReferenceCount(), 1u);
}

TEST_F(Audio, banksStayWhileSomebodyUsesThem)
{
    int loaded = 0, unloaded = 0;
    EXPECT_EQ(audio().retainBank(""), 13);
    audio().retainBank("Board", [&] { ++loaded; });
    audio().releaseBank("Board"); // still loading: it stays
    advance(1);
    EXPECT_EQ(loaded, 1);
    // The bank is loaded by now, and this callback is not called: `loaded` is still 1 at the end.
    audio().retainBank("Board", [&] { ++loaded; });
    audio().releaseBank("Board");
    EXPECT_NE(audio().postEvent("Tone", true).playingID, 0u);
    audio().releaseBank("Board", [&] { ++unloaded; });
    advance(1);
    EXPECT_EQ(loaded, 1);
    EXPECT_EQ(unloaded, 1);
    // Asks the engine directly, because the manager loads a bank by itself when an event needs it.
    EXPECT_EQ(sound::postEvent("Tone", KivWise::defaultObject), 0u);
}

TEST_F(Audio, thePlayersSwitchesAreKeptOverRestarts)
{
    audio();
    // The first start already saves the defaults.
    EXPECT_EQ(vestra::UserDefaults::getInstance()->getStringForKey("_2021_02_27_KivWise"), R"({"1": 1, "2": 1, "5": 1})");
    EXPECT_THAT(sound::takeHistory(), IsSupersetOf({ "post unmuteBGM", "post unmuteSFX" }));
    audio().stashBGMStatus();
    audio().setBGMEnable(false);
    audio().switchVibrateStatus();
    // Nothing else is in the history: vibration posts no event, and the earlier entries went with
    // the last takeHistory().
    EXPECT_THAT(sound::takeHistory(), ElementsAre("post muteBGM"));
    // The next audio() starts afresh and has to find the switches in the user defaults.
    audio().clearAndReset();

    EXPECT_FALSE(audio().isBGMEnable());
    EXPECT_TRUE(audio().isSFXEnable());
    EXPECT_FALSE(audio().isVibrateEnable());
    EXPECT_THAT(sound::takeHistory(), IsSupersetOf({ "post muteBGM", "post unmuteSFX" }));
    audio().applyStashedBGMStatus();
    audio().applyStashedVibrateStatus(); // nothing stashed: on
    EXPECT_TRUE(audio().isBGMEnable());
    EXPECT_TRUE(audio().isVibrateEnable());

    audio().clearAndReset();
    // Written after the reset, so that the next start reads it. Text that is no JSON must not stop
    // that start.
    vestra::UserDefaults::getInstance()->setStringForKey("_2021_02_27_KivWise", "[damaged");
    EXPECT_TRUE(audio().isBGMEnable());
}

TEST_F(Audio, endCallbacksMayResetEverythingAndNoneComesAfterwards)
{
    int ended = 0;
    // Resets the manager from inside one of its own callbacks, while another event is still due to
    // end. That second callback must be dropped, as what it refers to may be gone after a reset.
    audio().postEvent("Tone", true, [&] { ++ended, audio().clearAndReset(); });
    audio().postEvent("Tone", true, [&] { ++ended; });
    advance(2000);
    EXPECT_EQ(ended, 1);
    advance(2000);
    EXPECT_EQ(ended, 1);
}

TEST_F(Audio, withoutASoundEngineTheGameRunsSilent)
{
    sound::failStart("streams");
    EXPECT_EQ(audio().postEvent("Tone", false).playingID, 0u);
    advance(50);
    // Needed before the second case, since the engine is started again only after a reset.
    audio().clearAndReset();
    sound::failStart("");
    std::filesystem::remove(folder + "Init.bnk");
    EXPECT_EQ(audio().postEvent("Tone", false).playingID, 0u);
}

TEST_F(Audio, theServiceForScenesPlaysThroughTheManager)
{
    auto* service = kivprotocol::KivAudio::getInstance();
    audio();
    service->playAudio("Tone");
    EXPECT_THAT(advance(50), level(0.5, 0.5));
    service->playAudio("Board.bnk", "Tone", false, {}); // sounds already
    // A second copy would raise the level to 1.
    EXPECT_THAT(advance(50), level(0.5, 0.5));
}

TEST_F(Audio, eventsCanBeRenamed)
{
    std::ofstream(folder + "names.csv") << "old,new\nPlop,Tone\nWind,\n";
    audio().setUp({ "names.csv", true });
    EXPECT_TRUE(audio().postEvent("Plop", true).posted);
    // Wind has an empty cell for its new name, so it keeps the old one.
    EXPECT_EQ(audio().getNewName("Wind"), "Wind");
}

}
