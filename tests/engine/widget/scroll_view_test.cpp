/*
 * Drives scroll, table and paged views with a finger and checks where their content comes to rest.
 * The offsets follow from the distance and timing of the drags, so most tests go through a drag, a
 * release and then some frames. The table test adds the question of who owns the data source, and
 * the page tests that of which moves are reported.
 */
#include "platform/engine/widget/paged_view.h"
#include "platform/engine/widget/table_view.h"

#include "tests/support/touch_stage.h"

using namespace vestra;
using testing::ElementsAre;

namespace {

class ScrollViewTest : public TouchStage {
protected:
    ScrollView* makeView()
    {
        auto* view = ScrollView::create({ 200, 200 });
        view->setDirection(ScrollView::Vertical);
        // Ten times as high as the view, so offsets run from 200 - 2000 = -1800 up to 0. Starting
        // at -1000 leaves room on both sides.
        view->setContentSize({ 200, 2000 });
        view->setContentOffset({ 0, -1000 });
        scene->addChild(view);
        return view;
    }
};

TEST_F(ScrollViewTest, glidesOnAfterTheReleaseAndStops)
{
    ScrollView* view = makeView();
    drag({ 100, 20 }, { 100, 120 }); // the first fifth is swallowed by the threshold
    // The drag makes five steps of 20. With the first one swallowed, 80 remain, and -1000 + 80 =
    // -920.
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -920));
    EXPECT_TRUE(view->isTouchMoved());
    letGo({ 100, 120 });
    EXPECT_FALSE(view->isTouchMoved());
    frame(0.01f);
    // The glide begins with the length of the last step, 20, and the next frame moves 0.95 of
    // that, 19, to -881.
    EXPECT_EQ(view->getContentOffset().y, -900);
    frame(0.01f);
    EXPECT_EQ(view->getContentOffset().y, -881);
    touch(Phase::Began, { 100, 100 });
    frame(0.01f);
    EXPECT_EQ(view->getContentOffset().y, -881) << "a touch stops it";
    letGo({ 100, 100 });

    // Starts from -881 and adds 80 again, which gives the -801 that the expected rest is counted
    // from.
    drag({ 100, 20 }, { 100, 120 });
    letGo({ 100, 120 });
    advance(3);
    const float rest = view->getContentOffset().y;
    EXPECT_NEAR(rest, -801 + 380, 20); // 20 / (1 - 0.95), less the last point
    advance(1);
    EXPECT_EQ(view->getContentOffset().y, rest);
}

TEST_F(ScrollViewTest, comesBackFromBeyondABound)
{
    ScrollView* view = makeView();
    view->setContentOffset({ 0, -10 });
    // Steps of 32, of which four count: 128 from -10 goes well past the bound at 0. The view
    // follows the finger there and returns after the release.
    drag({ 100, 20 }, { 100, 180 });
    EXPECT_GT(view->getContentOffset().y, 0);
    letGo({ 100, 180 });
    advance(2);
    EXPECT_EQ(view->getContentOffset().y, 0);
}

TEST_F(ScrollViewTest, worksForTouchesHandedOnWhileItsOwnAreOff)
{
    ScrollView* view = makeView();
    view->setTouchEnabled(false);
    // Built by hand and given straight to the view, because with its own touches off the
    // dispatcher would not bring it any.
    const auto finger = makeRef<Touch>(5, Vec2 { 100, 100 });
    ASSERT_TRUE(view->onTouchBegan(finger, nullptr));
    finger->moveTo({ 100, 120 });
    view->onTouchMoved(finger, nullptr);
    finger->moveTo({ 100, 150 });
    view->onTouchMoved(finger, nullptr);
    view->onTouchEnded(finger, nullptr);
    // The first move of 20 is used up by the threshold, so just the 30 of the second count.
    EXPECT_EQ(view->getContentOffset().y, -970);
}

TEST_F(ScrollViewTest, mapLimits)
{
    ScrollView* view = makeView();
    EXPECT_FALSE(view->checkIsCanMove({ 0, 5000 }));
    view->setMapMinOffset(50);
    view->setMapMaxOffset(100);
    // True means beyond a limit, and the limit itself does not count. One lies at 50, the other at
    // 200 - 2000 - 100 = -1900.
    EXPECT_TRUE(view->checkIsCanMove({ 0, 51 }));
    EXPECT_FALSE(view->checkIsCanMove({ 0, 50 }));
    EXPECT_FALSE(view->checkIsCanMove({ 0, -1900 }));
    EXPECT_TRUE(view->checkIsCanMove({ 0, -1901 }));
}

// The same prebuilt cells over and over.
class OwnCells : public TableViewDataSource, public Ref {
public:
    // The flag belongs to the test and must outlive the source, which sets it when destroyed.
    explicit OwnCells(bool& destroyed) : destroyed(destroyed)
    {
        for (int i = 0; i < 10; ++i)
            cells.push_back(TableViewCell::create());
    }
    ~OwnCells() override { destroyed = true; }
    Size tableCellSizeForIndex(TableView*, int64_t) override { return { 100, 50 }; }
    // Hands out the same cell for an index again and again, whether or not the table has shown it
    // before. The vector keeps the cells alive in between.
    TableViewCell* tableCellAtIndex(TableView*, int64_t index) override { return cells[index]; }
    int64_t numberOfCellsInTableView(TableView*) override { return 10; }

private:
    RefVector<TableViewCell> cells;
    bool& destroyed;
};

TEST_F(ScrollViewTest, tableOwnsItsSourceAndMayShowItsOwnCells)
{
    bool destroyed = false;
    auto* source = new OwnCells(destroyed);
    auto* table = TableView::create(source, { 100, 100 });
    // Hands the source made with new over to the table, so the test does not release it.
    table->adoptDataSource(source);
    scene->addChild(table);
    // Ten cells of 50 make 500 in a view of 100, so these offsets go from one end to the other.
    // Repeating it brings back cells that have already left the view.
    for (int round = 0; round < 3; ++round) {
        for (float y = -400; y <= 0; y += 25)
            table->setContentOffset({ 0, y });
    }
    EXPECT_TRUE(table->cellAtIndex(0));
    table->setDataSource(nullptr);
    table->setContentOffset({ 0, -100 }); // shows and asks nothing
    table->removeFromParent();
    frame(0);
    // The source was taken off the table above, yet it is destroyed with the table, so owning it
    // does not depend on its being in use.
    EXPECT_TRUE(destroyed);
}

class PagedViewTest : public TouchStage {
protected:
    PagedViewTest()
    {
        view->setContentSize({ 200, 100 });
        view->setAnchorPoint({});
        for (int i = 0; i < 4; ++i)
            view->addPage(Widget::create());
        // Turns are kept with the page they end on, and other changes are merely counted.
        view->addEventListener([this](Ref*, int change) {
            if (change == PagedView::Turned)
                turned.push_back(view->getCurrentPageIndex());
            else
                ++moves;
        });
        scene->addChild(view);
    }
    // Pages are 200 wide and lie side by side, so page 2 is in view at -400.
    float x() const { return view->getInnerContainer()->getPositionX(); }

    PagedView* view = PagedView::create();
    std::vector<int> turned;
    int moves = 0;
};

TEST_F(PagedViewTest, jumpsSilentlyAndTurnsWithEvents)
{
    view->setCurrentPageIndex(2);
    EXPECT_EQ(x(), -400);
    EXPECT_EQ(moves, 0);
    // There are four pages, so 7 does not exist. The request is ignored and leaves no turn in the
    // list.
    view->scrollToItem(7);
    view->scrollToItem(3);
    advance(0.4f);
    EXPECT_EQ(x(), -600);
    EXPECT_GT(moves, 5);
    EXPECT_THAT(turned, ElementsAre(3));
}

TEST_F(PagedViewTest, swipesTurnOnePageOrNone)
{
    // Half a page in a whole second: the distance is enough to turn, not the speed.
    drag({ 150, 50 }, { 50, 50 }, 10, 0.1f);
    letGo({ 50, 50 });
    advance(0.4f);
    EXPECT_THAT(turned, ElementsAre(1));
    drag({ 100, 50 }, { 125, 50 }, 10, 0.1f); // slow and short: back again
    letGo({ 125, 50 });
    advance(0.4f);
    // Going back to the same page is reported as a turn as well, so a listener cannot take the
    // event for a change of page.
    EXPECT_THAT(turned, ElementsAre(1, 1));
    // The same 25 as before, but in 0.05 s instead of a second, so here the speed turns the page.
    drag({ 100, 50 }, { 125, 50 }, 5, 0.01f); // a flick
    letGo({ 125, 50 });
    advance(0.4f);
    EXPECT_THAT(turned, ElementsAre(1, 1, 0));
    tap({ 100, 50 });
    advance(0.4f);
    // A tap moves nothing, so unlike the short drag it reports no turn.
    EXPECT_EQ(turned.size(), 3u);
}

}
