/*
 * Reads the bag table from JSON into a map sorted by id and answers for one bag by its index. Each
 * call of getInstance() tests the table first and reads the file again as long as the table is not
 * playable.
 */
#include "src/tullo/config/package_bag_config_loader.h"

#include "platform/base/json.h"
#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>

namespace tullo {

PackageBagConfigLoader& PackageBagConfigLoader::getInstance()
{
    PackageBagConfigLoader& instance = *os::singleton<PackageBagConfigLoader>([] { return new PackageBagConfigLoader; });
    if (!instance.isPlayable())
        instance._load();
    return instance;
}

bool PackageBagConfigLoader::isPlayable() const
{
    constexpr int places = 4;
    const auto isFree = [](const auto& bag) { return bag.second.type == PackageBagType::BAG_NORMAL; };
    // Ids are distinct and sorted, so a first id of 1 and a last id equal to the count leave no
    // gap: 1, 2, 4 ends in 4 but counts 3 and fails. any_of() goes first because it is false for
    // an empty map, where begin() must not be dereferenced.
    return std::ranges::any_of(bags, isFree) && bags.begin()->first == 1 && bags.rbegin()->first == getPackageBagCount()
        && getPackageBagCount() <= places;
}

PackageBagConfigProperty PackageBagConfigLoader::getPackageBagConfigProperty(int idx) const
{
    auto found = bags.find(idx + 1);
    const bool isKnown = tlo_assert(found != bags.end(), "PackageBagConfigLoader::getPackageBagConfigProperty: idx not found");
    return isKnown ? found->second : PackageBagConfigProperty {};
}

void PackageBagConfigLoader::_load()
{
    bags.clear();
    const std::string& file = GameConfigLoader::getInstance().getPackageBagConfigFileName();
    const auto root = kivcore::readJsonFile(file);
    for (const auto& bag : root["包装袋"].array_items()) {
        const int id = bag["编号"].int_value();
        const bool isAd = bag["类型"].string_value() == "广告";
        // A repeated id replaces the earlier row, and any other type than the one for adverts
        // counts as normal.
        bags[id] = { id, isAd ? PackageBagType::BAG_AD : PackageBagType::BAG_NORMAL };
    }
}

}
