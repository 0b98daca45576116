// One board: bottles, spare slots, bags and the moves made.
#pragma once

#include "src/tullo/model/board_item_model.h"
#include "src/tullo/model/package_bag_model.h"
#include "src/tullo/model/undo_model.h"

namespace tullo {

class GameModel {
public:
    void addBoardItem(BoardItemModel* item) { boardItems.push_back(item); }
    const BoardItems& getBoardItems() const { return boardItems; }
    BoardItemModel* getBoardItem(int id) const;
    int getBoardItemIndex(int id) const; // -1 when there is none
    bool hasBoardItemOfType(BoardItemModelType type) const { return getBoardItemIdOfType(type) != 0; }
    int getBoardItemIdOfType(BoardItemModelType type) const; // 0 when there is none

    void initSpareSlots(int count, int unlockedCount);
    const vestra::RefVector<SpareSlotModel>& getSpareSlots() const { return spareSlots; }

    void addPackageBag(PackageBagModel* bag) { packageBags.push_back(bag); }
    const vestra::RefVector<PackageBagModel>& getPackageBags() const { return packageBags; }
    int getPackageBagIndex(const PackageBagModel* bag) const; // the number of bags when it is not among them
    bool hasBagOfType(PackageBagType type) const;
    PackageBagAreaModel* getPackageBagAreaModel() const { return packageBagAreaModel; } // null when there are no bags
    void setPackageBagAreaModel(PackageBagAreaModel* model) { packageBagAreaModel = model; }

    UndoModel& getUndoModel() { return undoModel; }
    const UndoModel& getUndoModel() const { return undoModel; }

    void reset();

private:
    BoardItems boardItems; // in the order of the level
    vestra::RefVector<SpareSlotModel> spareSlots;
    vestra::RefVector<PackageBagModel> packageBags;
    vestra::RefPtr<PackageBagAreaModel> packageBagAreaModel;
    UndoModel undoModel;
};

}
