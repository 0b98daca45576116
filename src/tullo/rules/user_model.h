// The player, as far as the board knows: kept in memory for the run of the game.
#pragma once

#include "src/tullo/model/types.h"

#include <array>
#include <cstdint>
#include <map>

namespace tullo {

struct LevelSeed {
    int referenceLevel = 0; // the level whose files are played
    int seed = 0; // the variant of them
};

class UserModel {
public:
    static UserModel& getDefaultInstance();

    // Draws the seed of a fresh play: every one in turn, then any. Whoever resumes a board takes the seed that was saved with it.
    LevelSeed getNextLevelSeed(int level);
    void setLevelSeed(int referenceLevel, int seed) { levelSeeds[referenceLevel] = seed; }

    int getCurrentLevel() const { return currentLevel; }
    void setCurrentLevel(int value) { currentLevel = value; }
    int getAssetCount(GameAssetType type) const;
    void setAssetCount(GameAssetType type, int count);

    bool isSoundEnabled() const { return soundEnabled; }
    void setSoundEnabled(bool value) { soundEnabled = value; }
    bool isVibrateEnabled() const { return vibrateEnabled; }
    void setVibrateEnabled(bool value) { vibrateEnabled = value; }

    int getUnlockSpareSlotCount() const { return unlockSpareSlotCount; }
    void setUnlockSpareSlotCount(int value) { unlockSpareSlotCount = value; }
    int64_t getSpareExpireTime() const { return spareExpireTime; } // seconds since 1970
    void setSpareExpireTime(int64_t value) { spareExpireTime = value; }

private:
    int currentLevel = 0;
    std::array<int, 4> assetCounts { 3000, 3, 3, 3 };
    std::map<int, int> levelSeeds; // reference level to the last seed handed out in turn
    bool soundEnabled = true;
    bool vibrateEnabled = true;
    int unlockSpareSlotCount = 2;
    int64_t spareExpireTime = 0;
};

}
