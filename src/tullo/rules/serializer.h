// The running level as it is kept on the device, so that an interrupted one resumes where it was. The bytes are built once and
// then patched in place; a burst of changes ends in one store.
#pragma once

#include "src/tullo/model/game_model.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace tullo {

inline constexpr char kGameDataKey[] = "game_data";

// A bottle as it was at one moment.
struct BoardItemDataWithItems {
    BoardItemDataWithItems() = default;
    explicit BoardItemDataWithItems(const BoardItemModel& item);

    BoardItemData data;
    std::vector<ItemData> items; // bottom first
};

class Serializer {
public:
    // Whether the level was interrupted and can be continued. Changes nothing: no seed is drawn, nothing is deleted.
    static bool canDeserialize(int level);

    Serializer(GameModel& model, int level, int fullCount);
    ~Serializer(); // Cancels a write that is still pending.
    Serializer(const Serializer&) = delete;
    Serializer& operator=(const Serializer&) = delete;

    // A level begins with one of these two calls.
    bool deserialize(); // Returns false and leaves the model untouched if there is no saved board.
    void serialize(int seed); // Starts from a fresh board, which is first written when it changes.
    int getSeed() const { return seed; }

    // Units in spare slots, once the restored model has its slots.
    void restoreSpareSlots();

    // Changes are collected until the commit and written shortly after it.
    void commit();
    void onBoardItemChanged(const BoardItemModel* item); // commits by itself
    void onBoardItemsChanged(const std::vector<const BoardItemModel*>& items);
    void onBoardItemsChanged(const std::map<int, BoardItemDataWithItems>& items); // by bottle id
    void onBoardItemAdded(const BoardItemModel* item);
    void onPackageBagChanged(const PackageBagModel* bag);
    void onPackageAreaChanged(const ColorCounts& unusedColors);
    void onSpareItemsChanged(std::vector<SpareItemData> items) { spareItems = std::move(items); }
    static std::vector<SpareItemData> spareItemsOf(const vestra::RefVector<SpareSlotModel>& slots);

    // Uses of props 0 to 2 whose effect is not in the saved board yet. 8 bits, wrapping.
    void addPropUsage(int prop, int amount, bool saveNow);
    int getPropUsage(int prop) const;

    int getStarCount() const { return starCount; }
    void setStarCount(int value) { starCount = static_cast<uint16_t>(value); }
    void setSaveDelay(float seconds) { saveDelay = seconds; }

    void flush(); // Writes any pending changes at once.
    void storeAhead(GameModel& settled, int stars); // Saves the given board instead of the current one until the next commit.
    void removeSaveData(); // Called when the player leaves the level.

private:
    void build(int seed);
    SavedHeader& header();
    BoardItemData* recordOf(int id); // null when the saved board has no such bottle
    void writeItem(BoardItemData& record, const BoardItemDataWithItems& item);
    void _delaySave();
    void cancelSave();

    GameModel& model;
    const int level;
    const int fullCount;
    const std::string scheduleKey;
    int seed = 0;
    std::vector<uint8_t> board; // header, bottles, units, bags, colours
    std::vector<SpareItemData> spareItems; // stored behind the moves
    std::vector<uint8_t> saveBlob; // everything, as last committed; empty once it is stored
    uint16_t starCount = 0;
    float saveDelay = 0.1F;
};

}
