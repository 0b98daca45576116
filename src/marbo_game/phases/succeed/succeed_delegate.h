// What the screens of a win ask of the game.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

// What the player took from the success page. The host pays it.
struct Settlement {
    int coins = 0;
    int multiplier = 0;
    bool isDoubled = false; // It was taken with the video button.
};

// The way of a chest's reward from the chest to the player. Positions are in the world.
struct ChestFlight {
    vestra::Vec2 coinTarget, boosterTarget;
    Done onStart, onCoinArrival, onEnd;
};

class SucceedDelegate : public PhaseDelegate {
public:
    virtual int getCollectCoins() = 0; // What the win pays before any multiplier.
    virtual int getLeftTime() = 0;
    virtual void addStarCounts(int count) = 0;
    virtual void showRewardCollectAni(const ChestFlight& flight) = 0; // It also grants the reward.

    virtual void reportAdOpportunity() = 0;
    virtual void showCollectNormalCoinAD() = 0; // An interstitial, for which nothing waits.
    virtual bool isHaveDoubleCoinAD() = 0;
    virtual void showCollectDoubleCoinAD(Done onReward, Done onNoReward) = 0;

    virtual void onFinished(const Settlement& settlement) = 0; // Called once for each win.
};

}
