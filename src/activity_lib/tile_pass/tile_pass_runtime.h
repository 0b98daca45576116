// The rules of the tile pass: its seasons, and what may be claimed. A season is one round, and ends with its calendar month.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/tile_pass/tile_pass_data.h"

namespace actlib {

class TilePassDelegate : public virtual ALBaseDelegate {
public:
    virtual void passActivated(Stamp seasonEnd) = 0;
};

class TPCtlRuntime : public ALBaseRuntime {
public:
    enum class TutorialStage { none, entry, freeReward, progress, premiumReward };

    TPConf& passConf() const { return static_cast<TPConf&>(*conf); }
    TPUserData& saved() const { return static_cast<TPUserData&>(*userData); }

    // --- Seasons. One that is over waits to be settled. The mark `won` that it gets only serves the saved record ------------
    bool startANewCycle() override;
    void doAfterInit() override;
    void endRound(Stamp stamp) override;
    int getSecsLeft() const; // -1 when the season is over.
    bool isOver() { return roundIsValid() && getSecsLeft() < 0; }
    bool isSurelyOver(); // Not if only a wrong date shows it.
    bool maySettle(); // A pass that was paid for waits until its season is surely over.

    // --- The track and its rewards. Each change is stored as a whole ------------------------------------------------------
    TrackPosition positionOfAllKeys() const { return passConf().track().positionOf(saved().getCntResourcesGot()); }
    void setResUpdated(); // Moves the saved position there, and fills the safe with what the way has earned.
    bool isClaimable(int step, bool free) const;
    int countClaimable() const; // Also of steps that the page has not shown as filled yet.
    bool isAnythingLeft() const; // To claim, the coins in the safe included.
    RewardPairs claim(int step, bool free); // Gives it to the player. Empty when it is not claimable.
    int claimCoinsInSteelSafe(); // At most one safe full.
    void activatePass(); // If the season has ended since the purchase began, that of the next one.
    void settleSeason(Done finished); // Ends the round, and shows all that is unclaimed on one page.

    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;

    vestra::Weak<vestra::Node> parentNode; // Of the detail page.
    TutorialStage tutorialShown = TutorialStage::none; // In this run of the game.

private:
    Stamp startOfNewRound() override;
    int longestTimeAhead() const override;
    bool markWonIfOver();
    PicturedRewards takeAllUnclaimed();
};

}
