// The forms in which the valuation and the value events keep their numbers in the user defaults.
#pragma once

#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/config/config_file.h"
#include "src/tarvik_sdk/report/report_basics.h"

namespace ad {

using tarvik::userDefaults;

using PriceTable = std::map<std::string, float>;

template <typename Number = float> std::map<std::string, Number> numbersOf(const json11::Json& object)
{
    std::map<std::string, Number> numbers;
    for (const auto& [name, value] : object.object_items())
        numbers[name] = std::is_integral_v<Number> ? value.int_value() : value.number_value();
    return numbers;
}

// A table is stored as a JSON object. One that does not parse reads as empty.
template <typename Number = float> std::map<std::string, Number> loadTable(const std::string& key)
{
    return numbersOf<Number>(kivcore::parseJson(userDefaults().getStringForKey(key, "{}")));
}

inline void saveTable(const std::string& key, const json11::Json& table) { userDefaults().setStringForKey(key, table.dump()); }

}
