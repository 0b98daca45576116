/*
 * Turns condition records into callable tests. allOf() builds a tree of closures through
 * combination(), whose leaves come from singleCondition() and its table of names. Parameters are
 * read while the tree is built, and the figures are fetched each time it is asked.
 */
#include "src/tarvik_sdk/value_events/conditions/kinds.h"

#include <algorithm>

namespace ad::event {

namespace {

// merge() keeps an entry that is already there, so for a name in two topics the earlier topic
// wins.
ConditionKinds allKinds()
{
    ConditionKinds kinds { { "default", [](const Parameters&) { return neverHolds(); } } };
    for (const auto topic : { playTimeConditions, playerConditions, displayConditions, worthConditions, historyConditions })
        kinds.merge(topic());
    return kinds;
}

AWECondition singleCondition(const std::string& type, const Parameters& parameters)
{
    static const ConditionKinds kinds = allKinds();
    if (const auto kind = kinds.find(type); kind != kinds.end())
        return kind->second(parameters);
    SDK_ASSERT(false, "【AWE】无法识别的条件类型 " + type + "！");
    return neverHolds();
}

// An empty "and" group holds, while an empty "or" never does.
AWECondition combination(const Parameters& record, bool needsAll)
{
    std::vector<AWECondition> members;
    for (const auto& [name, unused] : record.members()) {
        // JSON names are unique within an object, so the prefix allows several groups, such as
        // "and1" and "and2". A single condition whose name begins with "and" could not be reached.
        const bool isGroup = name == "or" || name.starts_with("and");
        members.push_back(isGroup ? combination(record.inner(name), name != "or") : singleCondition(name, record.inner(name)));
    }
    return [members = std::move(members), needsAll](const AdWorthEvent& event) {
        const auto holds = [&](const AWECondition& member) { return member(event); };
        return needsAll ? std::ranges::all_of(members, holds) : std::ranges::any_of(members, holds);
    };
}

}

AWECondition allOf(const Parameters& record) { return combination(record, true); }

AWECondition comparison(const Parameters& parameters, double value, std::function<double()> figure)
{
    return holdsIf([=, relation = parameters.relation()] { return compare(relation, figure(), value); });
}

AWECondition comparisonUnlessNegative(const Parameters& parameters, double value, std::function<double()> figure)
{
    // The sign is tested once, when the condition is built.
    return value < 0 ? neverHolds() : comparison(parameters, value, std::move(figure));
}

ConditionKind comparesWhole(int missing, std::function<double()> figure)
{
    return [=](const Parameters& parameters) { return comparison(parameters, parameters.integer("value", missing), figure); };
}

ConditionKind comparesFraction(float missing, std::function<double()> figure)
{
    return [=](const Parameters& parameters) { return comparison(parameters, parameters.number("value", missing), figure); };
}

}
