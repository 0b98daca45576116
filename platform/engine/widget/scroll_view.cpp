/*
 * Moves the content with one finger and lets it run on after release. A touch is recorded first
 * and shifts the content once it has passed a threshold; the last shift then becomes the first
 * step of a glide that shrinks frame by frame. When the glide ends, content beyond its bounds is
 * animated back. Drag and glide both move through setContentOffset, so the limits of allowedOffset
 * and the report to the delegate apply to them alike.
 */
#include "platform/engine/widget/scroll_view.h"

#include "platform/engine/scene/config.h"

#include <algorithm>
#include <cmath>

namespace vestra {

namespace {

constexpr float dragThreshold = 7 / 160.f; // inches
constexpr float glideShrink = 0.95f; // a frame
constexpr float glideEnd = 1; // points a frame
constexpr float glideBeyond = 0.2f; // of the view, past a bound
constexpr const char* glideKey = "ScrollView::glide";

}

ScrollView* ScrollView::create() { return createWith<ScrollView>(&ScrollView::init); }

ScrollView* ScrollView::create(const Size& viewSize, Node* container)
{
    return createWith<ScrollView>(&ScrollView::initWithViewSize, viewSize, container);
}

void ScrollView::tellScrolled()
{
    if (scrollDelegate)
        scrollDelegate->scrollViewDidScroll(this);
}

Vec2 ScrollView::allowedOffset(Vec2 offset) const
{
    offset = ScrollArea::allowedOffset(offset);
    // Applied after the bounce rule, so it holds even where bouncing would let the content go
    // further: 30 becomes 0.
    if (VestraConfig::isScrollViewContentOffsetForceLessThanZero() && direction == Horizontal)
        offset.x = std::min(offset.x, 0.f);
    return offset;
}

bool ScrollView::checkIsCanMove(const Vec2& offset) const
{
    if (direction == Both)
        return false;
    const bool vertical = direction == Vertical;
    const float coordinate = vertical ? offset.y : offset.x;
    const float view = vertical ? viewSize.height : viewSize.width;
    const float content = vertical ? getContentSize().height : getContentSize().width;
    // With a view of 300, content of 1000 and both bounds at 50, offsets above 50 or below 300 -
    // 1000 - 50 = -750 lie beyond. The content size is taken without its zoom.
    return (mapMinOffset != -1 && coordinate > mapMinOffset)
        || (mapMaxOffset != -1 && coordinate < view - content - mapMaxOffset);
}

// --- Touch ------------------------------------------------------------------------------------------------------------

bool ScrollView::onTouchBegan(Touch* touch, Event*)
{
    if (finger || !isVisible() || !hasVisibleParents() || !getViewRect().containsPoint(touch->getLocation()))
        return false;
    finger = touch;
    // Measured in the view's space rather than the container's, which moves along with the drag.
    touchAnchor = touchToNodeSpace(touch);
    dragActive = true;
    moveStarted = false;
    dragDistance = {};
    // A new touch catches content that is still gliding.
    unschedule(glideKey);
    return true;
}

void ScrollView::onTouchMoved(Touch* touch, Event*)
{
    if (touch != finger || !isVisible())
        return;
    const Vec2 point = touchToNodeSpace(touch);
    Vec2 move = alongDirection(point - touchAnchor);
    if (!moveStarted) {
        if (inches(move.length()) < dragThreshold)
            return;
        moveStarted = true;
        move = {}; // no jump by the threshold
    }
    touchAnchor = point;
    const Vec2 beyond = distanceBeyondBounds();
    // Past a bound the content follows at half the finger's pace on that axis: 20 points move it
    // by 10. The value is kept, as glide starts from it.
    dragDistance = { beyond.x == 0 ? move.x : move.x / 2, beyond.y == 0 ? move.y : move.y / 2 };
    setContentOffset(getContentOffset() + dragDistance);
}

void ScrollView::onTouchEnded(Touch* touch, Event*) { letGo(touch); }

void ScrollView::onTouchCancelled(Touch* touch, Event*) { letGo(touch); }

void ScrollView::letGo(const Touch* touch)
{
    if (touch != finger)
        return;
    // Read before forgetTouches clears it; a mere tap starts no glide.
    const bool moved = moveStarted;
    if (!isVisible())
        dragDistance = {}; // comes back from beyond its bounds, no more
    forgetTouches();
    if (moved)
        schedule([this](float) { glide(); }, 0, glideKey);
}

void ScrollView::forgetTouches()
{
    finger = nullptr;
    dragActive = false;
    moveStarted = false;
}

// --- Afterwards -------------------------------------------------------------------------------------------------------

void ScrollView::glide()
{
    // A last move of 20 points shrinks by 5% a frame and falls below 1 after 59 steps, having
    // carried the content about 380 points.
    if (!dragActive && dragDistance.length() >= glideEnd) {
        const Vec2 before = getContentOffset();
        setContentOffset(before + dragDistance);
        dragDistance *= glideShrink;
        const Vec2 beyond = distanceBeyondBounds();
        const bool stuck = getContentOffset() == before; // at a bound that doesn't give way
        // In a view 300 wide the glide breaks off more than 60 points past a bound.
        const bool tooFar = beyond.x > viewSize.width * glideBeyond || beyond.y > viewSize.height * glideBeyond;
        if (!stuck && !tooFar)
            return;
    }
    unschedule(glideKey);
    dragDistance = {};
    returnIntoBounds();
}

void ScrollView::returnIntoBounds()
{
    // Just the part along the scroll direction counts, so content too small on the other axis
    // isn't moved there.
    const Vec2 offset = getContentOffset(), way = alongDirection(clampedOffset(offset) - offset);
    if (way != Vec2())
        setContentOffset(offset + way, true);
}

Vec2 ScrollView::alongDirection(Vec2 way) const
{
    return { direction == Vertical ? 0 : way.x, direction == Horizontal ? 0 : way.y };
}

Vec2 ScrollView::distanceBeyondBounds() const
{
    const Vec2 way = getContentOffset() - clampedOffset(getContentOffset());
    return { std::abs(way.x), std::abs(way.y) };
}

}
