/*
 * Lays the pages out in a horizontal strip and decides after a swipe which one to show. The strip
 * times the touch; on release the view compares the strip's offset with that of the current page
 * and scrolls to this page or a neighbour. The strip reports back through its owner: steps of the
 * content go out as Moved, the end of an animated turn as Turned.
 */
#include "platform/engine/widget/paged_view.h"

#include "platform/base/clock.h"

#include <algorithm>
#include <cmath>

namespace vestra {

namespace {

constexpr float turnTime = 0.3f;
constexpr float turnShare = 0.25f; // of the width
constexpr float turnSpeed = 1; // widths a second

}

// The pages' scroll view: a swipe ends on a page instead of gliding on.
class PagedView::Strip : public ScrollView {
public:
    explicit Strip(PagedView& owner) : owner(owner) { }

    void stopMove()
    {
        if (animatedScrollAction)
            stopAnimatedContentOffset();
    }

    bool onTouchBegan(Touch* touch, Event* event) override
    {
        if (!ScrollView::onTouchBegan(touch, event))
            return false;
        begin = os::clock::steadySeconds();
        // Holds a running turn under the finger. current already names the page that turn was
        // heading for, so released measures from there.
        stopMove();
        return true;
    }
    void onTouchEnded(Touch*, Event*) override { end(); }
    void onTouchCancelled(Touch*, Event*) override { end(); }

protected:
    void stoppedAnimatedScroll(Node* node) override
    {
        // The base reports the final position first, so a last Moved precedes Turned. A turn
        // stopped by stopMove doesn't come here and sends no Turned.
        ScrollView::stoppedAnimatedScroll(node);
        owner.settled();
    }

private:
    void end()
    {
        // Used in place of the base's handling of a lifted finger, which would schedule a glide
        // that competes with the turn.
        forgetTouches();
        owner.released(static_cast<float>(os::clock::steadySeconds() - begin));
    }

    PagedView& owner; // holds this view
    double begin = 0;
};

PagedView::PagedView() = default;

PagedView::~PagedView() = default;

PagedView* PagedView::create() { return createWith<PagedView>(&PagedView::init); }

void PagedView::initRenderer()
{
    strip = RefPtr<Strip>::adopt(new Strip(*this));
    strip->init();
    strip->setDirection(ScrollArea::Horizontal);
    strip->setBounceable(false);
    strip->setDelegate(this);
    addProtectedChild(strip);
    ignoreContentAdaptWithSize(false);
}

Node* PagedView::getInnerContainer() const { return strip->getContainer(); }

void PagedView::addPage(Widget* page) { insertPage(page, getPageCount()); }

void PagedView::insertPage(Widget* page, int index)
{
    if (!page)
        return;
    // An index out of range goes to the nearer end: -1 inserts in front, one too large appends.
    pages.insert(pages.begin() + std::clamp(index, 0, getPageCount()), page);
    strip->addChild(page);
    arrange();
}

void PagedView::onSizeChanged()
{
    Widget::onSizeChanged();
    strip->setViewSize(getContentSize());
    arrange();
    // Offsets are multiples of the width, so after a resize the old one would lie between two
    // pages.
    setCurrentPageIndex(current);
}

void PagedView::arrange()
{
    const Size& size = getContentSize();
    for (size_t i = 0; i < pages.size(); ++i) {
        Widget* page = pages[i];
        page->ignoreContentAdaptWithSize(false);
        page->setContentSize(size);
        const Vec2 anchor = page->getAnchorPointInPoints();
        // A position is that of the anchor point. With width 300, page 2 and an anchor 150 points
        // in, x is 750 and the left edge lies at 600.
        page->setPosition(size.width * static_cast<float>(i) + anchor.x, anchor.y);
    }
    strip->setContentSize({ size.width * static_cast<float>(pages.size()), size.height });
}

Vec2 PagedView::offsetOf(int index) const { return { -getContentSize().width * static_cast<float>(index), 0 }; }

void PagedView::setCurrentPageIndex(int index)
{
    current = std::clamp(index, 0, std::max(getPageCount() - 1, 0));
    // Covers stopMove as well, since stopping an animation also reports a scroll.
    jumping = true;
    strip->stopMove();
    strip->setContentOffset(offsetOf(current));
    jumping = false;
}

void PagedView::scrollToItem(int index)
{
    if (index < 0 || index >= getPageCount())
        return;
    current = index;
    strip->setContentOffsetInDuration(offsetOf(index), turnTime);
}

void PagedView::released(float seconds)
{
    const float width = std::max(getContentSize().width, 1.f);
    // In widths, negative towards the next page. Width 400, page 1, strip at -520: (-520 + 400) /
    // 400 = -0.3, which reaches turnShare and turns to page 2. A share of 0.1 turns after 0.05 s,
    // as it exceeds 1 * 0.05, but after 0.5 s the strip goes back to the current page.
    const float share = (strip->getContentOffset().x - offsetOf(current).x) / width;
    if (share == 0)
        return;
    const bool turns = std::abs(share) >= turnShare || std::abs(share) > turnSpeed * seconds;
    scrollToItem(std::clamp(current + (!turns ? 0 : share < 0 ? 1 : -1), 0, std::max(getPageCount() - 1, 0)));
}

void PagedView::settled() { send(Turned); }

void PagedView::scrollViewDidScroll(ScrollView*)
{
    if (!jumping)
        send(Moved);
}

void PagedView::send(Change change)
{
    // The listener may release the view while it is being called.
    const RefPtr<PagedView> alive = this;
    const auto called = listener; // it may be replaced meanwhile
    if (called)
        called(this, change);
}

}
