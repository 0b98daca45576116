// The value for a language out of a map from language code to value.
#pragma once

#include <string>
#include <string_view>

// Tries the exact code, the language without region, any region of the language, and English. Null when none is there.
template <typename Map> const typename Map::mapped_type* chooseByLanguage(const Map& values, const std::string& code)
{
    std::string prefix = code.substr(0, code.find('-'));
    for (const std::string& exact : { code, prefix }) {
        if (auto found = values.find(exact); found != values.end())
            return &found->second;
    }
    for (const auto& [other, value] : values) {
        if (!prefix.empty() && other.starts_with(prefix))
            return &value;
    }
    auto english = values.find("en");
    return english == values.end() ? nullptr : &english->second;
}
