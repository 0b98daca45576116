// The phases are the screens and rules around a level. Each is a system, which owns its windows and reaches the game only
// through a delegate, and an adapter, which is that delegate and which the level control drives.
//
// This is what all their delegates have in common.
#pragma once

#include "src/marbo_game/common/game_delegate.h"

namespace z5 {

// What the player's A/B group changes in the phases.
struct PhaseVariants {
    int templateType = 0;
    int tutorialLevelNum = 1;
    int succeedPageType = 0;
    bool isSucceedPageADEnable = true;
    bool isComboEnabled = false;

    bool hasFullLayout() const { return templateType == 0; }
    bool hasLeanLayout() const { return templateType == 2; } // It shows neither lives nor the level's number.

    bool hasStarsOnSucceedPage() const { return succeedPageType == 0; }
    bool hasSucceedPageWithoutLives() const { return succeedPageType == 2; }
    bool cheersOnSucceedPage() const { return succeedPageType == 2 || succeedPageType == 3; } // Not on a screen before it.
    bool multipliesWithoutAd() const { return succeedPageType == 2 && !isSucceedPageADEnable; }
};

class PhaseDelegate {
public:
    virtual PhaseVariants getVariants() const = 0;
    virtual int getLevelID() const = 0;
    virtual z5GameHardType getHardLevel() const = 0; // Never none.
    virtual int getWinStreakCount() const = 0;
    virtual int getWinStreakOpenLevel() const = 0;
    virtual int getStarNum() const = 0; // The stars collected in this level.
    virtual int getCoinCount() const = 0;
    virtual GamePropLifeInfo getLifeInfo() const = 0;
    virtual void showPurchaseLayer(vestra::Node* parent) = 0;
    virtual void saveData() = 0;
    virtual void saveTogether(const Done& change) = 0; // A kill leaves both a payment and what it bought, or neither.

    bool isWinStreakOpen() const { return getLevelID() >= getWinStreakOpenLevel(); }
    bool losesLifeByLeaving() const { return !getVariants().hasLeanLayout() && getLifeInfo().canLoseOne(); }
    bool hasWinStreak() const { return isWinStreakOpen() && getWinStreakCount() > 0; }

protected:
    ~PhaseDelegate() = default;
};

}
