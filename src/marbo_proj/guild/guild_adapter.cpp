/*
 * Translates between the guild and the game. Tab changes and finished levels go to the guild's
 * manager, while the guild's requests for lives, coins, rewards and purchases come back through
 * the delegate methods and end in the game's features. A single table maps the guild's rewards to
 * the game's assets, for activity prizes as well as for team gifts. The entries of the team events
 * get their nodes and slots in setPosNodes, before the guild can show or hide them.
 */
#include "src/marbo_proj/guild/guild_adapter.h"
#include "src/marbo_proj/guild/guild_placements.h"

#include "platform/engine/action/scheduler.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/marbo_proj/services/saved_together.h"

#include <algorithm>

namespace z5 {

namespace {

using Resource = guild::E_Reward_Resource_Type;

constexpr z5GameEventPlacement teamBattlePrize { 317 }, teamTreasurePrize { 318 };

// One reward under its three identities: activity prizes look it up by name, team gifts by
// resource, and both pay out the asset.
struct GuildRewardKind {
    const char* name;
    Resource resource;
    z5GameAssetType asset;
};

// The names are the keys of the guild's reward map, so they must match it letter by letter. Two
// rows pay a magicWand, and a prize that holds both is granted twice, once for each row.
constexpr GuildRewardKind guildRewardKinds[] = {
    { "金币", Resource::Coin, z5GameAssetType::coin },
    { "生命", Resource::Life, z5GameAssetType::life },
    { "盒子", Resource::Box, z5GameAssetType::preDoubleStar },
    { "时钟", Resource::Clock, z5GameAssetType::timeFreeze },
    { "刷新", Resource::Refresh, z5GameAssetType::magicWand }, // No level has a use for that booster.
    { "魔术帽", Resource::MagicHat, z5GameAssetType::preAddTime },
    { "篮子", Resource::Basket, z5GameAssetType::preHammer },
    { "魔法棒", Resource::MagicWand, z5GameAssetType::magicWand },
    { "锤子", Resource::Hammer, z5GameAssetType::hammer },
    { "无限生命(分钟)", Resource::UnlimitedLife, z5GameAssetType::timedLife },
    { "无限篮子(分钟)", Resource::UnlimitedBasket, z5GameAssetType::timedHammer },
    { "无限魔术帽(分钟)", Resource::UnlimitedMagicHat, z5GameAssetType::timedAddTime },
    { "无限盒子(分钟)", Resource::UnlimitedBox, z5GameAssetType::timedDoubleStar },
};

// The guild asks for a team gift by either of two ids.
const std::map<std::string, std::string> teamGiftProducts = {
    { "grommelix.teamgift.gold", "hobbenklaud.team_gift_gold" },
    { "grommelix.teamgift.silver", "hobbenklaud.team_gift_silver" },
    { "grommelix.teamgift.bronze", "hobbenklaud.team_gift_bronze" },
    { "zuvrane.varnoquell.20", "hobbenklaud.team_gift_gold" },
    { "zuvrane.varnoquell.21", "hobbenklaud.team_gift_silver" },
    { "zuvrane.varnoquell.22", "hobbenklaud.team_gift_bronze" },
};

void onGetReward(const GuildRewardKind& kind, int count, z5GameEventPlacement placement)
{
    // Timed assets are granted in seconds, so 30 minutes of unlimited life become 1800, while 3
    // hammers stay 3.
    grant({ kind.asset, isTimeLimitAsset(kind.asset) ? 60 * count : count, placement }); // The guild counts in minutes.
}

void grantActivityReward(const guild::GuildActivityReward& reward, z5GameEventPlacement placement)
{
    // One batch for the whole prize, so that a kill cannot leave half of it. Names in the prize
    // without a row in the table are passed over.
    saveTogether([&] {
        for (const GuildRewardKind& kind : guildRewardKinds) {
            if (const auto found = reward.rewards.find(kind.name); found != reward.rewards.end())
                onGetReward(kind, found->second, placement);
        }
    });
}

}

guild::GuildSystemManager& z5GuildAdapter::facade() { return *guild::GuildSystemManager::getInstance(); }

std::vector<std::string> z5GuildAdapter::getPreloadRes()
{
    // The team gift delegate is set already at preload, ahead of the full setUp in setPosNodes.
    // There is nothing to load, hence the empty list.
    facade().setTeamGiftDelegate(this);
    return {};
}

void z5GuildAdapter::setPosNodes(const z5PosNodes& nodes)
{
    // Each makeNode() also retains a slot for its entry. The visibility callbacks need that slot,
    // so the nodes are made while the arguments of setUp are built.
    facade().setUp({
        .delegate = this,
        .teamGiftNode = giftEntry.makeNode(),
        .battleNode = battleEntry.makeNode(),
        .treasureNode = treasureEntry.makeNode(),
        .debugNode = nodes.navigator.homePage,
        .rankNode = nodes.navigator.rankPage,
        .pageParentNode = nodes.navigator.guildPage,
        .popupNode = nodes.navigator.popups,
        .listBottomNode = nodes.navigator.scrollContentBottom,
    });
}

void z5GuildAdapter::onTabChange(z5NavTabType from, z5NavTabType to)
{
    // The old tab is left before the new one is entered, so the guild never sees two open views
    // from one change.
    if (from == z5NavTabType::guild)
        facade().onExitChatView();
    else if (from == z5NavTabType::home)
        facade().onExitMainView();
    else if (from == z5NavTabType::rank)
        facade().onExitRankView();

    // No target tab means that the whole scene is being left, so the guild's scene closes and the
    // resources of its tab are released.
    if (to == z5NavTabType::none) {
        facade().onExitProjScene();
        z5ResTool::getInstance()->releaseRes("公会", z5ResPlace::guildTab);
    } else if (to == z5NavTabType::rank) {
        facade().onEnterRankView();
        // The exchange clears the flag as it reads it, so the rank list is refreshed here on the
        // first visit only. Later refreshes come from createGuildTask().
        if (std::exchange(isRankRefreshPending, false))
            facade().refreshRankView();
    } else if (to == z5NavTabType::home) {
        facade().onEnterMainView();
    } else if (to == z5NavTabType::guild) {
        facade().onEnterChatView();
    }
}

void z5GuildAdapter::onGameOver(bool isWon, int hardType)
{
    // A lost level still refreshes the team events, but earns them 0 points.
    if (!isWon)
        return collect(0);
    // The level is raised only after this event, so its report waits for the next frame.
    vestra::runOnEngineThread(life.guard([] { facade().updateLevelInfo(); }));
    collectWithoutAni(hardType);
}

Task z5GuildAdapter::createGuildTask()
{
    // The task starts the animations and finishes in the same call, so the tasks after it do not
    // wait for them.
    return Task::createSync("公会结算", [](TaskPtr* task) {
        refreshRankView();
        runCollectAni();
        task->finishCurrentTask("公会结算任务结束");
    });
}

void z5GuildAdapter::applicationWillEnterForeground() { guild::GuildSystemManager::applicationWillEnterForeground(); }

void z5GuildAdapter::refreshRankView() { facade().refreshRankView(); }

void z5GuildAdapter::runCollectAni()
{
    facade().runTreasureCollectAni();
    facade().runBattleCollectAni();
}

// Each step of difficulty adds two points: a hardType of 1 gives 1, 2 gives 3 and 3 gives 5.
void z5GuildAdapter::collectWithoutAni(int hardType) { collect(2 * hardType - 1); }

void z5GuildAdapter::openFreeLifeView() { facade().showRefillEnergyListPopup(); }

void z5GuildAdapter::collect(int points)
{
    // The views are refreshed before the points are handed over. Battle and treasure both get the
    // full amount, it is not split.
    facade().refreshTreasureAndBattleView();
    facade().onBattleActivityCollect(points);
    facade().onTreasureActivityCollect(points);
}

// --- GuildSystemDelegate ----------------------------------------------------------------------------------------------

void z5GuildAdapter::jumpToGuildTabForRefresh() { facade().onEnterChatView(); }

int z5GuildAdapter::addLife(int count, guild::GuildPlacementType)
{
    // Returns the resulting number of lives, not the number added.
    lives().addLifeCount(count, guildLives);
    return getLife();
}

double z5GuildAdapter::addFreeLifeInfinityStamp(double seconds)
{
    // Zero or less changes nothing and makes the call a plain query for the remaining seconds.
    // Fractions are cut off, so 90.7 adds 90.
    if (seconds > 0)
        saveTogether([seconds] { lives().addLifeSecond(static_cast<int>(seconds), z5GameEventPlacement::unreported); });
    return lives().getLifeSeconds();
}

int z5GuildAdapter::addCoins(int count, guild::GuildPlacementType placement)
{
    // Every placement other than Gained is reported as spent, whatever the sign of the count.
    const z5GameEventPlacement reported = placement == guild::GuildPlacementType::Gained ? guildCoinsGained : guildCoinsSpent;
    saveTogether([&] { feature<ICoinFeature>().addCoin(count, reported, false); });
    return getCoins();
}

int z5GuildAdapter::getCoins() { return z5DataCenter::getInstance()->getCoin(); }

int z5GuildAdapter::getTemplateType() { return KivABTest::getInstance()->getTemplateType(); }

void z5GuildAdapter::onGetBattleReward(guild::GuildActivityReward& reward) { grantActivityReward(reward, teamBattlePrize); }

void z5GuildAdapter::onGetTreasureReward(guild::GuildActivityReward& reward)
{
    // Only prizes marked for it advance the daily task, and each by one, however much it holds.
    if (reward.countsForDailyTask)
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID::chestOpened, 1);
    grantActivityReward(reward, teamTreasurePrize);
}

void z5GuildAdapter::startPurchase(std::string productId)
{
    // The guild's id is translated for the purchase only. The callback keeps its own copy of the
    // original id, because the guild expects the id that it asked with and the result may come
    // after this call has returned.
    const auto product = teamGiftProducts.find(productId);
    z5PurchaseTool::getInstance()->startPurchase(
        { .productId = product == teamGiftProducts.end() ? "" : product->second }, [productId](const z5PurchaseResult& result) {
            if (result.success)
                facade().onSuccessPurchase(productId);
        });
}

void z5GuildAdapter::onGetTeamGiftReward(Resource resource, int count)
{
    // Relies on the order in which the guild declares its resources: all from Box to Hammer, both
    // included, count as bought boosters. A value inserted between them would be counted as well.
    if (Resource::Box <= resource && resource <= Resource::Hammer)
        z5TarvikTool::getInstance()->addCustomInt(CustomInt::boostersBought, count);
    // Searches the table by resource instead of name. A resource without a row ends at the end
    // pointer and grants nothing.
    if (const auto* kind = std::ranges::find(guildRewardKinds, resource, &GuildRewardKind::resource);
        kind != std::end(guildRewardKinds))
        onGetReward(*kind, count, z5GameEventPlacement::unreported);
}

// --- Entries ----------------------------------------------------------------------------------------------------------

vestra::Node* z5GuildAdapter::Entry::makeNode()
{
    node = vestra::Node::create();
    // The slot is retained along with the new node. setVisible() names the slot by this id, so
    // makeNode() must come first.
    slotId = feature<IActvityFeature>().retainAEntry(node);
    return node;
}

void z5GuildAdapter::Entry::setVisible(bool visible)
{
    // The old state is read and replaced in one step. Hiding reaches the activities only if the
    // entry was shown, so a repeated hide is dropped, while a repeated show is passed on each
    // time.
    const bool wasShown = std::exchange(isShown, visible);
    if (visible)
        feature<IActvityFeature>().addAEntryRetained(slotId, isLeft, order, name);
    else if (wasShown)
        feature<IActvityFeature>().rmEntryRetained(slotId, isLeft);
}

}
