// The conditions of the value events. Each member of a condition record is one: "or", a name that begins with "and", or
// the name of a single condition.
//
// Members are asked in the order of their names, and a group stops at the member that decides it. That order matters,
// since some conditions change stored values when they are asked.
#pragma once

#include "src/tarvik_sdk/value_events/parameters.h"

namespace ad::event {

class AdWorthEvent;

using AWECondition = std::function<bool(const AdWorthEvent&)>;

AWECondition allOf(const Parameters& record); // An empty record holds.

}
