/*
 * Drives a page view of five pages with simulated touches and checks where it comes to rest. The
 * fixture is also the view's delegate: it supplies empty cells and writes taps and page changes
 * into one log, so a single string comparison covers both their order and their number. A test
 * must call show first, because the other helpers use the view it creates.
 */
#include "src/marbo_proj/shop/views/page_view.h"

#include "tests/support/touch_stage.h"

namespace z5 {
namespace {

struct Pages : TouchStage, PageViewDelegate {
    void show(PageView::Options options, int current)
    {
        view = PageView::create({ 300, 300 }, {}, options);
        view->setDelegate(this);
        scene->addChild(view);
        view->reloadData(5, current);
    }
    void swipe(vestra::Vec2 way, Phase end = Phase::Ended)
    {
        const vestra::Vec2 middle { 150, 150 };
        drag(middle, middle + way);
        touch(end, middle + way);
        advance(0.5F);
    }
    // The index alone could change before the page has arrived, so the page's corner must also lie
    // within one unit of the origin.
    bool restsOn(int page)
    {
        return view->getCurrentPageIdx() == page && view->getCurrentPage()->convertToWorldSpace({}).distance({}) < 1;
    }
    size_t pagesAlive() { return view->getCurrentPage()->getParent()->getChildrenCount(); }

    vestra::RefPtr<PageViewCell> pageCellAtIndex(PageView*, int) override { return vestra::makeRef<PageViewCell>(); }
    void pageCellTouched(vestra::Touch*, PageViewCell* cell) override { log += "tap" + std::to_string(cell->getIdx()) + " "; }
    void onPageChanged(int page, bool jumped) override { log += (jumped ? "jump" : "page") + std::to_string(page) + " "; }

    vestra::RefPtr<PageView> view;
    std::string log;
};

TEST_F(Pages, aSwipeTurnsOnePageAndOnlyNeighboursAreKept)
{
    show({}, 0);
    // A pull backwards on the first page has nowhere to go. The log is cleared afterwards, so
    // nothing reported up to here counts.
    swipe({ 90, 0 });
    EXPECT_TRUE(restsOn(0));
    log.clear();
    swipe({ -60, 0 });
    swipe({ -140, 0 });
    tap({ 150, 150 });
    EXPECT_TRUE(restsOn(2));
    // Page 2 and its neighbours 1 and 3; page 0 has been dropped.
    EXPECT_EQ(pagesAlive(), 3U);
    view->setCurrentPageIndex(4);
    // Page 4 is the last of five, so this neither moves nor adds an entry after jump4.
    view->moveToNextPage();
    EXPECT_TRUE(restsOn(4));
    EXPECT_EQ(log, "page1 page2 tap2 jump4 ");
}

TEST_F(Pages, aCancelledTouchTurnsNothingAndBlocksNothing)
{
    show({ .keepAllPages = true, .horizontal = false }, 2);
    swipe({ 0, 100 }, Phase::Cancelled);
    EXPECT_TRUE(restsOn(2));
    swipe({ 0, 100 });
    EXPECT_TRUE(restsOn(3));
    // Pages 1 to 3 surrounded the start, and turning to page 3 added page 4. With keepAllPages
    // page 1 stays; page 0 was never a neighbour and so was never made.
    EXPECT_EQ(pagesAlive(), 4U);
}

}
}
