// Reads a saved board that may be of any age, cut short or altered. What passes is a board that can be played.
#pragma once

#include "src/tullo/model/package_bag_model.h"

#include <optional>
#include <span>
#include <vector>

namespace tullo {

struct SavedBoard {
    SavedHeader header;
    std::vector<BoardItemData> items;
    std::vector<std::vector<ItemData>> units; // of each bottle
    std::vector<PackageBagData> bags;
    std::vector<BagColorData> colors;
    std::vector<ItemMoveData> moves;
    std::vector<SpareItemData> spareItems;

    static std::optional<SavedHeader> readHeader(std::span<const uint8_t> bytes); // only magic and version are checked
    static std::optional<SavedBoard> read(std::span<const uint8_t> bytes);

    // Whether play can have led here from a level with these units: colours leave only in bags, and each set that is left has
    // one.
    bool canComeFrom(const ColorCounts& levelUnits, bool bagMode) const;
};

}
