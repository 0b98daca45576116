// The numbers of the star chests, and how far the player has come. The chests repeat in threes and never end.
#pragma once

#include "src/activity_lib/framework/saving/stored.h"

#include <map>

struct StarChestLevelConfig {
    static int starsNeeded(int level, bool withCombos); // Combos bring more stars, so their chests need more.
    static std::map<std::string, int> drawRewards(int level); // Coins and one booster.
};

class StarChestSavedData : public actlib::SavedDocument {
public:
    StarChestSavedData();

    int level = 1;
    int starCount = 0; // More than the chest needs while full chests wait to be opened.

private:
    void writeData() override;
};
