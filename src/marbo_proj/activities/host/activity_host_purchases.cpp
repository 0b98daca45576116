/*
 * Sells the activities' products and answers questions about past payments. Each purchase method
 * works out a product id and ends in buyOffer, which starts the purchase and reports only success
 * or failure to the activity. The questions about payments read the stored purchase records and
 * tell an activity's own product from the rest by its id. Last come the life settings that go with
 * the tile pass.
 */
#include "src/marbo_proj/activities/host/activity_host.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/shop/purchase_history.h"

#include <algorithm>
#include <fmt/core.h>

namespace z5 {

namespace {

// 1200 seconds bring a life back every 20 minutes.
constexpr int livesWithPass = 8, secondsPerLifeWithPass = 1200;
constexpr int highestPiggyTier = 7, highestPackLevel = 3;

// Whether the purchase tool shows its own result layer after the payment.
enum class ResultLayer { shown, hidden };

void buyOffer(const std::string& productId, ResultLayer result, vestra::Node* parent, ActivityManagerDelegate::Bought done)
{
    // The waiting view shows for every offer. An empty `done` is allowed, and the goods are left
    // to the activity's callback.
    z5PurchaseTool::getInstance()->startPurchase(
        { .productId = productId, .showWaitingView = true, .showResultLayer = result == ResultLayer::shown, .parent = parent },
        [done = std::move(done)](const z5PurchaseResult& outcome) { done ? done(outcome.success) : void(); });
}

std::vector<PurchaseRecord> allPayments()
{
    // Without purchase data of this type the cast gives null, and the history counts as empty.
    const auto* purchases = dynamic_cast<Inf_data_InAppPurchase*>(z5DataCenter::getInstance()->purchaseData.get());
    return purchases ? purchases->getAllPayInfo() : std::vector<PurchaseRecord>();
}

PurchaseRecord paymentFor(const std::string& productId)
{
    const std::vector<PurchaseRecord> payments = allPayments();
    // Takes the first record with this id. A product that was never bought gives a default record,
    // so callers need no check of their own.
    const auto found = std::ranges::find(payments, productId, &PurchaseRecord::pid);
    return found != payments.end() ? *found : PurchaseRecord();
}

}

std::string convTypeToIapStr(ActivityType type)
{
    switch (type) {
    case ActivityType::piggyBank: return "hobbenklaud.piggy_bank";
    case ActivityType::goldPurchase: return "aioquegafhi.zgxy_pjhhnec";
    case ActivityType::simpleNoAds: return "hobbenklaud.remove_ads";
    default: return {};
    }
}

void ActivityHost::onPurchasePiggyBank(int tier, Bought done)
{
    // The tier is part of the product id and is kept between 1 and 7: tier 0 buys piggy_bank1,
    // tier 9 buys piggy_bank7.
    const std::string product = convTypeToIapStr(ActivityType::piggyBank) + std::to_string(std::clamp(tier, 1, highestPiggyTier));
    buyOffer(product, ResultLayer::shown, popupNode.get(), std::move(done));
}

void ActivityHost::onPurchaseGoldPurchase(Bought done)
{
    buyOffer(convTypeToIapStr(ActivityType::goldPurchase), ResultLayer::shown, popupNode.get(), std::move(done));
}

// This offer is also bought in a level, where the popup node is hidden.
void ActivityHost::onPurchaseNoAds(Bought done)
{
    vestra::Node* parent = isInMainTabScene() ? popupNode.get() : nullptr;
    // The result layer stays hidden for this offer, so the outcome reaches the player only through
    // what `done` does.
    buyOffer(convTypeToIapStr(ActivityType::simpleNoAds), ResultLayer::hidden, parent, std::move(done));
}

void ActivityHost::onPurchaseTilePass(Bought done)
{
    buyOffer("hobbenklaud.goods_pass", ResultLayer::shown, popupNode.get(), std::move(done));
}

void ActivityHost::onPurchaseEndlessTreasure(ActivityType type, int index, Bought done)
{
    const char* ladder = type == ActivityType::islandTreasure ? "island"
        : type == ActivityType::endlessEnergy                 ? "infinite"
                                                              : nullptr;
    // The index goes into the id unchanged: the island ladder at index 3 gives island_treasure_3.
    const std::string product = ladder ? fmt::format("hobbenklaud.{}_treasure_{}", ladder, index) : "";
    buyOffer(product, ResultLayer::hidden, popupNode.get(), std::move(done));
}

void ActivityHost::onPurchasePromote(ActivityType type, int index, PromotePurchaseLevel level, Bought done)
{
    const char* pack = type == ActivityType::magicCauldron ? "magic"
        : type == ActivityType::ruziFortune                ? "spade"
        : type == ActivityType::hiddenTemple               ? "tokens"
                                                           : nullptr;
    // The limit is tested on the level as counted from 0, while the id counts from 1:
    // magicCauldron with index 2 and level 0 gives magic_pack2_1, and the last level, 3, gives
    // magic_pack2_4.
    const bool exists = pack && level <= highestPackLevel;
    const std::string product = exists ? fmt::format("hobbenklaud.{}_pack{}_{}", pack, index, level + 1) : "";
    buyOffer(product, ResultLayer::shown, popupNode.get(), std::move(done));
}

void ActivityHost::startPurchase(const std::string& productId, Bought done)
{
    buyOffer(productId, ResultLayer::shown, nullptr, std::move(done));
}

float ActivityHost::getTotalPay() { return z5DataCenter::getInstance()->getTotalPay(); }

// The activity's own payment is taken off the total: 20 paid in all with 5 for its product leaves
// 15.
float ActivityHost::getActivityTotalPay(ActivityType type) { return getTotalPay() - paymentFor(convTypeToIapStr(type)).pay; }

double ActivityHost::getActivityLastPurchaseTime(ActivityType type) { return paymentFor(convTypeToIapStr(type)).time; }

double ActivityHost::getAllActivityLastPurchaseTime(ActivityType type)
{
    // Stays 0 when there is no payment for another product. With the activity's own at 300 and
    // others at 100 and 250, the answer is 250.
    double latest = 0;
    for (const PurchaseRecord& payment : allPayments()) {
        if (payment.pid != convTypeToIapStr(type))
            latest = std::max(latest, payment.time);
    }
    return latest;
}

void ActivityHost::UserPurchasedTilePass()
{
    feature<ILifeFeature>().setMaxLifeCounts(livesWithPass);
    feature<ILifeFeature>().setRecoverLifeTime(secondsPerLifeWithPass);
}

void ActivityHost::TilePassNotActivated()
{
    feature<ILifeFeature>().setMaxLifeCountsDefault();
    feature<ILifeFeature>().setRecoverLifeTimeDefault();
}

}
