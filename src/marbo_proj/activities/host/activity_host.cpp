/*
 * Pays out what the activities award and answers their questions about props, resources and
 * videos. The reward methods turn a name and an amount into an asset, and grantAndStore books it
 * under the activity's placement. Flights start only after that, so an interrupted animation costs
 * the player nothing. The table of hosted activities supplies the placements and the resource
 * modules by type.
 */
#include "src/marbo_proj/activities/host/activity_host.h"

#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/marbo_proj/services/saved_together.h"

#include <algorithm>

namespace z5 {

namespace {

// What the application knows of an activity besides its type. A placement left out of a row is 0.
struct HostedActivity {
    ActivityType type;
    const char* resourceModule;
    int placement = 0, chestPlacement = 0; // For the analytics.
};

// The row for `none` has to stay first: hosted() falls back to it for a type without a row.
constexpr HostedActivity hostedActivities[] {
    { ActivityType::none, "" },
    { ActivityType::cloverTreasure, "四叶草", 301 },
    { ActivityType::lavaTreasure, "火山", 308 },
    { ActivityType::dailyTaskNew, "每日任务", 316, 306 },
    { ActivityType::starChest, "星星宝箱", 0, 304 },
    { ActivityType::roulette, "转盘", 309 },
    { ActivityType::starsRush, "", 310 },
    { ActivityType::shoppingCartRush, "购物车冲刺", 311, 311 },
    { ActivityType::socks, "袜子挑战", 312 },
    { ActivityType::magicCauldron, "魔药瓶", 313 },
    { ActivityType::ruziFortune, "老虎机", 314 },
    { ActivityType::hiddenTemple, "神庙", 315 },
    { ActivityType::piggyBank, "金猪" },
    { ActivityType::goldPurchase, "特别黄金" },
    { ActivityType::simpleNoAds, "免广告" },
    { ActivityType::islandTreasure, "无尽宝藏1" },
    { ActivityType::endlessEnergy, "无尽宝藏2" },
    { ActivityType::tilePass, "战令" },
    { ActivityType::hiddenTempleOffer, "神庙内购" },
    { ActivityType::magicCauldronOffer, "魔药瓶内购" },
    { ActivityType::ruziFortuneOffer, "老虎机内购" },
};

constexpr const char* rouletteVideoPage = "TurntableReward";

const HostedActivity& hosted(ActivityType type)
{
    const auto found = std::ranges::find(hostedActivities, type, &HostedActivity::type);
    return found != std::end(hostedActivities) ? *found : hostedActivities[0];
}

// A timed asset is found under the plain name with "__Time" added, so callers pass the same name
// for both kinds.
z5GameAssetType timedAssetByName(const std::string& name) { return assetTypeByName(name + "__Time"); }

// The activity has noted the reward as taken in this frame, so it is stored in this frame too.
void grantAndStore(z5GameAssetType asset, int amount, ActivityType type, bool popup = true)
{
    // An asset of `none` is skipped, so a name that matches no asset grants nothing.
    if (asset != z5GameAssetType::none)
        saveTogether([&] { grant({ asset, amount, z5GameEventPlacement { hosted(type).placement }, popup }); });
    if (asset == z5GameAssetType::timedDoubleReward) // The start button shows the bonus.
        feature<IGamePlayFeature>().refreshStartButton();
}

std::vector<std::string> unlockedAmong(std::initializer_list<const char*> names)
{
    std::vector<std::string> unlocked;
    // The result follows the order of the unlocked props, not that of `names`. Each name is turned
    // into its asset for the comparison.
    for (const z5GameAssetType asset : feature<IGamePlayFeature>().getUnlockProps()) {
        if (const auto name = std::ranges::find(names, asset, assetTypeByName); name != names.end())
            unlocked.emplace_back(*name);
    }
    return unlocked;
}

}

std::vector<std::string> ActivityHost::getUnlockPreGameItem() { return unlockedAmong({ "锤子4消", "时间增加", "星星翻倍" }); }

std::vector<std::string> ActivityHost::getUnlockInGameItem() { return unlockedAmong({ "时间冻结", "刷新", "魔棒", "锤子" }); }

void ActivityHost::saveData() { z5DataCenter::getInstance()->saveDataDelay(); }

void ActivityHost::saveDataNow() { z5DataCenter::getInstance()->saveDataNoDelay(); }

void ActivityHost::onReleaseEntryRes(ActivityType type)
{
    z5ResTool::getInstance()->releaseRes(hosted(type).resourceModule, z5ResPlace::entry);
}

void ActivityHost::onReleaseWindowRes(ActivityType type)
{
    z5ResTool::getInstance()->releaseRes(hosted(type).resourceModule, z5ResPlace::ui);
}

void ActivityHost::giveRewardToMetaGame(const std::string& name, int count, ActivityType type, int minutes)
{
    // An unknown name with a count ends the call here, so its minutes are not granted either. With
    // a count of 0 the name is not checked and only the minutes matter.
    if (count != 0 && assetTypeByName(name) == z5GameAssetType::none)
        return;
    if (count != 0)
        grantAndStore(assetTypeByName(name), count, type);
    // Timed assets are booked in seconds: a count of 2 with 30 minutes grants 2 pieces and then
    // 1800 seconds, each stored on its own.
    if (minutes != 0)
        grantAndStore(timedAssetByName(name), minutes * 60, type);
}

void ActivityHost::giveRewardToCoin(const vestra::Vec2& from, int count, ActivityType type, Done done)
{
    flyCoinToMetaGame({ from, count, type, std::move(done) });
}

void ActivityHost::giveRewardToLife(int minutes, ActivityType type)
{
    grantAndStore(z5GameAssetType::timedLife, minutes * 60, type);
}

void ActivityHost::giveRewardToDoubleReward(int minutes, ActivityType type)
{
    grantAndStore(z5GameAssetType::timedDoubleReward, minutes * 60, type);
}

void ActivityHost::giveRewardSilently(const std::string& name, const std::string& amount, ActivityType type, bool popup)
{
    // A unit letter anywhere makes the amount a time: "30m" goes to the timed asset, "3" to the
    // plain one as a count.
    if (amount.find_first_of("dhms") != std::string::npos)
        grantAndStore(timedAssetByName(name), kivutils::parseStringAsTime(amount), type, popup);
    else
        grantAndStore(assetTypeByName(name), kivcore::leadingInt(amount), type, popup);
}

void ActivityHost::flyRewardToMetaGame(AnimateGiveRewardParam reward)
{
    // Seconds win over the count: with 900 seconds and a count of 1, only 900 of the timed asset
    // are booked, though the flight receives both numbers.
    if (reward.seconds > 0)
        grantAndStore(timedAssetByName(reward.name), reward.seconds, reward.type);
    else
        grantAndStore(assetTypeByName(reward.name), reward.count, reward.type);
    feature<IMainTabFeature>().flyProps({ 0, reward.name, reward.start, reward.count, reward.seconds, reward.arrived });
}

void ActivityHost::flyCoinToMetaGame(AnimateGiveCoinParam coins)
{
    grantAndStore(z5GameAssetType::coin, coins.count, coins.type);
    // The coins are already booked here. For 50 coins the number in flight rises by 50 now and
    // falls by 50 on landing; without that second step it would never return to where it was.
    feature<ICoinFeature>().addCoinsInFlight(coins.count);
    // Holds its own copy of `coins`, as the landing can come after this call has returned.
    const auto land = [coins] {
        feature<ICoinFeature>().addCoinsInFlight(-coins.count);
        callIfSet(coins.done);
    };
    feature<IMainTabFeature>().flyCoin({ coins.start, coins.count, land });
}

void ActivityHost::openBoxRewardCollect(OpenBoxRewardParam chest)
{
    // Nothing is granted here, unlike in the other reward methods. The chest reports under its own
    // placement, which can differ from the activity's: the daily tasks use 306 for it and 316
    // otherwise.
    feature<IMainTabFeature>().showRewardCollectAni_Default(
        z5GameEventPlacement { hosted(chest.type).chestPlacement }, popupNode.get(), chest.rewards, chest.callbacks);
}

bool ActivityHost::hasVideo(ActivityType type)
{
    // Other types are answered without asking for an ad.
    return type == ActivityType::roulette && z5TarvikTool::getInstance()->isHaveVideoAD(rouletteVideoPage);
}

void ActivityHost::showVideo(ActivityType type, Done onReward, Done onFail)
{
    // For any other type neither callback runs. onFail is handed over twice, which is why it is
    // copied and not moved.
    if (type == ActivityType::roulette)
        showVideoForPlayer(rouletteVideoPage, std::move(onReward), onFail, onFail);
}

}
