/*
 * Holds the player's state in memory and hands out level seeds. Levels that share a reference
 * level also share one sequence of seeds.
 */
#include "src/tullo/rules/user_model.h"

#include "platform/base/singleton.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/levels_config_loader.h"

#include <algorithm>
#include <cstdlib>

namespace tullo {

UserModel& UserModel::getDefaultInstance()
{
    return *os::singleton<UserModel>([] { return new UserModel; });
}

LevelSeed UserModel::getNextLevelSeed(int level)
{
    const auto& levels = LevelsConfigLoader::Instance();
    const int reference = levels.getReferenceLevel(level);
    const int seeds = levels.getSeedsCount(reference);
    tlo_assert(seeds >= 1, "Seeds count is 0");
    if (seeds == 1)
        return { reference, 1 };

    // With 3 seeds the calls return 1, 2 and 3 in turn, then a random one from 1 to 3.
    auto [last, isFirstPlay] = levelSeeds.try_emplace(reference, 1);
    // Returning here for a count below 1 also keeps the modulo below from dividing by zero at -1.
    if (isFirstPlay || seeds < 1)
        return { reference, 1 };
    if (last->second < seeds)
        return { reference, ++last->second };
    return { reference, std::max(std::rand() % (seeds + 1), 1) };
}

int UserModel::getAssetCount(GameAssetType type) const
{
    auto index = static_cast<size_t>(type);
    return index < assetCounts.size() ? assetCounts[index] : 0;
}

void UserModel::setAssetCount(GameAssetType type, int count)
{
    auto index = static_cast<size_t>(type);
    if (index < assetCounts.size())
        assetCounts[index] = count;
}

}
