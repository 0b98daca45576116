#include "src/kivutils/grid/map_rhombus_grid.h"

#include <gmock/gmock.h>

using namespace kivutils;
using testing::ElementsAre;

namespace {

struct Item : RhombusableItem {
    Item(std::string name, std::vector<Vec2> occupied, int z = 0) : name(std::move(name)), occupied(std::move(occupied)), z(z) { }
    int getZOrder() override { return z; }
    const std::vector<Vec2>& getOverlayPositions() override { return overlay; }
    const std::vector<Vec2>& getOccupiedPositions() override { return occupied; }
    const std::vector<Vec2>& getAttachedPositions() override { return attached; }
    bool isPassable() override { return passable; }
    std::string getName() override { return name; }
    bool wantsItemNotifications() override { return curious; }
    void onItemAdded(RhombusableItem* item) override { heard += item->getName(); }

    std::string name, heard;
    std::vector<Vec2> occupied, overlay, attached;
    int z;
    bool passable = false, curious = false;
};

// Ten by ten square cells of 100 x 50.
class RhombusGridTest : public testing::Test {
protected:
    RhombusGridTest() { grid.initialize({ 1000, 500 }, { 100, 50 }, { 1, 1 }, {}, {}, false); }

    static Vec2 cell(float column, float row) { return { column - row, column + row + 1 }; } // of a square cell

    MapRhombusGrid grid;
    MapRhombusGrid::Path path;
};

TEST_F(RhombusGridTest, pointsAndCells)
{
    EXPECT_EQ(grid.getGridPosition({ 150, 20 }), (Vec2 { 1, 2 }));
    EXPECT_EQ(grid.getGridPosition({ -100, 0 }), cell(-2, 0));
    EXPECT_EQ(grid.getGridCenter({ 1, 2 }), (Vec2 { 150, 25 }));
    EXPECT_THAT(
        grid.getGridPointsAt({ 1, 2 }), ElementsAre(Vec2 { 100, 0 }, Vec2 { 100, 50 }, Vec2 { 200, 50 }, Vec2 { 200, 0 }));
    EXPECT_TRUE(grid.isGridOccupied({ 1, 1 })) << "no such cell";

    MapRhombusGrid skewed;
    skewed.initialize({ 1000, 500 }, { 50, 50 }, { 1, 0.5f }, { 45, -45 }, { 300, 100 }, false);
    for (const Vec2& point : { Vec2 { 10, 10 }, Vec2 { 700, 430 } }) {
        const Vec2 found = skewed.getGridPosition(point);
        EXPECT_EQ(skewed.getGridPosition(skewed.getGridCenter(found)), found);
    }
}

TEST_F(RhombusGridTest, itemsBlockTheirCells)
{
    Item hut("屋", { cell(3, 3), cell(3, 4) }), guard("人", { cell(9, 9) });
    guard.curious = true;
    grid.itemAdded(&guard);
    grid.itemAdded(&hut);
    grid.itemAdded(&hut);
    EXPECT_EQ(guard.heard, "人屋屋");
    EXPECT_TRUE(grid.isGridOccupied(cell(3, 3)));
    EXPECT_THAT(grid.getItemsInGrid(cell(3, 4)), ElementsAre("屋", "屋"));
    EXPECT_EQ(grid.getItem("屋"), &hut);
    CellSet beside;
    grid.findAdjEmptyPoses(&hut, {}, beside);
    EXPECT_EQ(beside.size(), 6u);
    grid.itemRemoved(&hut);
    EXPECT_FALSE(grid.isGridOccupied(cell(3, 3)));
    EXPECT_EQ(grid.getItem("屋"), nullptr);
}

TEST_F(RhombusGridTest, whoHearsOfAnItemMayRemoveOthers)
{
    struct Guard : Item {
        using Item::Item;
        void onItemAdded(RhombusableItem* item) override
        {
            Item::onItemAdded(item);
            if (item->getName() == "屋")
                grid->itemRemoved(other);
        }
        MapRhombusGrid* grid = nullptr;
        Guard* other = nullptr;
    };
    Guard guards[] { { "左", { cell(1, 1) } }, { "右", { cell(2, 2) } } };
    for (Guard& guard : guards) {
        guard.grid = &grid;
        guard.other = &guard == guards ? &guards[1] : &guards[0];
        guard.curious = true;
        grid.itemAdded(&guard);
    }
    Item hut("屋", { cell(3, 3) });
    grid.itemAdded(&hut);
    EXPECT_EQ(guards[0].heard + guards[1].heard, "左右屋右") << "only one is left to hear of it";
}

TEST_F(RhombusGridTest, waysTurnAsLittleAsPossible)
{
    EXPECT_EQ(grid.findAPath(cell(1, 1), cell(4, 1), path, false, false), MapRhombusGrid::Found);
    std::vector<Vec2> cells;
    for (const RhombusPathNode& node : path)
        cells.push_back(node.position);
    EXPECT_THAT(cells, ElementsAre(cell(1, 1), cell(2, 1), cell(3, 1), cell(4, 1), cell(4, 1)));

    // A wall with a door that opens only for those who have no other way.
    std::vector<Vec2> wall;
    const Vec2 doorCell = cell(5, 2);
    for (float row = -20; row < 30; row++) { // the grid reaches beyond the map
        if (row != 2)
            wall.push_back(cell(5, row));
    }
    Item stones("墙", wall), door("门", { doorCell });
    door.passable = true;
    grid.itemAdded(&stones);
    grid.itemAdded(&door);
    path.clear();
    EXPECT_EQ(grid.findAPath(cell(4, 2), cell(6, 2), path, false, false), MapRhombusGrid::Found);
    EXPECT_EQ(path.size(), 4u);
    path.clear();
    EXPECT_EQ(grid.findAPath(cell(4, 2), doorCell, path, false, false), MapRhombusGrid::TargetBlocked);
    EXPECT_EQ(grid.findAPath(cell(4, 2), doorCell, path, false, true), MapRhombusGrid::TargetBlockedAsAsked);
    grid.itemRemoved(&door);
    grid.setGridObstacle(doorCell);
    EXPECT_EQ(grid.findAPath(cell(4, 2), cell(6, 2), path, false, false), MapRhombusGrid::NoPath);
    EXPECT_TRUE(path.empty());
    EXPECT_EQ(grid.findFlyAPath(cell(4, 2), cell(6, 2), path), MapRhombusGrid::Found);
    EXPECT_EQ(path.size(), 4u);
}

TEST_F(RhombusGridTest, polygonsCoverCells)
{
    const std::vector<Vec2> square { { 0, 0 }, { 210, 0 }, { 210, 60 }, { 0, 60 } };
    EXPECT_EQ(getRhombusGridFromPolygon({}, square, &grid, true).size(), 6u);
    EXPECT_THAT(getRhombusGridFromPolygon({}, square, &grid, false), ElementsAre(cell(0, 0), cell(1, 0)));
    EXPECT_TRUE(getRhombusGridFromPolygon({}, {}, &grid, true).empty());
}

TEST_F(RhombusGridTest, whatStandsBehindIsDrawnFirst)
{
    grid.setDefaultZOrder(100);
    grid.addArea({ cell(0, 0) }, 7);
    bool covered = true;
    EXPECT_EQ(grid.getGridZorder(cell(0, 0), 10, covered, nullptr, false), 16);
    EXPECT_FALSE(covered);

    Item roof("顶", { cell(6, 6) }, 500);
    roof.overlay = { cell(5, 4) };
    grid.itemAdded(&roof);
    EXPECT_EQ(grid.getCntInOverlay(cell(5, 4)), 1);
    const int z = grid.getGridZorder(cell(5, 5), 60, covered, nullptr, false);
    EXPECT_TRUE(covered);
    EXPECT_LT(z, 500);
}

}
