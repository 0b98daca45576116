// What a class of nodes takes from a scene file: rows of type, name and setter, and the base class's table below them.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/quendo/loaders/property_type.h"
#include "src/quendo/loaders/property_value.h"

#include <algorithm>
#include <string_view>
#include <type_traits>
#include <vector>

namespace quendo {

struct PropertySetter {
    int type;
    std::string_view name; // "color_" stands for "color_0", "color_1" and so on
    void (*set)(vestra::Node& node, const PropertyValue& value);

    bool takes(int otherType, std::string_view otherName) const
    {
        return type == otherType && (name.ends_with('_') ? otherName.starts_with(name) : name == otherName);
    }
};

struct PropertyTable {
    const PropertyTable* base;
    std::vector<PropertySetter> rows;
    std::vector<int> ownTypes = {}; // of these the base class's are not taken
    bool takesChoicesAsIntegers = false; // IntegerLabeled is then the same as Integer

    const PropertySetter* find(int type, std::string_view name) const
    {
        for (const PropertySetter& row : rows) {
            if (row.takes(type, name))
                return &row;
        }
        const bool ends = std::find(ownTypes.begin(), ownTypes.end(), type) != ownTypes.end();
        return base && !ends ? base->find(type, name) : nullptr;
    }
};

// --- Setters for the rows ---------------------------------------------------------------------------------------------

// set<&Sprite::setMaterialEnable>: the value is converted to what the operation takes.
template <typename Class, typename Result, typename Argument>
void callSetter(Result (Class::*method)(Argument), vestra::Node& node, const PropertyValue& value)
{
    if (auto* target = dynamic_cast<Class*>(&node))
        (target->*method)(value.as<std::remove_cvref_t<Argument>>());
}
template <auto method> void set(vestra::Node& node, const PropertyValue& value) { callSetter(method, node, value); }

// with<Sprite, [](Sprite& sprite, const PropertyValue& value) { ... }>
template <typename Class, auto function> void with(vestra::Node& node, const PropertyValue& value)
{
    if (auto* target = dynamic_cast<Class*>(&node))
        function(*target, value);
}

// The class takes the property and does nothing with it.
inline void nothing(vestra::Node&, const PropertyValue&) { }

}
