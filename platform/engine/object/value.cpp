/*
 * Converts a stored value to whatever kind the reader asks for, falling back to a zero, false or
 * empty result instead of an error. The readers switch on getType(), which is the index of the
 * variant's active member, so the enumerators of Type must stay in the order of the variant's
 * types. asByte() and, for kinds other than Float and Text, asDouble() build on asInt().
 */
#include "platform/engine/object/value.h"

#include "platform/base/device.h"

#include <charconv>
#include <cmath>
#include <cstdlib>

namespace vestra {

const Value Value::Null;

namespace {

// Without a precision, std::to_chars writes the fewest digits that read back as the same number:
// 0.1 gives "0.1" and 2.0 gives "2".
std::string shortestText(double number)
{
    if (!std::isfinite(number))
        return std::isnan(number) ? "nan" : number > 0 ? "inf" : "-inf";
    char digits[400];
    auto [end, error] = std::to_chars(digits, digits + sizeof digits, number);
    return { digits, end };
}

// Parsing stops at the first character that cannot belong to a whole number: "12px" gives 12,
// "1e3" gives 1 and "px" gives 0.
int leadingInt(const std::string& text) { return os::toInt(static_cast<double>(std::strtoll(text.c_str(), nullptr, 10))); }

}

Value::Value(ValueVector list) : value(std::make_shared<const ValueVector>(std::move(list))) { }

Value::Value(ValueMap map) : value(std::make_shared<const ValueMap>(std::move(map))) { }

bool Value::asBool() const
{
    switch (getType()) {
    case Type::Bool: return std::get<bool>(value);
    case Type::Int: return std::get<int>(value) != 0;
    case Type::Float: return std::get<double>(value) != 0;
    case Type::Text: {
        const auto& text = std::get<std::string>(value);
        // Only these spellings are false; "False" and "0.0" count as true.
        return !text.empty() && text != "0" && text != "false";
    }
    default: return false;
    }
}

int Value::asInt() const
{
    switch (getType()) {
    case Type::Bool: return std::get<bool>(value);
    case Type::Int: return std::get<int>(value);
    case Type::Float: return os::toInt(std::get<double>(value));
    case Type::Text: return leadingInt(std::get<std::string>(value));
    default: return 0;
    }
}

// Keeps the low eight bits: 256 becomes 0 and -1 becomes 255.
uint8_t Value::asByte() const { return static_cast<uint8_t>(asInt()); }

double Value::asDouble() const
{
    switch (getType()) {
    case Type::Float: return std::get<double>(value);
    case Type::Text: return std::atof(std::get<std::string>(value).c_str());
    default: return asInt();
    }
}

std::string Value::asString() const
{
    switch (getType()) {
    case Type::Bool: return std::get<bool>(value) ? "true" : "false";
    case Type::Int: return std::to_string(std::get<int>(value));
    case Type::Float: return shortestText(std::get<double>(value));
    case Type::Text: return std::get<std::string>(value);
    default: return {};
    }
}

const ValueVector& Value::asValueVector() const
{
    // Callers get a reference, so the fallback has to outlive the call.
    static const ValueVector empty;
    return getType() == Type::List ? *std::get<std::shared_ptr<const ValueVector>>(value) : empty;
}

const ValueMap& Value::asValueMap() const
{
    static const ValueMap empty;
    return getType() == Type::Map ? *std::get<std::shared_ptr<const ValueMap>>(value) : empty;
}

bool Value::operator==(const Value& other) const
{
    // Kinds are not converted here: Int 1 differs from Float 1.
    if (getType() != other.getType())
        return false;
    // The variant itself would compare the shared pointers, and equal lists built separately would
    // then differ.
    if (getType() == Type::List)
        return asValueVector() == other.asValueVector();
    if (getType() == Type::Map)
        return asValueMap() == other.asValueMap();
    return value == other.value;
}

}
