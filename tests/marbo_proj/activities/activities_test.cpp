/*
 * Tests the activities at two depths. ManagedActivities drives the manager with a table of three
 * rows, sample systems and configuration files written by the test, while ActivitiesInTheGame
 * launches the whole game and goes through its features, buttons and stored data. Time is an input
 * in both: tests move the clock to open and close events, and pass() lets animations and tasks
 * run. Several in-game tests kill and relaunch the game, then compare coins with an earlier count,
 * which shows whether a reward was lost or paid twice.
 */
#include "src/activity_lib/daily_task/daily_task_system.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/activities/framework_adapter.h"
#include "src/marbo_proj/activities/host/activity_host.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/activity_lib/support/sample_activity.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

using namespace z5;
using testing::ElementsAre;

namespace {

// --- The manager, with sample activities in the rows of real ones -----------------------------------------------------

vestra::RefPtr<ActBaseDelegateImpl> makeSampleAdapter(const ActivityRow& row, ActivityContext& context)
{
    return vestra::makeRef<AdapterOf<sample::System>>(row, context);
}

struct ReachedLevel : ActivityHost {
    int getMaxLevelID() override { return 50; }
    void saveData() override { }
};

class ManagedActivities : public ActivityTest {
protected:
    // Socks run every day, the cauldron from Wednesday to Friday.
    void launch(json11::Json::object rules)
    {
        rules["name"] = "socks";
        socksFile = writeFile("socks.json", sample::configuration(rules));
        rules["name"] = "cauldron";
        cauldronFile = writeFile("cauldron.json", sample::configuration(rules));
        // The rows point into socksFile and cauldronFile through c_str(). The strings are members
        // so that they outlive this call, and they must not change while the rows are in use.
        rows = { { ActivityType::lavaTreasure, "LavaTreasure", makeSampleAdapter, "leaf", "no such file.json" },
            { ActivityType::socks, "Socks", makeSampleAdapter, "leaf", socksFile.c_str() },
            { ActivityType::magicCauldron, "MagicCauldron", makeSampleAdapter, "leaf", cauldronFile.c_str() } };
        manager().setUp({ &host, rows }, true);
        manager().setNodes({ .activityScenes = scene.get(), .leftColumn = { addAnchor(1500), addAnchor(1300) } });
    }

    vestra::Node* addAnchor(float y)
    {
        vestra::Node* anchor = anchors.emplace_back(vestra::Node::create());
        anchor->setPosition(120, y);
        scene->addChild(anchor);
        return anchor;
    }

    // Goes anchor by anchor, so an entry at the first anchor (1500) comes before one at the second
    // (1300). The ElementsAre checks rely on that order.
    std::vector<std::string> entries() const
    {
        std::vector<std::string> names;
        for (const auto& anchor : anchors) {
            for (const auto& slot : anchor->getChildren())
                names.push_back(slot->getName());
        }
        return names;
    }

    void run(const Tasks& tasks)
    {
        // The runs share one chain, so a new list can arrive while an earlier one is still going.
        // chainsEnded counts the end callbacks.
        settlementChain.run(tasks, [this] { chainsEnded++; });
    }

    static ActivityManager& manager() { return *ActivityManager::getInstance(); }
    static int tokensOf(const std::string& name) { return actlib::Stored<int>(name + ".resource.got"); }

    ReachedLevel host;
    std::string socksFile, cauldronFile;
    std::vector<ActivityRow> rows;
    vestra::RefVector<vestra::Node> anchors;
    int chainsEnded = 0;
};

TEST_F(ManagedActivities, fifteenWinsAreSettledAndTheChainEndsDespiteAReturnFromTheBackground)
{
    launch({ { "durationRound", "3d" }, { "durationCycle", "3d" } });
    EXPECT_FALSE(manager().adapterOf(ActivityType::lavaTreasure)) << "its file is missing";
    // Levels 35 to 49 are fifteen wins. Socks give 1 token a win and the cauldron 5, hence 15 and
    // 75.
    for (int level = 35; level < 50; level++)
        manager().onLevelFinished({ .levelId = level, .won = true });
    EXPECT_EQ(tokensOf("socks"), 15);
    EXPECT_EQ(tokensOf("cauldron"), 75);

    run(manager().getGameOverTaskList({}));
    pass(0.8F);
    setClock("2026-03-07 09:00"); // The cauldron's days end while its tokens fly.
    // Two more lists arrive before the first has had its full time, yet each of the three runs
    // must report its end, or whoever waits for that callback would wait forever.
    run(manager().getGameEnterForegroundTaskList());
    run(manager().getGameOverTaskList({}));
    pass(10);
    EXPECT_EQ(chainsEnded, 3);
}

TEST_F(ManagedActivities, anActivityComesOnItsDaysAndBeginsAfreshEachWeek)
{
    launch({ { "durationRound", "3d" }, { "durationCycle", "3d" }, { "roundsInCycle", "1" } });
    manager().onLevelFinished({ .levelId = 49, .won = true });
    EXPECT_THAT(entries(), ElementsAre("Socks入口", "MagicCauldron入口"));
    // Sixty hours are the rest of Wednesday from noon and the whole of Thursday and Friday: 12 +
    // 24 + 24.
    EXPECT_EQ(manager().adapterOf(ActivityType::magicCauldron)->secondsLeftOfDays(), 60 * 3600);
    setClock("2026-03-07 00:00");
    manager().onLevelFinished({ .levelId = 49, .won = true });
    EXPECT_THAT(entries(), ElementsAre("Socks入口"));
    EXPECT_EQ(tokensOf("cauldron"), 5);
    setClock("2026-03-11 00:00");
    manager().onLevelFinished({ .levelId = 49, .won = true, .isDoubleCollect = true });
    EXPECT_THAT(entries(), ElementsAre("Socks入口", "MagicCauldron入口"));
    // The doubled win is worth 10 on an emptied count; with last week's 5 kept it would be 15.
    EXPECT_EQ(tokensOf("cauldron"), 10);
}

TEST_F(ManagedActivities, aDeclinedPopupLetsTheChainGoOnAndAnEnteredOneStopsIt)
{
    launch({ { "needUserStart", "1" } });
    Tasks tasks = manager().getGameLaunchTaskList(true);
    // Stands at the end of the list and fails the test if entering an activity does not stop the
    // chain. The end callback still has to come once.
    tasks.push_back(instantTask("last", [] { ADD_FAILURE() << "the chain went on"; }));
    run(tasks);
    press("关闭按钮");
    pass(1);
    press("点击start");
    pass(1);
    press("关闭按钮");
    pass(1);
    EXPECT_EQ(chainsEnded, 1);
    // The popup closed first was the cauldron's and the one entered was the socks', so only the
    // socks have a round.
    EXPECT_TRUE(manager().adapterOf(ActivityType::socks)->hasRunningRound());
    EXPECT_FALSE(manager().adapterOf(ActivityType::magicCauldron)->hasRunningRound());
}

TEST_F(ManagedActivities, holidaysAndDoublingFollowTheClock)
{
    launch({});
    manager().getDataInterface(&host);
    EXPECT_FALSE(manager().isHolidayOpen());
    setClock("2026-11-01 23:59");
    EXPECT_EQ(manager().getHolidayType(), HolidayType::halloween);
    manager().addDoubleCollectedTime(600);
    manager().addDoubleCollectedTime(3600);
    // Times add up: 600 s and 3600 s are 4200 s, or 1h 10m. Skipping just as much from 23:59
    // reaches 01:09 on the next day, when both the doubling and the holiday are over.
    EXPECT_EQ(manager().getDoubleCollectedInfo().timeText, "1h 10m");
    skip(4200);
    EXPECT_FALSE(manager().isHolidayOpen());
    EXPECT_FALSE(manager().getDoubleCollectedInfo().isActive);
}

// --- In the whole game ------------------------------------------------------------------------------------------------

class ActivitiesInTheGame : public ProjectFixture, public ScreenDriver {
protected:
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static const DailyTaskSavedData& daily() { return DailyTaskNewSystem::getInstance()->savedData(); }
    static ActivityManagerDelegate& host() { return dynamic_cast<ActivityManagerDelegate&>(feature<IActvityFeature>()); }

    // A failed ASSERT_TRUE leaves only this helper; the calling test goes on.
    void openTasks()
    {
        pass(1);
        press("unlocked");
        ASSERT_TRUE(shows("daily_title"));
    }
};

// Each event with the start of its cycle, if that follows the calendar. The others count down to the end of their days.
TEST_F(ActivitiesInTheGame, aLaunchWithAWrongDateLeavesAllEventsAsTheyWere)
{
    constexpr int day = 86400, monday = 1'772'452'800; // 2026-03-02 12:00 in UTC.
    // Takes a picture of the active events. The value is 0 where only presence counts, and the
    // start of the cycle for the five events listed below, so two pictures differ if an event
    // appears, vanishes or restarts its cycle.
    const auto events = [](bool isDateConfirmed) {
        actlib::ActivityPlatform::get().isDateConfirmed = [=] { return isDateConfirmed; };
        ActivityManager::getInstance()->checkUpdateActivitys();
        std::map<std::string, actlib::Stamp> found;
        for (const ActivityRow& row : activityTable()) {
            if (ActivityManager::getInstance()->adapterOf(row.type)->isActive())
                found[row.name] = 0;
        }
        for (const auto& [name, key] : { std::pair("CloverTreasure", "cloverTreasure"), { "LavaTreasure", "lavaTreasure" },
                 { "StarsRush", "starsRush" }, { "ShoppingCartRush", "shoppingCartRush" }, { "Socks", "socks" } }) {
            if (found.contains(name))
                found[name] = actlib::ALBaseUserData(key).getTSCycleStarted();
        }
        return found;
    };
    for (int weekday = 0; weekday < 7; weekday++) {
        becomeNewPlayer();
        os::clock::freeze(monday + weekday * day);
        allowsOffers = true;
        launch(60);
        const auto before = events(true);
        // Without this, two empty pictures would be equal and prove nothing.
        EXPECT_GT(before.size(), 8U);
        for (const int days : { 365, -365, 100, 40 }) {
            // The clock jumps away and back by the same amount, with one visit under an
            // unconfirmed date in between. A lasting change made by that visit shows up as a
            // difference from the first picture.
            os::clock::shiftWall(days * day);
            events(false);
            os::clock::shiftWall(-days * day);
            EXPECT_EQ(events(true), before) << weekday << " after a visit in " << days << " days";
        }

        // 35 days are five whole weeks, so the weekday is the same. Cycle starts may have moved
        // on, hence only the number of events is compared.
        os::clock::shiftWall(35 * day);
        EXPECT_THAT(events(true), testing::SizeIs(before.size())) << weekday << " at the first look after five weeks";
    }
}

TEST_F(ActivitiesInTheGame, aTaskIsPaidOnceWhateverFrameOfItsClaimIsKilled)
{
    for (const float seconds : { 0.F, 0.2F, 0.27F, 0.5F }) {
        becomeNewPlayer();
        joinGroup(67); // Its tasks are not drawn, so only the first is ready.
        launch(12);
        openTasks();
        // Stores the starting state, so that a difference in coins after the kill comes from the
        // claim.
        z5DataCenter::getInstance()->saveDataNoDelay();
        const int before = coins();
        press("btn_get_reward");
        pass(seconds);
        kill();
        launch();
        // Coins and the claim mark must agree after the relaunch: 10 with the mark, nothing
        // without it. An early kill may lose both together, but by 0.5 s the claim has to be
        // stored.
        EXPECT_EQ(coins() - before, daily().tasks.at(1).claimed ? 10 : 0) << seconds;
        EXPECT_TRUE(seconds < 0.5F || daily().tasks.at(1).claimed);
        kill();
    }
}

TEST_F(ActivitiesInTheGame, allTasksOpenTheChestAndTheEntryComesBackTomorrow)
{
    launch(12);
    // Iterates over a copy, as the events sent in the loop can change the saved tasks.
    for (const auto& [id, task] : std::map(daily().tasks))
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID { id }, 1000);
    openTasks();
    press("btn_big_reward");
    EXPECT_TRUE(shows("daily_chest_locked"));
    for (int task = 0; task < 4; task++) {
        press("btn_get_reward");
        pass(4);
    }
    // Counted after the four task rewards, so the 50 below are the chest's alone.
    const int before = coins();
    press("btn_big_reward");
    pass(3);
    press("reward_take");
    pass(8);
    EXPECT_EQ(coins() - before, 50);
    EXPECT_TRUE(closes("每日任务活动_活动入口"));

    kill();
    os::clock::shiftWall(actlib::secondsPerDay);
    launch();
    EXPECT_EQ(daily().dayIndex, 1);
    openTasks();
    EXPECT_TRUE(shows("1/4"));
}

TEST_F(ActivitiesInTheGame, whatTheLastListHasEarnedIsPaidOnceWithTheNext)
{
    struct Case {
        std::vector<int> tasks; // Completed, beside the first.
        int level, coins;
    };
    constexpr int chest = 50;
    // In the third case the whole list is complete: 20 for task 4, 50 for tasks 5 and 12 together
    // and 50 for the chest make 120. Task 4 pays 20 at level 12 but nothing at level 10.
    for (const Case& given : { Case { {}, 12, 0 }, { { 4 }, 12, 20 }, { { 4, 5, 12 }, 12, 20 + 50 + chest }, { { 4 }, 10, 0 } }) {
        becomeNewPlayer();
        joinGroup(67);
        launch(given.level);
        pass(1);
        for (const int id : given.tasks)
            feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID { id }, 1000);
        pass(1.1F);
        const int before = coins();
        feature<IGamePlayFeature>().saveNow();
        os::clock::shiftWall(7 * actlib::secondsPerDay);
        // The second launch must find the same gain, or the reward was paid again.
        for (int launches = 0; launches < 2; launches++) {
            kill();
            launch();
            EXPECT_EQ(coins() - before, given.coins);
        }
    }
}

TEST_F(ActivitiesInTheGame, rewardsAreStoredBeforeTheyFlyAndOwedOnesArePaidAtTheLaunch)
{
    launch(12);
    pass(1);
    const int before = coins();
    host().giveRewardToCoin({ 100, 100 }, 70, ActivityType::socks, {});
    host().giveRewardSilently("reward_double", "1h30m", ActivityType::socks, true);
    host().giveRewardSilently("life", "20m45s", ActivityType::socks, true);
    actlib::owed::add({ { .reward = "coin", .cnt = "5" } });
    // No time passes after the gifts, so the kill comes before any coin can land. The 70 given and
    // the 5 owed make 75 at the first launch, and still 75 at the second.
    for (int launches = 0; launches < 2; launches++) {
        kill();
        launch();
        EXPECT_EQ(coins() - before, 75);
    }
    // 1h30m is 5400 s and 20m45s is 1245 s; the margin of 40 allows for time that ran meanwhile.
    EXPECT_NEAR(feature<IActvityFeature>().getDoubleCollectInfo().secondsLeft, 5400, 40);
    EXPECT_NEAR(feature<ILifeFeature>().getLifeSeconds(), 1245, 40);
}

TEST_F(ActivitiesInTheGame, offersAreBoughtAndRemembered)
{
    launch(12);
    std::vector<bool> answers;
    const auto keep = [&](bool success) { answers.push_back(success); };
    host().onPurchaseNoAds(keep);
    pass(3);
    host().onPurchaseEndlessTreasure(ActivityType::socks, 1, keep);
    pass(3);
    EXPECT_THAT(answers, ElementsAre(true, false));
    // The purchase without ads is booked under goldPurchase, not under simpleNoAds.
    EXPECT_GT(host().getActivityTotalPay(ActivityType::goldPurchase), 0);
    EXPECT_EQ(host().getActivityTotalPay(ActivityType::simpleNoAds), 0);
    EXPECT_EQ(host().getAllActivityLastPurchaseTime(ActivityType::simpleNoAds), 0);
    EXPECT_GT(host().getAllActivityLastPurchaseTime(ActivityType::goldPurchase), 0);
}

TEST_F(ActivitiesInTheGame, everyOfferAsksTheStoreForItsOwnProduct)
{
    struct Store : Registered<IBillingService> {
        void purchase(const std::string& productId, std::function<void(bool)> done) override
        {
            // Keeps what follows the first dot. Without a dot, npos + 1 wraps to 0 and the whole
            // id is kept.
            asked.push_back(productId.substr(productId.find('.') + 1));
            done(false);
        }
        std::vector<std::string> asked;
    };
    launch(12);
    Store store;
    for (const int tier : { 0, 2, 9 })
        host().onPurchasePiggyBank(tier, {});
    host().onPurchaseEndlessTreasure(ActivityType::islandTreasure, 1, {});
    host().onPurchaseEndlessTreasure(ActivityType::endlessEnergy, 3, {});
    host().onPurchasePromote(ActivityType::ruziFortune, 2, 3, {});
    host().onPurchasePromote(ActivityType::ruziFortune, 2, 4, {}); // There is no such step.
    host().onPurchasePromote(ActivityType::magicCauldron, 1, 0, {});
    host().onPurchasePromote(ActivityType::hiddenTemple, 3, 1, {});
    // Tiers 0, 2 and 9 ask for 1, 2 and 7, so they are held within a range. Steps count from 0 but
    // ids from 1: pack 2 with step 3 becomes spade_pack2_4. Step 4 asks for nothing, hence eight
    // ids from nine calls.
    EXPECT_THAT(store.asked,
        ElementsAre("piggy_bank1", "piggy_bank2", "piggy_bank7", "island_treasure_1", "infinite_treasure_3", "spade_pack2_4",
            "magic_pack1_1", "tokens_pack3_2"));
}

TEST_F(ActivitiesInTheGame, activitiesLearnWhichBoostersAreOpen)
{
    launch(6);
    EXPECT_THAT(host().getUnlockPreGameItem(), ElementsAre("锤子4消", "时间增加"));
    EXPECT_THAT(host().getUnlockInGameItem(), ElementsAre("魔棒", "刷新", "锤子", "时间冻结"));
}

}
