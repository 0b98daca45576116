/*
 * Connects the shop with the rest of the game: it opens the shop's views, starts purchases, and
 * grants what was bought or earned without money. A purchase goes from startPurchase() to the
 * purchase tool, whose result is granted item by item, marked in the history and then reported to
 * the view. A sold one-time product also sets a flag, which makes the tab page rebuild its goods
 * at the next visit. Several steps depend on whether a level is running, such as the placement of
 * free coins and the targets of flying goods.
 */
#include "src/marbo_proj/shop/store_adapter.h"

#include "src/kiv_core/log.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/game/proj_recorder.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/rewards/flights.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/marbo_proj/shop/views/shop_page.h"
#include "src/zaroz/tools/lib_time.h"

namespace z5 {

namespace {

// Describes one way to get coins without paying. The placement differs inside and outside a level,
// so that the source of the coins can be told apart.
struct CoinsWithoutMoney {
    const char* productId;
    bool byVideo;
    z5GameEventPlacement inLevel, outside;
};
constexpr CoinsWithoutMoney freeCoins { "free1", false, z5GameEventPlacement { -501 }, z5GameEventPlacement { -502 } };
constexpr CoinsWithoutMoney videoCoins { "free2", true, z5GameEventPlacement { -503 }, z5GameEventPlacement { -504 } };

bool isInLevel() { return feature<INavigatorFeature>().isInGameScene(); }

// Does nothing outside a level. It reads the player's current assets, so it must be called after
// they have been changed.
void recordForReplay(const std::string& productId, int videos)
{
    if (isInLevel())
        z5ProjRecorderTool::getInstance()->playStoreChange(productId, videos, RecordedAssets::current());
}

void onPurchaseApplyItem(const iapProductConfig::ItemInfo& item, z5GameEventPlacement placement)
{
    const z5GameAssetType asset = z5PurchaseTool::getPropTypeFromStr(item.name);
    // An unknown name costs only this item; the caller goes on with the rest of the product.
    if (asset == z5GameAssetType::none)
        return kivcore::log(kivcore::LogLevel::Warn, "z5StoreAdapter", "[{}] A product has the unknown reward {}.", item.name);
    // Timed rewards are multiplied by 60, so a count of 30 is granted as 1800. They return here
    // and are not added to the count of boosters bought.
    if (isTimeLimitAsset(asset))
        return grant({ asset, item.count * 60, placement });
    if (asset != z5GameAssetType::coin && asset != z5GameAssetType::life)
        z5TarvikTool::getInstance()->addCustomInt(CustomInt::boostersBought, item.count);
    grant({ asset, item.count, placement });
}

void give(const CoinsWithoutMoney& offer, int count)
{
    const int videos = offer.byVideo ? 1 : 0;
    z5TarvikTool::getInstance()->onANAEventPush(z5GameGAGameType::videoReward,
        { { "level", feature<IGamePlayFeature>().getMaxLevelID() }, { "pirce", videos }, { "iappid", offer.productId } });
    // Coins are added before the replay record, which stores the assets as they then stand.
    feature<ICoinFeature>().addCoin(count, isInLevel() ? offer.inLevel : offer.outside, offer.byVideo);
    recordForReplay(offer.productId, videos);
}

}

// The data centre gets a pointer to the history that the shop owns, not a second copy.
void z5StoreAdapter::prepareData() { z5DataCenter::getInstance()->purchaseData = shop().getData(); }

void z5StoreAdapter::setPosNodes(const z5PosNodes& nodes)
{
    pageNode = nodes.navigator.shopPage;
    popupNode = nodes.navigator.popups;
}

void z5StoreAdapter::preparePurchase()
{
    for (const GoodsInfo& goods : IAPConf::getInstance()->getAllGoods()) {
        // Remembers which products can be bought once, so that a sale of one can be recognised
        // later without reading the catalogue again.
        if (goods.onlyOnce)
            oneTimeProducts.insert(goods.id);
    }
}

void z5StoreAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    if (to == z5NavTabType::shop)
        showTabPage();
    else if (to == z5NavTabType::none)
        z5ResTool::getInstance()->releaseRes("商店", z5ResPlace::shopTab);
}

std::string z5StoreAdapter::getDebugLog()
{
    return "\n商店模块:\n内购花费" + std::to_string(z5DataCenter::getInstance()->getTotalPay()) + "\n";
}

void z5StoreAdapter::showTabPage()
{
    // The flag is cleared even when there is no page yet, since a new page is built from the
    // current purchases and needs no refresh.
    const bool mustRebuild = std::exchange(itemsDirty, false);
    if (!tabPage) {
        tabPage = shop().createShop2View(pageNode.get(), false);
        return;
    }
    if (mustRebuild)
        tabPage->refreshShopItems();
    // Coins may have changed on other tabs, so they are updated at each visit, even if the goods
    // are not.
    tabPage->updateCoinUI();
}

// The navigator's popup node is hidden during a level.
void z5StoreAdapter::showPurchaseLayer()
{
    showPurchaseLayerOn(isInLevel() ? feature<IGamePlayFeature>().getIngameWindowParent() : popupNode.get());
}

void z5StoreAdapter::showPurchaseLayerOn(vestra::Node* parent) { shop().createShop2View(parent, true); }

// The last two parameters are ignored; the banner chooses its bundles itself.
void z5StoreAdapter::showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>&, float)
{
    shop().createShopBanner2View(parent);
}

double z5StoreAdapter::getUTC() { return static_cast<double>(zaroz::LibTime::current().getUTC()); }

void z5StoreAdapter::startPurchase(const std::string& productId, vestra::Node* parent, std::function<void(bool)> completion)
{
    // Runs when the purchase ends, so it holds its own copies of the id and the callback.
    const auto deliver = [this, productId, completion](const z5PurchaseResult& result) {
        if (result.success) {
            // Granting and marking come before completion(), because the view relies on both when
            // it is told of success.
            for (const iapProductConfig::ItemInfo& item : result.items)
                onPurchaseApplyItem(item, result.placement);
            shop().getData()->setPurchased(productId);
            // Adds to the flag instead of replacing it: a one-time product followed by a pack of
            // coins still leaves it set.
            itemsDirty |= oneTimeProducts.contains(productId);
        }
        completion(result.success);
        // Boosters or coins bought during a level have to appear there at once.
        if (result.success && isInLevel())
            feature<IGamePlayFeature>().updateInGameUI();
        recordForReplay(productId, 0);
    };
    z5PurchaseTool::getInstance()->startPurchase(
        { .productId = productId, .showWaitingView = true, .parent = parent }, lifetime.guard(deliver));
}

vestra::Vec2 z5StoreAdapter::getPos4MetaGame()
{
    // In a level the start button is not on the screen, so there is no target to fly to; the two
    // positions below follow the same rule.
    return isInLevel() ? nowhere : feature<IGamePlayFeature>().getStartGameButtonWorldPos();
}

vestra::Vec2 z5StoreAdapter::getPos4LifeColl() { return isInLevel() ? nowhere : feature<ILifeFeature>().getLifeBarWorldPos(); }

vestra::Vec2 z5StoreAdapter::getPos4CoinColl() { return isInLevel() ? nowhere : feature<ICoinFeature>().getCoinBarPos(); }

void z5StoreAdapter::tryShowVideoAD(Callback rewarded, Callback failed, Callback noVideo)
{
    showVideoForPlayer("", std::move(rewarded), std::move(failed), std::move(noVideo));
}

void z5StoreAdapter::onGameCoinApplyByFree(int count) { give(freeCoins, count); }

void z5StoreAdapter::onGameCoinApplyByAD(int count) { give(videoCoins, count); }

}
