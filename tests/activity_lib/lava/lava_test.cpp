/*
 * Checks the race over seven stages in two parts. The first tests the plain calculations: how many
 * bots advance from a stage and how many figures jump. The second plays whole rounds: join starts
 * one through its pages, play reports finished levels, and a pop-up shows the outcome and leads to
 * the reward. Rounds survive a launch, so tests relaunch with the clock moved to see which late,
 * lost or offline levels still count.
 */
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/lava/elimination.h"
#include "src/activity_lib/lava/lava_system.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

using namespace actlib;

namespace {

// The random draw is passed in, so its lowest and highest results give both extremes of a stage.
// The high draw is not always the kinder one: of 9 bots in stage 3 it lets 8 advance, the low one
// all 9. No result exceeds the bots there were before.
TEST(LavaElimination, thinsTheCrowdByStageAndPace)
{
    const struct {
        LavaStage stage;
        int withLowDraws, withHighDraws;
    } cases[] {
        { { 1, false, 99, -5 }, 15, 18 },
        { { 1, false, 99, 80 }, 20, 34 },
        { { 1, false, 99, 299 }, 50, 69 },
        { { 1, false, 99, 300 }, 60, 79 },
        { { 2, false, 41, 119 }, 20, 20 },
        { { 2, false, 15, 119 }, 15, 15 },
        { { 3, false, 9, 10 }, 9, 8 },
        { { 3, false, 8, 10 }, 8, 8 },
        { { 4, false, 21, 120 }, 14, 14 },
        { { 4, false, 21, 300 }, 16, 16 },
        { { 5, false, 13, 0 }, 6, 6 },
        { { 6, false, 5, 0 }, 4, 5 },
        { { 6, false, 4, 0 }, 4, 4 },
        { { 7, true, 4, 0, 299 }, 4, 3 },
        { { 7, true, 4, 0, 300 }, 0, 3 },
        { { 7, true, 0, 0 }, 0, 0 },
    };
    for (const auto& [stage, low, high] : cases) {
        SCOPED_TRACE(testing::Message() << "stage " << stage.number << " with " << stage.botsBefore);
        EXPECT_EQ(botsThatAdvance(stage, [](int) { return 0; }), low);
        EXPECT_EQ(botsThatAdvance(stage, [](int count) { return count - 1; }), high);
    }
}

// A few figures stand for a larger crowd. Twelve of them for 17 players all jump when the third
// value is 17 too, but only eleven when it is 12; a lone figure jumps or stays as a whole.
TEST(LavaElimination, neverLetsMoreFiguresJumpThanThereAre)
{
    const std::pair<LavaCrowd, int> cases[] { { { 15, 100, 17, true }, 12 }, { { 12, 17, 17 }, 12 }, { { 12, 17, 12 }, 11 },
        { { 12, 40, 20 }, 10 }, { { 10, 12, 6 }, 6 }, { { 1, 9, 8 }, 1 }, { { 1, 9, 7, false, true }, 0 },
        { { 3, 3, 2, true, true }, 2 } };
    for (const auto& [crowd, jumping] : cases)
        EXPECT_EQ(crowd.figuresThatJump(), jumping) << crowd.figures << " of " << crowd.playersBefore;
}

struct LavaHost : FakeActivityHost, LavaDelegate { };

class LavaRace : public ActivityTest {
protected:
    void launch(const std::string& players = "100")
    {
        race = nullptr;
        host = vestra::makeRef<LavaHost>();
        std::string conf = vestra::FileUtils::getInstance()->getStringFromFile("lavaTreasure.json");
        // Replaces the first "100" of the game's configuration by the number of players. The text
        // has to contain it, as replace throws when find has no result.
        race = LavaSystem::create(writeFile("lava.json", conf.replace(conf.find("100"), 3, players)).c_str());
        race->setDelegate(host);
        race->init(true);
    }

    void popUp()
    {
        race->updateForPopUp([this](CallBackType) { popupsDone++; });
    }

    // Needs a network, and a race that is ready to start. The last second lets the pages finish
    // before levels are played.
    void join()
    {
        popUp();
        press("点击start");
        press("continue");
        press("继续按钮");
        pass(1);
    }

    void play(bool won, int levels = 1)
    {
        for (; levels > 0; levels--)
            race->levelFinished(50, won, true, { { "lava", 1 } });
    }

    vestra::RefPtr<LavaHost> host;
    vestra::RefPtr<LavaSystem> race;
    int popupsDone = 0;
};

TEST_F(LavaRace, isWonWithTheFewestAndTheMostBotsAndPaysOnce)
{
    for (const char* players : { "1", "3", "100" }) {
        becomeNewPlayer();
        launch(players);
        join();
        play(true, 6);
        // Six stages are done, so the next win is the one that brings the reward.
        EXPECT_TRUE(race->hasRewardUnlock(50));
        play(true);
        // A level lost after the seventh win must not take the victory back.
        play(false);
        // The bots at the goal and the player share 10000 by integer division, so three winners
        // would get 3333 each. It is read before the launch below replaces the race.
        const int winners = race->lava().botsThatReached(7) + 1;

        launch(players);
        popUp();
        pass(4);
        press("reward_take");
        pass(1.5F);
        EXPECT_THAT(host->given, testing::ElementsAre("coin:" + std::to_string(10000 / winners))) << players;
        EXPECT_TRUE(closes("lava_赛场"));
        launch(players);
        EXPECT_FALSE(race->isActive());
    }
    // Two for each of the three rounds: one on joining and one on taking the reward.
    EXPECT_EQ(popupsDone, 6);
}

TEST_F(LavaRace, aLostLevelEndsTheRoundAndTheNextBeginsAfterTheCooldown)
{
    launch();
    join();
    play(true, 2);
    play(false);
    // A win after the lost level must not count, so the page still says 3/7.
    play(true);
    popUp();
    EXPECT_TRUE(shows("3/7"));
    press("lava_out");
    pass(1);
    EXPECT_FALSE(race->isActive());
    race->runtime->showStartupPage({});
    EXPECT_TRUE(shows("lava_cooldown"));
    press("ok");

    // One minute more than half an hour, which is enough for the cooldown to be over.
    skip(31 * 60);
    race->init(true);
    join();
    EXPECT_EQ(race->lava().saved().getCurrentStage(), 0);
    // The 100 players without the player himself.
    EXPECT_EQ(race->lava().racers().size(), 99U);
    EXPECT_THAT(host->given, testing::IsEmpty());
}

TEST_F(LavaRace, eachOpeningShowsOneJumpUntilTheRaceIsDecided)
{
    launch();
    join();
    play(true, 3);
    // Three wins are waiting, and each opening moves the figure by one pillar. The fourth finds
    // nothing new and stays at 3.
    for (const int pillar : { 1, 2, 3, 3 }) {
        race->showDetailPage({});
        pass(4);
        EXPECT_TRUE(shows("3/7"));
        EXPECT_EQ(race->lava().saved().getProgressUpdated(), pillar);
        press("lava_goal");
        pass(1);
    }
    play(true, 4);
    popUp();
    EXPECT_TRUE(shows("lava_won"));
    // A decided race doesn't wait for further openings: the progress goes from 3 straight to 7.
    EXPECT_EQ(race->lava().saved().getProgressUpdated(), 7);
}

TEST_F(LavaRace, isWonByALevelWhosePageWasLeftOnlyAfterTheEnd)
{
    launch();
    join();
    play(true, 6);
    // An hour more than a day. The reward is no longer promised before a level, yet a seventh win
    // that is reported now still counts. After three days the race is lost instead.
    skip(secondsPerDay + secondsPerHour);
    launch();
    EXPECT_FALSE(race->hasRewardUnlock(50));
    play(true);
    popUp();
    pass(4);
    press("reward_take");
    pass(1.5F);
    EXPECT_THAT(host->given, testing::SizeIs(1));
    race->init(true);
    EXPECT_FALSE(race->runtime->roundIsValid());
}

TEST_F(LavaRace, isLostWhenItsTimeIsUp)
{
    launch();
    join();
    play(true, 6);
    skip(3 * secondsPerDay);
    launch();
    popUp();
    press("lava_out");
    pass(1);
    EXPECT_THAT(host->given, testing::IsEmpty());
    race->init(true);
    EXPECT_FALSE(race->runtime->roundIsValid());
}

TEST_F(LavaRace, startsOnlyWithANetworkButIsWonWithout)
{
    isOnline = false;
    launch();
    popUp();
    press("点击start");
    EXPECT_TRUE(shows("activity_needs_network"));
    pass(4);
    EXPECT_FALSE(race->runtime->roundIsValid());
    isOnline = true;
    // The start was pressed while offline and is not pressed again: the round begins by itself
    // once there is a network.
    pass(1);
    isOnline = false;
    play(true, 7);
    EXPECT_TRUE(race->runtime->userData->isWon());
}

TEST_F(LavaRace, goesOnAfterAWinWithTheDateAhead)
{
    // The wrong date is met once without any network and once with a time server that contradicts
    // it. In both cases the timeout has to wait.
    for (const bool hasNetwork : { false, true }) {
        becomeNewPlayer();
        launch();
        join();
        play(true, 3);
        isOnline = hasNetwork;
        ActivityPlatform::get().isDateRefuted = [=] { return hasNetwork; };
        skip(2 * secondsPerDay);
        launch();
        play(true);
        EXPECT_FALSE(race->runtime->detailPageWanted) << "Closing that page would end the race.";
        skip(-2 * secondsPerDay);
        ActivityPlatform::get().isDateRefuted = [] { return false; };
        isOnline = true;
        launch();
        // Three wins before, one on the wrong date and three now make the seven stages, so the
        // level in between must have counted.
        play(true, 3);
        EXPECT_TRUE(race->runtime->userData->isWon());
    }
}

TEST_F(LavaRace, isNotWonByLevelsOfALaterDay)
{
    launch();
    join();
    play(true, 2);
    isOnline = false;
    skip(4 * secondsPerDay);
    launch();
    // With the two from before these would be seven wins, but four days later they come too late,
    // even though no network confirms the date.
    play(true, 5);
    EXPECT_FALSE(race->runtime->userData->isWon());
}

}
