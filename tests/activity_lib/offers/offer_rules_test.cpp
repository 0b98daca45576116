/*
 * Drives the gold offer, the wheel, the piggy bank, the star chest and the weekend ladder through
 * their model classes, with the fixture setting zone, clock and player. Dates are local times,
 * chosen to fall on window edges and clock changes. Progress is saved between objects, so tests
 * that loop over cases call becomeNewPlayer where an earlier case would leave spins or coins
 * behind. Banks and chests report to fake delegates, whose recorded calls are then compared.
 */
#include "src/activity_lib/endless_energy/endless_energy_model.h"
#include "src/activity_lib/gold_purchase/gold_offer.h"
#include "src/activity_lib/piggy_bank/piggy_bank_system.h"
#include "src/activity_lib/roulette/roulette_module.h"
#include "src/activity_lib/star_chest/star_chest_system.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A POSIX zone rule, in which the sign is reversed: CET-1 is one hour ahead of UTC. Summer time
// runs from the last Sunday of March to the last Sunday of October, in 2026 March 29 and October
// 25, hence the dates used below.
constexpr const char* berlin = "CET-1CEST,M3.5.0,M10.5.0/3";

class OfferRules : public ActivityTest { };

// --- The gold offer ---------------------------------------------------------------------------------------------------

TEST_F(OfferRules, goldWindowsRunFromMidnightToMidnightInEveryZone)
{
    struct Case {
        const char *zone, *rule, *now, *start = nullptr, *end = nullptr;
    };
    // A window includes its start and excludes its end. "weekend" runs from Friday to Monday, so
    // Friday 2026-03-06 00:00 no longer counts as "weekday". Rows without a start expect no
    // window, which is also the answer for "always". The Berlin weekend lasts 71 hours and the
    // Berlin week 169, so adding fixed 24-hour days would miss midnight.
    const Case cases[] {
        { "UTC0", "weekend", "2026-03-08 15:00", "2026-03-06 00:00", "2026-03-09 00:00" },
        { "UTC0", "weekend", "2026-03-05 23:59:59" },
        { "UTC0", "weekday", "2026-03-06 00:00" },
        { "UTC0", "always", "2026-03-04 12:00" },
        { "NZST-12", "weekday", "2026-04-30 23:59:59", "2026-04-27 00:00", "2026-05-01 00:00" },
        { "HST10", "week", "2026-12-31 23:00", "2026-12-28 00:00", "2027-01-04 00:00" },
        { berlin, "weekend", "2026-03-27 00:00", "2026-03-27 00:00", "2026-03-30 00:00" },
        { berlin, "week", "2026-10-25 23:30", "2026-10-19 00:00", "2026-10-26 00:00" },
    };
    for (const Case& given : cases) {
        useZone(given.zone);
        GoldOffer offer;
        offer.timeLimit = given.rule;
        const std::optional<GoldOffer::Window> window = offer.windowAt(localStamp(given.now));
        // Has to stop the test on a mismatch, because the next line would otherwise turn a null
        // start into a stamp.
        ASSERT_EQ(window.has_value(), given.start != nullptr) << given.now;
        EXPECT_TRUE(!window || (window->start == localStamp(given.start) && window->end == localStamp(given.end))) << given.now;
    }
}

TEST_F(OfferRules, goldComesBackAfterItsIntervalAndNotWithTheClockSetBack)
{
    useZone(berlin);
    // The entry "x" has no number as its value and is dropped, which leaves coin alone.
    GoldOffer offer = *GoldOffer::load(writeFile("gold.json", R"({"interval": "7d", "rewards": {"coin": 500, "x": "y"}})"));
    EXPECT_THAT(offer.rewards, ElementsAre(testing::Pair("coin", 500)));
    const actlib::Stamp bought = localStamp("2026-03-23 00:00");
    EXPECT_FALSE(offer.isIntervalSatisfied(bought, localStamp("2026-03-29 23:59:59")));
    // From March 23 to March 30 only 167 hours pass, so the interval counts calendar days and not
    // 7 * 86400 seconds.
    EXPECT_TRUE(offer.isIntervalSatisfied(bought, localStamp("2026-03-30 00:00"))) << "that week is an hour short";
    EXPECT_FALSE(offer.isIntervalSatisfied(bought, localStamp("2026-01-01 12:00")));
    for (const char* noInterval : { "", "0d", "x", "7", "d7" })
        EXPECT_EQ(GoldOffer::parseIntervalDays(noInterval), 0) << noInterval;
}

// --- The wheel --------------------------------------------------------------------------------------------------------

TEST_F(OfferRules, theWheelBeginsOnItsSixthSlotAndForcesTheJackpot)
{
    RouletteConf conf { .maxTimesToJackPot = 4, .slots {} };
    // Only slot 7 has a weight, so a 5 or a 0 in the results cannot come from the weighted draw.
    conf.slots[7].probability = 5;
    RouletteModule wheel(conf);
    std::vector<int> slots;
    for (int spin = 0; spin < 9; spin++) {
        slots.push_back(wheel.getReward());
        wheel.playOnceRoulette();
    }
    // The first spin gives slot 5, and the fourth and eighth give slot 0, the jackpot forced by
    // maxTimesToJackPot = 4. The opening spin counts towards those four.
    EXPECT_THAT(slots, ElementsAre(5, 7, 7, 0, 7, 7, 7, 0, 7));
    EXPECT_EQ(RouletteModule({}).getReward(), 0) << "without any weights";
}

TEST_F(OfferRules, theOddsOfWheelAndChestMatchTheirTables)
{
    constexpr int draws = 40'000;
    RouletteModule wheel(*RouletteConf::load("rouletteConfig.json"));
    // One spin is played to get past the fixed first slot. The loop then only draws and never
    // plays, so the spin count stands still and no forced jackpot distorts the odds.
    wheel.playOnceRoulette();
    std::map<int, int> slots;
    std::map<std::string, int> boosters;
    // A fixed seed makes draws from rand() repeat from run to run. With 40,000 draws the standard
    // deviation is at most 0.25 percentage points, which the tolerance of 0.7 leaves room for.
    srand(1);
    for (int draw = 0; draw < draws; draw++) {
        slots[wheel.getReward()]++;
        for (const auto& [name, count] : StarChestLevelConfig::drawRewards(1))
            boosters[name]++;
    }
    for (int slot = 0; slot < RouletteConf::slotCount; slot++)
        EXPECT_NEAR(100.0 * slots[slot] / draws, wheel.conf.slots[slot].probability, 0.7) << slot;
    for (const auto& [name, percent] : { std::pair("锤子", 70), { "魔棒", 29 }, { "时间冻结", 1 } })
        EXPECT_NEAR(100.0 * boosters[name] / draws, percent, 0.7) << name;
}

TEST_F(OfferRules, theWheelHasTwoSpinsInEachLocalDay)
{
    for (const char* zone : { "NZST-12", "HST10", berlin }) {
        becomeNewPlayer();
        useZone(zone);
        RouletteModule wheel({});
        // This day has 25 hours in Berlin. The spins must come back at local midnight, not 24
        // hours after the day began.
        setClock("2026-10-25 00:00");
        for (int spin = 0; spin < 2; spin++) {
            EXPECT_TRUE(wheel.isReady()) << zone;
            wheel.playOnceRoulette();
        }
        setClock("2026-10-25 23:59:59");
        EXPECT_FALSE(wheel.isReady()) << zone;
        skip(1);
        EXPECT_TRUE(wheel.isReady()) << zone;
    }
}

// --- The piggy bank ---------------------------------------------------------------------------------------------------

struct BankHost : FakeActivityHost, actlib::PiggyBankDelegate {
    void rewardGot(const std::string&, int coins) override { added.push_back(coins); }
    float totalPay() override { return paid; }

    std::vector<int> added;
    float paid = 0;
};

class PiggyBank : public ActivityTest {
protected:
    // Acts as a restart: the old bank is released and a few frames run before a new host and bank
    // are made. Saved coins survive this, while the host's list of added coins starts empty.
    void launch(int level, float paid = 0)
    {
        bank = nullptr;
        pass(0.1F);
        host = vestra::makeRef<BankHost>();
        host->level = level;
        host->paid = paid;
        bank = actlib::PiggyBankSystem::create("piggyBank.json");
        bank->setDelegate(host);
    }
    int coins() const { return bank->data->userData.coins; }

    vestra::RefPtr<BankHost> host;
    vestra::RefPtr<actlib::PiggyBankSystem> bank;
};

TEST_F(PiggyBank, itAppearsAfterTheLevelBeforeItsOwnAndNeverOverflows)
{
    launch(18);
    // Finishing 19 makes the bank appear but adds nothing. Then 3 coins at level 20 add 300, and
    // 30 at level 21 would add 3000, but only 1700 fit below the limit of 2000. At 22 the full
    // bank reports 0.
    for (const auto& [level, count] : { std::pair(18, 1), { 19, 1 }, { 20, 3 }, { 21, 30 }, { 22, 1 } }) {
        bank->levelFinished(level, "coin", count);
        EXPECT_EQ(bank->isActive(), level >= 19);
    }
    EXPECT_THAT(host->added, ElementsAre(300, 1700, 0));

    // Puts the bank over its limit: it ends at 2250, the 2000 from before plus these 250. The next
    // win must then add 0 and not a negative amount.
    actlib::Stored<int>(".coins").set(250);
    launch(23);
    bank->levelFinished(23, "coin", 1);
    EXPECT_THAT(host->added, ElementsAre(0));
    EXPECT_EQ(coins(), 2250);
}

TEST_F(PiggyBank, aDayAfterItFilledItIsEmptiedAndACheaperStepIsOffered)
{
    struct Case {
        float paid;
        int stepBefore, stepAfter;
    };
    // The total paid picks the step, and emptying lowers it by one only from the higher steps: 6
    // becomes 5 and 4 becomes 3, while 3 and 2 stay.
    for (const Case& given : { Case { 60, 6, 5 }, { 29.99F, 4, 3 }, { 4, 3, 3 }, { 3.99F, 2, 2 } }) {
        becomeNewPlayer();
        launch(19, given.paid);
        bank->levelFinished(19, "coin", 1);
        bank->levelFinished(20, "coin", 100);
        EXPECT_EQ(bank->data->getPiggyBankSteps(), given.stepBefore);
        skip(23 * actlib::secondsPerHour);
        // Restarting after 23 hours shows that the time of filling is saved. The bank is still
        // full here and is emptied once the 24th hour is over.
        launch(21, given.paid);
        pass(2);
        EXPECT_TRUE(bank->data->isFull());
        skip(actlib::secondsPerHour);
        pass(2);
        EXPECT_EQ(coins(), 0);
        EXPECT_EQ(bank->data->getPiggyBankSteps(), given.stepAfter);
    }
}

TEST_F(PiggyBank, aSlowStartDoesNotOfferAPayingPlayerTheCheapestBank)
{
    launch(19, 60);
    bank->levelFinished(19, "coin", 1);
    bank->levelFinished(20, "coin", 100);
    skip(actlib::secondsPerDay);
    bank = actlib::PiggyBankSystem::create("piggyBank.json");
    // The bank runs for three seconds past its deadline without a delegate, and so without
    // totalPay. It must put off choosing the next step until the host is set, or a player who paid
    // 60 would be taken for one who paid nothing.
    pass(3);
    bank->setDelegate(host);
    pass(2);
    EXPECT_EQ(coins(), 0);
    EXPECT_EQ(bank->data->getPiggyBankSteps(), 5);
}

// --- The star chest ---------------------------------------------------------------------------------------------------

struct ChestHost final : StarChestDelegate {
    void onOpenChest(const std::map<std::string, int>& rewards, actlib::Done claimed, actlib::Done done) override
    {
        coins.push_back(rewards.at("金币"));
        // Both callbacks are called twice on purpose: a repeated call must not open or count a
        // chest again.
        for (const actlib::Done& callback : { claimed, claimed, done, done })
            callback();
    }
    void onShowEntrance() override { }
    void onHideEntrance() override { }
    void unloadWindowRes() override { }
    void onMainPageCollectStarAniFinished() override { finished++; }
    void mainPageShowPropFlyMask() override { }
    bool isComboEnabled() override { return hasCombos; }

    std::vector<int> coins;
    int finished = 0;
    bool hasCombos = false;
};

TEST_F(OfferRules, manyStarsOpenChestAfterChest)
{
    ChestHost host;
    StarChestSystem chest(host);
    chest.setNodes({ scene.get(), scene.get(), scene.get() });
    chest.collectStar(90);
    pass(3);
    // The forecast is not a plain yes or no: with 90 stars saved, five more give 1, four give 2
    // and three give 0. With combos enabled even ten give 0.
    for (const auto& [stars, forecast] : { std::pair(10, 1), { 5, 1 }, { 4, 2 }, { 3, 0 } })
        EXPECT_EQ(chest.hasRewardUnlock(stars), forecast) << stars;
    host.hasCombos = true;
    EXPECT_EQ(chest.hasRewardUnlock(10), 0);
    host.hasCombos = false;

    chest.collectStar(510);
    pass(2);
    press("点击关闭"); // The window stays until the last chest has opened.
    pass(12);
    // 90 and 510 stars make 600. Four chests use up 550 of them, which leaves 50 and raises the
    // level to 5. The host hears of a finished collection twice, once for each collectStar and not
    // for each chest.
    EXPECT_THAT(host.coins, ElementsAre(50, 50, 100, 50));
    EXPECT_EQ(host.finished, 2);
    EXPECT_EQ(chest.savedData().level, 5);
    EXPECT_EQ(chest.savedData().starCount, 50);
    press("点击关闭");
    EXPECT_TRUE(closes("chest_title"));
}

// --- The weekend ladder -----------------------------------------------------------------------------------------------

TEST_F(OfferRules, theLadderRepeatsItsLastFourSteps)
{
    for (const char* file : { "无尽宝藏2卡牌开启时配置.yaml", "无尽宝藏2卡牌未开启时配置.yaml" }) {
        actlib::EndlessEnergyModel model;
        ASSERT_TRUE(model.loadConfigFile(file));
        // Numbers start at 1, and past 17 the steps 14 to 17 come round again: 18 is 14, 21 is 17
        // and 22 is 14 once more.
        for (const auto& [number, level] : { std::pair(1, 1), { 17, 17 }, { 18, 14 }, { 21, 17 }, { 22, 14 } })
            EXPECT_EQ(model._getItemByLevelIndex(number).level, level);
        EXPECT_FALSE(model.getItemCfg(21).isFree);
        EXPECT_EQ(model.getItemCfg(3).priceText, "1.99");
    }
}

}
