// Before worth is added to a counter, it is multiplied by the coefficients of the weight definitions attached to that
// counter. A definition is a table, and its mode says which figure of the player is looked up there.
#pragma once

#include "src/tarvik_sdk/value_events/parameters.h"

namespace ad::event {

class WorthWeights {
public:
    using Text = const std::string&;
    using Coefficient = std::function<float(TimeType)>;

    void createWorthRightType(Text name, const json11::Json& table) { definitions.try_emplace(name, table); }
    void addWeightKey(int counter, Text definition, Text modeName); // An unknown mode attaches nothing.
    void setTimeType(int counter, TimeType type) { weightedWorthTimeType[counter] = type; }

    float _weightTheWorth(int counter, float worth) const;

private:
    std::map<std::string, json11::Json> definitions;
    std::map<int, std::map<std::string, Coefficient>> attached; // By counter and definition.
    std::map<int, TimeType> weightedWorthTimeType;
};

}
