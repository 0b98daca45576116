// The four collection bars as one module of the level.
#pragma once

#include "src/marbo_game/bars/activity_stashes.h"
#include "src/marbo_game/bars/combo_stash.h"
#include "src/marbo_game/common/level_module.h"

namespace z5 {

class z5GameStashAdapter : public LevelModule {
public:
    void onStart(const z5GameStartParams& start) override;
    void onPause() override { combos.setPaused(true); }
    void onResume() override { combos.setPaused(false); }
    void onQuit() override;

    void collect(StashElemType type, int tileId, vestra::Vec2 position, int count);
    void addStar(int count) { stars.addStar(count); }
    void hardAddStarNum(int count) { stars.hardAddStar(count); }
    void triggerCollectStarEffect() { stars.triggerEffect(); }
    void onFreeze(float seconds) { combos.onFreeze(seconds); }
    void clearTEST(); // for the debug panel: one star and one combo

    CollectedElements getElemNums() const; // card packs are not counted
    int getStarFactor() const { return stars.getBoosterFactor(); }
    vestra::Vec2 getStarLabelPos() const;

private:
    GoldSheetStash goldSheets;
    CardPackStash cardPacks;
    StarStash stars;
    ComboStash combos { stars };
};

}
