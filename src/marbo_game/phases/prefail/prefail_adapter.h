// Hands the offers of the PrefailSystem to the level's chain, and reports what is spent on them.
#pragma once

#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/prefail/prefail_system.h"

namespace z5 {

// Answers the PrefailSystem's questions from the level's protocol and the host, and forwards the
// chain's requests for tasks to that system. onStart puts the system back to its first offer
// stage, onPlaced gives it the layer that its windows open in, and setPrefailParams fills its
// offer before a task shows it.
class z5GamePrefailAdapter : public PhaseAdapter<PrefailPhase, PrefailDelegate> {
public:
    void onStart(const z5GameStartParams&) override { system.reset(); }
    void updateCoinUI() override { system.updateCoinUI(); }

    void setPrefailParams(z5GameOverType type, int reviveOptions) override;
    Task createFailTask() override { return system.createFailTask(); }
    Task createlifeAndStarTaskTask() override { return system.createlifeAndStarTaskTask(); }
    void removeTasksRes() override { PrefailSystem::removeRes(); }

    // For chains that use the relive window.
    Task createMultFailReliveTask() { return system.createMultFailReliveTask(); }
    Task createCardTask() { return system.createCardTask(); }
    Task createWinStreakTask() { return system.createWinStreakTask(); }
    Task createActivityTask() { return system.createActivityTask(); }
    Task createQuitTask() { return system.createQuitTask(); }
    void onANAEventPush(int byType, int reliveType);
    static bool getRandomBool(float probability);

private:
    void onPlaced() override { system.setNodes(popupLayer()); }

    bool isPlainMode() override;
    int getCardPackCount() override { return protocol().getStashCount({ StashElemType::cardPack }); }
    // createActivityTask finishes at once for a multiple below 1, so with 0 its cell is not shown.
    int getRewardMultiple() override { return 0; }
    int getFailCounts() override { return protocol().getNowLevelFailCount(); }
    int getReliveCounts() override { return protocol().getReliveCounts(); }
    void addReliveCounts() override { protocol().addReliveCounts(); }
    // A price of 900 is booked as -900. payFor charges before it runs the revive, so the revive
    // being bought is not yet in the count: the first one sees 0.
    void costCoins(int price) override { host().addCoin(-price, placement(getReliveCounts())); }
    void tryShowVideoAD(ReliveVideo kind, Done onReward) override;
    void showPurchaseBanner(vestra::Node* place) override { host().showPurchaseBanner(place, {}, 0); }

    z5GameEventPlacement placement(int earlierTimes) const;

    // Kept for placement. The system learns the cause through its offer instead.
    z5GameOverType overType = z5GameOverType::finalFailure;
    PrefailSystem system { *this };
    // Declared after the system and therefore destroyed before it, which matters because a guarded
    // reward reaches into the system.
    vestra::Lifetime lifetime;
};

}
