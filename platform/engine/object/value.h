// A value of any of a few kinds, as property lists and timelines hold them. Reading never fails.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace vestra {

class Value;
using ValueVector = std::vector<Value>;
using ValueMap = std::map<std::string, Value>;

class Value {
public:
    enum class Type { Null, Bool, Int, Float, Text, List, Map };
    static const Value Null;

    Value() = default;
    explicit Value(bool value) : value(value) { }
    explicit Value(int value) : value(value) { }
    explicit Value(double value) : value(value) { }
    explicit Value(std::string text) : value(std::move(text)) { }
    explicit Value(const char* text) : value(std::string(text)) { }
    explicit Value(ValueVector list);
    explicit Value(ValueMap map);

    Type getType() const { return static_cast<Type>(value.index()); }
    bool isNull() const { return getType() == Type::Null; }

    bool asBool() const;
    int asInt() const;
    uint8_t asByte() const;
    double asDouble() const;
    float asFloat() const { return static_cast<float>(asDouble()); }
    std::string asString() const;
    const ValueVector& asValueVector() const; // empty for another kind
    const ValueMap& asValueMap() const;

    bool operator==(const Value& other) const;

private:
    // Lists and maps are shared between copies and never change.
    std::variant<std::monostate, bool, int, double, std::string, std::shared_ptr<const ValueVector>,
        std::shared_ptr<const ValueMap>>
        value;
};

}
