// Everything that is fixed about the seven boosters.
#pragma once

#include "src/marbo_game/common/assets.h"

#include <array>
#include <string>

namespace z5 {

enum class ItemType : int { None, Clock, Hammer, Refresh, MagicBar, PreHammer, PreAddTime, PreDoubleStar };

struct Booster {
    ItemType type;
    z5GameAssetType asset;
    const char* name; // as the scenes call it
    int price;
    int unlockLevel; // in the plain mode
    const char* countKey;
    const char* freeKey;

    // Only for boosters that are chosen before a level.
    const char* periodKey = nullptr;

    // Only for boosters that have a button in the level.
    int button = 0; // counted from 1; names its anchor and its pictures
    int tipSeconds = 0;
    const char* recordName = nullptr;

    constexpr bool isPreLevel() const { return periodKey; }
};

// In the order of their types.
inline constexpr std::array<Booster, 7> boosterTable { {
    { ItemType::Clock, z5GameAssetType::timeFreeze, "时间冰冻", 900, 5, "clock", "isShowClockFree", nullptr, 3, 15, "LockTime" },
    { ItemType::Hammer, z5GameAssetType::hammer, "锤子", 300, 5, "hammer", "isShowHarmmerFree", nullptr, 1, 20, "Hammer" },
    { ItemType::Refresh, z5GameAssetType::refresh, "刷新", 800, 5, "refresh", "isShowRefreshFree", nullptr, 4, 30, "Refresh" },
    { ItemType::MagicBar, z5GameAssetType::magicWand, "魔法棒", 300, 5, "magicBar", "isShowMagicBarFree", nullptr, 2, 20,
        "MagicWand" },
    { ItemType::PreHammer, z5GameAssetType::preHammer, "锤子", 800, 4, "preHammer", "isShowPreHammerFree", "timePreHammer" },
    { ItemType::PreAddTime, z5GameAssetType::preAddTime, "加时间", 800, 6, "preAddTime", "isShowPreAddTimeFree",
        "timePreAddTime" },
    { ItemType::PreDoubleStar, z5GameAssetType::preDoubleStar, "双倍星星", 800, 8, "preDoubleStar", "isShowPreDoubleStarFree",
        "timePreDoubleStar" },
} };

inline constexpr int buttonsUnlockLevelWithBags = 2;
inline constexpr std::array inLevelBoosters { ItemType::MagicBar, ItemType::Refresh, ItemType::Hammer, ItemType::Clock };
inline constexpr std::array preLevelBoosters { ItemType::PreHammer, ItemType::PreAddTime, ItemType::PreDoubleStar };

// What must have been taken along to a level to make this booster free there: its twin, or itself where it has none.
constexpr ItemType freedBy(ItemType type)
{
    return type == ItemType::Hammer ? ItemType::PreHammer : type == ItemType::Clock ? ItemType::PreAddTime : type;
}

// The type must be one of the seven.
constexpr size_t indexOf(ItemType type) { return static_cast<size_t>(type) - 1; }
constexpr const Booster& boosterOf(ItemType type) { return boosterTable.at(indexOf(type)); }

// The booster of an asset or of its timed form. Every other asset counts as the double stars.
ItemType costType(z5GameAssetType asset);

// A booster as it stands for the player now.
struct GamePropInfo {
    ItemType type = ItemType::None;
    std::string name, picture;
    int price = 0;
    int amount = 1; // for that price
    int unlockLevel = 0;
    int count = 0;
    int seconds = 0; // of unlimited use
    bool unlocked = false;
    bool usable = false;
    bool free = false; // shown as free until its first use, or because it is in use
    bool inUse = false; // it, or the booster that makes it free, was taken along to the current level

    const char* getPropOpenState() const { return !unlocked ? "道具未解锁" : count != 0 ? "道具解锁_有道具" : "道具解锁_无道具"; }
};

}
