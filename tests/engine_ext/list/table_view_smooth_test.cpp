/*
 * Runs a table view on rows of given heights and checks which cells it holds, where they stand and
 * what its delegate hears. Rows is both data source and delegate: the table asks it for count,
 * heights and cells, and touches come back as notes. Cells that scroll out of view go into a queue
 * from which Rows takes them before it makes new ones. The heights must be changed before the
 * table is told about an insertion, a removal or a reload, because it reads them again at that
 * moment.
 */
#include "src/engine_ext/list/table_view_smooth.h"

#include "tests/support/touch_stage.h"

using namespace vestra;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Table : public TableViewSmooth {
public:
    using TableViewSmooth::cellStarts;
    using TableViewSmooth::reuseQueue;
    using TableViewSmooth::touchHandleEnabled;
    using TableViewSmooth::usedCells;
    using TableViewSmooth::usedIndexSet;
};

// Rows of given heights; every cell made is remembered by the index it last had.
class Rows : public TableViewDataSourceSmooth, public TableViewDelegateSmooth {
public:
    Size tableCellSizeForIndex(TableViewSmooth*, int64_t index) override { return { 100, heights[index] }; }
    int64_t numberOfCellsInTableView(TableViewSmooth*) override { return static_cast<int64_t>(heights.size()); }
    // Hands out a used cell if there is one; made counts just the new ones and so shows how well
    // cells are reused.
    TableViewCell* tableCellAtIndex(TableViewSmooth* table, int64_t) override
    {
        if (TableViewCell* cell = table->dequeueCell())
            return cell;
        ++made;
        return TableViewCell::create();
    }

    void scrollViewDidScroll(ScrollViewSmooth*) override { ++scrolls; }
    void tableCellTouched(TableViewSmooth*, TableViewCell* cell) override { note("touched", cell); }
    void tableCellTouchedHandle(TableViewSmooth*, TableViewCell* cell, Touch*) override { note("near", cell); }
    void tableCellHighlight(TableViewSmooth*, TableViewCell* cell) override { note("on", cell); }
    void tableCellUnhighlight(TableViewSmooth*, TableViewCell* cell) override { note("off", cell); }

    std::vector<float> heights;
    int made = 0, scrolls = 0;
    std::vector<std::string> notes;

private:
    // Writes the index the cell has at this moment, for example "on0". A cell reused for another
    // row later does not change the note.
    void note(const std::string& what, const TableViewCell* cell) { notes.push_back(what + std::to_string(cell->getIdx())); }
};

class TableViewSmoothTest : public TouchStage {
protected:
    // The heights have to be in place before startWith, which hands the table its source. All
    // tables of a test share the same rows, so a second call also changes what the first table
    // would read.
    Table* makeTable(std::vector<float> heights, const Size& size = { 100, 60 }, int order = TableViewSmooth::TopDown)
    {
        rows.heights = std::move(heights);
        auto* table = createWith<Table>(&Table::initWithViewSize, size, nullptr);
        table->startWith(&rows);
        table->setDelegate(&rows);
        table->setVerticalFillOrder(order);
        scene->addChild(table);
        return table;
    }

    static std::vector<int64_t> shown(Table* table) { return { table->usedIndexSet.begin(), table->usedIndexSet.end() }; }
    // The y of the cells in view, in the order of their indices.
    static std::vector<float> places(Table* table)
    {
        std::vector<float> result;
        for (const int64_t index : table->usedIndexSet)
            result.push_back(table->cellAtIndex(index)->getPositionY());
        return result;
    }

    Rows rows;
};

TEST_F(TableViewSmoothTest, laysRowsOutInBothOrders)
{
    Table* table = makeTable({ 10, 20, 30 }, { 100, 60 }, TableViewSmooth::BottomUp);
    // One entry more than there are rows: the last is the end of row 2 and the height of the
    // whole.
    EXPECT_THAT(table->cellStarts, ElementsAre(0, 10, 30, 60));
    EXPECT_THAT(places(table), ElementsAre(0, 10, 30));
    // Before the first row counts as row 0, past the end as -1. An offset of exactly 10 belongs to
    // the row that begins there, not to the one that ends.
    EXPECT_EQ(table->__indexFromOffset({ 0, -5 }), 0);
    EXPECT_EQ(table->__indexFromOffset({ 0, 70 }), -1);
    EXPECT_EQ(table->__indexFromOffset({ 0, 10 }), 1);
    table->setVerticalFillOrder(TableViewSmooth::TopDown);
    // Counted from the top of 60 points: 60 - 10 = 50, then 50 - 20 = 30, then 30 - 30 = 0.
    EXPECT_THAT(places(table), ElementsAre(50, 30, 0));

    Table* empty = makeTable({});
    EXPECT_EQ(empty->_indexFromOffset({}), -1);
}

TEST_F(TableViewSmoothTest, holdsOnlyWhatIsInView)
{
    Table* table = makeTable(std::vector<float>(10000, 25));
    // Three rows of 25 are needed to fill 60 points.
    EXPECT_THAT(shown(table), ElementsAre(0, 1, 2));
    for (int i = 0; i < 1000; ++i)
        table->setContentOffset(table->getContentOffset() + Vec2 { 0, 10 });
    // A thousand steps of 10 make 10000 points, and 10000 / 25 = 400 is the first row in view.
    // With top-down order a growing offset leads to later rows.
    EXPECT_THAT(shown(table), ElementsAre(400, 401, 402));
    // Some 400 rows have passed, so nearly every cell must have come from the queue.
    EXPECT_LE(rows.made, 5);
    EXPECT_EQ(table->getContainer()->getChildrenCount(), 3u);

    const int scrolls = rows.scrolls;
    rows.heights.clear();
    table->reloadData();
    EXPECT_THAT(shown(table), IsEmpty());
    EXPECT_EQ(table->getContentSize(), Size());
    // Emptying the table sets offset and size anew, which the delegate must not take for
    // scrolling.
    EXPECT_EQ(rows.scrolls, scrolls);
}

TEST_F(TableViewSmoothTest, insertedAndRemovedRowsMoveTheOthers)
{
    Table* table = makeTable({ 10, 10, 10 });
    const TableViewCell* second = table->cellAtIndex(1);
    rows.heights = { 10, 20, 10, 10 };
    table->insertCellAtIndex(1);
    EXPECT_THAT(shown(table), ElementsAre(0, 1, 2, 3));
    // The row that was second moves to index 2 and keeps its cell; it is not built again.
    EXPECT_EQ(table->cellAtIndex(2), second);
    // The content is now 50 points high: 50 - 10 = 40, 40 - 20 = 20, then 10 and 0.
    EXPECT_THAT(places(table), ElementsAre(40, 20, 10, 0));

    rows.heights = { 20, 10, 10 };
    table->removeCellAtIndex(0);
    EXPECT_THAT(shown(table), ElementsAre(0, 1, 2));
    EXPECT_EQ(table->cellAtIndex(1), second);
    EXPECT_THAT(places(table), ElementsAre(20, 10, 0));
}

TEST_F(TableViewSmoothTest, rowsCloseTheGapOfARemovedOne)
{
    Table* table = makeTable(std::vector<float>(20, 30));
    // All rows are equally high, so it does not matter which height goes.
    rows.heights.pop_back();
    table->removeCellAtIndex(0);
    EXPECT_THAT(shown(table), ElementsAre(0, 1));
    // The view showed the top and still does: 19 rows of 30 make 570 points, so the offset goes
    // from -540 to -510.
    EXPECT_EQ(table->getContentOffset().y, 60 - 570);
    // Offset zero shows the end of the table, rows 17 and 18.
    table->setContentOffset({});
    const TableViewCell* last = table->cellAtIndex(18);
    rows.heights.pop_back();
    table->removeCellAtIndex(3); // above the view
    // The last row moves up by one index and keeps its cell although the removed row was not in
    // view.
    EXPECT_EQ(table->cellAtIndex(17), last);
    EXPECT_EQ(table->getContentSize().height, 540);
}

TEST_F(TableViewSmoothTest, tapsAndDrags)
{
    Table* table = makeTable(std::vector<float>(20, 30));
    table->touchHandleEnabled = true;
    // Row 0 lies at the top, from y = 30 to 60, and row 1 below it. Taking the notes out after
    // each check leaves just the new ones for the next.
    tap({ 50, 50 });
    EXPECT_THAT(std::exchange(rows.notes, {}), ElementsAre("on0", "off0", "touched0", "near0"));
    drag({ 50, 20 }, { 50, 50 });
    // The press lights the row up and the beginning drag puts it out, so that the release is no
    // tap.
    EXPECT_THAT(std::exchange(rows.notes, {}), ElementsAre("on1", "off1"));
    touch(Phase::Began, { 50, 20 }, 2); // refused during the drag
    letGo({ 50, 50 });
    EXPECT_THAT(rows.notes, IsEmpty());
}

TEST_F(TableViewSmoothTest, secondFingerForgetsThePressedRow)
{
    makeTable(std::vector<float>(20, 30));
    touch(Phase::Began, { 50, 50 }, 1);
    // Two fingers may become a pinch, so row 0 is put out at once. Lifting them touches neither
    // row.
    touch(Phase::Began, { 50, 20 }, 2);
    touch(Phase::Ended, { 50, 50 }, 1);
    touch(Phase::Ended, { 50, 20 }, 2);
    EXPECT_THAT(rows.notes, ElementsAre("on0", "off0"));
}

TEST_F(TableViewSmoothTest, aPressedRowThatGoesIsNotTapped)
{
    Table* table = makeTable(std::vector<float>(20, 30));
    touch(Phase::Began, { 50, 50 });
    table->reloadData(); // its cell now shows another row
    touch(Phase::Ended, { 50, 50 });
    EXPECT_THAT(rows.notes, ElementsAre("on0", "off0"));
}

TEST_F(TableViewSmoothTest, cellsOutOfSightKeepTheirActionsWhenAsked)
{
    Table* table = makeTable(std::vector<float>(20, 30));
    table->setOutSightClean(false);
    // The cell leaves its parent below, so the test keeps hold of it.
    const RefPtr<TableViewCell> cell = table->cellAtIndex(0);
    cell->runAction(DelayTime::create(100));
    table->_moveCellOutOfSight(cell);
    EXPECT_FALSE(cell->getParent());
    // Taking a cell out with a cleanup would stop its actions. Here the long delay must still be
    // there while the cell waits in the queue.
    EXPECT_EQ(cell->getActions().size(), 1u);
    EXPECT_EQ(table->reuseQueue.back(), cell);
}

}
