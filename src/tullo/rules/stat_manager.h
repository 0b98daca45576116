// How much help the player needed on the last ten levels.
#pragma once

#include "src/tullo/model/types.h"

#include <array>

namespace tullo {

enum class ScoreType : int { SCORE, AD_BOTTLE, SWAP, PROPS_BOTTLE, UNDO };

// Slot k of each list belongs to level startLevel + k. Stored as one list of numbers, in this order.
struct ScoreWindowData {
    static constexpr int windowLevels = 10;
    using Slots = std::array<int, windowLevels>;

    int startLevel = 0; // 0 while the window is empty
    Slots scores {}; // -1 for a level not started
    Slots propsBottleCounts {};
    Slots swapCounts {};
    Slots adBottleCounts {};
    Slots undoCounts {};
};

class StatManager {
public:
    static StatManager& getInstance();

    void onStartGame(int level);
    void onAction(int level, ButtonClickEvent event); // a level below 0 is the current one
    void onFinishGame(int level);

    int getStatData(int level, int count, ScoreType type) const; // the sum of the `count` levels that end at `level`
    int getLevelScore(int level) const { return getStatData(level, 1, ScoreType::SCORE); }
    int getAdBottleCount(int level, int count) const { return getStatData(level, count, ScoreType::AD_BOTTLE); }
    int getSwapCount(int level, int count) const { return getStatData(level, count, ScoreType::SWAP); }
    int getPropsBottleCount(int level, int count) const { return getStatData(level, count, ScoreType::PROPS_BOTTLE); }
    int getUndoCount(int level, int count) const { return getStatData(level, count, ScoreType::UNDO); }

    void clearAllData();

private:
    void _loadData();
    void _saveData() const;
    void _ensureWindowCovers(int level);
    void _sendScoreSum(const char* key, int sum) const;
    int slotOf(int level) const; // -1 outside the window

    ScoreWindowData window;
    int currentLevel = -1;
};

}
