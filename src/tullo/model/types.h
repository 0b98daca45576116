// Identifiers that the whole board shares.
#pragma once

#include <cstdint>

namespace tullo {

using ColorId = int32_t; // a row of the colour table
constexpr ColorId noColor = -1;

enum class BoardItemModelType : int32_t {
    BOTTLE = 0,
    CURTAIN = 4,
    CLAY = 6, // receives, but gives nothing until it was finished
    PLASTER = 7, // opened by a bottle finished beside it
    COMPLICATED = 11, // special-shaped
    AD_BOTTLE = 100, // opened by a rewarded video or the add-bottle booster
    BACKUP_BOTTLE = 101, // invisible until the add-bottle booster needs it
};

enum class GameAssetType : int32_t { COIN, UNDO_CARD, SWAP_CARD, ADD_BOTTLE_CARD };

enum class PackageBagType : int32_t { BAG_NORMAL, BAG_AD };

// What a player can press beside the bottles. The first three are props of the host.
enum class ButtonClickEvent : int32_t {
    NONE = -1,
    UNDO = 0,
    SWAP = 1,
    ADD_BOTTLE = 2,
    ADD_BOARD_ITEM = 3, // the prop has added a bottle
    AD_ADD_BOARD_ITEM = 4, // a rewarded video has added a bottle
    CLOSE = 5,
    TRY_AGAIN = 6,
};

constexpr int firstSpareSlotId = 10000;
constexpr int firstPackageBagId = 20000;
constexpr int firstAddedId = 30000; // of a level's units, and of the bottles added in play

}
