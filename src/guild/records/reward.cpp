/*
 * Writes rewards as JSON objects with the type under "0" and the count under "1", and reads them
 * back.
 */
#include "src/guild/records/reward.h"

using json11::Json;

namespace guild {

Json RewardArray2Json(const std::vector<Reward>& list)
{
    Json::array items;
    for (const Reward& reward : list)
        items.push_back(Json::object { { "0", reward.type }, { "1", reward.count } });
    return items;
}

void FillRewardArrayFromJson(std::vector<Reward>& list, const Json& value)
{
    // A value that is no array has no items, so the list stays as it was.
    for (const Json& item : value.array_items())
        list.push_back({ .type = item["0"].int_value(), .count = item["1"].int_value() });
}

}
