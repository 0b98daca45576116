/*
 * Finds a chest's price and coins by its level, draws its booster, and keeps the player's level
 * and star count in a saved document.
 */
#include "src/activity_lib/star_chest/star_chest_rules.h"

#include "src/kiv_core/picks.h"

namespace {

struct ChestRow {
    int stars, starsWithCombos, coins;
};

const ChestRow& chestRowOf(int level)
{
    // Level 1 takes row 0, and level 4 gives 3 % 3 = 0, the first row again.
    static constexpr ChestRow rows[] { { 100, 400, 50 }, { 150, 600, 50 }, { 200, 800, 100 } };
    return rows[(level - 1) % std::size(rows)];
}

}

int StarChestLevelConfig::starsNeeded(int level, bool withCombos)
{
    return withCombos ? chestRowOf(level).starsWithCombos : chestRowOf(level).stars;
}

std::map<std::string, int> StarChestLevelConfig::drawRewards(int level)
{
    constexpr const char* boosters[] { "锤子", "魔棒", "时间冻结" };
    // The booster is drawn anew at every call, so a caller must keep one result to show and pay
    // the same prize.
    return { { "金币", chestRowOf(level).coins }, { boosters[kivutils::randomIndexByRatio({ 70, 29, 1 })], 1 } };
}

StarChestSavedData::StarChestSavedData() : SavedDocument("mar_bo_star_chest_20250424")
{
    level = actlib::mendSavedNumber("chest level", getIntegerForKey("a1", level), 1);
    starCount = actlib::mendSavedNumber("star count of the chest", getIntegerForKey("a2", starCount), 0);
}

void StarChestSavedData::writeData()
{
    setIntegerForKey("a1", level);
    setIntegerForKey("a2", starCount);
}
