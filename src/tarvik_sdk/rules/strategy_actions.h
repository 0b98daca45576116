// The actions that tell the preload strategies which units to request. An ad id here is a position in the pool, from 1.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"

#include <set>

namespace ad {

// "SetPiece" gives the grouping strategy a fixed list, in the place of that of the player's user group.
struct AdSetPieceAction {
    explicit AdSetPieceAction(const json11::Json& settings);

    std::vector<std::string> adIds;
};

struct UserGroupConfig {
    static constexpr int any = -1;

    double threshold = 0;
    AdGroup group;
    int day = any; // The number of days with displays.
    std::vector<int> countRange; // The least and the most displays of today; the most may be `any`.
};

// Sorts the player into a user group by what the ads have earned so far, in one of four ways.
class AdUserGroupAction {
public:
    explicit AdUserGroupAction(const json11::Json& ruleSet); // The first of the four keys that it has counts.

    const UserGroupConfig* getUserGroupResult(AdShowType showType) const;

private:
    struct Method {
        const char* key;
        const char* owner;
        const UserGroupConfig* (AdUserGroupAction::*choose)(AdShowType) const;
    };
    static const Method methods[];

    void initGroups(const json11::Json::array& list);
    const UserGroupConfig* byFirstWorth(AdShowType) const;
    const UserGroupConfig* byHighestWorth(AdShowType) const;
    const UserGroupConfig* byFirstWorthAndDay(AdShowType showType) const;
    const UserGroupConfig* byDay(AdShowType showType) const;
    const UserGroupConfig* determineUserGroupByDayAndCount(double worth, AdShowType showType) const;

    const Method* method = nullptr;
    std::set<AdShowType> showTypes;
    std::vector<UserGroupConfig> groups;
    std::map<std::string, int> maxDayInGroup;
};

// "CombinationStrategy" lists the steps of the combination strategy, the same for all three show types.
struct AdCombinationStrategyAction {
    explicit AdCombinationStrategyAction(const json11::Json& steps);

    std::vector<SubStrategyConfig> subStrategies;
};

}
