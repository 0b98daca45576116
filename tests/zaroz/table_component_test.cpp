/*
 * Drives a table of buttons with real touches and frames. addTable() lays the table over a plain
 * node, and the buttons in its cells note taps, presses and cancels. The table holds a touch back
 * for a moment to tell a tap from a drag, so a test has to let time pass before it looks at
 * `tapped`. Row 0 is at the top, between y = 400 and y = 500, which makes y = 350 row 1 and y =
 * 250 row 2.
 */
#include "src/zaroz/list/compo_table.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/widget/control_button.h"
#include "src/zaroz/button/compo_button.h"
#include "tests/support/touch_stage.h"

using namespace zaroz;

namespace {

// A list of 20 rows, each of them a button 300 x 100, between y = 100 and y = 500.
class TableComponentTest : public TouchStage {
protected:
    CompoTable* addTable(CompoTableParams params = {})
    {
        owner = Node::create();
        owner->setPosition(50, 100);
        owner->setContentSize({ 300, 400 });
        scene->addChild(owner);
        params.numberOfCells = [](auto*) { return 20; };
        params.cellSizeForIndex = [](auto*, int64_t) { return vestra::Size { 300, 100 }; };
        params.cellAtIndex = [this](auto*, vestra::TableViewCell* cell, int64_t index) {
            // A cell may come back from another row with that row's button still in it, so it is
            // emptied first.
            cell->removeAllChildren();
            auto* button = CompoButton::createDebugButton(std::to_string(index), 40);
            button->setPreferredSize({ 280, 80 });
            // With the anchor at the lower left, the 280 x 80 button at (10, 10) leaves a margin
            // of 10 on each side of the row.
            button->setAnchorPoint({});
            button->setPosition(10, 10);
            CompoButton::GetOrCreateFrom(button)->setClick([this, index](Ref*, int event) {
                if (event == vestra::Control::TouchUpInside)
                    tapped.push_back(index);
                if (event == vestra::Control::TouchDown)
                    pressed = index;
                // Counts a cancel if this button was the one pressed. The exchange clears
                // `pressed`, so a repeated cancel does not count.
                if (event == vestra::Control::TouchCancel && std::exchange(pressed, -1) == index)
                    ++cancelled;
            });
            cell->addChild(button);
            return cell;
        };
        CompoTable* table = CompoTable::GetOrCreateFrom(owner);
        table->setUp(params);
        // A second set-up must change nothing. If the empty parameters were taken over, the tests
        // would find no rows.
        table->setUp({});
        return table;
    }
    void pass(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.02f)
            frame(0.02f);
    }

    Node* owner = nullptr;
    std::vector<int64_t> tapped;
    int64_t pressed = -1;
    int cancelled = 0;
};

TEST_F(TableComponentTest, tapsReachTheButtonsInTheCells)
{
    CompoTable* table = addTable();
    director->getEventDispatcher()->setMultiTouchEnabled(false); // as the game does
    tap({ 200, 450 });
    EXPECT_TRUE(tapped.empty());
    pass(0.2f);
    EXPECT_THAT(tapped, testing::ElementsAre(0));
    // The second tap comes before the first has been passed on. Neither may be lost, and they
    // arrive in the order they were made.
    tap({ 200, 350 }); // two quick ones
    tap({ 200, 250 });
    pass(0.3f);
    EXPECT_THAT(tapped, testing::ElementsAre(0, 1, 2));
    table->foreachUsedCells([](auto*, vestra::TableViewCell* cell, int64_t) {
        auto* button = dynamic_cast<ControlButton*>(cell->getChildren().front().get());
        EXPECT_FALSE(button->isHighlighted());
    });
    director->getEventDispatcher()->setMultiTouchEnabled(true);
}

TEST_F(TableComponentTest, dragsMoveTheListAndTapNothing)
{
    CompoTable* table = addTable();
    EXPECT_TRUE(table->isAtTop());
    touch(Phase::Began, { 200, 250 });
    pass(0.04f);
    // Twenty steps of 10 move the list by two rows. The button pressed at the start gets one
    // cancel and no tap.
    for (int i = 1; i <= 20; ++i) {
        touch(Phase::Moved, { 200, 250 + static_cast<float>(i) * 10 });
        pass(0.02f);
    }
    EXPECT_TRUE(table->isDragging());
    letGo({ 200, 450 });
    pass(3);
    EXPECT_FALSE(table->isAtTop());
    EXPECT_GT(table->getFocusCellIndex(), 3);
    EXPECT_TRUE(tapped.empty());
    EXPECT_EQ(cancelled, 1);

    touch(Phase::Began, { 200, 250 }); // taken away in the middle of a touch, and put back
    // Keeps the owner alive while it has no parent. The finger lifts in that time, and the broken
    // touch must neither count as a tap nor block the next one.
    owner->retain();
    owner->removeFromParentAndCleanup(false);
    letGo({ 200, 250 });
    scene->addChild(owner);
    owner->release();
    pass(0.2f);
    tap({ 200, 250 });
    pass(0.2f);
    EXPECT_EQ(tapped.size(), 1u);
}

TEST_F(TableComponentTest, markersSetEdgesAndBlankSpace)
{
    const auto marker = [this](float y) {
        Node* node = Node::create();
        node->setPosition(0, y);
        scene->addChild(node);
        return node;
    };
    CompoTableParams params;
    params.bottomEdgeNode = marker(150);
    params.topEdgeNode = marker(550);
    params.topInsetNode = marker(510);
    params.bottomInsetNode = marker(170);
    CompoTable* table = addTable(params);
    // The edges set the frame: y = 150 and a height of 550 - 150 = 400. The insets add blank space
    // of 550 - 510 = 40 above and 170 - 150 = 20 below, so 20 rows of 100 make 2060, and the touch
    // area is 400 - 60 = 340 high.
    EXPECT_EQ(owner->getBoundingBox(), vestra::Rect(50, 150, 300, 400));
    EXPECT_EQ(table->getContainer()->getContentSize().height, 2060);
    EXPECT_EQ(owner->getChildByName(CompoTable::TouchAreaName)->getBoundingBox(), vestra::Rect(0, 20, 300, 340));
    // The 40 of blank space and the button's margin of 10.
    EXPECT_EQ(table->getNodePosToTop(table->getUsedCellAtIndex(0)->getChildren().front()), std::pair(50.f, true));
    table->reloadData();
    // After a reload the blank space above stays and the one below is gone: 2000 + 40, and a touch
    // area from 0 to 360.
    EXPECT_EQ(table->getContainer()->getContentSize().height, 2040);
    EXPECT_EQ(owner->getChildByName(CompoTable::TouchAreaName)->getBoundingBox(), vestra::Rect(0, 0, 300, 360));

    // The blank space is no part of what an animation changes.
    table->runCellAni(0, {}, {}, vestra::ResizeTo::create(1, { 300, 100 }));
    EXPECT_EQ(table->getContainer()->getContentSize().height, 2040);
}

TEST_F(TableComponentTest, loadedAnewByWhoHearsOfAnAnimation)
{
    CompoTable* table = nullptr;
    CompoTableParams params;
    params.onScroll = [&](auto*) {
        // The list may scroll while addTable() is still running, before `table` is assigned, hence
        // the check for null.
        if (table && table->isRunCellAni(0))
            table->reloadData();
    };
    table = addTable(params);
    table->runCellAni(0, {}, {}, vestra::ResizeTo::create(1, { 300, 50 }));
    pass(0.1f);
    // The animation lasts 1 s and only 0.1 s has passed, so it was the reload from inside onScroll
    // that ended it.
    EXPECT_FALSE(table->isRunCellAni(0));
}

TEST_F(TableComponentTest, removedWithAllItMade)
{
    // Held here, the view outlives its table. Put back into the scene alone, it must not pass taps
    // on to the buttons.
    const vestra::RefPtr<CompoTableView> view = addTable()->getTableView();
    CompoTable::RemoveFrom(owner);
    EXPECT_EQ(owner->getChildrenCount(), 0u);
    scene->addChild(view);
    tap({ 200, 450 });
    pass(0.3f);
    EXPECT_TRUE(tapped.empty());
}

}
