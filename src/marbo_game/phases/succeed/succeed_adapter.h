// Starts the screens of a win, hands their settlement to the host, and leads on to the next level or home.
#pragma once

#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/succeed/succeed_system.h"

namespace z5 {

class z5GameSucceedAdapter : public PhaseAdapter<SucceedPhase, SucceedDelegate> {
public:
    void prepareData(z5GameDataCenter& data) override { data.setSuccDat(&system.getDataInterface()); }
    void onStart(const z5GameStartParams&) override { leftTime = 0; }
    void onTimeChange(int secondsLeft) override { leftTime = secondsLeft; }

    // In the order in which a win calls them. The level's number rises before the last.
    void onSucceed(const z5GameOverParams& over) override;
    void setHasReward(int indicator) override;
    void onDidSucceed() override;

private:
    void onPlaced() override { system.setNodes(popupLayer()); }
    bool isWithinTutorial() const { return lastWin.levelID < getVariants().tutorialLevelNum; }

    int getCollectCoins() override { return baseCoins(lastWin.hardType); }
    int getLeftTime() override { return leftTime; }
    void addStarCounts(int count) override { protocol().hardAddStarNum(count); }
    void showRewardCollectAni(const ChestFlight& flight) override;
    void reportAdOpportunity() override { host().trackAdEvent("rewarded_ad_opportunity"); }
    void showCollectNormalCoinAD() override;
    bool isHaveDoubleCoinAD() override { return host().isHaveVideoAD(z5GameADType::rewardBefore); }
    void showCollectDoubleCoinAD(Done onReward, Done onNoReward) override;
    void onFinished(const Settlement& settlement) override;

    SucceedSystem system { *this };
    z5GameOverParams lastWin;
    int leftTime = 0;
    int rewardIndicator = 0;
    vestra::Lifetime life;
};

}
