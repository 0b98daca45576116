// A level of the dig game as plain data, and the drawing of new places for its buried objects.
#pragma once

#include "src/activity_lib/dig/dig_module.h"

#include <optional>

namespace actlib {

struct DigItem {
    DigItemType type = DigItemType::plain;
    int layerZorder = 0; // A greater one lies above a smaller one.
    std::vector<DigGrid> occupyGrids;
    int instanceId = 0; // Of a buried object.
    DigModule::DigConf look {};
};

struct DigLevel {
    // A missing or damaged file gives nothing, and items that make no sense are left out. Either writes one line to the log.
    static std::optional<DigLevel> load(const std::string& file, DigModule& module);

    bool contains(DigGrid grid) const { return grid.column >= 0 && grid.column < width && grid.row >= 0 && grid.row < height; }
    int outerSidesOf(DigGrid grid) const; // A sum of BrickShadowInfo::Side.

    DigLayout layout() const;
    // Objects keep their shapes, and those of one layer do not overlap. If no such layout is found, this returns layout().
    DigLayout randomLayout() const;

    int width = 0, height = 0;
    std::vector<DigItem> items;
};

}
