// The tile pass and Ruzi Fortune in the whole game.
#include "app/screen_reader.h"
#include "platform/base/random.h"
#include "src/activity_lib/ruzi_fortune/ruzi_data.h"
#include "src/activity_lib/tile_pass/tile_pass_data.h"
#include "src/kivutils/node_helpers.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "tests/marbo_proj/support/played_project.h"

using namespace z5;

namespace {

class PassAndSpin : public PlayedProject {
protected:
    static constexpr int friday = 6; // Of March 2026.

    // The date is set before a test launches anything, so that both activities are open unless the
    // test chooses another day.
    PassAndSpin() { setDay(friday); }

    static void setDay(int day, int hour = 12, int minute = 0)
    {
        std::tm date {};
        // Days beyond 31 are carried into the next months: 32 is 1 April and 70 is 9 May.
        date.tm_year = 126, date.tm_mon = 2, date.tm_mday = day, date.tm_hour = hour, date.tm_min = minute;
        os::clock::freeze(static_cast<double>(os::clock::fromLocalTime(date)));
    }

    // Only these two have an entry, so that no other popup gets in the way.
    void launchAt(std::optional<int> level = {})
    {
        allowsOffers = true;
        replaceFile("actConf.json", R"({"RuziFortune": {"side": "left", "order": "6", "days": "5-7", "perLevel": "3"},
                                        "TilePass": {"side": "left", "order": "8", "perLevel": "1"}})");
        // Written before the launch, so that neither activity starts with its introduction.
        passSave().setTutorialFinished();
        spinSave().setIsNewUser(false);
        launch(level);
        feature<IGamePlayFeature>().saveNow();
        z5DataCenter::getInstance()->saveDataNoDelay();
        pass(1);
    }

    // Goes through launchAt(), which writes the table of activities again. A test with a table of
    // its own has to use kill() and launch() instead.
    void relaunch()
    {
        kill();
        launchAt();
    }

    void openEntry(ActivityType type)
    {
        // The entry is looked up by the name of its node, since the text on it changes with time
        // and progress. If several nodes bear the name, the last one visited is tapped.
        const std::string slot = std::string(manager().adapterOf(type)->row.name) + "入口";
        vestra::Node* found = nullptr;
        kivutils::iterateNode(
            director->getRunningScene(), [&](vestra::Node* node) { found = node->getName() == slot ? node : found; });
        // This leaves only openEntry(). The calling test runs on after the failure.
        ASSERT_TRUE(found) << slot;
        tap(found->convertToWorldSpace({}));
        pass(1);
    }

    static ActivityManager& manager() { return *ActivityManager::getInstance(); }
    static bool isActive(ActivityType type) { return manager().adapterOf(type)->isActive(); }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    // Each call makes a new object, so none is carried over a kill.
    static actlib::TPUserData passSave() { return actlib::TPUserData("TilePass"); }
    static actlib::RuziUserData spinSave() { return actlib::RuziUserData("RuziFortune"); }
};

TEST_F(PassAndSpin, theWheelAddsDogCoinsToItsPrizeAlsoWhenTheGameIsKilledBeforeTheTap)
{
    launchAt(43);
    press("点击start");
    pass(1);
    // The round of Ruzi Fortune is begun and saved first. The new table, which adds the wheel, is
    // read at the next launch.
    kill();
    replaceFile("actConf.json", R"({"RuziFortune": {"side": "left", "days": "5-7"}, "Roulette": {"side": "right"}})");
    for (const bool isTaken : { false, true }) {
        stored().setBoolForKey("RouletteFirstTime", true); // The first spin always wins the same.
        // Gives the second turn of the loop its free spin too.
        stored().setIntegerForKey("RouletteLastOpenDayOpenTimes", 0);
        const int before = spinSave().getCntResourcesGot();
        launch();
        press("wheel_free_spin");
        // The prize is on show by now. Without the tap the kill leaves it unclaimed, and the 4 dog
        // coins must still arrive, once.
        pass(7);
        if (isTaken)
            press("reward_take");
        kill();
        launch();
        EXPECT_EQ(spinSave().getCntResourcesGot() - before, 4) << isTaken;
        // Leaves no game running, since the loop begins with a launch.
        kill();
    }
}

TEST_F(PassAndSpin, fifteenWinsBeforeOneReturnHomeAllCount)
{
    launchAt(43);
    press("点击start");
    pass(1);
    press("关闭按钮");
    pass(1);
    EXPECT_TRUE(shows("2d 11h")) << "the entry counts to the end of the weekend, however late the round began";
    for (int level = 43; level < 58; level++)
        manager().onLevelFinished({ .levelId = level, .won = true, .isDoubleCollect = level == 57 });
    // 14 wins give one key each and the doubled last one gives two.
    EXPECT_EQ(passSave().getCntResourcesGot(), 16);
    // 5 to begin with, then 3 per win times the streak: 1, 2, 3, then 5 for eleven wins, and twice
    // 5 for the doubled last one. That is 5 + 3 × 71 = 218.
    EXPECT_EQ(spinSave().getCntResourcesGot(), 5 + 3 * (1 + 2 + 3 + 11 * 5 + 2 * 5));

    bool hasEnded = false;
    settlementChain.run(manager().getGameOverTaskList({}), [&] { hasEnded = true; });
    pass(1);
    // The game comes to the foreground while the chain is still running, which must not keep it
    // from its end.
    manager().getGameEnterForegroundTaskList();
    pass(7);
    EXPECT_TRUE(hasEnded);
    EXPECT_TRUE(shows("x5"));
    EXPECT_TRUE(shows("7")) << "rewards of the pass that wait";
}

TEST_F(PassAndSpin, theSpinnerComesEachWeekendAndThePassEachMonth)
{
    // One minute before the weekend there is no spinner yet. At midnight it is there, with almost
    // three full days left.
    setDay(friday - 1, 23, 59);
    launchAt(43);
    EXPECT_FALSE(isActive(ActivityType::ruziFortune));
    setDay(friday, 0);
    relaunch();
    press("点击start");
    EXPECT_TRUE(shows("2d 23h"));

    // Visits in this order: Sunday, the Tuesday before, the Monday after, the next Friday. A round
    // with its 5 spins is kept until a new weekend replaces it. Then the count is 0 until the
    // player starts.
    const struct {
        int day;
        bool hasRound;
    } checks[] { { friday + 2, true }, { friday - 3, true }, // The clock was set back.
        { friday + 3, true }, // The round waits for the player.
        { friday + 7, false } };
    for (const auto& [day, hasRound] : checks) {
        setDay(day);
        relaunch();
        EXPECT_TRUE(isActive(ActivityType::ruziFortune)) << day;
        EXPECT_EQ(spinSave().getCntResourcesGot(), hasRound ? 5 : 0) << day;
    }
    EXPECT_TRUE(shows("ruzi_invitation"));
    press("关闭按钮");

    setDay(32);
    const int before = coins();
    pass(1.5F);
    manager().checkUpdateActivitys();
    openEntry(ActivityType::tilePass);
    press("关闭按钮");
    press("reward_take");
    pass(4);
    EXPECT_EQ(coins() - before, 20);
    // The settled season is closed, and the next one begins only with the following check.
    EXPECT_FALSE(isActive(ActivityType::tilePass));
    manager().checkUpdateActivitys();
    // From noon on 1 April to the end of the month it is 29 and a half days, less the moments that
    // have passed.
    EXPECT_TRUE(shows("29d 11h"));
}

TEST_F(PassAndSpin, aSeasonThatIsOverSettlesByItself)
{
    launchAt(43);
    press("点击start");
    press("关闭按钮");
    for (int level = 43; level < 48; level++)
        manager().onLevelFinished({ .levelId = level, .won = true });
    setDay(70); // Keys count for the old season until it is settled.
    manager().onLevelFinished({ .levelId = 48, .won = true });
    EXPECT_EQ(passSave().getCntResourcesGot(), 6);

    // An unconfirmed date is not enough to end a season, as the clock may be wrong. Only the
    // confirmed one brings up the page.
    for (const bool isConfirmed : { false, true }) {
        actlib::ActivityPlatform::get().isDateConfirmed = [=] { return isConfirmed; };
        settlementChain.run(manager().getGameOverTaskList({}), [] {});
        pass(3);
        EXPECT_EQ(shows("pass_title"), isConfirmed);
    }
    press("关闭按钮");
    press("reward_take");
    pass(4);
    manager().checkUpdateActivitys();
    EXPECT_EQ(passSave().getCntResourcesGot(), 0);
    EXPECT_TRUE(isActive(ActivityType::tilePass));
}

TEST_F(PassAndSpin, aSeasonThatIsOverShowsItsPageOnlyForWhatIsLeftAndSellsNothing)
{
    for (const bool isAnythingLeft : { true, false }) {
        becomeNewPlayer();
        setDay(friday);
        launchAt(26);
        passSave().updateProgress(2, 0);
        // Progress of 2 leaves a reward to collect. Marked as claimed, it leaves nothing, and the
        // season has to change without showing its page.
        if (!isAnythingLeft)
            passSave().rewardClaimed(1, true);
        setDay(32);
        actlib::ActivityPlatform::get().isDateConfirmed = [] { return true; };
        settlementChain.run(manager().getGameOverTaskList({}), [] {});
        pass(3);
        EXPECT_EQ(screen_reader::shows("pass_title"), isAnythingLeft);
        // A pass bought now would be for a season that is over.
        EXPECT_FALSE(screen_reader::findButton("点击激活"));
        if (!isAnythingLeft) {
            EXPECT_TRUE(shows("29d 11h")) << "the next season has begun";
            EXPECT_EQ(passSave().getCntClaimed(), 0);
        }
    }
}

TEST_F(PassAndSpin, aSpinPaysItsStepOnceWheneverTheGameIsKilled)
{
    launchAt(43);
    press("点击start");
    // The kills fall from the very moment of the press to well after the wheel has stopped. Even
    // at 0 seconds the step must be counted and paid.
    for (const float seconds : { 0.F, 1.F, 2.4F, 2.9F, 3.4F, 6.F }) {
        relaunch();
        // The same position for each turn: step 1 with 14 bones and a single spin, which with this
        // seed completes the step.
        spinSave().updateStepIndex(1);
        spinSave().setCurBoneCnt(14);
        spinSave().setCntWithoutBigReward(0);
        spinSave().someResourcesGot(1);
        const int before = coins();
        openEntry(ActivityType::ruziFortune);
        os::seedRandom(3);
        press("转动按钮");
        pass(seconds);
        relaunch();
        EXPECT_EQ(spinSave().getStepIndex(), 2) << seconds;
        EXPECT_EQ(coins() - before, 20) << seconds;
    }
}

TEST_F(PassAndSpin, aCardPackFromTheSpinnerEndsTheSpinningByItselfAndThenOpensOverIt)
{
    launchAt(43);
    press("点击start");
    relaunch();
    // One bone is enough to show the reward here, and 20 spins are plenty to go on with, so it is
    // not a lack of spins that ends the spinning.
    spinSave().updateStepIndex(6);
    spinSave().setCurBoneCnt(69);
    spinSave().someResourcesGot(20);
    openEntry(ActivityType::ruziFortune);
    os::seedRandom(3);
    const vestra::Vec2 button = screen_reader::findButton("转动按钮").value();
    // The button is held down, which would keep the wheel spinning for as long as there are spins.
    touch(Phase::Began, button);
    pass(3);
    letGo(button);
    EXPECT_FALSE(pressIfThere({ "点击卡包" })) << "the reward is seen first";
    pass(3);
    const int left = spinSave().getCntResourcesGot();
    pass(6);
    // No spin is used up in six more seconds: the reward has ended the spinning.
    EXPECT_EQ(spinSave().getCntResourcesGot(), left);
    press("点击卡包");
}

TEST_F(PassAndSpin, aBoughtPassAndItsRewardsSurviveAKill)
{
    launchAt(26);
    const int lives = feature<ILifeFeature>().getMaxLifeCount();
    openEntry(ActivityType::tilePass);
    press("点击激活");
    press("点击购买");
    EXPECT_TRUE(shows("purchase_continue"));
    relaunch();
    EXPECT_TRUE(manager().isTilePassActivated());
    EXPECT_EQ(feature<ILifeFeature>().getMaxLifeCount(), 8);

    const int before = coins();
    // The first tap collects 300. After the relaunch the same tap must find nothing more to
    // collect, so the sum stays at 300.
    for (int launches = 0; launches < 2; launches++) {
        openEntry(ActivityType::tilePass);
        const vestra::Size screen = director->getWindowSize();
        // The reward is hit by its place on the page, so a change of the layout has to be followed
        // here.
        tap({ screen.width / 2 + 289, screen.height - 825 });
        relaunch();
        EXPECT_EQ(coins() - before, 300);
    }
    // 1 April: the extra lives go with the season they were bought for.
    setDay(32);
    manager().checkUpdateActivitys();
    EXPECT_EQ(feature<ILifeFeature>().getMaxLifeCount(), lives) << "the season is over";
}

}
