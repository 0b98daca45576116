/*
 * Carries a purchase from the request to the granted goods. startPurchase() looks up the product,
 * notes what the player is doing and asks the billing service; its answer either reports a failure
 * or leads to deliver(). Delivery reports the sale, hands the items to the callers and confirms to
 * the store, in one group of saves. The callers' callbacks do the granting, as nothing here adds
 * the items to the player.
 */
#include "src/marbo_proj/purchase/purchase_tool.h"

#include "platform/base/singleton.h"
#include "platform/store/batch.h"
#include "src/debug/lib_debug.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/purchase/reward_names.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/saved_together.h"

#include <algorithm>
#include <cmath>

namespace z5 {

namespace {

z5PurchaseTool::EventInfo currentPurchaseContext()
{
    return {
        .level = feature<IGamePlayFeature>().getMaxLevelID(),
        .isInGame = feature<INavigatorFeature>().isInGameScene(),
        .isReviving = feature<IGamePlayFeature>().isRunGameReliveTasks(),
        .isSettling = feature<IMainTabFeature>().isRunGameQuitTasks(),
        .isLaunching = feature<IMainTabFeature>().isRunAppDidLaunchTasks(),
    };
}

// Whole dollars go out, and the goods come in. A timed reward counts as one piece.
z5TarvikTool::EventItems exchangeOf(const iapProductConfig::ProductInfo& product)
{
    // A price of 4.99 is rounded up to 5 and entered as -5.
    z5TarvikTool::EventItems items { { z5GameEventItem::dollars, -static_cast<int>(std::ceil(product.price)) } };
    for (const auto& [name, count] : product.items) {
        const z5GameAssetType asset = assetOfProductReward(name);
        // Adds up, because several rewards may share one event id. A reward timed for 30 minutes
        // adds 1, while 500 coins add 500.
        items[getEventIDByAssetType(asset)] += isTimeLimitAsset(asset) ? 1 : count;
    }
    return items;
}

}

int z5PurchaseTool::EventInfo::placementOf(const iapProductConfig::ProductInfo& product) const
{
    // The order is the priority: a revival comes before the plain in-game state, which would
    // otherwise hide it when both apply.
    const std::pair<bool, int> candidates[] { { isReviving, product.revivePlacement }, { isInGame, product.inGamePlacement },
        { isSettling, product.victoryPlacement }, { isLaunching, product.launchPlacement } };
    for (const auto& [applies, placement] : candidates) {
        // A placement below 1 passes the choice on. While reviving in a level, a revive placement
        // of 0 and an in-game placement of 7 give 7.
        if (applies && placement >= 1)
            return placement;
    }
    return product.outsidePlacement;
}

z5PurchaseTool* z5PurchaseTool::getInstance() { return os::singleton<z5PurchaseTool>(); }

void z5PurchaseTool::startPurchase(const z5OnePurchaseParams& purchase, ResultCallback onResult, ResultCallback onResult2)
{
    const ResultCallback answer = [onResult, onResult2](const z5PurchaseResult& result) {
        for (const ResultCallback& callback : { onResult, onResult2 }) {
            if (callback)
                callback(result);
        }
    };
    const iapProductConfig::ProductInfo product = getProduct(purchase.productId);
    // An unknown id and switched-off purchases both end here. The callers are answered at once,
    // with the same default result as for an unpaid purchase, and the store is never asked.
    if (product.productId.empty())
        return answer({});

    // Taken before the store is asked, since the player may be somewhere else when the answer
    // comes.
    const EventInfo context = currentPurchaseContext();
    // Everything is captured by value, because this call may have returned by the time the store
    // answers.
    const vestra::Once<void(bool)> storeAnswered = lifetime.guard([this, purchase, product, context, answer](bool paid) {
        views.closeWaitingView();
        if (!paid)
            return answer({});
        deliver(product, context, answer);
        if (purchase.showResultLayer)
            views.showPurchaseResultLayer(purchase.parent.get());
    });
    // Shown before the store is asked: if the answer came at once, a view shown afterwards would
    // have missed its closing.
    if (purchase.showWaitingView)
        views.showWaitingView(purchase.parent.get());
    feature<IBillingService>().purchase(product.productId, storeAnswered);
}

const iapProductConfig::ProductInfo& z5PurchaseTool::getProduct(const std::string& productId)
{
    // Static, because the function returns a reference to it.
    static const iapProductConfig::ProductInfo notForSale;
    if (!params.purchasesEnabled)
        return notForSale;
    // The table is read at the first lookup and then kept, so a later change of the player's group
    // does not reach it.
    if (!products)
        products.emplace().readConfig1();
    return products->getProductInfoWithPID(productId);
}

int z5PurchaseTool::getRewardCoinCount(const std::string& productId)
{
    const auto& items = getProduct(productId).items;
    const auto coins = std::ranges::find(items, "金币", &iapProductConfig::ItemInfo::name);
    return coins == items.end() ? 0 : coins->count;
}

z5GameAssetType z5PurchaseTool::getPropTypeFromStr(const std::string& rewardName) { return assetOfProductReward(rewardName); }

void z5PurchaseTool::deliver(const iapProductConfig::ProductInfo& product, const EventInfo& context, const ResultCallback& answer)
{
    saveTogether([&] {
        sendEvent(product, context);
        // Raises a negative placement to 0 for the callers.
        answer({ true, product.items, z5GameEventPlacement { std::max(context.placementOf(product), 0) } });
        // The confirmation is left to whenStored() so that it follows the saving of the goods;
        // confirmed earlier, a purchase could be lost if the app ended in between. The id is
        // copied, as the product may be gone by then.
        kv::Batch::whenStored([id = product.productId] { feature<IBillingService>().confirmDelivery(id); });
    });
}

// Also books the amount in the player's local total, so it must run once for each purchase.
void z5PurchaseTool::sendEvent(const iapProductConfig::ProductInfo& product, const EventInfo& context)
{
    zaroz::LibDebug::getInstance()->visualLog("GT内购", "内购版位", product.productId);
    z5TarvikTool* reports = z5TarvikTool::getInstance();
    reports->onANAEventPush(z5GameGAGameType::purchase,
        { { "level", context.level }, { "iappid", product.productId }, { "priceUSD", product.price } });
    // A product without items is left out of this report, but still counts in the event above and
    // the total below.
    if (!product.items.empty())
        reports->sendPurchaseInfo(z5GameEventPlacement { context.placementOf(product) }, product.index, product.price,
            context.level, exchangeOf(product));

    z5DataCenter* center = z5DataCenter::getInstance();
    if (center->purchaseData)
        center->purchaseData->addPay(product.price, product.productId);
    zaroz::LibDebug::getInstance()->visualLog("本地统计", "美元总消费", std::to_string(center->getTotalPay()));
}

}
