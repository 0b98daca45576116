/*
 * Checks a scrolling table's offsets, sizes, callbacks and cell reuse against numbers that can be
 * worked out by hand. The model supplies the row count, cell sizes and cells, and the view asks it
 * when it loads. Tests therefore fill in the model first, then call makeTable, then scroll or
 * animate and read the result. Cells are 100 high and the view 400, so the offset runs from 400
 * minus the content height at the top to 0 at the bottom: from -600 to 0 for ten rows.
 */
#include "src/zaroz/list/compo_table_model.h"
#include "src/zaroz/list/compo_table_view.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/widget/control.h"
#include "tests/support/touch_stage.h"

using namespace zaroz;
using vestra::Vec2;

namespace {

class CompoTableTest : public TouchStage {
protected:
    CompoTableView* makeTable()
    {
        // Reads the member at the time of the call, so a test may change rows and see it take
        // effect with the next reloadData.
        model.params.numberOfCells = [this](auto*) { return rows; };
        model.params.cellSizeForIndex = [](auto*, int64_t) { return vestra::Size { 100, 100 }; };
        model.params.cellAtIndex = [this](auto*, vestra::TableViewCell* cell, int64_t) {
            // Counts requests, not new cells: the cell handed in goes back as it came.
            ++built;
            return cell;
        };
        auto* table = CompoTableView::create(&model, { 100, 400 });
        table->setDelegate(&model);
        table->bounceAllowed = false;
        table->setVerticalFillOrder(0, true);
        scene->addChild(table);
        table->reloadData(true, true);
        return table;
    }

    CompoTableModel model;
    int64_t rows = 10;
    int built = 0;
};

TEST_F(CompoTableTest, blankSpaceAboveAndBelow)
{
    model.topInset = 30;
    model.bottomInset = 20;
    model.params.bottomInsetNode = vestra::Node::create();
    CompoTableView* table = makeTable();
    // Ten cells and both insets: 1000 + 30 + 20. Cell 0 lies under the top inset, with its lower
    // edge at 1050 - 30 - 100 = 920.
    EXPECT_EQ(table->tableSize().height, 1050);
    EXPECT_EQ(table->cellAtIndex(0)->getPositionY(), 920);
    // Scrolls to the end so that cell 9 is in view when it is asked for.
    table->setContentOffset({});
    EXPECT_EQ(table->cellAtIndex(9)->getPositionY(), 20);
}

TEST_F(CompoTableTest, reloadsWhereItWas)
{
    CompoTableView* table = makeTable();
    EXPECT_EQ(table->getContentOffset().y, -600);
    table->setContentOffset({ 0, -250 });
    table->reloadData(true, true);
    EXPECT_EQ(table->getContentOffset().y, -250);
    // Five rows are 500 high, so the offset can go no lower than 400 - 500 = -100, and the old
    // -250 is pulled up to that.
    rows = 5;
    table->reloadData(true, true);
    EXPECT_EQ(table->getContentOffset().y, -100);
    table->reloadData(true, false);
    EXPECT_EQ(table->getContentOffset().y, -100);
}

TEST_F(CompoTableTest, middleOfACellToTheMiddleOfTheView)
{
    rows = 50;
    CompoTableView* table = makeTable();
    EXPECT_TRUE(table->scrollToCellIndex(20, -1, false, true));
    // The cell's lower edge plus half its height plus the scroll offset is its middle as seen in
    // the view, whose own middle is 200. Here the edge is at 5000 - 2100 = 2900, so the offset is
    // -2750.
    EXPECT_EQ(table->offsetFromIndex(20).y + 50 + table->getContentOffset().y, 200);
    // False, as the cell is already in place and nothing has to move.
    EXPECT_FALSE(table->scrollToCellIndex(20, -1, false, true));
    // Centring cell 0 would need -4750, but the top is at 400 - 5000 = -4600. The cell never gets
    // to the middle, so the same call returns true again.
    EXPECT_TRUE(table->scrollToCellIndex(0, -1, false, true)) << "clamped";
    EXPECT_TRUE(table->scrollToCellIndex(0, -1, false, true));
}

TEST_F(CompoTableTest, loopingListStaysInItsCopy)
{
    // Two copies of eight rows, 800 high each. That is why row 3 is reached as cell 11, and why
    // offsets near either end are moved by 800: 0 to -800 and -1200 to -400.
    rows = 16;
    CompoTableView* table = makeTable();
    table->setRecycle(true);
    table->scrollToCellIndex(12, -1, false, false);
    table->recycleScrollTo(3, 0.1f, false);
    EXPECT_TRUE(table->isRecycleScrollAniRun());
    advance(0.2f);
    EXPECT_EQ(table->getVisibleCellIndex(), 11);
    table->setContentOffset({});
    EXPECT_EQ(table->getContentOffset().y, -800) << "a copy further, so that the same rows stay under the finger";
    table->setContentOffset({ 0, -1200 });
    EXPECT_EQ(table->getContentOffset().y, -400);
}

TEST_F(CompoTableTest, tellsOfEndsAndOfTheWatchedCell)
{
    bool atTop = false, atBottom = false, watched = false;
    model.params.onScrollToTop = [&](float, bool at) { atTop = at; };
    model.params.onScrollToBottom = [&](float, bool at) { atBottom = at; };
    model.params.onWatchedCell = [&](bool inView) { watched = inView; };
    model.params.watchedCellIndex = 5;
    CompoTableView* table = makeTable();
    // Cell 5 has its lower edge at 400 in the content. At the first offset, -600, it lies below
    // the view; at -400 it stands exactly on the view's bottom edge and counts as seen.
    EXPECT_EQ(std::tuple(atTop, atBottom, watched), std::tuple(true, false, false));
    table->setContentOffset({ 0, -400 });
    EXPECT_EQ(std::tuple(atTop, atBottom, watched), std::tuple(false, false, true));
    table->setContentOffset({});
    EXPECT_TRUE(atBottom);
}

TEST_F(CompoTableTest, aWatchedCellBehindTheBottomInsetIsNotInView)
{
    bool watched = false;
    model.bottomInset = 150;
    model.params.bottomInsetNode = vestra::Node::create();
    model.params.onWatchedCell = [&](bool inView) { watched = inView; };
    CompoTableView* table = makeTable();
    // The content is 1150 high, so the lower edges of cells 5 and 9 are at 550 and 150. A cell is
    // in view once that edge is at least 150 above the view's bottom: 550 - 401 = 149 fails, 550 -
    // 400 = 150 passes.
    const std::tuple<int, float, bool> cases[] = { { 5, -401, false }, { 5, -400, true }, { 9, -1, false }, { 9, 0, true } };
    for (const auto& [index, offset, isInView] : cases) {
        model.params.watchedCellIndex = index;
        table->setContentOffset({ 0, offset });
        EXPECT_EQ(watched, isInView) << index << " at " << offset;
    }
}

TEST_F(CompoTableTest, prebuiltCellsKeepTheirActionsAndReusedOnesLetGoOfTheirButtons)
{
    model.params.prebuildCells = true;
    CompoTableView* table = makeTable();
    vestra::TableViewCell* first = table->cellAtIndex(0);
    auto* button = vestra::Control::create();
    first->addChild(button);
    first->runAction(vestra::DelayTime::create(100));
    button->setHighlighted(true);
    // To the end and back, so that cell 0 leaves the view and returns. It must be the same object
    // with its action still running, but the pressed button has to be let go. Ten builds mean one
    // per row and none for the return.
    table->setContentOffset({});
    table->setContentOffset({ 0, -600 });
    EXPECT_EQ(table->cellAtIndex(0), first);
    EXPECT_EQ(first->getActions().size(), 1u);
    EXPECT_FALSE(button->isHighlighted());
    EXPECT_EQ(built, 10);
}

TEST_F(CompoTableTest, prebuiltCellsOfAnEarlierLoadAreFreed)
{
    model.params.prebuildCells = true;
    CompoTableView* table = makeTable();
    // A weak reference does not keep the cell alive, so it turns empty once its last owner has let
    // go.
    const vestra::Weak<vestra::TableViewCell> first = table->cellAtIndex(0);
    model.clear();
    table->reloadData(false, true);
    frame(0.1f);
    EXPECT_FALSE(first);
}

TEST_F(CompoTableTest, growingCellPushesTheOthersAside)
{
    CompoTableView* table = makeTable();
    table->setContentOffset({ 0, -300 });
    const auto grow = [] { return vestra::ResizeTo::create(1, { 100, 200 }); };
    table->runCellAni(4, { 0, 0 }, { 0, 1 }, grow());
    // Starts the action without using up time, so that the next 0.5 s bring it exactly half way:
    // the cell is 150 high and the content 1050.
    frame(0);
    frame(0.5f);
    EXPECT_EQ(table->tableSize().height, 1050);
    EXPECT_EQ(table->cellAtIndex(4)->getScaleY(), 1.5f);
    EXPECT_EQ(table->getContentOffset().y, -450);
    table->runCellAni(4, { 0, 0 }, { 0, 0 }, grow()); // in place of the first
    advance(1.1f);
    EXPECT_FALSE(table->isRunCellAni());
    // The replaced animation had already added 50, yet the result is 1000 + 100: its part must not
    // be counted on top.
    EXPECT_EQ(table->tableSize().height, 1100);
    EXPECT_EQ(scene->getChildrenCount(), 1u) << "the holders are gone";
}

TEST_F(CompoTableTest, twoCellsMayChangeTheirSizeAtOnce)
{
    CompoTableView* table = makeTable();
    table->setContentOffset({ 0, -300 });
    table->runCellAni(4, { 0, 0 }, { 0, 0 }, vestra::ResizeTo::create(1, { 100, 200 }));
    table->runCellAni(5, { 0, 0 }, { 0, 0 }, vestra::ResizeTo::create(0.2f, { 100, 200 })); // ends before the first
    advance(0.5f);
    EXPECT_TRUE(table->isRunCellAni(4));
    EXPECT_FALSE(table->isRunCellAni(5));
    EXPECT_EQ(table->getContentOffset().y, -300);
    // Now 1.1 s have passed, more than the longer action takes. Both growths stay: 1000 + 100 +
    // 100.
    advance(0.6f);
    EXPECT_FALSE(table->isRunCellAni());
    EXPECT_EQ(table->tableSize().height, 1200);
    table->reloadData(true, true);
}

}
