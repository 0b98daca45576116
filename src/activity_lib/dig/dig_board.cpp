/*
 * Keeps the state of one dig level: the bricks and buried objects still on each grid, and what a
 * dig costs. The constructor turns the level and its saved record into stacks of pointers, one for
 * each grid and sorted by layer, which digging then shrinks. Collecting takes two steps:
 * collectUncoveredObjects marks an object in the record, but it stays on the board until
 * takeCollectedObjects hands it out.
 */
#include "src/activity_lib/dig/dig_board.h"

#include <algorithm>

namespace actlib {

DigBoard::DigBoard(DigModule& module, const std::string& levelFile, DigLevel whole, bool isRandomPosition)
    : module(module)
    , record(module.createDigLevelData(levelFile))
    , opened(std::move(whole))
{
    // Has to run before pointers are taken, because erasing can move items within the list. Once
    // the loop below has begun, the list must not change any more, as grids and objects point into
    // it.
    std::erase_if(opened.items, [this](const DigItem& item) { return isGone(item); });
    placeObjects(isRandomPosition);
    for (const DigItem& item : opened.items) {
        if (item.type == DigItemType::buried)
            objects.push_back(&item);
        for (const DigGrid grid : item.occupyGrids)
            grids[grid].push_back(&item);
    }
    for (auto& [grid, items] : grids)
        std::ranges::stable_sort(items, {}, &DigItem::layerZorder);
}

const DigItem* DigBoard::dig(DigGrid grid)
{
    const DigItem* brick = nullptr;
    if (module.getPickaxesCount() <= 0 || dug.contains(grid) || !isHaveBrickInGrid(grid))
        return brick;
    module.change([&] {
        brick = breakBrick(grid);
        module.setPickaxesCount(module.getPickaxesCount() - 1);
    });
    return brick;
}

const DigItem* DigBoard::breakBrick(DigGrid grid)
{
    const DigItem* brick = firstOf(DigItemType::brick, grid);
    // A grid enters dug only if it had a brick. After that, a second brick stacked in the same
    // grid is refused here and goes only with explodeAllBricks.
    if (!brick || !dug.insert(grid).second)
        return nullptr;
    std::erase(grids[grid], brick);
    module.change([&] {
        record.setItemCleared(grid, brick->layerZorder);
        collectUncoveredObjects();
    });
    return brick;
}

DigBoard::Items DigBoard::quickPass()
{
    Items bricks;
    module.change([&] {
        // The price must be worked out before the bricks go, as it counts the grids that still
        // have one: two bricks stacked in one grid cost a single pickaxe.
        module.setPickaxesCount(module.getPickaxesCount() - getBricksLeftInLevel());
        bricks = explodeAllBricks();
        collectUncoveredObjects();
    });
    return bricks;
}

DigBoard::Items DigBoard::explodeAllBricks()
{
    Items bricks;
    module.change([&] {
        for (auto& [grid, items] : grids) {
            // Each round has to erase the brick it found, or the loop would not end. A brick that
            // lies over two grids is listed twice, once for each.
            while (const DigItem* brick = firstOf(DigItemType::brick, grid)) {
                record.setItemCleared(grid, brick->layerZorder);
                bricks.push_back(brick);
                std::erase(items, brick);
            }
        }
    });
    return bricks;
}

DigBoard::Items DigBoard::takeCollectedObjects()
{
    Items taken;
    std::ranges::copy_if(
        objects, std::back_inserter(taken), [this](const DigItem* object) { return isObjectCollected(object->instanceId); });
    for (const DigItem* object : taken) {
        std::erase(objects, object);
        for (const DigGrid grid : object->occupyGrids)
            std::erase(grids[grid], object);
    }
    return taken;
}

bool DigBoard::isEverythingCollected() const
{
    return std::ranges::all_of(objects, [this](const DigItem* object) { return isObjectCollected(object->instanceId); });
}

int DigBoard::getBricksLeftInLevel() const
{
    return static_cast<int>(std::ranges::count_if(grids, [this](const auto& entry) { return isHaveBrickInGrid(entry.first); }));
}

int DigBoard::getValidBricksCount() const
{
    const auto hasBoth
        = [this](const auto& entry) { return isHaveBrickInGrid(entry.first) && isHaveDigObjectInGrid(entry.first); };
    return static_cast<int>(std::ranges::count_if(grids, hasBoth));
}

std::optional<DigGrid> DigBoard::firstBrick() const
{
    std::optional<DigGrid> first;
    for (const auto& [grid, items] : grids) {
        if (isHaveBrickInGrid(grid) && (!first || grid.row < first->row))
            first = grid;
    }
    return first;
}

bool DigBoard::isGone(const DigItem& item) const
{
    if (item.type == DigItemType::buried)
        return record.isObjectCollected(item.instanceId);
    // An item without grids counts as gone, since all_of holds for an empty list.
    return std::ranges::all_of(item.occupyGrids, [&](DigGrid grid) { return record.isItemCleared(grid, item.layerZorder); });
}

void DigBoard::placeObjects(bool isRandomPosition)
{
    DigLayout layout = record.getRandomPostionMap();
    // A saved layout is used again, so the objects are where they were when the level is reopened.
    if (layout.empty())
        record.setRandomPostion(layout = isRandomPosition ? opened.randomLayout() : opened.layout());
    for (DigItem& item : opened.items) {
        if (isRandomPosition && item.type == DigItemType::buried)
            item.occupyGrids = layout[item.instanceId];
    }
}

void DigBoard::collectUncoveredObjects()
{
    for (const DigItem* object : objects) {
        if (isObjectCollected(object->instanceId) || isCovered(*object))
            continue;
        record.setObjectCollected(object->instanceId);
        for (const DigGrid grid : object->occupyGrids)
            record.setItemCleared(grid, object->layerZorder);
    }
}

bool DigBoard::isCovered(const DigItem& object) const
{
    return std::ranges::any_of(object.occupyGrids, [&](DigGrid grid) {
        const Items& items = grids.at(grid);
        // The stacks stay sorted, so the last item is the topmost. An object on layer 1 under a
        // brick on layer 5 is covered, as 5 > 1; once the brick is erased the object itself is
        // last, and 1 > 1 fails.
        return !items.empty() && items.back()->layerZorder > object.layerZorder;
    });
}

const DigItem* DigBoard::firstOf(DigItemType type, DigGrid grid) const
{
    // Looks up with find because the index operator would add the grid, and isKnownGrid would then
    // accept it.
    const auto entry = grids.find(grid);
    if (entry == grids.end())
        return nullptr;
    const auto item = std::ranges::find(entry->second, type, &DigItem::type);
    return item != entry->second.end() ? *item : nullptr;
}

}
