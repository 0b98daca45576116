// The rules of lives, coins and the purchase history, without any screen.
#include "platform/base/clock.h"
#include "src/marbo_proj/coins/coin_data.h"
#include "src/marbo_proj/lives/life_data.h"
#include "src/marbo_proj/shop/purchase_history.h"
#include "tests/marbo_proj/support/project_fixture.h"

#include <climits>

namespace z5 {
namespace {

using Item = Impl_data_life::ItemType;
constexpr int minute = 60;

// The clock stands still unless a test shifts it, so countdowns can be compared to the second.
struct LifeRules : ProjectFixture {
    LifeRules()
    {
        os::clock::freeze(2'200'000'000); // Beyond what 32 bits can hold.
        lives.onFloorReached = [this] { ++floorsReached; };
    }
    std::string state() { return std::to_string(lives.getLife(Item::count)) + " " + lives.getNextLifeTimeString(); }

    Impl_data_life lives;
    int floorsReached = 0;
};

// Each case starts from 2 lives with a full period ahead. After 70 minutes two periods have passed
// and 10 minutes of the third, which gives 4 lives and 20:00; a countdown restarted at the moment
// of asking would show 30:00.
TEST_F(LifeRules, livesComeBackOneEveryHalfHourWithoutDrift)
{
    const std::pair<int, const char*> cases[] { { 0, "2 30:00" }, { 30 * minute - 1, "2 00:01" }, { 30 * minute, "3 30:00" },
        { 70 * minute, "4 20:00" }, { 90 * minute, "5 Full" }, { INT_MAX, "5 Full" } };
    for (const auto& [absence, expected] : cases) {
        lives.setLife(Item::count, 5);
        lives.addLife(Item::count, -3);
        os::clock::shiftWall(absence);
        lives.getLife(Item::secondsToNextLife); // Asking for the time first must not change the outcome.
        EXPECT_EQ(state(), expected) << absence;
    }
}

// Traced from 5: the first loss leaves 4 and starts 30:00, ten minutes later 20:00 remain, and the
// next loss leaves 2 without touching the countdown. Then 1 is reached, and INT_MIN cannot go
// below it. Both of these losses report the floor, the change by 0 does not, hence two reports.
TEST_F(LifeRules, theLastLifeStaysAndAFurtherLossKeepsTheCountdown)
{
    lives.addLife(Item::count, -1);
    os::clock::shiftWall(10 * minute);
    lives.addLife(Item::count, -2);
    EXPECT_EQ(floorsReached, 0);
    lives.addLife(Item::count, -1);
    lives.addLife(Item::count, INT_MIN);
    lives.addLife(Item::count, 0);
    EXPECT_EQ(state(), "1 20:00");
    EXPECT_EQ(floorsReached, 2);
    lives.addLife(Item::count, INT_MAX);
    EXPECT_EQ(state(), "5 Full");
}

// The due time now lies 400 days and 30 minutes ahead. It is cut to one period from the new date,
// otherwise the player would wait all those days.
TEST_F(LifeRules, aClockThatIsSetBackDelaysALifeByOnePeriodAtMost)
{
    lives.addLife(Item::count, -2);
    os::clock::shiftWall(-400 * 24 * 60 * minute);
    EXPECT_EQ(state(), "3 30:00");
    os::clock::shiftWall(30 * minute);
    EXPECT_EQ(state(), "4 30:00");
}

TEST_F(LifeRules, unlimitedTimeAddsUpAndProtectsThroughItsLastSecond)
{
    lives.addLife(Item::count, -2);
    lives.addLife(Item::unlimitedSeconds, 60 * minute);
    lives.addLife(Item::unlimitedSeconds, 30 * minute);
    EXPECT_EQ(lives.getInfinityTimeString(), "90:00");
    lives.addLife(Item::count, -1);
    EXPECT_TRUE(lives.lifeIsFull());

    os::clock::shiftWall(90 * minute);
    EXPECT_FALSE(lives.isInfinity());
    // Exactly at the end isInfinity is already false, yet a loss is still forgiven; one second
    // later it counts.
    lives.addLife(Item::count, -1);
    EXPECT_TRUE(lives.lifeIsFull());
    os::clock::shiftWall(1);
    lives.addLife(Item::count, -1);
    EXPECT_EQ(state(), "4 30:00");
    // Time added after the end counts from now: five seconds give 00:05, with nothing carried over
    // from the expired stretch.
    lives.addLife(Item::unlimitedSeconds, 5);
    EXPECT_EQ(lives.getInfinityTimeString(), "00:05");
}

// With the date a year ahead the unlimited time reads 00:00 and losses count, but the record of it
// is kept. Once the date is set back, the whole hour is there again.
TEST_F(LifeRules, unlimitedTimeOutlastsALaunchWithTheDateAhead)
{
    lives.addLife(Item::unlimitedSeconds, 60 * minute);
    constexpr int year = 365 * 24 * 60 * minute;
    os::clock::shiftWall(year);
    EXPECT_EQ(lives.getInfinityTimeString(), "00:00");
    lives.addLife(Item::count, -1);
    EXPECT_EQ(state(), "4 30:00");
    os::clock::shiftWall(-year);
    EXPECT_EQ(lives.getInfinityTimeString(), "60:00");
}

// With a confirmed date the expired time is given up, though not at once: one day past it still
// returns with the earlier date, two days past it is gone. The one-day case must run first, as the
// other leaves nothing to return.
TEST_F(LifeRules, unlimitedTimeThatIsTrulyOverDoesNotComeBackWithAnEarlierDate)
{
    lives.addLife(Item::unlimitedSeconds, 60 * minute);
    lives.isDateConfirmed = [] { return true; };
    constexpr int day = 24 * 60 * minute;
    for (const auto& [days, left] : { std::pair(1, "60:00"), { 2, "00:00" } }) {
        os::clock::shiftWall(days * day);
        EXPECT_EQ(lives.getInfinityTimeString(), "00:00");
        os::clock::shiftWall(-days * day);
        EXPECT_EQ(lives.getInfinityTimeString(), left) << days;
    }
}

// Once the default maximum of 5 is back, the 8 lives stay but can only shrink: 8 - 1 is 7, and
// adding 1 leaves 7. Below 5 gains work again and stop there, so 4 + 3 is 5.
TEST_F(LifeRules, livesAboveTheMaximumAreLostOneByOneAndNoneIsGained)
{
    lives.setLife(Item::maxCount, 8);
    lives.setLife(Item::count, 8);
    lives.setLifeMaxCountsDefault();
    const std::pair<int, const char*> steps[] { { -1, "7 Full" }, { 1, "7 Full" }, { -2, "5 Full" }, { 3, "5 Full" },
        { -1, "4 30:00" }, { 3, "5 Full" } };
    for (const auto& [change, expected] : steps) {
        lives.addLife(Item::count, change);
        EXPECT_EQ(state(), expected) << change;
    }
}

// A recoverTime that is no number falls back to the usual 30 minutes. Replacing the object and
// loading again shows that each change was stored without a separate call to save.
TEST_F(LifeRules, aRecordWithoutAHostStoresItselfAndKeepsUnknownKeys)
{
    lives.initWithData(R"({"maxLifeCounts": 8, "currentCounts": 8, "recoverTime": "soon", "later": 1})");
    lives.addLife(Item::count, -2);
    lives.addLife(Item::freeLives, -5);
    lives = {};
    lives.initDataBySelf();
    EXPECT_EQ(state(), "6 30:00");
    EXPECT_EQ(lives.getLife(Item::freeLives), 0);
    EXPECT_THAT(stored().getStringForKey("2025_01_15_LifeData"), testing::HasSubstr("later"));
}

// A missing due time and a period of zero give nothing to count from, so such a record ends up
// full instead of stuck.
TEST_F(LifeRules, aRecordWithNoDueTimeOrNoPeriodFillsAtOnce)
{
    for (const char* text : { R"({"currentCounts": 0})", R"({"currentCounts": 2, "recoverTime": 0, "nextLifeTime": 7})" }) {
        lives.initWithData(text);
        EXPECT_EQ(state(), "5 Full") << text;
    }
}

using Records = ProjectFixture;

// Sums beyond the range of int stop at its maximum, and falling below zero ends at 0. The second
// object reads only what the first one stored, including the flag it was loaded with.
TEST_F(Records, theBalanceNeitherWrapsNorFallsBelowZero)
{
    Impl_data_Coin coins;
    coins.initWithData(R"({"coin": 30, "isDonate": true})");
    const std::pair<int, int> steps[] { { -50, 0 }, { INT_MAX - 5, INT_MAX - 5 }, { 100, INT_MAX }, { INT_MIN, 0 }, { 7, 7 } };
    for (const auto& [delta, balance] : steps) {
        coins.addCoin(delta);
        EXPECT_EQ(coins.getCoin(), balance);
    }
    Impl_data_Coin again;
    again.initBySelf();
    EXPECT_EQ(again.getCoin(), 7);
    EXPECT_TRUE(again.isDonate());
}

// The total is 1 + 4.5 + 2 = 7.5. Entry p adds 4.5 to its 1.0, an unreadable amount counts as 0 so
// b becomes 2, and the entry with too few fields comes back without id or amount. Passing through
// dumpData checks that all this survives storing.
TEST_F(Records, theHistorySumsPaymentsAndBearsDamagedEntries)
{
    Impl_data_InAppPurchase first(nullptr), history(nullptr);
    first.initWithData(R"({"totalPay": 1, "allPurchaseRecord": {"a": "a,abc", "b": "b,much,late", "p": "p,1.000000,5.000000"}})");
    first.addPay(4.5F, "p");
    first.addPay(2, "b");
    first.setPurchased("p");
    history.initWithData(first.dumpData());

    EXPECT_FLOAT_EQ(history.getTotalPay(), 7.5F);
    std::string payments;
    // Tenths as whole numbers avoid comparing floats as text: 5.5 becomes 55.
    for (const PurchaseRecord& record : history.getAllPayInfo())
        payments += record.pid + std::to_string(static_cast<int>(record.pay * 10)) + " ";
    EXPECT_EQ(payments, "0 b20 p55 ");
    EXPECT_THAT(history.getPidsPurchased(), testing::ElementsAre("p"));
}

}
}
