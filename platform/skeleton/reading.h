// What the parts of the reader of skeleton files share.
#pragma once

#include "platform/base/json.h"
#include "platform/skeleton/skeleton_data.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace skeleton {

struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
};

constexpr size_t mostPoints = 65535; // or bones: what 16 bits count

template <typename T> auto findByName(const std::vector<T>& items, const std::string& name)
{
    return std::find_if(items.begin(), items.end(), [&](const T& item) { return item.name == name; });
}

template <typename T> int indexOf(const std::vector<T>& items, const std::string& name, const char* what)
{
    const auto found = findByName(items, name);
    if (found == items.end())
        throw Damaged(std::string(what) + " \"" + name + "\" is unknown");
    return static_cast<int>(found - items.begin());
}

inline float number(const json11::Json& value, float fallback = 0)
{
    const auto result = value.is_number() ? static_cast<float>(value.number_value()) : fallback;
    return std::isfinite(result) ? result : throw Damaged("a number is out of range");
}

// For a slot on that bone. Bones, vessels and pictures of the data must be read.
Attachment readAttachment(const SkeletonData& data, float scale, const std::string& name, const json11::Json& source, int bone);

}
