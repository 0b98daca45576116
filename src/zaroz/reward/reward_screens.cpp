/*
 * Builds the tree of parts behind a reward screen and matches each embedded file to its part by
 * scene name. RCTreasureBoxRewards waits for the player: the claim button takes the rewards once,
 * a rewarded video takes them twice, and both go through claim to KivCompSystem. RCollectRewards
 * asks nothing and splits the items into groups by batch. Each of the two makes one tracker,
 * constructed with the callback for the messages, and shares it with the reward parts below.
 */
#include "src/zaroz/reward/reward_screens.h"

#include "src/zaroz/reward/kiv_comp_system.h"

namespace kivcomps {

// --- The box ----------------------------------------------------------------------------------------------------------

void RCChestBox::_initCodeDataVars()
{
    // Indexed by the value of ETreasureBoxType, so the names must stay in its order: BoxLevel3 is
    // 3 and gives "三级宝箱".
    static constexpr const char* names[] = { "未知宝箱", "一级宝箱", "二级宝箱", "三级宝箱", "四级宝箱", "五级宝箱" };
    set("P-宝箱类型", names[static_cast<int>(boxType)]);
}

// --- Rewards side by side ---------------------------------------------------------------------------------------------

RewardList::RewardList(const RewardItems& items, const Tracker& tracker)
{
    for (const CollectRewardItem_st& item : items) {
        // The order names the node, so it must be unique in a list. A second item with the same
        // order would replace the first, which may already have entered itself in the tracker.
        props["奖励物动画节点_" + std::to_string(item.order)] = RCRewardProp::create(item, tracker);
        // A coin reward gets two parts: the prop with its icon, and the collector whose coins fly.
        // There is room for one collector, that of the last coin reward in the list.
        if (item.reward.isCoin == 1)
            coins = RCCollectCoins::create(item, tracker);
    }
}

// Coins count as one of the props here.
void RewardList::_initCodeDataVars() { set("P-奖励数量", static_cast<int>(props.size())); }

RewardPart* RewardList::partFor(const std::string& sceneName)
{
    if (const auto found = props.find(sceneName); found != props.end())
        return found->second;
    return sceneName == "组件_金币收集" ? coins.get() : nullptr;
}

RefPtr<RCGiveCollectRewards> RCGiveCollectRewards::create(const RewardItems& items, const Tracker& tracker)
{
    return vestra::makeRef<RCGiveCollectRewards>(items, tracker);
}

void RCGiveCollectRewards::_initCodeDataVars()
{
    RewardList::_initCodeDataVars();
    for (const auto& [name, prop] : props) {
        // Coins from genCoinsReward have order 1 and so give "位置1".
        if (prop->isCoinReward())
            set("P-金币类型位置编号", "位置" + prop->getPos());
    }
}

void RCGiveCollectRewards::setDoubleRewardCodeVar()
{
    for (const auto& [name, prop] : props)
        prop->setDoubleReward();
    // The collector keeps an amount apart from the prop's icon, so it has to be doubled as well.
    if (coins)
        coins->setDoubleReward();
}

RefPtr<RCGroupCollectReward> RCGroupCollectReward::create(const RewardItems& items, const Tracker& tracker)
{
    return vestra::makeRef<RCGroupCollectReward>(items, tracker);
}

void RCGroupCollectReward::_initCodeDataVars()
{
    RewardList::_initCodeDataVars();
    const auto first = props.find("奖励物动画节点_1");
    // Coins count as alone only if they have order 1, so orders must start at 1 in each batch.
    // Coins with order 1 give "金币类型"; the same coins beside a prop, or alone with order 2, give
    // "普通奖励".
    const bool onlyCoins = props.size() == 1 && first != props.end() && first->second->isCoinReward();
    set("P-奖励物类型", onlyCoins ? "金币类型" : "普通奖励");
}

void RCGroupCollectReward::start()
{
    listen();
    run("初始化");
}

// --- Batch for batch --------------------------------------------------------------------------------------------------

RefPtr<RCollectRewards> RCollectRewards::create(const RewardItems& items, const CollectCallback& callback)
{
    return vestra::makeRef<RCollectRewards>(items, callback);
}

RCollectRewards::RCollectRewards(const RewardItems& items, const CollectCallback& callback)
{
    const auto tracker = std::make_shared<RCCollectRewardTask>(callback, CollectType::OnlyCollect);
    std::map<int, RewardItems> batches;
    for (const CollectRewardItem_st& item : items) {
        // Items outside batches 1 to 6 get no part, and so make no entry in the tracker: batch 7
        // is left out without a message.
        if (item.batch >= 1 && item.batch <= 6)
            batches[item.batch].push_back(item);
    }
    for (const auto& [batch, members] : batches)
        groups[batch] = RCGroupCollectReward::create(members, tracker);
}

// Counts the groups, not the highest batch: batches 1 and 3 give 2, though their files are still
// looked up with the endings 1 and 3.
void RCollectRewards::_initCodeDataVars() { set("P-奖励类型数量", static_cast<int>(groups.size())); }

RewardPart* RCollectRewards::partFor(const std::string& sceneName)
{
    for (const auto& [batch, group] : groups) {
        if (sceneName == "收集组件_类型" + std::to_string(batch))
            return group;
    }
    return nullptr;
}

// --- To be had --------------------------------------------------------------------------------------------------------

RefPtr<RCTreasureBoxRewards> RCTreasureBoxRewards::create(const CollectTaskSet_st& set, const RewardItems& items)
{
    return vestra::makeRef<RCTreasureBoxRewards>(set, items);
}

// Members are initialized in the order of their declaration, not of this list, so tracker has to
// be declared before giveRewards, which is built with it.
RCTreasureBoxRewards::RCTreasureBoxRewards(const CollectTaskSet_st& set, const RewardItems& items)
    : tracker(std::make_shared<RCCollectRewardTask>(set.callback, set.collectType))
    , giveRewards(RCGiveCollectRewards::create(items, tracker))
    , chestBox(RCChestBox::create(set.boxType))
{
}

void RCTreasureBoxRewards::_initCodeDataVars()
{
    set("P-是否有宝箱", chestBox->getBoxType() == ETreasureBoxType::NoBox ? "否" : "是");
    // The other collect types leave the variable as the scene has it.
    if (tracker->getCollectType() == CollectType::GrantCollectSamePos)
        set("P-收集动画类型", "同位收集");
    else if (tracker->getCollectType() == CollectType::GrantCollectOtherPos)
        set("P-收集动画类型", "异位收集");
}

RewardPart* RCTreasureBoxRewards::partFor(const std::string& sceneName)
{
    if (sceneName == "宝箱组件")
        return chestBox;
    return sceneName == "奖励物发放组件" ? giveRewards.get() : nullptr;
}

void RCTreasureBoxRewards::notified(const std::string& name)
{
    // Stays open while a video is on. If the player claims this way first, the video's reward
    // finds isClaimed set and gives nothing more.
    if (name == "领取按钮被点击")
        claim(1);
    else if (name == "广告按钮被点击" && !isClaimed && !isVideoOn)
        askForVideo();
}

void RCTreasureBoxRewards::askForVideo()
{
    KivCompSystem& system = *KivCompSystem::getInstance();
    KivCompSystemDelegate* host = system.getDelegate();
    const std::string page = system.getVideoAdPageName();
    // isVideoOn is still false here, so the player can try again later.
    if (!host || !host->isHaveVideoAD(page))
        return run("广告未准备好");
    // Set before the video is requested: if the host called onClosed before returning, setting it
    // afterwards would block the button for good.
    isVideoOn = true;
    const vestra::Weak<RCTreasureBoxRewards> self(this); // the screen may go while the video plays
    const auto onReward = [self] {
        // A strong reference for the whole handler, since the script or the host's claim callback
        // may close the screen halfway.
        const RefPtr<RCTreasureBoxRewards> alive(self.get());
        if (!alive || alive->isClaimed)
            return;
        // Amounts are doubled before the script hands them out. The host gets the multiplier, not
        // the sum: for 50 coins the screen shows 100 and the host is told 2.
        alive->setDoubleRewardCodeVar();
        alive->run("广告后奖励发放");
        alive->claim(2);
    };
    const auto onClosed = [self] {
        // Lets the player ask again after a video closed without a reward; after a reward,
        // isClaimed keeps the button shut.
        if (self)
            self->isVideoOn = false;
    };
    host->showVideoAD(page, onReward, onClosed);
}

void RCTreasureBoxRewards::claim(int multiplier)
{
    // The flag is set before the host is called, so a repeated tap, or a claim from inside that
    // call, does nothing.
    if (!std::exchange(isClaimed, true))
        KivCompSystem::getInstance()->claim(multiplier);
}

}
