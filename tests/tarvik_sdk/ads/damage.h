#pragma once

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"

#include <random>

// A copy in which each value, at any depth, is replaced by something absurd with the given chance.
inline json11::Json damaged(const json11::Json& value, std::mt19937& random, unsigned percent)
{
    using json11::Json;
    const Json absurd[] = { Json(), -1, 0, 1e30, "", "../x", Json::array(), Json::object(), true };
    if (random() % 100 < percent)
        return absurd[random() % std::size(absurd)];
    Json::array items = value.array_items();
    for (Json& item : items)
        item = damaged(item, random, percent);
    Json::object members = value.object_items();
    for (auto& [name, member] : members)
        member = damaged(member, random, percent);
    return value.is_array() ? Json(items) : value.is_object() ? Json(members) : value;
}
