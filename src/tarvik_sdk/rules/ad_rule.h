// The rule engine. "ad_rule.json" holds rule groups and named rule sets of actions. In each namespace the group of the
// highest priority whose condition holds is active, and the actions of its rule sets answer the mediation's questions.
//
// Groups change only in updateGroup(), while the actions answer from live data. Engine thread only.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/rules/bidding_pool.h"
#include "src/tarvik_sdk/rules/conditions.h"
#include "src/tarvik_sdk/rules/stop_actions.h"
#include "src/tarvik_sdk/rules/strategy_actions.h"

namespace ad {

inline constexpr char kAdRuleFileName[] = "ad_rule.json";
inline constexpr char kAdRuleSaveKey[] = "ad_rule_group";

struct AdRuleGroup {
    explicit AdRuleGroup(const json11::Json& settings);

    std::string name;
    std::string nameSpace;
    int priority;
    std::vector<std::string> ruleSets;
    TarvikSDK::Condition condition;
};

// At most one action of each kind.
struct AdRuleSet {
    void takeActionsOf(const AdRuleSet& later);

    std::shared_ptr<AdStopPreloadAction> stopPreload;
    std::shared_ptr<AdBoundPriceAction> boundPrice;
    std::shared_ptr<AdBiddingPoolAction> biddingPool;
    std::shared_ptr<AdPauseShowAction> pauseShow;
    std::shared_ptr<AdSetPieceAction> setPiece;
    std::shared_ptr<AdUserGroupAction> userGroup;
    std::shared_ptr<AdCombinationStrategyAction> combinationStrategy;
};

class AdRule {
public:
    using Text = const std::string&;

    static AdRule* getInstance(); // Without a rule file at the first call, the engine stays empty for the whole run.

    void init(); // Reads the file anew. Pointers that were handed out before become invalid.
    void updateGroup();

    // --- Every active group has a say -----------------------------------------------------------------------------
    float getBoundPrice(AdShowType showType, AdType adType, Text adId) const;
    bool stopPreload(AdShowType showType, AdType adType, Text adId) const;
    bool adShowTypeStopShow(AdShowType showType) const;
    bool isShowPausePage(AdShowType showType, Text page) const; // No pause depends on the page so far.

    // --- The first namespace that has such an action answers; otherwise the answer is null ---------------------------
    const std::vector<std::string>* getSetPieceResult(AdShowType showType) const;
    const UserGroupConfig* getUserGroupResult(AdShowType showType) const;
    const std::vector<SubStrategyConfig>* getCombinationStrategyConfig(AdShowType showType, Text preferredNamespace) const;

    std::string getBiddingPoolAdId(AdType adType, float price) const { return _biddingPool.getAdId(adType, price); }
    std::map<std::string, std::string> getActiveGroupsByNamespace() const;
    std::string getGroupName() const; // These two tell of the first namespace.
    std::string getRuleSetNameStr() const;
    Text getVersion() const { return _version; }

private:
    struct ActiveGroup {
        const AdRuleGroup* group;
        AdRuleSet actions;
    };

    void _reset();
    void _parseRuleSet(const json11::Json& ruleSets);
    AdRuleSet _setupActionsForGroup(const AdRuleGroup& group) const;
    void _logActiveGroupChanges() const;

    template <typename Action> const Action* firstActive(std::shared_ptr<Action> AdRuleSet::*kind) const;
    template <typename Action, typename Test> bool anyActive(std::shared_ptr<Action> AdRuleSet::*kind, Test test) const;

    bool isStarted = false;
    std::string _version;
    AdBiddingPool _biddingPool;
    std::vector<AdRuleGroup> _groups; // By namespace, and there by falling priority.
    std::map<std::string, AdRuleSet> _ruleSets;
    std::map<std::string, ActiveGroup> _activeGroups; // By namespace.
    vestra::Connection fileUpdates;
};

}
