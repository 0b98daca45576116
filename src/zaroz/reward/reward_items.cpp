/*
 * Gives the scene scripts the values of each reward and passes their arrival notices on to the
 * tracker. A prop, or each single coin, enters itself under its batch and order while it is built,
 * and later reports under the same two numbers. RCCollectCoins makes no entry of its own; it owns
 * sixteen coins and reports when its script says that the coin animation is over.
 */
#include "src/zaroz/reward/reward_items.h"

#include "src/kiv_core/value_lists.h"

namespace kivcomps {

// --- The icon ---------------------------------------------------------------------------------------------------------

void RewardItemIcon::_initCodeDataVars()
{
    set("P-类型", _getRewardTypeStringName());
    set("P-图标名", reward.iconName);
    set("P-图标plist", reward.plistName);
    set("P-奖励数量", amountText());
}

void RewardItemIcon::setDoubleReward()
{
    // Changes the stored count as well as the variable, so it also works before the scene stands:
    // set does nothing then, and _initCodeDataVars later uses the doubled count. A second call
    // would double again.
    reward.count *= 2;
    set("P-奖励数量", amountText());
}

std::string RewardItemIcon::_getRewardTypeStringName() const
{
    // The time limit counts first, so a limited reward is never shown as coins.
    return reward.isLimited ? "限时奖励" : reward.isCoin == 1 ? "金币奖励" : "普通奖励";
}

std::string RewardItemIcon::amountText() const
{
    if (reward.isLimited)
        return kivutils::formatTimeAsString(reward.count);
    // A count of 50 reads "50" for coins and "x50" for props.
    return (reward.isCoin == 1 ? "" : "x") + std::to_string(reward.count);
}

// --- What flies -------------------------------------------------------------------------------------------------------

void FlyingPart::report(CollectMess mess, const PropRewardData& data)
{
    tracker->Notification(std::to_string(item.batch), std::to_string(item.order), mess, data);
}

void FlyingPart::setEndPoint()
{
    set("P-收集终点X", item.endX);
    set("P-收集终点Y", item.endY);
}

// --- One reward -------------------------------------------------------------------------------------------------------

RefPtr<RCRewardProp> RCRewardProp::create(const CollectRewardItem_st& item, Tracker tracker)
{
    return vestra::makeRef<RCRewardProp>(item, std::move(tracker));
}

RCRewardProp::RCRewardProp(const CollectRewardItem_st& item, Tracker tracker)
    : FlyingPart(item, std::move(tracker))
    , icon(RewardItemIcon::create(item.reward))
{
    if (!isCoinReward()) // the coins enter themselves
        enter();
}

void RCRewardProp::_initCodeDataVars()
{
    set("P-奖励物类型", isCoinReward() ? "金币类型" : "普通奖励");
    setEndPoint();
    // Only GrantCollectOtherPos gives "是". CoinsCollect leaves the variable as the scene has it.
    if (tracker->getCollectType() != CollectType::CoinsCollect)
        set("P-金币是否缩小收集", tracker->getCollectType() == CollectType::GrantCollectOtherPos ? "是" : "否");
}

void RCRewardProp::start()
{
    // Listening comes first, so that a notice given during "初始化" is heard.
    listen();
    run("初始化");
}

void RCRewardProp::notified(const std::string& name)
{
    if (name == "奖励物到达收集终点")
        report(CollectMess::PropCollectRewardEnd, item.reward);
}

RewardPart* RCRewardProp::partFor(const std::string& sceneName) { return sceneName == "奖励单物品" ? icon.get() : nullptr; }

// --- Coins ------------------------------------------------------------------------------------------------------------

RefPtr<RCCoins> RCCoins::create(const CollectRewardItem_st& item, Tracker tracker)
{
    return vestra::makeRef<RCCoins>(item, std::move(tracker));
}

// All sixteen coins of a reward enter under the same batch and order.
RCCoins::RCCoins(const CollectRewardItem_st& item, Tracker tracker) : FlyingPart(item, std::move(tracker)) { enter(); }

// Each coin holds the whole amount, not a sixteenth of it: for 160 coins, every one is given 160.
void RCCoins::_initCodeDataVars()
{
    set("P-金币数量", item.reward.count);
    setEndPoint();
}

void RCCoins::notified(const std::string& name)
{
    if (name == "金币到达收集终点")
        report(CollectMess::CoinReachCollectEnd, item.reward);
}

RefPtr<RCCollectCoins> RCCollectCoins::create(const CollectRewardItem_st& item, Tracker tracker)
{
    return vestra::makeRef<RCCollectCoins>(item, std::move(tracker));
}

RCCollectCoins::RCCollectCoins(const CollectRewardItem_st& item, Tracker tracker) : FlyingPart(item, std::move(tracker))
{
    // The parameter has already been moved into the base class, hence this->tracker. The names
    // have to match the scene's nodes, 金币动画节点1 to 金币动画节点16.
    for (int i = 1; i <= 16; ++i)
        coinNodes["金币动画节点" + std::to_string(i)] = RCCoins::create(item, this->tracker);
}

void RCCollectCoins::_initCodeDataVars()
{
    set("P-金币数量", firstCoin().getCoinCount());
    setEndPoint();
}

void RCCollectCoins::setDoubleReward()
{
    // The amount shown is read back from the first coin, so that coin is doubled before the
    // variable is set again.
    firstCoin().setDoubleReward();
    set("P-金币数量", firstCoin().getCoinCount());
}

void RCCollectCoins::notified(const std::string& name)
{
    if (name == "金币动画播放完毕")
        report(CollectMess::CoinCollectRewardEnd, {});
}

RewardPart* RCCollectCoins::partFor(const std::string& sceneName)
{
    // For a name that is not one of the coin nodes, null tells RewardPart to leave the embedded
    // file alone.
    const auto found = coinNodes.find(sceneName);
    return found == coinNodes.end() ? nullptr : found->second.get();
}

}
