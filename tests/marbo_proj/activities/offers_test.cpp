// The star chest, the wheel and the offers in the whole game, by taps.
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/endless_energy/endless_energy_model.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/marbo_proj/support/played_project.h"
#include "tests/support/log_lines.h"

#include <algorithm>

using namespace z5;

namespace {

// Lets the test decide how and when a payment ends.
struct SlowStore : Registered<IBillingService> {
    // Nothing is answered here: the payment stays open until the test calls answer, which may be
    // long after the page that asked has closed.
    void purchase(const std::string& productId, std::function<void(bool)> done) override
    {
        products.push_back(productId);
        // A further purchase replaces the callback, so only the latest one can be answered.
        answer = std::move(done);
    }

    std::vector<std::string> products;
    // Empty until the first purchase. A call before that throws std::bad_function_call.
    std::function<void(bool)> answer;
};

class PlayedOffers : public PlayedProject {
protected:
    // Days of March 2026, to be passed to setDay().
    static constexpr int wednesday = 4, friday = 6;

    static void setDay(int dayOfMarch)
    {
        std::tm noon {};
        // tm counts years from 1900 and months from 0, so this is March 2026. Some tests pass days
        // such as -20 or 370 and rely on the conversion to carry them into other months and years.
        // Noon leaves half a day until the date changes.
        noon.tm_year = 126, noon.tm_mon = 2, noon.tm_mday = dayOfMarch, noon.tm_hour = 12;
        os::clock::freeze(static_cast<double>(os::clock::fromLocalTime(noon)));
    }

    // A new player, for whom only this activity has a place on the home page.
    void launchWith(const std::string& activity, int level, int dayOfMarch = wednesday)
    {
        // Some tests launch several times, so each launch has to begin without the progress of the
        // one before.
        becomeNewPlayer();
        allowsOffers = true;
        std::string error;
        const auto sheets = json11::Json::parse(packagedSheets, error);
        // The table is cut from the packaged text, not from the file, which an earlier call may
        // already have reduced to another activity.
        replaceFile("actConf.json", json11::Json(json11::Json::object { { activity, sheets[activity] } }).dump());
        // The date has to stand before the launch, because it decides which activities are open.
        setDay(dayOfMarch);
        launch(level);
        // Saved at once, so that a kill early in the test brings back this player and these coins.
        z5DataCenter::getInstance()->saveDataNoDelay();
        feature<IGamePlayFeature>().saveNow();
        // Read before any time passes, so that a reward paid in the first second also shows in
        // gained().
        coinsAtFirst = coins();
        pass(1);
    }

    // Keeps the player, the table and coinsAtFirst, so gained() goes on counting across kills and
    // shows a reward that is paid a second time.
    void relaunch()
    {
        kill();
        launch();
        pass(1);
    }

    // The second tap reaches the button only if it is still there. Whatever the button starts must
    // nevertheless happen once.
    void tapTwice(const std::string& name)
    {
        press(name);
        pressIfThere({ name });
    }

    static void win(int levels, int stars)
    {
        // The same level is reported each time, since only the number of wins and their stars
        // matter here.
        for (int level = 0; level < levels; level++)
            manager().onLevelFinished({ .levelId = 30, .won = true, .stars = stars });
        z5DataCenter::getInstance()->saveDataNoDelay();
    }

    void comeHome()
    {
        // The callback runs when the chain has come to its end. A popup that waits for the player
        // holds it up, so chainsEnded also tells whether something popped up.
        settlementChain.run(manager().getGameOverTaskList({}), [this] { chainsEnded++; });
    }

    static ActivityManager& manager() { return *ActivityManager::getInstance(); }
    // The activity must have an adapter. One whose file is damaged has none, so ask adapterOf()
    // itself there.
    static bool hasEntry(ActivityType type) { return manager().adapterOf(type)->isActive(); }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    int gained() const { return coins() - coinsAtFirst; }

    // Read while the fixture is built, before a test can replace the file.
    const std::string packagedSheets = vestra::FileUtils::getInstance()->getStringFromFile("actConf.json");
    int coinsAtFirst = 0, chainsEnded = 0;
};

// --- The star chest ---------------------------------------------------------------------------------------------------

TEST_F(PlayedOffers, fifteenWinsOpenAChestOnceWhereverTheGameIsKilled)
{
    // The kill comes right after the return home, before the tap, at the tap, or a second after
    // it. For 6 seconds: 5 pass, the reward is tapped, 1 more passes.
    for (const float seconds : { 0.F, 4.F, 5.F, 6.F }) {
        launchWith("StarChest", 12);
        win(15, 8);
        comeHome();
        pass(std::min(seconds, 5.F));
        if (seconds >= 5)
            tapTwice("reward_take");
        pass(std::max(0.F, seconds - 5));
        relaunch();
        pass(4);
        // The reward is only there if the kill came before it was taken. In either case the sum
        // must be 50.
        if (pressIfThere({ "reward_take" }))
            pass(5);
        EXPECT_EQ(gained(), 50) << seconds;
        EXPECT_TRUE(shows("20/150")) << seconds;
    }
}

TEST_F(PlayedOffers, starsThatWaitForThePlayersReturnCountTowardsTheChest)
{
    launchWith("StarChest", 12);
    for (const auto& [wins, isAlmostFull] : { std::pair(9, false), { 2, true } }) {
        // The wins add up over both turns, 9 × 8 = 72 and then 11 × 8 = 88 stars, without a return
        // home in between.
        win(wins, 8);
        EXPECT_EQ(manager().adapterOf(ActivityType::starChest)->hasRewardUnlock({ .stars = 8 }), isAlmostFull);
    }
}

// --- The wheel --------------------------------------------------------------------------------------------------------

TEST_F(PlayedOffers, theWheelGivesAFreeSpinAndOneForAVideoEachDay)
{
    launchWith("Roulette", 7);
    // The wheel opens at level 8; at 7 it has no entry yet.
    EXPECT_FALSE(hasEntry(ActivityType::roulette));
    launchWith("Roulette", 8);
    RecordedAds ads;
    tapTwice("wheel_free_spin");
    pass(5.5F);
    tapTwice("reward_take");
    pass(4);
    EXPECT_EQ(gained(), 150);

    press("onButtonClick");
    ads.isVideoReady = false;
    press("wheel_spin");
    EXPECT_TRUE(shows("video_not_ready"));
    ads.isVideoReady = true;
    tapTwice("wheel_spin");
    // A video that fails must leave the spin to be tried again.
    ads.fail();
    press("wheel_spin");
    ads.succeed();
    // One page for the failed video and one for the watched one. Neither the press without a ready
    // video nor the second tap may have asked for another.
    EXPECT_EQ(ads.pages.size(), 2U);
    pass(6);
    press("reward_take");
    pass(4);
    // Both spins of the day are used up, and the entry goes with them.
    EXPECT_FALSE(hasEntry(ActivityType::roulette));

    setDay(wednesday + 1);
    win(1, 0);
    comeHome();
    pass(1);
    EXPECT_EQ(chainsEnded, 1) << "it pops up only once a run";
    press("onButtonClick");
    EXPECT_TRUE(shows("wheel_free_spin"));
}

TEST_F(PlayedOffers, aKilledSpinIsEitherPaidOrNotCounted)
{
    // The first two kills come without a tap on the reward, the third right after it.
    for (const float seconds : { 5.9F, 6.1F, 7.F }) {
        launchWith("Roulette", 8);
        press("wheel_free_spin");
        pass(std::min(seconds, 7.F));
        if (seconds >= 7)
            press("reward_take");
        pass(std::max(0.F, seconds - 7));
        relaunch();
        // A second launch would show a reward that is paid afresh at every start.
        relaunch();
        const int spins = stored().getIntegerForKey("RouletteLastOpenDayOpenTimes", 0);
        EXPECT_EQ(gained(), 150 * spins) << seconds;
        // Once the reward is tapped the spin has to count. With the earlier kills it may go either
        // way, as long as coins and count agree.
        EXPECT_TRUE(seconds < 7 || spins == 1);
    }
}

// --- No ads -----------------------------------------------------------------------------------------------------------

TEST_F(PlayedOffers, noAdsPopsUpEveryTwentyLevelsAndSurvivesAFailedPayment)
{
    launchWith("SimpleNoAds", 20);
    SlowStore store;
    tapTwice("点击永久免广告购买");
    store.answer(false);
    press("点击免广告活动介绍关闭按钮");
    // One entry for two taps: the second did not start another payment.
    EXPECT_EQ(store.products, std::vector<std::string> { "hobbenklaud.remove_ads" });
    // At 39 nothing pops up and the chain runs through. At 40 the offer appears and the chain ends
    // only after the thanks page, which makes chainsEnded 2.
    feature<IGamePlayFeature>().setLevelID(39);
    comeHome();
    pass(1);
    EXPECT_EQ(chainsEnded, 1);

    feature<IGamePlayFeature>().setLevelID(40);
    comeHome();
    press("点击永久免广告购买");
    store.answer(true);
    tapTwice("点击继续按钮");
    pass(4);
    EXPECT_EQ(chainsEnded, 2);
    EXPECT_EQ(gained(), 800);
    EXPECT_FALSE(hasEntry(ActivityType::simpleNoAds));
}

TEST_F(PlayedOffers, noAdsIsBoughtInALevelAndItsCoinsSurviveAKill)
{
    // The first turn is killed while the thanks page still waits, the second after its coins were
    // taken. Both must end with 800.
    for (const bool takesCoins : { false, true }) {
        launchWith("SimpleNoAds", 12);
        RecordedAds ads;
        goOnTo(12);
        // Set by hand, so that the check below sees the purchase take the banner away.
        ads.isBannerVisible = true;
        press("免广告按钮点击");
        press("点击永久免广告购买");
        ASSERT_TRUE(shows("no_ads_thanks"));
        if (takesCoins) {
            press("点击继续按钮");
            pass(1);
            EXPECT_FALSE(pressIfThere({ "免广告按钮点击" }));
            EXPECT_TRUE(isBoardOpen());
            EXPECT_FALSE(ads.isBannerVisible);
        }
        relaunch();
        // The coins may be paid at a launch, but not at the next one again.
        relaunch();
        EXPECT_TRUE(feature<IActvityFeature>().isNoADs());
        EXPECT_EQ(gained(), 800);
    }
}

// --- The piggy bank and the gold offer --------------------------------------------------------------------------------

TEST_F(PlayedOffers, thePiggyBankFillsAndIsBoughtOpenAfterItsPageHasGone)
{
    launchWith("PiggyBank", 25);
    SlowStore store;
    // 15 wins at 100 coins each make the 1500 that the entry shows and that is pressed below.
    win(15, 0);
    comeHome();
    pass(2);
    EXPECT_EQ(chainsEnded, 1);
    press("1500");
    tapTwice("点击购买");
    // The page closes in the meantime, so the answer has to be dealt with by something that
    // outlives it.
    pass(3);
    store.answer(true);
    press("purchase_continue");
    pass(0.5F);
    EXPECT_EQ(store.products, std::vector<std::string> { "hobbenklaud.piggy_bank1" });
    relaunch();
    EXPECT_EQ(gained(), 1500);
    press("0");
    EXPECT_TRUE(shows("0/3200")) << "who has paid is offered a larger bank";
}

TEST_F(PlayedOffers, aFullPiggyBankIsNotEmptiedWhileItIsOnSale)
{
    for (const bool isPaid : { true, false }) {
        launchWith("PiggyBank", 25);
        SlowStore store;
        // 20 wins at 100 coins fill the bank with 2000.
        win(20, 0);
        comeHome();
        pass(2);
        press("Full");
        // The bank's time runs out while its page is open. The full 2000 must still be handed over
        // if they are paid for, and the bank is emptied only afterwards.
        setDay(wednesday + 2);
        pass(2);
        tapTwice("点击购买");
        pass(3);
        store.answer(isPaid);
        pressIfThere({ "purchase_continue" });
        pass(2);
        EXPECT_EQ(gained(), isPaid ? 2000 : 0);
        EXPECT_EQ(stored().getIntegerForKey("piggyBank.coins"), 0) << "its day is over";
    }
}

TEST_F(PlayedOffers, thePiggyBanksEntryShowsAWinThatAKillHasCutShort)
{
    launchWith("PiggyBank", 24);
    win(4, 0);
    relaunch();
    EXPECT_TRUE(shows("400"));
    goOnTo(24);
    solve();
    // Waits just until the win is counted. The kill then comes before the game has returned home,
    // and the fifth 100 coins must be there all the same.
    player.waitUntil([] { return feature<IGamePlayFeature>().getMaxLevelID() > 24; }, "the level is not won");
    relaunch();
    EXPECT_EQ(stored().getIntegerForKey("piggyBank.coins"), 500);
    EXPECT_TRUE(shows("500"));
}

TEST_F(PlayedOffers, goldIsSoldOnceAndComesBackAfterTwoWeeks)
{
    launchWith("GoldPurchase", 22);
    SlowStore store;
    tapTwice("showBtn");
    tapTwice("buyBtn");
    store.answer(false);
    press("buyBtn");
    setDay(9); // The week ends while the store is thinking.
    pass(2);
    store.answer(true);
    press("purchase_continue");
    pass(0.5F);
    // One payment that failed and one that went through. The double taps added none.
    EXPECT_EQ(store.products.size(), 2U);
    relaunch();
    EXPECT_EQ(gained(), 6000);
    // 15 March is a Sunday and 16 March a Monday, so the offer returns with a new week. The 3rd
    // comes last: a clock set back to before the purchase must not bring the offer back.
    for (const auto& [day, isBack] : { std::pair(15, false), { 16, true }, { 3, false } }) {
        setDay(day);
        manager().checkUpdateActivitys();
        EXPECT_EQ(hasEntry(ActivityType::goldPurchase), isBack) << day;
    }

    // When a time server confirms the date, purchases that lie ahead count as none: the clock was wrong then.
    z5DataCenter::getInstance()->purchaseData->addPay(1, "coins");
    // Day -20 of March is 8 February, so the payments made in March now lie ahead.
    setDay(-20);
    for (const bool isConfirmed : { false, true }) {
        // The flag is captured by value, because the handler stays installed after this turn of
        // the loop.
        actlib::ActivityPlatform::get().isDateConfirmed = [=] { return isConfirmed; };
        manager().checkUpdateActivitys();
        EXPECT_EQ(hasEntry(ActivityType::goldPurchase), isConfirmed);
    }
}

// --- The weekend ladder -----------------------------------------------------------------------------------------------

TEST_F(PlayedOffers, theLadderIsClimbedOnTheWeekendAndBeginsAfreshOnTheNext)
{
    launchWith("EndlessEnergy", 28, friday - 1);
    EXPECT_FALSE(hasEntry(ActivityType::endlessEnergy));
    setDay(friday);
    relaunch();
    tapTwice("buyBtn");
    relaunch();
    // 20 and not more: the second tap did not take the next step as well.
    EXPECT_EQ(gained(), 20);
    tapTwice("buyBtn");
    pass(2);

    SlowStore store;
    tapTwice("buyBtn");
    store.answer(false);
    press("buyBtn");
    store.answer(true);
    pass(2);
    EXPECT_EQ(store.products, std::vector<std::string>(2, "hobbenklaud.infinite_treasure_1"));
    EXPECT_EQ(gained(), 1020);

    // The Monday after. A step that was open before the weekend ended can still be taken, and the
    // page then says that the ladder has ended.
    setDay(friday + 3);
    press("buyBtn");
    EXPECT_TRUE(shows("ladder_ended"));
    tapTwice("closeBtn");
    pass(1);
    // The three steps stay on Monday and also when the clock goes back to Saturday, where the
    // entry returns. Only the next Friday starts from 0.
    for (const auto& [day, steps] : { std::pair(friday + 3, 3), { friday + 1, 3 }, { friday + 7, 0 } }) {
        setDay(day);
        manager().checkUpdateActivitys();
        EXPECT_EQ(hasEntry(ActivityType::endlessEnergy), day != friday + 3);
        EXPECT_EQ(actlib::EndlessEnergyUserData().getUserLevel(), steps) << day;
    }
    EXPECT_EQ(gained(), 1120) << "with the free steps that the purchase had opened";
}

TEST_F(PlayedOffers, theLadderBearsAWrongDate)
{
    // 52 weeks of 7 days.
    constexpr int year = 364; // To the same day of the week.
    launchWith("EndlessEnergy", 28, friday + year);
    press("buyBtn");
    press("closeBtn");
    pass(1);
    // Each visit builds on the ones before, so their order matters. The first step was taken with
    // the clock a year ahead. Unconfirmed dates leave it alone, even a year back. The confirmed
    // Friday ties the ladder to the real weekend, and only the confirmed Friday after it begins a
    // new one.
    const struct {
        int day;
        bool isDateConfirmed;
        int steps;
    } visits[] { { friday, false, 1 }, { friday - year, false, 1 }, { friday, true, 1 }, // It now ends with this weekend.
        { friday + year, false, 1 }, { friday + 1, true, 1 }, { friday + 7, true, 0 } };
    for (const auto& [day, isDateConfirmed, steps] : visits) {
        setDay(day);
        actlib::ActivityPlatform::get().isDateConfirmed = [=] { return isDateConfirmed; };
        manager().checkUpdateActivitys();
        EXPECT_EQ(actlib::EndlessEnergyUserData().getUserLevel(), steps) << day;
    }
}

TEST_F(PlayedOffers, theLadderBeginsAfreshAlsoOnAPhoneThatIsNeverOnline)
{
    launchWith("EndlessEnergy", 28, friday);
    press("buyBtn");
    press("closeBtn");
    pass(1);
    // No date is ever confirmed here, so the ladder has to judge by the clock alone.
    actlib::ActivityPlatform::get().isDateConfirmed = [] { return false; };
    const auto stepsAfter = [](int weeks) {
        setDay(friday + 7 * weeks);
        manager().checkUpdateActivitys();
        return actlib::EndlessEnergyUserData().getUserLevel();
    };
    // Up to 50 weeks ahead the step is kept, and at 51 the ladder begins afresh. Without such a
    // limit a phone that is never online would keep its old ladder for good.
    EXPECT_EQ(stepsAfter(50), 1) << "the clock may be ahead";
    EXPECT_EQ(stepsAfter(51), 0);

    press("2d 11h"); // its entry
    press("buyBtn");
    press("closeBtn");
    pass(1);
    // The new ladder began in week 51, so week 1 lies far before it. The step survives that jump
    // and the week after, and goes in week 3.
    EXPECT_EQ(stepsAfter(1), 1) << "it was ahead";
    EXPECT_EQ(stepsAfter(2), 1) << "now the ladder ends with this weekend";
    EXPECT_EQ(stepsAfter(3), 0);
}

// --- Damaged files ----------------------------------------------------------------------------------------------------

TEST_F(PlayedOffers, aDamagedFileSwitchesOffOrResetsOnlyItsOwnActivity)
{
    const std::pair<ActivityType, std::string> files[] { { ActivityType::roulette, "rouletteConfig.json" },
        { ActivityType::piggyBank, "piggyBank.json" }, { ActivityType::goldPurchase, "gold_purchase_activity.json" },
        { ActivityType::endlessEnergy, "无尽宝藏2卡牌未开启时配置.yaml" } };
    const std::string documents[] { "mar_bo_star_chest_20250424", "simple_NoAds_system_20250425" };
    // Damaged before the launch, because the files are read then. Without its file an activity
    // gets no adapter at all.
    for (const auto& [type, file] : files)
        replaceFile(file, "{ [ damaged");
    // These are saved progress, not settings: the activity stays and begins from nothing, as 0/100
    // shows below.
    for (const std::string& key : documents)
        stored().setStringForKey(key, "{ damaged");
    // Listens from before the launch, so that the lines written while loading are caught.
    const LogLines log;
    const auto linesAbout = [&](const std::string& name) {
        return std::ranges::count_if(log, [&](const std::string& line) { return line.find(name) != std::string::npos; });
    };
    launch(12);
    for (const auto& [type, file] : files) {
        EXPECT_FALSE(manager().adapterOf(type)) << file;
        // Exactly one line: the damage is reported, but not again at every later look.
        EXPECT_EQ(linesAbout(file), 1) << file << testing::PrintToString(log);
    }
    for (const std::string& key : documents)
        EXPECT_EQ(linesAbout(key), 1) << key;
    EXPECT_TRUE(shows("0/100"));
    // A level can still be opened with all of this damaged.
    goOnTo(12);
}

}
