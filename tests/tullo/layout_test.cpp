/*
 * Checks where bottles are placed and how further ones join the board. The fixture collects
 * bottles with a group and an original position, and layOut() turns these into scaled positions
 * inside an area. The add strategies then work on the finished layout: they show a hidden bottle,
 * use the backup or create a new one, and answer with its id or with 0 if there is no room.
 * Positions are the lower left corners, so the expected numbers follow from the bottle size and
 * the area.
 */
#include "src/tullo/rules/add_bottle_strategy.h"

#include "src/tullo/rules/level_generator.h"

#include <gtest/gtest.h>

namespace tullo {
namespace {

class Layout : public testing::Test {
protected:
    // The loader is shared and one test raises the scale limit, so both values are set again
    // before each test.
    void SetUp() override
    {
        GameConfigLoader::getInstance().boardItemSize = { 100, 400 };
        GameConfigLoader::getInstance().boardItemMaxScale = 1;
    }

    // Ids are given from 1 in the order of adding, so items[0] has id 1. The pointer returned
    // stays valid as long as the bottle is in the list.
    BoardItemModel* add(int group, float x, float y)
    {
        BoardItemModel* item = createPlainBottle(4);
        item->setId(static_cast<int>(items.size()) + 1);
        item->setGroupId(group);
        item->setOriginalPosition({ x, y });
        items.push_back(item);
        return item;
    }

    // Pass false for "fresh" to lay out a board as it is restored from a saved game, keeping the
    // scale it had.
    std::unique_ptr<BoardItemLayout> layOut(vestra::Size area, bool fresh = true)
    {
        auto layout = LayoutFactory::createLayout(items);
        layout->setContentSize(area);
        layout->calculate(items, fresh);
        return layout;
    }

    BoardItems items;
};

TEST_F(Layout, fewBottlesGrowUpToTheLimitAndStayInTheMiddle)
{
    GameConfigLoader::getInstance().boardItemMaxScale = 1.5F;
    add(0, 0, 0);
    add(0, 100, 0);
    // Two bottles side by side are 200 by 400. At 1.5 they take 300 by 600, which leaves 150 on
    // the left and 200 below.
    EXPECT_EQ(layOut({ 600, 1000 })->getScale(), 1.5F);
    EXPECT_EQ(items[0]->getPosition(), (vestra::Vec2 { 150, 200 }));
}

TEST_F(Layout, rowsAreCentredOneByOne)
{
    add(7, 0, 500);
    add(7, 200, 500);
    add(2, 0, 0);
    const auto layout = layOut({ 600, 1000 });
    EXPECT_EQ(layout->getLayoutType(), LayoutType::HORIZONTAL);
    EXPECT_EQ(layout->getGroupItems(0).front()->getId(), 3) << "groups go by their number";
    // The upper row is 300 wide and starts at (600 - 300) / 2 = 150; the single bottle below
    // starts at 250. Together the rows are 900 high, hence the margin of 50.
    EXPECT_EQ(items[0]->getPosition(), (vestra::Vec2 { 150, 550 }));
    EXPECT_EQ(items[1]->getPosition(), (vestra::Vec2 { 350, 550 }));
    EXPECT_EQ(items[2]->getPosition(), (vestra::Vec2 { 250, 50 }));
}

TEST_F(Layout, aBottleThatAppearsStandsInItsRow)
{
    add(1, 0, 0);
    BoardItemModel* hidden = add(1, 200, 0);
    hidden->setVisible(false);
    const auto layout = layOut({ 600, 1000 });
    // While the second bottle is hidden, the first stands alone in the middle at 250. Showing the
    // other one widens the row to 300, so both have to be placed again.
    EXPECT_EQ(items[0]->getPosition(), (vestra::Vec2 { 250, 300 }));
    EXPECT_EQ(UseInvisibleAddStrategy().add(*layout, {}), hidden->getId());
    EXPECT_EQ(items[0]->getPosition(), (vestra::Vec2 { 150, 300 }));
    EXPECT_EQ(hidden->getPosition(), (vestra::Vec2 { 350, 300 }));
    EXPECT_FALSE(UseInvisibleAddStrategy().canAdd(*layout));
    EXPECT_EQ(UseInvisibleAddStrategy().add(*layout, {}), 0);
}

TEST_F(Layout, columnsAreScaledAndCentredAsAWhole)
{
    for (int row = 0; row < 4; ++row)
        add(1, 100, static_cast<float>(row) * 420);
    BoardItemModel* backup = add(2, 300, 420);
    backup->setType(BoardItemModelType::BACKUP_BOTTLE);
    backup->setVisible(false);
    const auto layout = layOut({ 600, 830 });
    EXPECT_EQ(layout->getLayoutType(), LayoutType::VERTICAL);
    // The column is 3 * 420 + 400 = 1660 high and the area 830, which gives a scale of 0.5. The
    // top bottle therefore stands at 1260 * 0.5 = 630.
    EXPECT_FLOAT_EQ(layout->getScale(), 0.5F);
    EXPECT_FLOAT_EQ(items[3]->getPosition().y, 630);
    // The backup becomes an ordinary bottle at its own place, level with the second row. It can be
    // used only once, so the next call gives 0.
    EXPECT_EQ(UseBackupAddStrategy().add(*layout, {}), backup->getId());
    EXPECT_FLOAT_EQ(backup->getPosition().y, items[1]->getPosition().y);
    EXPECT_EQ(backup->getType(), BoardItemModelType::BOTTLE);
    EXPECT_EQ(layout->useBackup(), 0);

    const auto restored = layOut({ 600, 830 }, false);
    EXPECT_FLOAT_EQ(restored->getScale(), 0.5F) << "a restored board keeps its scale";
    EXPECT_EQ(restored->getAdjacentBoardItems(items[1]).size(), 2);
}

TEST_F(Layout, addedBottlesKeepTheColumnsBalanced)
{
    // Builds a board from the number of bottles in each column and returns the column that each
    // added bottle went to, or -1 where none could be added.
    const auto order = [this](const std::vector<int>& columns, size_t added) {
        items.clear();
        for (size_t column = 0; column < columns.size(); ++column)
            for (int row = 0; row < columns[column]; ++row)
                add(static_cast<int>(column), static_cast<float>(column) * 120, static_cast<float>(row) * 420);
        const auto layout = layOut({ 1200, 1700 });
        SevenByFourAddStrategy strategy;
        std::vector<int> order;
        for (size_t i = 0; i < added; ++i) {
            const int id = strategy.add(*layout, [this] {
                BoardItemModel* item = createPlainBottle(4);
                item->setId(30000);
                return item;
            });
            // The group count is no valid column. It stays in the result if the new bottle is not
            // found in any group, and the comparison then fails.
            order.push_back(id ? layout->getGroupCount() : -1);
            for (int group = 0; group < layout->getGroupCount(); ++group) {
                const BoardItems bottles = layout->getGroupItems(group);
                for (size_t row = 0; row < bottles.size(); ++row) {
                    // The id 30000 marks the newest bottle. It is changed as soon as the bottle is
                    // found, so the next round cannot mistake it for its own.
                    if (bottles[row]->getId() == 30000) {
                        order.back() = group;
                        bottles[row]->setId(1);
                    }
                    if (row > 0) {
                        // Neighbours in a column must be at least a bottle's height apart, or they
                        // would overlap.
                        EXPECT_GE(bottles[row]->getOriginalPosition().y - bottles[row - 1]->getOriginalPosition().y, 400);
                    }
                }
            }
        }
        return order;
    };
    // With equal columns the middle pair comes first, then the outermost, then inwards. A column
    // takes at most four bottles: a gap is filled wherever it is, and after that the answer is -1.
    EXPECT_EQ(order(std::vector<int>(8, 2), 8), (std::vector { 3, 4, 0, 7, 1, 6, 2, 5 }));
    EXPECT_EQ(order({ 4, 4, 4, 3, 4, 4, 4 }, 2), (std::vector { 3, -1 }));
    EXPECT_EQ(order({ 3, 4, 4, 4, 4, 4, 3 }, 3), (std::vector { 0, 6, -1 }));
    EXPECT_EQ(order({ 1 }, 4), (std::vector { 0, 0, 0, -1 }));
}

}
}
