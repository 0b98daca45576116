// What the windows before a level ask of the game.
#pragma once

#include "src/marbo_game/phases/phase_delegate.h"

#include <array>
#include <bitset>
namespace z5 {

// The boosters that are chosen before a level.
enum class PrestartPropType { hammer = 1, addTime, doubleStar };
inline constexpr std::array prestartPropTypes { PrestartPropType::hammer, PrestartPropType::addTime,
    PrestartPropType::doubleStar };

// The bit of a booster is the number of its type. Bit 0 is unused.
using PrestartSelection = std::bitset<prestartPropTypes.size() + 1>;

struct PrestartPropInfo {
    int unlockLevel = 0;
    int limitedSeconds = 0; // How long it can still be used without limit.
    int count = 0;
    int price = 0;
    bool showFree = false;
    bool inUse = false; // in this level already, so that nothing more is taken for it
    bool unlocked = false;
};

class PrestartDelegate : public PhaseDelegate {
public:
    virtual void startGame() = 0; // Takes up the saved board.
    virtual void restartGame() = 0;

    virtual void consumeCoin(int price) = 0; // For lives.
    virtual void addToMaxLife() = 0;
    virtual void addLifeCounts(int count) = 0;
    virtual void receiveLifeCounts(int count) = 0; // Takes donated lives out of the player's inbox.

    virtual PrestartPropInfo getOnePropInfo(PrestartPropType type) = 0;
    virtual void consumeCoinByWinstreak(int price) = 0; // For a booster.
    virtual void addOnePropCount(PrestartPropType type, int count) = 0;
    virtual PrestartSelection getPrelevelItemSelectArr() = 0;
    virtual void setPrelevelItemSelectArr(PrestartSelection selection) = 0;
    virtual void setPrelevelItemByAd() = 0;
    virtual void tryShowPropVideoAD(Done onReward) = 0; // The reward may come late or never.

    virtual bool getIsTeachShowed() = 0;
    virtual void setIsTeachShowed(bool shown) = 0;
};

}
