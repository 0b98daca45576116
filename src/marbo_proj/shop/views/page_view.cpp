/*
 * Lays pages side by side in the container of a scroll view and moves the container so that the
 * current one shows. The delegate makes the pages on demand, and each is a child whose tag is its
 * index, so the container itself is the record of which pages exist. Every move sets currentPage
 * first, then makes the missing neighbours and shifts the offset, and at last updates the dots and
 * tells the delegate. The delegate has to be set before reloadData(), or no page is made.
 */
#include "src/marbo_proj/shop/views/page_view.h"

#include <cstdlib>

using vestra::Vec2;

namespace z5 {

PageView* PageView::create(const vestra::Size& pageSize, sDotCfg dots, Options options)
{
    return vestra::keepForFrame(vestra::makeRef<PageView>(pageSize, std::move(dots), options));
}

PageView::PageView(const vestra::Size& pageSize, sDotCfg dots, Options options)
    : dotStyle(std::move(dots))
    , options(options)
    , scrollView(vestra::ScrollView::create(pageSize))
{
    setContentSize(pageSize);
    scrollView->setDirection(options.horizontal ? vestra::ScrollView::Horizontal : vestra::ScrollView::Vertical);
    scrollView->setBounceable(false);
    scrollView->setDelegate(this);
    addChild(scrollView);
    setTouchEnabled(true);
}

// The old pages must go first, as updatePages() makes a page only where no child has its tag yet.
// `current` has to lie within `count`, or be 0 for an empty view.
void PageView::reloadData(int count, int current)
{
    scrollView->getContainer()->removeAllChildren();
    pageCount = count;
    currentPage = current;
    layOutPages();
    updatePages();
    if (!std::exchange(wasLoaded, true) || !dots.empty()) // A view that began without dots stays without.
        buildDots();
    announcePage(current > 0);
}

void PageView::addBanner(PageViewCell* page)
{
    if (!page)
        return;
    currentPage = 0;
    page->setAnchorPoint({});
    // pageCount has grown by the time addPage() runs, so the new page's place is right at once. In
    // a column the earlier pages have to move up by one, which layOutPages() does.
    addPage(page, pageCount++);
    layOutPages();
    buildDots();
    updateDots();
}

void PageView::setCurrentPageIndex(int index)
{
    if (!hasPage(index) || index == currentPage)
        return;
    currentPage = index;
    // The pages are made before the view jumps to them. A jump from 0 to 4 among six pages makes
    // 3, 4 and 5 and drops 0 and 1, unless all are kept.
    updatePages();
    scrollView->setContentOffset(-placeOf(index));
    announcePage(true);
}

void PageView::moveReferToPageIndex(int steps)
{
    if (steps == 0 || !hasPage(currentPage + steps))
        return;
    currentPage += steps;
    glide();
}

void PageView::moveToFirstPage()
{
    currentPage = 0;
    glide();
}

// --- Touches: the scroll view follows the finger, and this view decides where it comes to rest --------------------------

void PageView::onEnter()
{
    Layer::onEnter();
    // A touch that was down when the view left the scene would otherwise make onTouchBegan()
    // refuse all later ones.
    touchStart.reset();
    scrollView->setTouchEnabled(true);
    // This view needs the same touches to tell a tap from a drag and to pick the page.
    scrollView->setSwallowsTouches(false);
}

bool PageView::onTouchBegan(vestra::Touch* touch, vestra::Event*)
{
    if (touchStart || !isVisible() || !hasVisibleParents() || !scrollView->getViewRect().containsPoint(touch->getLocation()))
        return false;
    touchStart = touch->getLocation();
    touchMoved = false;
    if (delegate)
        delegate->onPageTouchBegan(touch);
    return true;
}

void PageView::onTouchEnded(vestra::Touch* touch, vestra::Event*)
{
    const Vec2 end = touch->getLocation();
    const Vec2 way = end - std::exchange(touchStart, std::nullopt).value_or(end);
    if (!touchMoved) {
        if (delegate && scrollView->getViewRect().containsPoint(end))
            delegate->pageCellTouched(touch, getCurrentPage());
        return;
    }
    // A finger that goes from x = 300 to 220 gives 80 and turns to the next page; in a column,
    // moving up does. Past either end hasPage() fails, and the view glides back to the page it was
    // on.
    const float forwards = options.horizontal ? -way.x : way.y;
    if (const int wanted = currentPage + (forwards > 0) - (forwards < 0); hasPage(wanted))
        currentPage = wanted;
    glideInNextFrame();
}

void PageView::onTouchCancelled(vestra::Touch*, vestra::Event*)
{
    touchStart.reset();
    if (touchMoved)
        glideInNextFrame();
}

void PageView::glideInNextFrame()
{
    scheduleOnce([this](float) { glide(); }, 0, "glide");
}

void PageView::glide()
{
    // Any motion the scroll view still has would work against the glide.
    scrollView->unscheduleAllCallbacks();
    scrollView->getContainer()->stopAllActions();
    scrollView->setContentOffset(-placeOf(currentPage), true);
    updatePages();
    // currentPage has changed already, but the dots and the delegate follow only after this delay.
    scheduleOnce([this](float) { announcePage(false); }, 0.18F, "notifyPageChanged");
}

void PageView::announcePage(bool jumped)
{
    updateDots();
    scrollView->setBounceable(currentPage == 0 || currentPage == pageCount - 1);
    if (delegate)
        delegate->onPageChanged(currentPage, jumped);
}

// --- Pages and dots ---------------------------------------------------------------------------------------------------

PageViewCell* PageView::pageAt(int index) const
{
    return dynamic_cast<PageViewCell*>(scrollView->getContainer()->getChildByTag(index));
}

Vec2 PageView::placeOf(int index) const
{
    // The y axis points up, so a column counts from its far end: of three pages 200 high, page 0
    // lies at 400 and page 2 at 0. The scroll offset is the negative of this.
    const vestra::Size& page = getContentSize();
    return options.horizontal ? Vec2(page.width * static_cast<float>(index), 0)
                              : Vec2(0, page.height * static_cast<float>(pageCount - 1 - index));
}

void PageView::layOutPages()
{
    vestra::Size all = getContentSize();
    (options.horizontal ? all.width : all.height) *= static_cast<float>(pageCount);
    scrollView->setContentSize(all);
    for (vestra::Node* page : scrollView->getContainer()->getChildren())
        page->setPosition(placeOf(page->getTag()));
    scrollView->setContentOffset(-placeOf(currentPage));
}

void PageView::addPage(PageViewCell* page, int index)
{
    page->setPosition(placeOf(index));
    page->setIdx(index);
    scrollView->getContainer()->addChild(page, 0, index);
}

void PageView::updatePages()
{
    // With keepAllPages a page is still made only when it comes near, but then stays. Of three
    // pages, the third is made once the second is current.
    for (int index = 0; index < pageCount; ++index) {
        const bool isNear = std::abs(index - currentPage) <= 1;
        if (isNear && !pageAt(index) && delegate)
            addPage(delegate->pageCellAtIndex(this, index), index);
        else if (!isNear && pageAt(index) && !options.keepAllPages)
            pageAt(index)->removeFromParent();
    }
}

void PageView::buildDots()
{
    for (vestra::Sprite* dot : std::exchange(dots, {}))
        dot->removeFromParent();
    for (int index = 0; index < pageCount && dotStyle.gap != 0; ++index) {
        vestra::Sprite* dot = vestra::Sprite::createWithFrameName(dotStyle.unselectedFrame);
        if (!dot)
            return;
        const int step = static_cast<int>(dot->getContentSize().width) + dotStyle.gap;
        // The last dot has no gap behind it, so one is given back. For a width of 600 and three
        // dots 14 wide with gap 2, the step is 16 and the start (600 - 48 + 2) / 2 = 277.
        const int start = (static_cast<int>(getContentSize().width) - pageCount * step + dotStyle.gap) / 2;
        dot->setPosition(static_cast<float>(start + step * index), static_cast<float>(dotStyle.y));
        addChild(dot, 1);
        dots.push_back(dot);
    }
}

void PageView::updateDots()
{
    for (int index = 0; vestra::Sprite * dot : dots)
        dot->setSpriteFrame(index++ == currentPage ? dotStyle.selectedFrame : dotStyle.unselectedFrame);
}

}
