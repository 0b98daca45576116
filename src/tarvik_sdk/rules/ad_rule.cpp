/*
 * Loads the ad rules and answers from the groups that are active. The first getInstance() runs
 * init(), which reads the groups, the bidding pool and the rule sets in that order and then lets
 * updateGroup() choose one group for each namespace. The chosen group's rule sets are merged into
 * one set of actions, which the questions then search. Active groups point into the list of groups
 * and share their actions with the named rule sets, so both must stay unchanged until the next
 * init().
 */
#include "src/tarvik_sdk/rules/ad_rule.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/hot_update/updated_files.h"
#include "src/tarvik_sdk/rules/rule_reader.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

#include <algorithm>

namespace ad {

namespace {

using json11::Json;

// Holds references only and is built for a single reader call, so a reader must not keep it.
struct ActionSource {
    const Json& ruleSet;
    const Json& value; // Of the action's key.
    const AdBiddingPool& pool;
};

// The member to fill is a template argument, which gives every instance the same signature and
// lets it stand in the table below.
template <typename Action, std::shared_ptr<Action> AdRuleSet::*kind> void readAction(AdRuleSet& into, const ActionSource& source)
{
    into.*kind = std::make_shared<Action>(source.value);
}

void readBiddingPoolAction(AdRuleSet& into, const ActionSource& source)
{
    // The action keeps a reference to this pool, so it must be given the engine's own member and
    // not a temporary copy.
    into.biddingPool = std::make_shared<AdBiddingPoolAction>(source.value, source.pool);
}

void readUserGroupAction(AdRuleSet& into, const ActionSource& source)
{
    // Four keys lead here, and the action reads the whole rule set rather than one key's value.
    // The first key found builds it and the others have nothing to add: "SetUserGroup" beside
    // "DynamicSetUserGroup" still gives one action.
    if (!into.userGroup)
        into.userGroup = std::make_shared<AdUserGroupAction>(source.ruleSet);
}

// Maps the keys of a rule set to the readers that fill it. A key that is not listed here is
// ignored without complaint.
constexpr std::pair<const char*, void (*)(AdRuleSet&, const ActionSource&)> actionReaders[] = {
    { "StopPreload", readAction<AdStopPreloadAction, &AdRuleSet::stopPreload> },
    { "BoundPrice", readAction<AdBoundPriceAction, &AdRuleSet::boundPrice> },
    { "BiddingPool", readBiddingPoolAction },
    { "PauseShow", readAction<AdPauseShowAction, &AdRuleSet::pauseShow> },
    { "SetPiece", readAction<AdSetPieceAction, &AdRuleSet::setPiece> },
    { "SetUserGroup", readUserGroupAction },
    { "DynamicSetUserGroup", readUserGroupAction },
    { "SetUserGroupDayHour", readUserGroupAction },
    { "DynamicSetUserGroupDayHour", readUserGroupAction },
    { "CombinationStrategy", readAction<AdCombinationStrategyAction, &AdRuleSet::combinationStrategy> },
};

}

AdRuleGroup::AdRuleGroup(const Json& settings)
    : nameSpace(settings["namespace"].string_value())
    , priority(settings["priority"].int_value())
{
    const RuleReader reader(settings, "AdRuleGroup");
    name = reader.text("name");
    if (nameSpace.empty())
        nameSpace = "default";
    const Json::array& names = settings["ruleSets"].array_items();
    // The array test is needed beside the other one: array_items() of anything else is empty, and
    // all_of accepts an empty list.
    reader.expect(settings["ruleSets"].is_array() && std::ranges::all_of(names, &Json::is_string), "ruleSetName is not string");
    for (const Json& ruleSet : names)
        ruleSets.push_back(ruleSet.string_value());
    reader.expect(settings["condition"].is_object(), "condition is not object");
    condition = parseConfig(settings["condition"]);
}

void AdRuleSet::takeActionsOf(const AdRuleSet& later)
{
    // Each kind is taken from the later set if it has one and otherwise kept. If the first set has
    // StopPreload and BoundPrice and the later one only BoundPrice, the result has the first
    // StopPreload and the later BoundPrice. A new kind of action must be added to this list, or
    // merging drops it.
    const auto take = [&](auto... kinds) { ((this->*kinds = later.*kinds ? later.*kinds : this->*kinds), ...); };
    take(&AdRuleSet::stopPreload, &AdRuleSet::boundPrice, &AdRuleSet::biddingPool, &AdRuleSet::pauseShow, &AdRuleSet::setPiece,
        &AdRuleSet::userGroup, &AdRuleSet::combinationStrategy);
}

// Loading asks services that may ask back, so it begins only when the object can be found.
AdRule* AdRule::getInstance()
{
    AdRule* rules = os::singleton<AdRule>();
    // The flag is set before loading, so a nested call gets the object, perhaps half loaded,
    // instead of starting a second load. It also stays set when the file is missing, and then no
    // file update is listened for either.
    if (!std::exchange(rules->isStarted, true) && vestra::FileUtils::getInstance()->isFileExist(kAdRuleFileName)) {
        rules->init();
        rules->fileUpdates = HotUpdate::whenFileUpdated(kAdRuleFileName, [rules] { rules->init(); });
    }
    return rules;
}

void AdRule::init()
{
    // Clearing comes before reading, so an unreadable file leaves the engine empty rather than
    // with its former rules.
    _reset();
    const std::optional<Json> read = tarvik::readConfigFile(kAdRuleFileName, "【ADRule】配置文件解析出错，请检查配置文件");
    if (!read)
        return;
    const Json& file = *read;

    SDK_ASSERT(file["version"].is_string(), "【ADRule】配置文件缺少version字段");
    _version = file["version"].string_value();

    SDK_ASSERT(file["groups"].is_array(), "【ADRule】配置文件缺少groups字段");
    for (const Json& group : file["groups"].array_items())
        _groups.emplace_back(group);
    // The priorities are swapped between the two sides, which sorts namespaces upwards but
    // priorities downwards. For example default/1, default/5, bonus/2 becomes bonus/2, default/5,
    // default/1. Equal priorities keep the order of the file. This must precede updateGroup(),
    // which relies on the order and stores pointers to the elements.
    std::ranges::stable_sort(_groups, [](const AdRuleGroup& one, const AdRuleGroup& other) {
        return std::tie(one.nameSpace, other.priority) < std::tie(other.nameSpace, one.priority);
    });

    const Json& global = file["global_config"];
    SDK_ASSERT(global.is_object(), "【ADRule】配置文件缺少global_config字段");
    SDK_ASSERT(
        !tarvik::hasKey(global, "bidding_pool") || global["bidding_pool"].is_array(), "【ADRule】配置文件bidding_pool字段错误");
    // The pool must be filled before the rule sets are parsed, because a BiddingPool action looks
    // up its units while it is being built.
    _biddingPool = AdBiddingPool(global["bidding_pool"].array_items());

    if (tarvik::hasKey(file, "ruleSet")) {
        _parseRuleSet(file["ruleSet"]);
        updateGroup();
    }
}

void AdRule::_reset()
{
    // The active groups go first, since they point into the list of groups.
    _activeGroups.clear();
    _ruleSets.clear();
    _groups.clear();
    _biddingPool = {};
    _version.clear();
}

void AdRule::_parseRuleSet(const Json& ruleSets)
{
    SDK_ASSERT(ruleSets.is_object(), "【ADRule】配置文件缺少ruleSet字段");
    for (const auto& [name, settings] : ruleSets.object_items()) {
        // The entry is created even if no known key follows, so a rule set without actions still
        // counts as existing in the check below.
        AdRuleSet& ruleSet = _ruleSets[name];
        for (const auto& [key, read] : actionReaders) {
            if (tarvik::hasKey(settings, key))
                read(ruleSet, { settings, settings[key], _biddingPool });
        }
    }
    for (const AdRuleGroup& group : _groups) {
        for (const std::string& name : group.ruleSets)
            SDK_ASSERT(_ruleSets.contains(name), "【ADRule】配置文件中存在不存在的ruleSet");
    }
}

void AdRule::updateGroup()
{
    _activeGroups.clear();
    // The groups come sorted by falling priority, so the first one whose condition holds wins its
    // namespace: with priorities 5 and 1, the second is active only while the first one's
    // condition fails. Once a namespace is taken, the conditions of its other groups are not
    // evaluated. Pointers to actions handed out earlier survive this, as the rule sets still own
    // them.
    for (const AdRuleGroup& group : _groups) {
        if (!_activeGroups.contains(group.nameSpace) && group.condition())
            _activeGroups[group.nameSpace] = { &group, _setupActionsForGroup(group) };
    }
    _logActiveGroupChanges();
}

AdRuleSet AdRule::_setupActionsForGroup(const AdRuleGroup& group) const
{
    AdRuleSet actions;
    // The order of the names matters: where two rule sets have the same kind of action, the later
    // name wins.
    for (const std::string& name : group.ruleSets)
        actions.takeActionsOf(tarvik::valueOr(_ruleSets, name));
    // The levels' own prices and the units chosen by them are refreshed here and then hold until
    // the next update. The object is shared, so other groups that use the same rule set see the
    // change too.
    if (actions.biddingPool)
        actions.biddingPool->update();
    return actions;
}

void AdRule::_logActiveGroupChanges() const
{
    std::string text;
    // The map's order makes the text comparable between runs, for example "bonus:c;default:b". It
    // is reported only when it differs from the saved one. An empty text is not saved, so going
    // from some groups to none and back to the same ones reports nothing.
    for (const auto& [nameSpace, active] : _activeGroups)
        text += (text.empty() ? "" : ";") + nameSpace + ":" + active.group->name;
    if (text.empty() || text == userDefaults().getStringForKey(kAdRuleSaveKey))
        return;
    userDefaults().setStringForKey(kAdRuleSaveKey, text);
    kivAnalytics::KivGoogleAnalytics::getInstance()->_onKivANACustomEvent(
        "UpdateAdRuleGroups", kivAnalytics::TextProperties { { "active_groups", text } });
}

template <typename Action> const Action* AdRule::firstActive(std::shared_ptr<Action> AdRuleSet::*kind) const
{
    // First means first in the alphabetical order of the namespaces; the groups' priorities play
    // no part between namespaces.
    for (const auto& [nameSpace, active] : _activeGroups) {
        if (active.actions.*kind)
            return (active.actions.*kind).get();
    }
    return nullptr;
}

template <typename Action, typename Test> bool AdRule::anyActive(std::shared_ptr<Action> AdRuleSet::*kind, Test test) const
{
    return std::ranges::any_of(_activeGroups, [&](const auto& entry) {
        const std::shared_ptr<Action>& action = entry.second.actions.*kind;
        return action && test(*action);
    });
}

float AdRule::getBoundPrice(AdShowType showType, AdType adType, Text adId) const
{
    // The strictest demand wins: 0.5 from a pool and 1.2 from a bound price give 1.2. Without any
    // demand the result is 0.
    float highest = 0;
    for (const auto& [nameSpace, active] : _activeGroups) {
        if (active.actions.biddingPool)
            highest = std::max(highest, active.actions.biddingPool->getBoundPrice(adType, adId));
        if (active.actions.boundPrice)
            highest = std::max(highest, active.actions.boundPrice->getBoundPrice(showType, adType, adId));
    }
    return highest;
}

bool AdRule::stopPreload(AdShowType showType, AdType adType, Text adId) const
{
    // A unit is stopped either because a bidding pool covers its ad type without having selected
    // it, or by a StopPreload action.
    return anyActive(&AdRuleSet::biddingPool, [&](const auto& action) { return action.isBanAdId(adType, adId); })
        || anyActive(&AdRuleSet::stopPreload, [&](const auto& action) { return action.isStopPreload(showType, adType, adId); });
}

bool AdRule::adShowTypeStopShow(AdShowType showType) const
{
    // The question concerns the show type as a whole, so the preload rules are asked with an
    // unknown ad type and no unit.
    return isShowPausePage(showType, "") || anyActive(&AdRuleSet::stopPreload, [&](const auto& action) {
        return action.isStopPreload(showType, AdType_Unknown, "");
    });
}

bool AdRule::isShowPausePage(AdShowType showType, Text) const
{
    return anyActive(&AdRuleSet::pauseShow, [&](const auto& action) { return action.isShowPaused(showType); });
}

const std::vector<std::string>* AdRule::getSetPieceResult(AdShowType) const
{
    const AdSetPieceAction* action = firstActive(&AdRuleSet::setPiece);
    return action ? &action->adIds : nullptr;
}

const UserGroupConfig* AdRule::getUserGroupResult(AdShowType showType) const
{
    const AdUserGroupAction* action = firstActive(&AdRuleSet::userGroup);
    return action ? action->getUserGroupResult(showType) : nullptr;
}

const std::vector<SubStrategyConfig>* AdRule::getCombinationStrategyConfig(AdShowType showType, Text preferredNamespace) const
{
    // The preferred namespace has precedence, and the others are searched only if it has no such
    // action. The raw pointer does not depend on the looked-up entry's lifetime, because the rule
    // set shares ownership of the action.
    const AdCombinationStrategyAction* action
        = tarvik::valueOr(_activeGroups, preferredNamespace).actions.combinationStrategy.get();
    if (!action)
        action = firstActive(&AdRuleSet::combinationStrategy);
    return action && showType != AdShowType::Unknown ? &action->subStrategies : nullptr;
}

std::map<std::string, std::string> AdRule::getActiveGroupsByNamespace() const
{
    std::map<std::string, std::string> names;
    for (const auto& [nameSpace, active] : _activeGroups)
        names[nameSpace] = active.group->name;
    return names;
}

std::string AdRule::getGroupName() const { return _activeGroups.empty() ? "" : _activeGroups.begin()->second.group->name; }

std::string AdRule::getRuleSetNameStr() const
{
    std::string names;
    if (!_activeGroups.empty()) {
        // Each name is followed by a comma, the last one too: "a,b,".
        for (const std::string& name : _activeGroups.begin()->second.group->ruleSets)
            names += name + ",";
    }
    return names;
}

}
