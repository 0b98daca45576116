// The list of levels: variants, difficulty, whose files a level uses, and what comes after the last one.
#pragma once

#include <string>
#include <vector>

namespace tullo {

struct LevelConfigModel {
    int seeds = 0; // variants of the level's file
    int hardLevel = 0;
    int referenceLevel = 0; // the level whose files this one uses; 0 for its own
};

class LevelsConfigLoader {
public:
    static LevelsConfigLoader& Instance(); // Reads the lists in the group's folder, and tries again while no level is known.
    LevelsConfigLoader() = default;
    explicit LevelsConfigLoader(const std::string& folder);

    int getTutorialCount() const { return tutorialCount; }
    int getReferenceLevel(int level) const; // the level whose files are played
    int getSeedsCount(int level) const;
    int getHardLevel(int level) const;

    std::string getLevelFileName(int referenceLevel, int seed) const;
    std::string getLevelFilePath(int referenceLevel, int seed) const;
    std::string getLevelHash(int level, int seed) const; // of the file; empty when there is none

    // Whether the level being built or played has a special-shaped bottle.
    static bool hasComplicatedBottle() { return complicatedBottle; }
    static void setHasComplicatedBottle(bool value) { complicatedBottle = value; }

private:
    bool _loadFromFile(const std::string& path);
    int _getLevelForLoop(int level) const;
    const LevelConfigModel& entryOf(int level) const;

    std::vector<LevelConfigModel> levels;
    int tutorialCount = 0;
    static inline bool complicatedBottle = false;
};

// Picks a level of the range that was not among the last 50 played. The same arguments give the same level.
int getUnusedLevelRecent(int level, int minLevel, int maxLevel);

}
