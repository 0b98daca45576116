// The rewards on a screen: icons with amounts, and what flies to the player.
#pragma once

#include "src/zaroz/reward/reward_part.h"

#include <map>

namespace kivcomps {

// Picture and amount.
class RewardItemIcon : public RewardPart {
public:
    static RefPtr<RewardItemIcon> create(const PropRewardData& reward) { return vestra::makeRef<RewardItemIcon>(reward); }
    // Inside the initializer, reward means the parameter, which is moved into the member of the
    // same name.
    explicit RewardItemIcon(PropRewardData reward) : reward(std::move(reward)) { }
    void _initCodeDataVars() override;
    void setDoubleReward();
    std::string _getRewardTypeStringName() const;

private:
    // An icon only shows values, so it does not register for notices.
    void start() override { }
    std::string amountText() const;

    // A copy of its own: doubling changes what the icon shows, while the prop that holds it keeps
    // its item unchanged.
    PropRewardData reward;
};

// What an item's parts know of it. Each tells the tracker when it has arrived.
class FlyingPart : public RewardPart {
protected:
    FlyingPart(const CollectRewardItem_st& item, Tracker tracker) : item(item), tracker(std::move(tracker)) { }
    // Called from constructors, before any script manager is set, so the entry exists before the
    // part can report under it.
    void enter() { tracker->addNotifiObjects(std::to_string(item.batch), std::to_string(item.order)); }
    void report(CollectMess mess, const PropRewardData& data);
    void setEndPoint();

    CollectRewardItem_st item;
    // Shared by all parts of a screen, which together keep it alive.
    const Tracker tracker;
};

// One reward with its icon.
class RCRewardProp : public FlyingPart {
public:
    static RefPtr<RCRewardProp> create(const CollectRewardItem_st& item, Tracker tracker);
    RCRewardProp(const CollectRewardItem_st& item, Tracker tracker);
    void _initCodeDataVars() override;
    void setDoubleReward() { icon->setDoubleReward(); }
    bool isCoinReward() const { return item.reward.isCoin == 1; }
    // The order as text, which RCGiveCollectRewards appends to "位置" to tell the scene where the
    // coins stand.
    std::string getPos() const { return std::to_string(item.order); }

private:
    void start() override;
    void notified(const std::string& name) override;
    RewardPart* partFor(const std::string& sceneName) override;

    // Made in the constructor and never replaced, so amounts can be doubled before the scene
    // announces the icon's file.
    const RefPtr<RewardItemIcon> icon;
};

// One of the sixteen coins that stand for an amount.
class RCCoins : public FlyingPart {
public:
    static RefPtr<RCCoins> create(const CollectRewardItem_st& item, Tracker tracker);
    RCCoins(const CollectRewardItem_st& item, Tracker tracker);
    void _initCodeDataVars() override;
    // Changes the count only; RCCollectCoins shows the new amount through its own variable.
    void setDoubleReward() { item.reward.count *= 2; }
    int getCoinCount() const { return item.reward.count; }
    int getEndPostionX() const { return item.endX; }
    int getEndPostiony() const { return item.endY; }

private:
    // Hears embedded files too, so the arrival may be announced by one of them.
    void start() override { listenToAll(); }
    void notified(const std::string& name) override;
};

// Stands for one coin reward as a whole. It listens to its own file only and hands each embedded
// coin file to the coin of that node name, which listens for itself.
class RCCollectCoins : public FlyingPart {
public:
    static RefPtr<RCCollectCoins> create(const CollectRewardItem_st& item, Tracker tracker);
    RCCollectCoins(const CollectRewardItem_st& item, Tracker tracker);
    void _initCodeDataVars() override;
    void setDoubleReward();

private:
    void notified(const std::string& name) override;
    RewardPart* partFor(const std::string& sceneName) override;
    // at() would throw for a missing name, but the constructor has always made the first node.
    RCCoins& firstCoin() { return *coinNodes.at("金币动画节点1"); }

    // Filled in the constructor and not changed afterwards; the keys are the scene's node names.
    std::map<std::string, RefPtr<RCCoins>> coinNodes;
};

}
