// Reads one object of the value-event file. A value of another type reads as 0, as false or as empty.
#pragma once

#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/comparison.h"
#include "src/tarvik_sdk/config/config_file.h"

#include <functional>
#include <set>

namespace ad::event {

// How the player's days are counted: UTC dates from 0 since the first launch or since the installation, or blocks of
// 24 hours from 1.
enum class TimeType { UTC, LOCAL, UTC_INSTALL };

int getUserDays(TimeType type);

// What the events have named during one read of the file. Each may be named only once.
struct ReadSets {
    std::set<int> eventNumbers, facebookEvents;
    std::set<std::string> firebaseEvents;
    std::set<int> conditionTimeKeys, conditionWorthKeys, platformTimeKeys, platformWorthKeys;
};

// Adds the key, and tells and reports when it was there already.
template <typename Key> bool _checkKeyisExist(std::set<Key>& keys, const Key& key)
{
    const bool isNew = keys.insert(key).second;
    SDK_ASSERT(isNew, "【AWE】key值重复！");
    return !isNew;
}

class Parameters {
public:
    using Json = json11::Json;
    using Text = const std::string&;
    enum Need { Required, Optional }; // A missing key gives the fallback, and is reported when it is required.

    Parameters(const Json& object, ReadSets& named) : named(named), object(object) { }

    bool has(Text key) const { return tarvik::hasKey(object, key); }
    const Json& operator[](Text key) const { return object[key]; }
    const Json::object& members() const { return object.object_items(); }
    Parameters inner(Text key) const { return { object[key], named }; }

    int integer(Text key, int fallback, Need need = Required) const
    {
        return isThere(key, need) ? object[key].int_value() : fallback;
    }
    float number(Text key, float fallback, Need need = Required) const;
    bool flag(Text key, bool fallback, Need need = Required) const
    {
        return isThere(key, need) ? object[key].bool_value() : fallback;
    }
    std::string text(Text key, Text fallback = {}, Need need = Required) const;
    const Json::array& list(Text key, Need need = Required) const;

    template <typename Value> std::optional<Value> choice(
        Text key, const std::map<std::string, Value>& names, const char* complaint, Need need = Required) const
    {
        const auto found = isThere(key, need) ? names.find(object[key].string_value()) : names.end();
        SDK_ASSERT(found != names.end() || !has(key), complaint);
        return found == names.end() ? std::nullopt : std::optional(found->second);
    }

    TarvikSDK::OperatorType relation() const; // "relp"; equality when it is missing or unknown.
    TimeType timeType() const; // "timeType", or else "isUTC".

    ReadSets& named;

private:
    bool isThere(Text key, Need need) const;

    Json object;
};

std::optional<int> decimalKey(const std::string& name); // Nothing for a name that does not begin with a number.

// An object whose names are numbers. Of two names for the same number the later one counts.
template <typename Number> std::map<int, Number> numberedTable(const json11::Json& object)
{
    std::map<int, Number> table;
    for (const auto& [name, value] : object.object_items()) {
        if (const std::optional<int> key = decimalKey(name))
            table[*key] = std::is_integral_v<Number> ? value.int_value() : value.number_value();
    }
    return table;
}

// Tests whether a whole text matches a regular expression. An invalid expression matches nothing.
std::function<bool(const std::string&)> fullMatchOf(const std::string& expression);

}
