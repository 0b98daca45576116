// The operators with which the rule file and the value-event file compare a live figure with a configured one.
#pragma once

#include "src/tarvik_sdk/bridge/sdk_assert.h"

#include <map>

namespace TarvikSDK {

enum class OperatorType { EQ, NE, GT, GE, LT, LE, IN, NOTIN, CONTAINS, NOTCONTAINS };

inline const std::map<std::string, OperatorType> operatorNames {
    { "EQ", OperatorType::EQ },
    { "NE", OperatorType::NE },
    { "GT", OperatorType::GT },
    { "GE", OperatorType::GE },
    { "LT", OperatorType::LT },
    { "LE", OperatorType::LE },
    { "IN", OperatorType::IN },
    { "NOTIN", OperatorType::NOTIN },
    { "CONTAINS", OperatorType::CONTAINS },
    { "NOTCONTAINS", OperatorType::NOTCONTAINS },
};

// A double holds every int and every float exactly, so this one function serves all three.
inline bool compare(OperatorType type, double live, double configured)
{
    switch (type) {
    case OperatorType::EQ: return live == configured;
    case OperatorType::NE: return live != configured;
    case OperatorType::GT: return live > configured;
    case OperatorType::GE: return live >= configured;
    case OperatorType::LT: return live < configured;
    case OperatorType::LE: return live <= configured;
    default: SDK_ASSERT(false, "Unsupported operation for type"); return false;
    }
}

}
