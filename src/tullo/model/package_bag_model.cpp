/*
 * Saves and reads bags, draws a colour by weight and counts down the colours that bags may still
 * get.
 */
#include "src/tullo/model/package_bag_model.h"

#include "platform/base/random.h"

namespace tullo {

PackageBagData PackageBagModel::serialize() const
{
    return { static_cast<uint16_t>(id), static_cast<uint8_t>(type), static_cast<uint8_t>(idx), static_cast<int8_t>(color),
        visible };
}

void PackageBagModel::deserialize(const PackageBagData& data)
{
    id = data.id;
    type = static_cast<PackageBagType>(data.type);
    idx = data.idx;
    color = data.color;
    visible = data.visible;
}

ColorId getRandomColorByWeight(const ColorCounts& counts)
{
    int sum = 0;
    for (auto [color, count] : counts)
        sum += count;
    if (sum < 1)
        return noColor;

    // Counts of 2, 1 and 3 give a draw from 0 to 5: 0 and 1 pick the first colour, 2 the second, 3
    // to 5 the third.
    int drawn = os::randomInt(0, sum - 1);
    for (auto [color, count] : counts) {
        if (drawn < count)
            return color;
        drawn -= count;
    }
    return noColor;
}

void PackageBagAreaModel::useColorForPackageBag(ColorId color)
{
    auto entry = unusedColors.find(color);
    // A colour is erased when its count reaches 0, so an empty map means that no colour is left.
    if (entry != unusedColors.end() && entry->second > 0 && --entry->second == 0)
        unusedColors.erase(entry);
}

}
