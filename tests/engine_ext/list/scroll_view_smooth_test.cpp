/*
 * Drives a scroll view with simulated touches, a shifted clock and single frames, then compares
 * its offset, speed and flags. View opens the protected state and is its own delegate, so that it
 * can count notifications. A window of 200 points shows content 1000 high, so the offset runs from
 * -800 with the top in view to 0 with the bottom in view, and the tests start at -400. A drag
 * moves the offset directly; on release inertia or a spring back takes over and needs further
 * frames to finish. The speed tests skip the touches and call the press and move handlers
 * themselves.
 */
#include "src/engine_ext/list/scroll_view_smooth.h"

#include "tests/support/touch_stage.h"

using namespace vestra;

namespace {

// What a test needs to see.
class View : public ScrollViewSmooth, public ScrollViewDelegateSmooth {
public:
    // The direction is set to vertical, so the tests can follow y and expect sideways movement to
    // be dropped.
    static View* create(const Size& viewSize, const Size& content)
    {
        auto* view = createWith<View>(&View::initWithViewSize, viewSize, nullptr);
        view->setContentSize(content);
        view->setDirection(Vertical);
        view->setDelegate(view);
        return view;
    }
    void scrollViewDidScroll(ScrollViewSmooth*) override { ++notifications; }

    using ScrollViewSmooth::animatedScrollAction;
    using ScrollViewSmooth::autoScrollActive;
    using ScrollViewSmooth::dragActive;
    using ScrollViewSmooth::dragDistance;
    using ScrollViewSmooth::moveStarted;
    using ScrollViewSmooth::skipReleaseOnce;
    int notifications = 0;
};

class ScrollViewSmoothTest : public TouchStage {
protected:
    ScrollViewSmoothTest()
    {
        view = View::create({ 200, 200 }, { 200, 1000 });
        scene->addChild(view);
        view->setContentOffset({ 0, -400 });
    }
    float y() const { return view->getContentOffset().y; }

    // The scene holds it; a test that takes it out needs a reference of its own.
    View* view;
};

// --- Speed ------------------------------------------------------------------------------------------------------------

struct FlickCase {
    float seconds;
    float speed; // of 100 points
};

TEST_F(ScrollViewSmoothTest, veryShortAndLongSamplesDoNotDistortTheSpeed)
{
    // The real quotients would be 20000, about 6667 and 125 points a second. The expected ones
    // match a time of 0.2 seconds for the first sample, 0.02 for the second and 0.5 for the third.
    for (const auto& [seconds, speed] : { FlickCase { 0.005f, 500 }, FlickCase { 0.015f, 5000 }, FlickCase { 0.8f, 200 } }) {
        view->handlePressLogic(nullptr);
        os::clock::shiftSteady(seconds);
        view->gatherTouchMove({ 0, 100 });
        EXPECT_NEAR(view->calculateTouchMoveVelocity().y, speed, speed / 100) << seconds;
    }
    // A press discards the samples of the touch before it. Without that the 200 of the last case
    // would still be there.
    view->handlePressLogic(nullptr);
    EXPECT_EQ(view->calculateTouchMoveVelocity(), Vec2());
}

TEST_F(ScrollViewSmoothTest, onlyTheLastFiveMovesCount)
{
    view->handlePressLogic(nullptr);
    for (int i = 0; i < 10; ++i) {
        os::clock::shiftSteady(0.02);
        // The last five moves make 10 points in 0.1 seconds, hence 100. All ten together would
        // give 5010 points in 0.2 seconds, about 25000.
        view->gatherTouchMove({ 0, i < 5 ? 1000.f : 2.f });
    }
    EXPECT_NEAR(view->calculateTouchMoveVelocity().y, 100, 2);
}

TEST_F(ScrollViewSmoothTest, inertiaOfFiveHundredPointsASecond)
{
    // High enough that the fling meets no bound, which would brake it and spoil the numbers.
    view->setContentSize({ 200, 10000 });
    view->setContentOffset({ 0, -5000 });
    // The fourth root of 500 / 5 is 3.162 seconds.
    EXPECT_NEAR(ScrollViewSmooth::calculateAutoScrollTimeByInitialSpeed(500), 3.162f, 0.001f);
    view->startInertiaScroll({ 0, 500 });
    frame(1.581f); // half the time
    // The way is 0.7 times the speed, 350 points, eased out by the fifth power. At half the time
    // (1/2)^5 = 1/32 of it is still missing, so y is about -4661.
    EXPECT_NEAR(y(), -5000 + 350 * (1 - 1 / 32.f), 0.5f);
    frame(1.6f);
    EXPECT_NEAR(y(), -4650, 0.01f);
    EXPECT_FALSE(view->autoScrollActive);
}

// --- Dragging ---------------------------------------------------------------------------------------------------------

TEST_F(ScrollViewSmoothTest, smallMovesAreNoDrag)
{
    touch(Phase::Began, { 100, 100 });
    // Six points are too few to begin a drag, so the content stays and a tap remains possible.
    touch(Phase::Moved, { 100, 106 });
    EXPECT_EQ(y(), -400);
    EXPECT_FALSE(view->moveStarted);
    touch(Phase::Moved, { 130, 110 });
    EXPECT_EQ(view->dragDistance, Vec2());
    touch(Phase::Moved, { 190, 130 });
    EXPECT_EQ(view->dragDistance, Vec2(0, 20));
    // The content follows from 106, where the small move ended: 130 - 106 = 24, and -400 + 24 =
    // -376. The distance above is that of the last step, 130 - 110, without its 60 points
    // sideways.
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -376));
}

TEST_F(ScrollViewSmoothTest, dragBeyondABoundIsHalvedOrStopped)
{
    // Already 10 points past the lower bound, so the 40 points of the finger count half: 10 + 20 =
    // 30.
    view->setContentOffset({ 0, 10 });
    drag({ 100, 50 }, { 100, 90 }, 1);
    EXPECT_EQ(y(), 30);
    letGo({ 100, 90 });

    view->bounceAllowed = false;
    // Without bouncing the same drag would lead to 30, but it ends at the bound.
    view->setContentOffset({ 0, -10 });
    drag({ 100, 50 }, { 100, 90 }, 1);
    EXPECT_EQ(y(), 0);
}

TEST_F(ScrollViewSmoothTest, releaseBeyondABoundSpringsBackInASecond)
{
    view->setContentOffset({ 0, 50 });
    drag({ 100, 50 }, { 100, 100 });
    letGo({ 100, 100 });
    // Halfway through, the content must still be on its way; a jump back would fail here.
    advance(0.5f);
    EXPECT_GT(y(), 0);
    advance(0.55f);
    EXPECT_NEAR(y(), 0, 0.01f);
}

TEST_F(ScrollViewSmoothTest, flingOverABoundBrakesAndComesBack)
{
    view->setContentOffset({ 0, -20 });
    // By the factor 0.7 this is a way of 1400 points, with just 20 left before the bound.
    view->startInertiaScroll({ 0, 2000 });
    float highest = -20;
    // Five seconds, longer than the 4.47 that a fling of 2000 would last without a brake.
    for (int i = 0; i < 300; ++i) {
        frame(1 / 60.f);
        highest = std::max(highest, y());
    }
    EXPECT_GT(highest, 0);
    EXPECT_LT(highest, 150) << "without the brake it would fly 1400 points";
    EXPECT_NEAR(y(), 0, 0.01f);
    EXPECT_FALSE(view->autoScrollActive);
}

TEST_F(ScrollViewSmoothTest, shortContentComesBackToTheTop)
{
    view->setContentSize({ 200, 50 });
    // Content of 50 points in a window of 200 rests at 200 - 50 = 150, with its top at the top of
    // the view. 180 is therefore too high.
    view->setContentOffset({ 0, 180 });
    EXPECT_TRUE(view->startBounceBackIfNeeded());
    advance(1.1f);
    EXPECT_NEAR(y(), 150, 0.01f);
}

TEST_F(ScrollViewSmoothTest, narrowContentDoesNotStopAFling)
{
    // The width is less than the view's 200, but the view scrolls vertically. The sideways gap
    // must not keep the release from starting inertia.
    view->setContentSize({ 100, 1000 });
    view->setContentOffset({ 0, -400 });
    drag({ 100, 50 }, { 100, 100 });
    letGo({ 100, 100 });
    const float before = y();
    frame(0.1f);
    EXPECT_GT(y(), before + 10);
}

TEST_F(ScrollViewSmoothTest, aPressStopsTheContentWhereItIs)
{
    view->startInertiaScroll({ 0, 500 });
    frame(0.1f);
    touch(Phase::Began, { 100, 100 });
    const float stopped = y();
    frame(0.1f);
    EXPECT_EQ(y(), stopped);
}

TEST_F(ScrollViewSmoothTest, anEndWhileInvisibleOrOffStageIsNotForgotten)
{
    drag({ 100, 50 }, { 100, 100 });
    view->setVisible(false);
    // The touch ends while the view is hidden, and the drag must be closed all the same. Otherwise
    // the next press would meet a drag that seems to be under way.
    letGo({ 100, 100 });
    view->setVisible(true);
    EXPECT_FALSE(view->moveStarted);
    drag({ 100, 50 }, { 100, 100 });
    EXPECT_TRUE(view->moveStarted);

    // Keeps the view alive while it has no parent.
    const RefPtr<Node> kept = view;
    view->removeFromParentAndCleanup(false);
    letGo({ 100, 100 });
    scene->addChild(view);
    drag({ 100, 50 }, { 100, 100 });
    EXPECT_TRUE(view->moveStarted);
}

TEST_F(ScrollViewSmoothTest, hiddenBeyondItsBoundsItComesBack)
{
    view->setContentOffset({ 0, 50 });
    drag({ 100, 50 }, { 100, 100 });
    view->setVisible(false);
    // The release has to start the way back even though nothing of it can be seen.
    letGo({ 100, 100 });
    advance(1.1f);
    EXPECT_NEAR(y(), 0, 0.01f);
}

TEST_F(ScrollViewSmoothTest, skippedReleaseLeavesTheContent)
{
    drag({ 100, 50 }, { 100, 100 });
    // Lets one release pass without inertia or spring back and is cleared by it, so the next
    // release acts as usual.
    view->skipReleaseOnce = true;
    letGo({ 100, 100 });
    EXPECT_FALSE(view->autoScrollActive);
    EXPECT_FALSE(view->skipReleaseOnce);
}

TEST_F(ScrollViewSmoothTest, secondFingers)
{
    touch(Phase::Began, { 100, 50 }, 1);
    touch(Phase::Began, { 100, 100 }, 2);
    EXPECT_FALSE(view->dragActive);
    // The distance between the fingers doubles from 50 to 100, yet neither scale nor offset may
    // change.
    touch(Phase::Moved, { 100, 150 }, 2); // a pinch; both zoom bounds are 1
    EXPECT_EQ(view->getZoomScale(), 1);
    EXPECT_EQ(y(), -400);
    touch(Phase::Ended, { 100, 150 }, 2);
    touch(Phase::Ended, { 100, 50 }, 1);

    drag({ 100, 50 }, { 100, 100 });
    touch(Phase::Began, { 100, 100 }, 2);
    touch(Phase::Moved, { 100, 110 }, 1);
    EXPECT_TRUE(view->dragActive) << "a second finger after the drag has begun is refused";
}

// --- Offsets ----------------------------------------------------------------------------------------------------------

TEST_F(ScrollViewSmoothTest, boundsWithoutBouncing)
{
    view->bounceAllowed = false;
    view->setContentOffset({ 50, 50 });
    EXPECT_EQ(view->getContentOffset(), Vec2(0, 0));
    view->setContentOffset({ 0, -5000 });
    // The lowest offset is the window minus the content: 200 - 1000 = -800.
    EXPECT_EQ(y(), -800);
    view->setContentSize({ 200, 50 });
    view->setContentOffset({ 0, -30 });
    EXPECT_EQ(y(), 150) << "short content sits at the top";
}

TEST_F(ScrollViewSmoothTest, animatedOffset)
{
    view->notifications = 0;
    view->setContentOffset({ 0, -100 }, true);
    // Three frames of 0.025 seconds: the content must be between start and goal, with at least one
    // notification for each frame.
    director->advance(0.075f, 0.025f);
    EXPECT_GT(y(), -400);
    EXPECT_LT(y(), -100);
    EXPECT_GE(view->notifications, 3);
    // Takes over from the animation that may still be running; the goal of -100 must not win in
    // the end.
    view->setContentOffsetInDuration({ 0, -300 }, 0.1f);
    director->advance(0.2f, 0.05f);
    EXPECT_EQ(y(), -300);
    // Once the goal is reached, further frames must not notify the delegate.
    const int settled = view->notifications;
    director->advance(0.2f, 0.05f);
    EXPECT_EQ(view->notifications, settled);
    ASSERT_TRUE(view->animatedScrollAction);
    EXPECT_TRUE(view->animatedScrollAction->isDone());
}

TEST_F(ScrollViewSmoothTest, childrenLiveInTheContainer)
{
    Node* child = Node::create();
    view->addChild(child, 3, "name");
    // The view hands its children to the container, which is what scrolls. The content size is
    // likewise the large one, while the bounding box stays that of the window.
    EXPECT_EQ(child->getParent(), view->getContainer());
    EXPECT_EQ(view->getContentSize(), (Size { 200, 1000 }));
    EXPECT_EQ(view->getBoundingBox(), Rect(0, 0, 200, 200));
    view->removeAllChildren();
    EXPECT_EQ(view->getChildrenCount(), 0u);
}

TEST_F(ScrollViewSmoothTest, viewRectangleOfAMirroredView)
{
    Node* parent = Node::create();
    parent->setPosition(300, 100);
    // A negative scale mirrors the view to the left: 100 points times -2 reach from x = 300 to
    // 100, and half the height from 100 to 150. The result must begin at the left edge with a
    // positive width.
    parent->setScale(-2, 0.5f);
    scene->addChild(parent);
    auto* inner = View::create({ 100, 100 }, { 100, 100 });
    parent->addChild(inner);
    EXPECT_EQ(inner->getViewRect(), Rect(100, 100, 200, 50));
}

}
