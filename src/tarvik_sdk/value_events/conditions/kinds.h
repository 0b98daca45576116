// The single conditions by their names, a table for each topic, and the shapes that most of them share.
#pragma once

#include "src/tarvik_sdk/value_events/conditions/condition.h"

namespace ad::event {

using ConditionKind = std::function<AWECondition(const Parameters&)>;
using ConditionKinds = std::map<std::string, ConditionKind>;

ConditionKinds playTimeConditions();
ConditionKinds playerConditions();
ConditionKinds displayConditions();
ConditionKinds worthConditions();
ConditionKinds historyConditions();

// For the conditions that do not look at their event.
template <typename Test> AWECondition holdsIf(Test test)
{
    return [test](const AdWorthEvent&) mutable { return test(); };
}

inline AWECondition neverHolds()
{
    return holdsIf([] { return false; });
}

// Compares the figure with the value by the operator under "relp".
AWECondition comparison(const Parameters& parameters, double value, std::function<double()> figure);

// The same for a condition that a negative value switches off.
AWECondition comparisonUnlessNegative(const Parameters& parameters, double value, std::function<double()> figure);

// Conditions that have only a "value" and an operator. `missing` stands for a "value" that the record lacks.
ConditionKind comparesWhole(int missing, std::function<double()> figure);
ConditionKind comparesFraction(float missing, std::function<double()> figure);

}
