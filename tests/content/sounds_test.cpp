// The package's sounds, as they come out of the sound engine.
#include "content/tool/builders/sounds_synthesiser.h"
#include "platform/base/device.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/sound/testing.h"
#include "src/audio/kiv_wise.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

// Renders the sounds of the package by hand and measures the samples, so the tests need no
// loudspeaker and no real time. In manual mode time passes only through advance, which updates the
// audio, takes the samples of that span and then runs the queued functions. A test posts an event,
// advances, and judges the sound it gets back. The audio, the director, the asset folder and the
// manual mode are shared with other tests, so they are set before each test and put back after it.
class Sounds : public Test {
protected:
    void SetUp() override
    {
        os::setAssetFolder(SOURCE_FOLDER "/build/content");
        audio().clearAndReset(); // An earlier test may have left an engine that plays in real time.
        sound::setManual(true);
        audio().setBGMEnable(false);
        advance(100);
    }

    void TearDown() override
    {
        audio().clearAndReset();
        vestra::Director::getInstance()->reset();
        sound::setManual(false);
        os::setAssetFolder("");
    }

    content::Stereo advance(int milliseconds)
    {
        audio().update(0);
        content::Stereo heard;
        const std::vector<float> samples = sound::advance(milliseconds);
        // The samples come in pairs, left before right, so the count must be even.
        for (size_t i = 0; i < samples.size(); i += 2) {
            heard.left.push_back(samples[i]);
            heard.right.push_back(samples[i + 1]);
        }
        vestra::runQueuedFunctions();
        return heard;
    }

    // The highest sample of the first so many seconds.
    static float highest(const content::Stereo& sound, float seconds)
    {
        float highest = 0;
        // A sound that is shorter than the span is read to its end, and an empty one gives 0.
        for (size_t i = 0; i < sound.size() && i < seconds * content::soundRate; ++i)
            highest = std::max(highest, std::abs(sound.left[i]));
        return highest;
    }

    KivWise& audio() { return *KivWise::getInstance(); }
};

TEST_F(Sounds, areSoftAtTheStartNeverLoudAndAlikeInLoudness)
{
    // Both start beyond the values to be expected, so the first sound replaces them.
    float quietest = 0, loudest = -100;
    for (const std::string& bank : audio().getAllBanks()) {
        for (const auto& event : audio().getEventsByBnk(bank + ".bnk").events) {
            if (bank == "Music")
                continue; // switches, and the pieces that lie below all others
            ASSERT_NE(audio().postEvent(event.name, true).playingID, 0u) << event.name;
            const content::Stereo sound = advance(4000);
            // The second post only serves to ask whether the event still plays after its 4
            // seconds.
            EXPECT_FALSE(audio().postEvent(event.name, false).code == RWReturn::StillPlaying) << event.name << " is too long";
            audio().stop(event.name);
            // What is left of the stopped sound runs out here, so it isn't measured with the next
            // one.
            advance(100);

            EXPECT_LT(content::peak(sound), -6) << event.name;
            // If the first 60 milliseconds reach 0.5, the first 3 must stay below 0.3. A silent
            // start of 60 milliseconds fails too, as 0 isn't below 0.
            EXPECT_LT(highest(sound, 0.003f), 0.6f * highest(sound, 0.06f)) << event.name << " begins too hard";
            const float loudness = content::loudness(sound);
            quietest = std::min(quietest, loudness);
            loudest = std::max(loudest, loudness);
            // The spread is checked as it grows: with -22 and -18.5 it is 3.5 and fails. Sounds
            // after that fail as well, so the first one named is the one to look at.
            EXPECT_LT(loudest - quietest, 3) << event.name << " differs: " << loudness;
        }
    }
    EXPECT_GT(quietest, -30);
}

TEST_F(Sounds, existForAllThatTheGamePosts)
{
    std::vector<std::string> names { "Bottle_full", "Sand_pour_1_3", "Common_click", "Common_popup", "Common_quit",
        "Home_pay_reward", "Home_top_coin_showup", "Home_top_coin_collect", "Act_reward_showup", "Act_reward_collect",
        "Act_custombonus_showup", "Act_custombonus_collect", "Act_top_btfly_showup", "Act_top_btfly_collect",
        "Act_coinpiggy_collect", "au_gameplay_liquid_pourunit0tofull_v1", "au_gameplay_liquid_pourunit0tofull_v2",
        "au_gameplay_liquid_pourunit0tofull_v3", "muteBGM", "unmuteBGM", "muteSFX", "unmuteSFX" };
    // Gives the ten pairs in which the level rises, from 0_1 to 3_4, with three names for each.
    for (int from = 0; from < 4; ++from) {
        for (int to = from + 1; to <= 4; ++to) {
            const std::string levels = std::to_string(from) + "_" + std::to_string(to);
            names.insert(names.end(),
                { "Bottle_waterpour_" + levels, "Bottle_waterpour_" + levels + "_v2",
                    "six_au_gameplay_liquid_pourunit_" + levels });
        }
    }
    for (int combo = 1; combo <= 11; ++combo)
        names.push_back("元素连消" + std::to_string(combo));
    for (const std::string& name : names)
        EXPECT_NE(audio().postEvent(name, true).playingID, 0u) << name;
}

struct Music : Sounds, testing::WithParamInterface<const char*> { };
INSTANTIATE_TEST_SUITE_P(Pieces, Music, testing::Values("Music_home", "Music_level"));

TEST_P(Music, goesOnCalmlyPastItsEndAndIsHeardBesideTheEffects)
{
    // The setup has turned the music off, so it must be on before the piece is posted.
    audio().setBGMEnable(true);
    audio().postEvent(GetParam(), true);
    advance(5000);
    float steepest = 0, loudest = -100;
    // Each second is judged by itself, so a short silence isn't hidden by the loud parts around
    // it.
    for (int second = 0; second < 140; ++second) {
        const content::Stereo sound = advance(1000);
        EXPECT_LT(content::peak(sound), -9);
        loudest = std::max(loudest, content::loudness(sound));
        EXPECT_GT(content::loudness(sound), -60) << "silence at " << second;
        // The largest step between neighbouring samples shows a click, which is a jump in the wave
        // even where the peak is low.
        for (size_t i = 1; i < sound.size(); ++i)
            steepest = std::max(steepest, std::abs(sound.left[i] - sound.left[i - 1]));
    }
    EXPECT_LT(steepest, 0.06f); // no click where it begins again
    EXPECT_NEAR(loudest, -20, 1); // as loud as an effect for a moment, and softer all the time else
}

}
