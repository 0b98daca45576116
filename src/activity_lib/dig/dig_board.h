// The rules of the dig game. Bricks cover a board, and a buried object is collected as soon as nothing lies over it.
// Each action is saved as a whole before it returns; a view only catches up with it.
#pragma once

#include "src/activity_lib/dig/dig_level.h"

#include <set>

namespace actlib {

class DigBoard {
public:
    using Items = std::vector<const DigItem*>;

    // Takes the level up where its record has left it. The objects get their places when it is first opened.
    DigBoard(DigModule& module, const std::string& levelFile, DigLevel whole, bool isRandomPosition);
    DigBoard(const DigBoard&) = delete;

    // Both give the broken brick, or null. A grid is dug only once while the board is open.
    const DigItem* dig(DigGrid grid); // It costs a pickaxe.
    const DigItem* breakBrick(DigGrid grid);

    // Both give the broken bricks.
    Items quickPass(); // It costs a pickaxe for each grid with a brick.
    Items explodeAllBricks();

    Items takeCollectedObjects(); // Those that were uncovered since the last call leave the board.
    bool hasObjectsOnBoard() const { return !objects.empty(); }
    bool isEverythingCollected() const;
    bool isObjectCollected(int instanceId) const { return record.isObjectCollected(instanceId); }

    bool isKnownGrid(DigGrid grid) const { return grids.contains(grid); } // It held something when the board was opened.
    bool isHaveBrickInGrid(DigGrid grid) const { return firstOf(DigItemType::brick, grid); }
    bool isHaveDigObjectInGrid(DigGrid grid) const { return firstOf(DigItemType::buried, grid); }
    int getBricksLeftInLevel() const;
    int getValidBricksCount() const; // The grids with a brick and an object.
    std::optional<DigGrid> firstBrick() const; // Row by row, from the top.

    const DigLevel& level() const { return opened; } // With the items that were there when the board was opened.

private:
    bool isGone(const DigItem& item) const;
    void placeObjects(bool isRandomPosition);
    void collectUncoveredObjects();
    bool isCovered(const DigItem& object) const;
    const DigItem* firstOf(DigItemType type, DigGrid grid) const;

    DigModule& module;
    DigLevelData record;
    DigLevel opened;
    std::map<DigGrid, Items> grids; // The lowest layer comes first.
    Items objects;
    std::set<DigGrid> dug;
};

}
