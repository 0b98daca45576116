// The roots of reward screens, and the groups of rewards on them.
#pragma once

#include "src/zaroz/reward/reward_items.h"

#include <array>

namespace kivcomps {

class RCChestBox : public RewardPart {
public:
    static RefPtr<RCChestBox> create(ETreasureBoxType type) { return vestra::makeRef<RCChestBox>(type); }
    explicit RCChestBox(ETreasureBoxType type) : boxType(type) { }
    void _initCodeDataVars() override;
    ETreasureBoxType getBoxType() const { return boxType; }

private:
    void start() override { }
    const ETreasureBoxType boxType;
};

// Rewards side by side.
class RewardList : public RewardPart {
public:
    RewardList(const RewardItems& items, const Tracker& tracker);
    void _initCodeDataVars() override;

protected:
    RewardPart* partFor(const std::string& sceneName) override;

    std::map<std::string, RefPtr<RCRewardProp>> props; // by the name of their scene
    RefPtr<RCCollectCoins> coins; // null without coins
};

class RCGiveCollectRewards : public RewardList {
public:
    static RefPtr<RCGiveCollectRewards> create(const RewardItems& items, const Tracker& tracker);
    using RewardList::RewardList;
    void _initCodeDataVars() override;
    void setDoubleRewardCodeVar();
};

class RCGroupCollectReward : public RewardList {
public:
    static RefPtr<RCGroupCollectReward> create(const RewardItems& items, const Tracker& tracker);
    using RewardList::RewardList;
    void _initCodeDataVars() override;

private:
    void start() override;
};

// Collects only, batch for batch.
class RCollectRewards : public RewardPart {
public:
    static RefPtr<RCollectRewards> create(const RewardItems& items, const CollectCallback& callback);
    RCollectRewards(const RewardItems& items, const CollectCallback& callback);
    void _initCodeDataVars() override;

private:
    RewardPart* partFor(const std::string& sceneName) override;

    std::map<int, RefPtr<RCGroupCollectReward>> groups; // by batch, 1 to 6
};

// Shows what there is to be had, and lets the player take it, or twice as much for a video. He chooses once.
class RCTreasureBoxRewards : public RewardPart {
public:
    static RefPtr<RCTreasureBoxRewards> create(const CollectTaskSet_st& set, const RewardItems& items);
    RCTreasureBoxRewards(const CollectTaskSet_st& set, const RewardItems& items);
    void _initCodeDataVars() override;
    void setDoubleRewardCodeVar() { giveRewards->setDoubleRewardCodeVar(); }

private:
    void notified(const std::string& name) override;
    RewardPart* partFor(const std::string& sceneName) override;
    void askForVideo();
    void claim(int multiplier);

    const Tracker tracker;
    const RefPtr<RCGiveCollectRewards> giveRewards;
    const RefPtr<RCChestBox> chestBox;
    bool isClaimed = false;
    bool isVideoOn = false;
};

}
