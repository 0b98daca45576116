// What the offers at a dead end ask of the game.
#pragma once

#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

// The kind of video that is shown for a revive.
enum class ReliveVideo { repeated, noSpace, noTime, noSpaceInDropMode };

class PrefailDelegate : public PhaseDelegate {
public:
    virtual bool isPlainMode() = 0; // It has no ad bottle that a revive could open.
    virtual int getCardPackCount() = 0;
    virtual int getRewardMultiple() = 0;
    virtual int getFailCounts() = 0;
    virtual int getReliveCounts() = 0;
    virtual void addReliveCounts() = 0;

    virtual void costCoins(int price) = 0;
    virtual void tryShowVideoAD(ReliveVideo type, Done onReward) = 0; // The reward may come late or never.
    virtual void showPurchaseBanner(vestra::Node* place) = 0;
};

}
