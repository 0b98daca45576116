/*
 * Works out the coins, chest and multiplier of a win and decides whether the next level follows
 * directly. Apart from the random booster and the stored level of the last rating, results depend
 * on the arguments alone.
 */
#include "src/marbo_game/phases/succeed/succeed_rules.h"

#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/picks.h"

namespace z5 {

int baseCoins(z5GameHardType type) { return type == z5GameHardType::superHard ? 100 : type == z5GameHardType::hard ? 60 : 20; }

int multiplierAt(float pointerX, const std::array<float, 4>& boundaryXs)
{
    constexpr std::array zones { outerMultiplier, innerMultiplier, centreMultiplier, innerMultiplier, outerMultiplier };
    size_t zone = boundaryXs.size();
    // Walks from right to left. With boundaries 10, 20, 30 and 40, a pointer at 25 stops in zone 2
    // and gives 5; at 45 it stays in zone 4 and gives 2.
    while (zone > 0 && pointerX <= boundaryXs[zone - 1])
        --zone;
    return zones[zone];
}

ChestReward drawChestReward(int nextLevel)
{
    constexpr std::array boosters { z5GameAssetType::hammer, z5GameAssetType::magicWand, z5GameAssetType::timeFreeze };
    const z5GameAssetType booster = boosters[kivutils::randomIndexByRatio({ 70, 29, 1 })];
    // The chest of level 5 passes 6, and 6 / 5 % 3 is 1: coins only. Levels 10 and 15 give
    // boosters, and level 20 coins again.
    if (nextLevel / chestInterval % 3 == 1)
        return { 100, z5GameAssetType::none };
    return { 50, booster };
}

bool isRatingDue(int wonLevel)
{
    constexpr int levelsBetweenRatings = 14;
    const int askedAt = vestra::UserDefaults::getInstance()->getIntegerForKey("UserDefault_RatedStarLastPopLevel");
    // Without an earlier request the first is due at level 15; after one at 15, the next is due at
    // 29.
    return (askedAt == 0 ? wonLevel : wonLevel - askedAt + 1) > levelsBetweenRatings;
}

bool startsNextLevelAtOnce(const std::string& howToEnterNextLevel, const WinOutcome& win)
{
    if (isRatingDue(win.level))
        return false;
    if (howToEnterNextLevel == "20关后直接进入下一关")
        return win.level > 20;
    if (howToEnterNextLevel != "有活动奖励物返回")
        return howToEnterNextLevel == "直接进入下一关";
    if (win.rewardIndicator == 1 || (win.rewardIndicator == 2 && win.isDoubled))
        return false;
    // With an indicator of 3, a multiplier of 2 goes straight on, while 3 or 5 leads home to
    // collect.
    return win.rewardIndicator <= 0 || win.multiplier < win.rewardIndicator;
}

}
