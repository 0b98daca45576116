// The places of the units in a bottle, bottom first, as a scene hands them out one after another.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/tullo/assert.h"

#include <algorithm>
#include <array>

namespace tullo {

constexpr size_t unitsShown = 4; // as many as a scene has places for

class WaterLayerNodes : public std::vector<vestra::Weak<vestra::Node>> {
public:
    // Keeps the node if the call hands out one of these places, and returns false for any other call. A complaint is logged
    // when the second, third or fourth place comes out of order.
    bool bind(const kivutils::ScriptCall& call, const std::array<const char*, unitsShown - 1>& complaints)
    {
        constexpr std::array names { "绑定第一层水节点", "绑定第二层水节点", "绑定第三层水节点", "绑定第四层水节点" };
        const auto index = static_cast<size_t>(std::ranges::find(names, call.name) - names.begin());
        if (index == names.size())
            return false;
        if (index == 0)
            clear();
        else
            tlo_assert(size() == index, complaints[index - 1]);
        push_back(call.node);
        return true;
    }

    vestra::Node* get(size_t index) const { return index < size() ? at(index).get() : nullptr; }
};

}
