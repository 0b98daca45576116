/*
 * Moves a container by touch and lets it run on, brake and spring back by itself. The touch
 * handlers keep trackedTouches: one finger drags through handleMoveLogic, two zoom. Lifting a
 * finger turns the recent move samples into a speed, unless the content is out of bounds and has
 * to bounce back. Either way startAutoScroll records a start, a way and a time, which update plays
 * back through processAutoScrolling; a new first finger stops it. Drags and automatic steps both
 * end in moveInnerContainer, which drops the axis the view doesn't scroll.
 */
#include "src/engine_ext/list/scroll_view_smooth.h"

#include "platform/base/clock.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace vestra {

namespace {

constexpr float dragThreshold = 7 / 160.f; // inches
constexpr float dampingPastBound = 0.35f; // of the drag distance
constexpr float dragPastBound = 0.5f;
constexpr size_t keptSamples = 5;
// The part of a second's travel at release speed that becomes distance: 1000 points a second run
// on for 700 points.
constexpr float inertiaFactor = 0.7f;
constexpr float bounceBackTime = 1;
// Applied twice: a braked scroll runs through its time 20 times as fast and covers a twentieth of
// the way.
constexpr float brakingFactor = 0.05f;

int64_t now() { return os::clock::steadyNanoseconds() / 1000000; }

}

ScrollViewSmooth* ScrollViewSmooth::create() { return createWith<ScrollViewSmooth>(&ScrollViewSmooth::init); }

ScrollViewSmooth* ScrollViewSmooth::create(const Size& viewSize, Node* container)
{
    return createWith<ScrollViewSmooth>(&ScrollViewSmooth::initWithViewSize, viewSize, container);
}

void ScrollViewSmooth::tellScrolled()
{
    if (scrollDelegate)
        scrollDelegate->scrollViewDidScroll(this);
}

void ScrollViewSmooth::tellZoomed()
{
    if (scrollDelegate)
        scrollDelegate->scrollViewDidZoom(this);
}

void ScrollViewSmooth::onEnter()
{
    ScrollArea::onEnter();
    scheduleUpdate();
}

void ScrollViewSmooth::update(float dt)
{
    ScrollArea::update(dt);
    if (autoScrollActive)
        processAutoScrolling(dt);
}

// --- Touch ------------------------------------------------------------------------------------------------------------

bool ScrollViewSmooth::onTouchBegan(Touch* touch, Event*)
{
    // Once a drag has started no further finger is taken, so a pinch needs its second finger
    // before dragThreshold is reached. A third is tracked but neither drags nor zooms.
    if (skipReleaseOnce || !isVisible() || !hasVisibleParents() || trackedTouches.size() >= 3 || moveStarted
        || !getViewRect().containsPoint(touch->getLocation()))
        return false;
    if (std::find(trackedTouches.begin(), trackedTouches.end(), touch) == trackedTouches.end())
        trackedTouches.push_back(touch);

    if (trackedTouches.size() == 1) {
        touchAnchor = touchToNodeSpace(touch);
        moveStarted = false;
        dragActive = true;
        dragDistance = {};
        pinchStartLength = 0;
        handlePressLogic(touch);
    } else if (trackedTouches.size() == 2) {
        touchAnchor = (touchToNodeSpace(trackedTouches[0]) + touchToNodeSpace(trackedTouches[1])) / 2;
        pinchStartLength = pinchLength();
        // Remains off until all fingers are lifted, so the one left after a pinch doesn't drag.
        dragActive = false;
    }
    return true;
}

void ScrollViewSmooth::onTouchMoved(Touch* touch, Event*)
{
    if (!isVisible() || std::find(trackedTouches.begin(), trackedTouches.end(), touch) == trackedTouches.end())
        return;
    if (trackedTouches.size() == 2 && !dragActive) {
        // pinchLength is measured inside the scaled container, so the present scale cancels out:
        // starting 100 apart at scale 1, fingers 150 apart at scale 1.2 measure 125, and 1.2 * 125
        // / 100 = 1.5.
        setZoomScale(container->getScale() * pinchLength() / pinchStartLength);
        return;
    }
    if (trackedTouches.size() != 1 || !dragActive)
        return;

    const Vec2 point = touchToNodeSpace(trackedTouches[0]);
    Vec2 move = point - touchAnchor;
    const float length = flattenVectorByDirection(move).length();
    const Vec2 offset = getContentOffset(), min = minContainerOffset(), max = maxContainerOffset();
    if (offset.x < min.x || offset.x > max.x)
        move.x *= dampingPastBound;
    if (offset.y < min.y || offset.y > max.y)
        move.y *= dampingPastBound;
    if (!moveStarted) {
        // touchAnchor stays put below the threshold, so slow small moves add up until they count
        // as a drag.
        if (inches(length) < dragThreshold)
            return;
        move = {};
    }
    touchAnchor = point;
    moveStarted = true;
    dragDistance = flattenVectorByDirection(move);
    handleMoveLogic(touch);
}

void ScrollViewSmooth::onTouchEnded(Touch* touch, Event*) { endTouch(touch); }

void ScrollViewSmooth::onTouchCancelled(Touch* touch, Event*) { endTouch(touch); }

void ScrollViewSmooth::endTouch(Touch* touch)
{
    std::erase_if(trackedTouches, [touch](const auto& tracked) { return tracked == touch; });
    if (trackedTouches.empty()) {
        dragActive = false;
        moveStarted = false;
    }
    // The flag is used up by one touch end, after the touch itself has been removed.
    if (std::exchange(skipReleaseOnce, false))
        return;
    if (isVisible())
        handleReleaseLogic(touch);
    else
        startBounceBackIfNeeded(); // or it would stand beyond its bounds when it is seen again
}

void ScrollViewSmooth::forgetTouches()
{
    trackedTouches.clear();
    dragActive = false;
    moveStarted = false;
    skipReleaseOnce = false;
}

Vec2 ScrollViewSmooth::moveOf(const Touch* touch) const
{
    return convertToNodeSpace(touch->getLocation()) - convertToNodeSpace(touch->getPreviousLocation());
}

float ScrollViewSmooth::pinchLength() const
{
    return container->touchToNodeSpace(trackedTouches[0]).distance(container->touchToNodeSpace(trackedTouches[1]));
}

void ScrollViewSmooth::handlePressLogic(Touch*)
{
    autoScrollActive = false;
    lastSampleTimeMs = now();
    moveSamples.clear();
    moveSampleTimes.clear();
}

void ScrollViewSmooth::handleMoveLogic(Touch* touch)
{
    const Vec2 delta = moveOf(touch);
    scrollChildren(delta);
    gatherTouchMove(delta);
}

void ScrollViewSmooth::handleReleaseLogic(Touch* touch)
{
    // This last sample carries the time since the finger last moved, so a rest slows the release:
    // 100 points in 0.05 s are 2000 a second, but after 1 s of rest the capped 0.5 s leaves 200.
    gatherTouchMove(moveOf(touch));
    if (startBounceBackIfNeeded())
        return;
    const Vec2 velocity = calculateTouchMoveVelocity();
    if (velocity != Vec2())
        startInertiaScroll(velocity);
}

// --- Moving the content -----------------------------------------------------------------------------------------------

void ScrollViewSmooth::scrollChildren(const Vec2& delta)
{
    Vec2 move = delta;
    if (bounceAllowed) {
        const Vec2 outside = getHowMuchOutOfBoundary({});
        move.x *= outside.x == 0 ? 1 : dragPastBound;
        move.y *= outside.y == 0 ? 1 : dragPastBound;
    } else {
        // Lands on the bound: at -290 with a minimum of -300, a delta of -30 gets a correction of
        // 20 and moves by -10.
        move += getHowMuchOutOfBoundary(delta);
    }
    moveInnerContainer(move, false);
}

Vec2 ScrollViewSmooth::getHowMuchOutOfBoundary(const Vec2& addition)
{
    // The sign points back inside: between -300 and 0, a position of -320 gives 20 and one of 15
    // gives -15.
    const Vec2 position = getContentOffset() + addition;
    const Vec2 min = minContainerOffset(), max = maxContainerOffset();
    // The minimum first: it decides when the content is smaller than the view.
    const auto correction = [](float value, float low, float high) {
        return value <= low ? low - value : value > high ? high - value : 0;
    };
    return { correction(position.x, min.x, max.x), correction(position.y, min.y, max.y) };
}

// Content that is narrower than a vertical view is not outside for that.
Vec2 ScrollViewSmooth::outsideAlongDirection() { return flattenVectorByDirection(getHowMuchOutOfBoundary({})); }

Vec2 ScrollViewSmooth::flattenVectorByDirection(const Vec2& vector) const
{
    return { direction == Vertical ? 0 : vector.x, direction == Horizontal ? 0 : vector.y };
}

void ScrollViewSmooth::moveInnerContainer(const Vec2& delta, bool reachedEnd)
{
    setContentOffset(getContentOffset() + flattenVectorByDirection(delta));
    // Inertia that ran out beyond a bound turns into a bounce back here.
    if (bounceAllowed && reachedEnd)
        startBounceBackIfNeeded();
}

// --- Speed ------------------------------------------------------------------------------------------------------------

void ScrollViewSmooth::gatherTouchMove(const Vec2& delta)
{
    while (moveSamples.size() >= keptSamples) {
        moveSamples.pop_front();
        moveSampleTimes.pop_front();
    }
    const int64_t time = now();
    moveSamples.push_back(delta);
    moveSampleTimes.push_back(static_cast<float>(time - lastSampleTimeMs) / 1000);
    lastSampleTimeMs = time;
}

Vec2 ScrollViewSmooth::calculateTouchMoveVelocity() const
{
    float total = std::accumulate(moveSampleTimes.begin(), moveSampleTimes.end(), 0.f);
    if (total == 0)
        return {};
    // 5 points in 5 ms would be 1000 a second; taken as 0.2 s they are 25.
    if (total < 0.01) // so short a time says little of the speed
        total = 0.2f;
    else if (total < 0.02)
        total = 0.02f;
    else
        total = std::min(total, 0.5f);
    return std::accumulate(moveSamples.begin(), moveSamples.end(), Vec2()) / total;
}

void ScrollViewSmooth::startInertiaScroll(const Vec2& velocity)
{
    startAttenuatingAutoScroll(velocity * inertiaFactor, velocity);
}

void ScrollViewSmooth::startAttenuatingAutoScroll(const Vec2& delta, const Vec2& initialVelocity)
{
    startAutoScroll(delta, calculateAutoScrollTimeByInitialSpeed(initialVelocity.length()), false);
}

// The fourth root: 80 points a second last 2 s, 1280 last 4 s.
float ScrollViewSmooth::calculateAutoScrollTimeByInitialSpeed(float speed) { return std::sqrt(std::sqrt(speed / 5)); }

bool ScrollViewSmooth::startBounceBackIfNeeded()
{
    if (!bounceAllowed)
        return false;
    Vec2 way = outsideAlongDirection();
    // Content shorter than the view that was pushed up comes back to the top, not to the bottom.
    const float room = viewSize.height - container->getContentSize().height;
    // With 50 points of room and a maximum offset of 0, content at 70 has a way of -70; adding the
    // room leaves -20, which ends at 50, flush with the top.
    if (room > 0 && way.y < 0 && room < -way.y)
        way.y += room;
    if (fltEqualZero(way))
        return false;
    startAutoScroll(way, bounceBackTime, false);
    return true;
}

bool ScrollViewSmooth::fltEqualZero(const Vec2& vector) { return std::abs(vector.x) <= 0.0001f && std::abs(vector.y) <= 0.0001f; }

// --- Moving on by itself ----------------------------------------------------------------------------------------------

void ScrollViewSmooth::startAutoScroll(const Vec2& delta, float time, bool)
{
    autoScrollActive = true;
    autoScrollDelta = flattenVectorByDirection(delta);
    autoScrollDuration = time;
    autoScrollElapsed = 0;
    autoScrollStart = getContentOffset();
    autoScrollBrakeOn = false;
    brakeStartPosition = {};

    const Vec2 outside = outsideAlongDirection();
    if (fltEqualZero(outside))
        return;
    autoScrollWasOutside = true;
    // Corrections of the same sign before and after mean that the scroll would end beyond the same
    // bound, so it brakes from its start; a bounce back ends inside and doesn't.
    const Vec2 afterwards = getHowMuchOutOfBoundary(autoScrollDelta);
    if (outside.x * afterwards.x > 0 || outside.y * afterwards.y > 0)
        autoScrollBrakeOn = true;
}

// Braking, once on, lasts until the next startAutoScroll. It sets in when content that was inside
// crosses a bound; a bounce back starts outside and passes unbraked.
bool ScrollViewSmooth::isNecessaryAutoScrollBrake()
{
    if (autoScrollBrakeOn)
        return true;
    if (fltEqualZero(outsideAlongDirection())) {
        autoScrollWasOutside = false;
        return false;
    }
    if (autoScrollWasOutside)
        return false;
    autoScrollWasOutside = true;
    autoScrollBrakeOn = true;
    brakeStartPosition = getContentOffset();
    return true;
}

void ScrollViewSmooth::processAutoScrolling(float dt)
{
    const float factor = isNecessaryAutoScrollBrake() ? brakingFactor : 1;
    autoScrollElapsed += dt / factor;
    const float t = std::min(autoScrollElapsed / autoScrollDuration, 1.f);
    // Fast first, slow at the end: half the time covers 1 - 0.5^5, about 97% of the way.
    float share = 1 + std::pow(t - 1, 5.f);
    const bool reachedEnd = std::abs(share - 1) <= std::numeric_limits<float>::epsilon();
    if (reachedEnd)
        share = 1;

    Vec2 target = autoScrollStart + autoScrollDelta * share;
    // Only what lies past the brake's start is shortened: 100 points beyond it become 5. With a
    // factor of 1 the target stays.
    if (bounceAllowed)
        target = brakeStartPosition + (target - brakeStartPosition) * factor;
    // Switched off before the move, since moveInnerContainer may start a bounce back that switches
    // it on again.
    if (reachedEnd)
        autoScrollActive = false;
    dragDistance = target - getContentOffset(); // lists tell from it how fast the content still is
    moveInnerContainer(dragDistance, reachedEnd);
}

}
