// The JSON files that describe the ad rules, the prices and the value events, and what their readers share.
#pragma once

#include "platform/base/json.h"

#include <iterator>
#include <optional>

namespace tarvik {

// Nothing for a file that is missing or does not parse. The latter is one line in the log, with the given complaint.
std::optional<json11::Json> readConfigFile(const std::string& name, const std::string& complaint = "is damaged");

inline bool hasKey(const json11::Json& object, const std::string& key) { return object.object_items().contains(key); }

template <typename Table, typename Key>
typename Table::mapped_type valueOr(const Table& table, const Key& key, typename Table::mapped_type fallback = {})
{
    const auto found = table.find(key);
    return found == table.end() ? fallback : found->second;
}

// Reads an ordered map as a staircase: the value of the greatest key that is not above `x`.
template <typename Table, typename Key>
typename Table::mapped_type stepAt(const Table& table, Key x, typename Table::mapped_type belowAll)
{
    const auto above = table.upper_bound(x);
    return above == table.begin() ? belowAll : std::prev(above)->second;
}

}
