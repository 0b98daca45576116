// Reads one object of the rule file. What is missing or of another type is reported, and then reads as 0 or as empty.
#pragma once

#include "src/tarvik_sdk/config/config_file.h"

#include <set>
#include <string_view>

namespace ad {

class RuleReader {
public:
    using Json = json11::Json;
    using Text = const std::string&;

    // Every report is "<owner> config error, <complaint>".
    RuleReader(const Json& object, std::string_view owner) : object(object), owner(owner) { }

    const Json& operator[](Text key) const { return object[key]; }
    bool expect(bool isRight, Text complaint) const;

    // The report calls the value by its label, or else by its key.
    const Json& number(Text key, Text label = {}) const { return member(key, label, Json::NUMBER, "number"); }
    bool flag(Text key) const { return member(key, {}, Json::BOOL, "bool").bool_value(); }
    Text text(Text key, Text label = {}) const { return member(key, label, Json::STRING, "string").string_value(); }
    const Json::array& list(Text key, Text label = {}) const { return member(key, label, Json::ARRAY, "array").array_items(); }

    template <typename Value> std::optional<Value> lookUp(const std::map<std::string, Value>& names, Text name, Text label) const
    {
        const auto found = names.find(name);
        return expect(found != names.end(), "invalid " + label) ? std::optional(found->second) : std::nullopt;
    }

    template <typename Value>
    std::set<Value> lookUpAll(const std::map<std::string, Value>& names, const Json::array& given, Text label) const
    {
        std::set<Value> values;
        for (const Json& name : given) {
            if (const auto value = lookUp(names, name.string_value(), label))
                values.insert(*value);
        }
        return values;
    }

private:
    const Json& member(Text key, Text label, Json::Type type, const char* typeName) const;

    Json object;
    std::string_view owner;
};

}
