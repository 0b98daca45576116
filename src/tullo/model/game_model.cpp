/*
 * Finds the parts of a board by walking its lists, builds the row of spare slots and empties the
 * board.
 */
#include "src/tullo/model/game_model.h"

#include <algorithm>

namespace tullo {

BoardItemModel* GameModel::getBoardItem(int id) const
{
    int index = getBoardItemIndex(id);
    return index < 0 ? nullptr : boardItems[index].get();
}

int GameModel::getBoardItemIndex(int id) const
{
    auto found = std::ranges::find(boardItems, id, [](const BoardItemModel* item) { return item->getId(); });
    return found == boardItems.end() ? -1 : static_cast<int>(found - boardItems.begin());
}

int GameModel::getBoardItemIdOfType(BoardItemModelType type) const
{
    auto found = std::ranges::find(boardItems, type, [](const BoardItemModel* item) { return item->getType(); });
    // The id 0 stands for no bottle, and hasBoardItemOfType() relies on it, so a real bottle must
    // not have that id.
    return found == boardItems.end() ? 0 : (*found)->getId();
}

// Slots are appended and their ids start anew at firstSpareSlotId, so a second call without
// reset() would repeat ids.
void GameModel::initSpareSlots(int count, int unlockedCount)
{
    constexpr vestra::Size slotSize { 170, 160 };
    for (int i = 0; i < count; ++i) {
        auto slot = vestra::makeRef<SpareSlotModel>();
        slot->setId(firstSpareSlotId + i);
        slot->setUnlock(i < unlockedCount);
        slot->setSize(slotSize);
        // With a width of 170, the third slot gets x = 20 + 170 * 2 = 360.
        slot->setPosition({ 20 + slotSize.width * static_cast<float>(i), 0 });
        spareSlots.push_back(slot);
    }
}

int GameModel::getPackageBagIndex(const PackageBagModel* bag) const
{
    auto found = std::ranges::find(packageBags, bag, [](const auto& other) { return other.get(); });
    return static_cast<int>(found - packageBags.begin());
}

bool GameModel::hasBagOfType(PackageBagType type) const
{
    return std::ranges::any_of(packageBags, [type](const PackageBagModel* bag) { return bag->getType() == type; });
}

// Assigning a fresh board drops this board's references; a model that somebody else still
// references lives on.
void GameModel::reset() { *this = {}; }

}
