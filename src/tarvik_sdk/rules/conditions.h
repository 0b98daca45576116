// The conditions under which a rule group is active: a tree of "and" and "or" over comparisons with the player's history.
#pragma once

#include "platform/base/json.h"

#include <functional>

namespace TarvikSDK {
using Condition = std::function<bool()>; // Asks its sources anew at every call.
}

namespace ad {

extern const std::map<std::string, std::function<TarvikSDK::Condition(const json11::Json&)>> kConditionCreatorMap;

// An empty condition always holds, and one of an unknown type never does.
TarvikSDK::Condition parseConfig(const json11::Json& condition);

}
