// What tree files and agent methods exchange.
#pragma once

#include "platform/behaviour/agent.h"

#include <string>
#include <variant>

namespace tressil {

using Value = std::variant<std::monostate, bool, int, float, std::string, Status>;
enum ValueType { NoValue, BoolValue, IntValue, FloatValue, TextValue, StatusValue }; // the indices of Value

// Numbers are read from the beginning of a text, 0 when there is none; "true" is the true bool.
Value convert(Value value, ValueType wanted);
double numberOf(const Value& value);

template <typename T> constexpr ValueType valueType();
template <> constexpr ValueType valueType<void>() { return NoValue; }
template <> constexpr ValueType valueType<bool>() { return BoolValue; }
template <> constexpr ValueType valueType<int>() { return IntValue; }
template <> constexpr ValueType valueType<float>() { return FloatValue; }
template <> constexpr ValueType valueType<std::string>() { return TextValue; }
template <> constexpr ValueType valueType<char*>() { return TextValue; }
template <> constexpr ValueType valueType<Status>() { return StatusValue; }

}
