// The records of the saved board, little-endian and without gaps.
#pragma once

#include <cstdint>

namespace tullo {

#pragma pack(push, 1)

struct ItemMoveData {
    uint16_t fromId = 0;
    uint16_t toId = 0;
    uint8_t count = 0;

    bool isMove() const { return fromId && toId && count; }
    bool operator==(const ItemMoveData&) const = default;
};

struct ItemData {
    uint16_t id = 0;
    int8_t color = 0;
    uint8_t unknown = 0;
};

struct PackageBagData {
    uint16_t id = 0;
    uint8_t type = 0;
    uint8_t idx = 0;
    int8_t color = 0;
    uint8_t visible = 0;
};

struct BagColorData {
    int8_t color = 0;
    uint16_t count = 0;
};

struct BoardItemData {
    uint16_t id = 0;
    float x = 0, y = 0;
    float originalX = 0, originalY = 0;
    uint8_t visible = 0;
    uint16_t width = 0, height = 0;
    uint8_t type = 0;
    uint8_t fullCount = 0;
    uint8_t groupId = 0;
    uint8_t itemCount = 0;
    int8_t color = 0;
    uint8_t number = 0;
    uint16_t complicatedType = 0;
    float anchorX = 0, anchorY = 0;
    uint16_t clickWidth = 0, clickHeight = 0;
    int8_t complicatedColorId = 0;
    uint32_t itemsOffset = 0; // of the bottle's units in the saved value
};

// The value begins with this. Then come the bottles, their units, the bags, the colours left for bags, and the moves.
struct SavedHeader {
    static constexpr uint32_t expectedMagic = 0x53545257;
    static constexpr uint16_t currentVersion = 2;

    struct Section {
        uint16_t capacity = 0;
        uint16_t count = 0;
        uint16_t offset = 0;
    };

    uint32_t magic = expectedMagic;
    uint16_t version = currentVersion;
    uint16_t level = 0;
    uint8_t seed = 0;
    char levelHash[16] = {};
    uint8_t reserved[2] = {};
    float scale = 1;
    uint16_t starCount = 0;
    uint8_t propUsage[3] = {};
    Section items;
    Section bags;
    Section colors;
    uint8_t reserved2[2] = {};
    uint16_t moveCount = 0;
    uint16_t movesOffset = 0; // also the length of everything before
};

// Behind the moves, after their number: the units that lie in spare slots.
struct SpareItemData {
    uint16_t slotId = 0;
    ItemData item;
};

#pragma pack(pop)

static_assert(sizeof(ItemMoveData) == 5 && sizeof(ItemData) == 4 && sizeof(PackageBagData) == 6 && sizeof(BagColorData) == 3
    && sizeof(BoardItemData) == 48 && sizeof(SavedHeader) == 60);

}
