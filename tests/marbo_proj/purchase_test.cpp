/*
 * Follows a purchase from the request to its booking, delivery and confirmation, and checks the
 * product table it relies on. The fixture books payments in a plain section of the data center and
 * collects the answers in results. A test that needs to choose when the store replies, and how
 * often, creates a SlowStore, which keeps the callback until the test calls it. The recorded
 * statistics and the stored document then show what was reported and saved.
 */
#include "platform/store/batch.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/fake_scenes.h"

using namespace z5;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr const char *waitingFile = "Z5P_内购模块_界面_购买加载中.quendo", *successFile = "Z5P_内购模块_弹窗_购买成功.quendo";

struct Payments : PurchaseSection {
    // Stored text is ignored, so total starts at 0 and shows just what the running test has
    // booked.
    void initWithData(const std::string&) override { }
    std::string dumpData() override { return "paid " + std::to_string(total); }
    float getTotalPay() const override { return total; }
    void addPay(float dollars, const std::string&) override { total += dollars; }
    float total = 0;
};

struct SlowStore : Registered<IBillingService> {
    // Keeps the callback of the latest purchase. The test calls it with true or false, and may
    // call it twice.
    void purchase(const std::string&, std::function<void(bool)> done) override { answer = std::move(done); }
    void confirmDelivery(const std::string& productId) override { confirmed += productId; }
    std::function<void(bool)> answer;
    std::string confirmed;
};

struct Purchases : ProjectFixture {
    Purchases()
    {
        z5TarvikTool::getInstance()->setUp({ .adsEnabled = true });
        z5DataCenter::getInstance()->purchaseData = &payments;
        z5DataCenter::getInstance()->readData();
        tool.setUp({ .purchasesEnabled = true });
    }
    void buy(const z5OnePurchaseParams& purchase)
    {
        tool.startPurchase(purchase, [this](const z5PurchaseResult& result) { results.push_back(result); });
    }

    FakeScenes scenes;
    Payments payments;
    RecordedStatistics statistics;
    z5PurchaseTool tool;
    std::vector<z5PurchaseResult> results;
};

TEST(ProductTable, takesColumnsByTheirExactNames)
{
    iapProductConfig table;
    // Row 2 yields two items. The empty cell gives none, while the 0 in the last goods column
    // does. The header with a trailing space and the two other life columns match no known name,
    // so their 5s are dropped. 12x is read as 12.
    table.readText("i,id,price,金币,锤子,魔棒 ,生命个数,life,生命时段,游戏外统计版位\n"
                   "# 1,hidden,1\n\n"
                   "2,pack,1.99,,3,5,5,5,0,12x\n"
                   "3,pack,2.99\n"
                   "short\n");
    const auto& pack = table.getProductInfoWithPID("pack");
    // Two rows share the id, and the first one wins; the row with 2.99 is still found by its index
    // 3.
    EXPECT_EQ(pack.index, 2);
    EXPECT_EQ(pack.outsidePlacement, 12);
    ASSERT_EQ(pack.items.size(), 2U);
    EXPECT_EQ(pack.items[0].name + pack.items[1].name, "锤子生命时段");
    EXPECT_FLOAT_EQ(table.getProductInfoWithIndex(3).price, 2.99F);
    // A row that starts with # is left out, and an unknown id gives a product with an empty
    // productId.
    EXPECT_EQ(table.getProductInfoWithPID("hidden").productId, "");
}

TEST(ProductTable, thePlacementIsThatOfTheFirstSituationThatHasOne)
{
    const iapProductConfig::ProductInfo product {
        .inGamePlacement = 1, .outsidePlacement = 2, .launchPlacement = 4, .victoryPlacement = 5
    };
    using Context = z5PurchaseTool::EventInfo;
    // Reviving has no placement in this product, so the one for the running game counts. Settling
    // goes before launching, 5 and not 4, and with no situation set the outside placement is left.
    EXPECT_EQ((Context { .isInGame = true, .isReviving = true }).placementOf(product), 1);
    EXPECT_EQ((Context { .isSettling = true, .isLaunching = true }).placementOf(product), 5);
    EXPECT_EQ((Context { .isLaunching = true }).placementOf(product), 4);
    EXPECT_EQ(Context {}.placementOf(product), 2);
}

TEST_F(Purchases, areReportedAndStoredWithinTheCall)
{
    buy({ .productId = "hobbenklaud.7" });
    ASSERT_EQ(results.size(), 1U);
    EXPECT_TRUE(results[0].success);
    EXPECT_EQ(results[0].items.size(), 5U);
    EXPECT_EQ(results[0].placement, z5GameEventPlacement { 102 });
    EXPECT_THAT(statistics.lines, ElementsAre("at 102 product 7 for 1.99 1:2000 2:1 3:1 5:1 12:1 99:-2"));
    // The text comes from Payments::dumpData(). No frame has passed since buy(), so the save must
    // have happened inside the call.
    EXPECT_THAT(stored().getStringForKey("quob_velt_data_center_20241127"), HasSubstr("paid 1.99"));
}

TEST_F(Purchases, thatCannotHappenAreAnsweredWithoutSuccess)
{
    SlowStore store;
    buy({ .productId = "hobbenklaud.1", .showWaitingView = true, .showResultLayer = true });
    EXPECT_TRUE(scenes[waitingFile].isOpen());
    // A refusal closes the waiting page and must not open the page of success, although a result
    // layer was asked for.
    store.answer(false);
    advance(0.1F);
    EXPECT_FALSE(scenes[waitingFile].isOpen() || scenes.wasOpened(successFile));
    buy({ .productId = "unknown" });
    // Set up without purchasesEnabled, so even a product that exists is turned down. This buyer
    // still gets an answer, the third one.
    tool.setUp({});
    buy({ .productId = "hobbenklaud.1" });

    EXPECT_THAT(results, testing::AllOf(testing::SizeIs(3), testing::Each(testing::Field(&z5PurchaseResult::success, false))));
    EXPECT_EQ(payments.total, 0);
}

TEST_F(Purchases, withAResultLayerAreBookedAndDeliveredOnceBeforeItOpens)
{
    SlowStore store;
    buy({ .productId = "hobbenklaud.remove_ads", .showResultLayer = true });
    store.answer(true);
    // The store repeats its answer. A second booking would show as 9.98, a second result or a
    // doubled id in confirmed.
    store.answer(true);
    EXPECT_EQ(results.size(), 1U);
    EXPECT_FLOAT_EQ(payments.total, 4.99F);
    EXPECT_EQ(store.confirmed, "hobbenklaud.remove_ads");
    // The result and the payment are checked while the page is still open, so they do not depend
    // on the player closing it.
    EXPECT_TRUE(scenes[successFile].isOpen());
    scenes[successFile].tell("关闭");
    advance(0.1F);
    EXPECT_FALSE(scenes[successFile].isOpen());
}

TEST_F(Purchases, areConfirmedOnlyOnceTheirGoodsAreStored)
{
    SlowStore store;
    buy({ .productId = "hobbenklaud.7" });
    {
        // An open batch around the purchase holds its storing back. The buyer has the result, but
        // the store must not hear of the delivery before the closing brace ends the batch, or a
        // kill in between could lose goods that count as delivered.
        const kv::Batch longer;
        store.answer(true);
        EXPECT_EQ(results.size(), 1U);
        EXPECT_EQ(store.confirmed, "");
    }
    EXPECT_EQ(store.confirmed, "hobbenklaud.7");
}

TEST_F(Purchases, aGroupWithoutLivesBuysNone)
{
    becomeNewPlayer();
    joinGroup(29);
    EXPECT_EQ(tool.getRewardCoinCount("hobbenklaud.7"), 2000);
    // The same product has 5 items outside this group. One is left out here, and the coins stay at
    // 2000.
    EXPECT_EQ(tool.getProduct("hobbenklaud.7").items.size(), 4U);
}

}
