/*
 * Converts values between the types that trees and methods exchange. A value that already has the
 * wanted type passes unchanged; most other conversions go through numberOf, which gives 0 for an
 * empty value.
 */
#include "platform/behaviour/value.h"

#include "platform/base/device.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>

namespace tressil {

namespace {

float floatOf(const std::string& text)
{
    errno = 0;
    float number = std::strtof(text.c_str(), nullptr);
    // A number out of range becomes 0, so "1e99" doesn't turn into infinity.
    return errno == ERANGE ? 0 : number;
}

std::string textOf(const Value& value)
{
    if (auto truth = std::get_if<bool>(&value))
        return *truth ? "true" : "false";
    if (auto number = std::get_if<float>(&value)) {
        char text[64];
        std::snprintf(text, sizeof text, "%f", *number);
        return text;
    }
    // A status is written as its number, and an empty value as "0".
    return std::to_string(static_cast<int>(numberOf(value)));
}

}

double numberOf(const Value& value)
{
    switch (value.index()) {
    case BoolValue: return std::get<bool>(value);
    case IntValue: return std::get<int>(value);
    case FloatValue: return std::get<float>(value);
    case TextValue: return std::strtod(std::get<std::string>(value).c_str(), nullptr);
    case StatusValue: return std::get<Status>(value);
    default: return 0;
    }
}

Value convert(Value value, ValueType wanted)
{
    if (value.index() == wanted)
        return value;
    auto text = std::get_if<std::string>(&value);
    switch (wanted) {
    // "true" and "2" are true; "yes" has no number at its start and is false.
    case BoolValue: return (text && *text == "true") || numberOf(value) != 0;
    case IntValue: return os::toInt(numberOf(value));
    case FloatValue: return text ? floatOf(*text) : static_cast<float>(numberOf(value));
    case TextValue: return textOf(value);
    case StatusValue: return static_cast<Status>(os::toInt(numberOf(value)));
    default: return {};
    }
}

}
