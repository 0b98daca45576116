// A scroll view whose content keeps its speed when it is let go, and springs back from beyond its bounds.
#pragma once

#include "platform/engine/widget/scroll_area.h"

#include <deque>

namespace vestra {

class ScrollViewSmooth;

class ScrollViewDelegateSmooth {
public:
    virtual ~ScrollViewDelegateSmooth() = default;
    virtual void scrollViewDidScroll(ScrollViewSmooth* view) = 0;
    virtual void scrollViewDidZoom(ScrollViewSmooth*) { }
};

class ScrollViewSmooth : public ScrollArea {
public:
    using Delegate = ScrollViewDelegateSmooth;

    static ScrollViewSmooth* create(); // 200 x 200
    static ScrollViewSmooth* create(const Size& viewSize, Node* container = nullptr);

    void setDelegate(ScrollViewDelegateSmooth* newDelegate) { scrollDelegate = newDelegate; } // not owned

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

    virtual void handlePressLogic(Touch* touch);
    virtual void handleMoveLogic(Touch* touch);
    virtual void handleReleaseLogic(Touch* touch);
    virtual void scrollChildren(const Vec2& delta); // half as far beyond a bound
    virtual Vec2 getHowMuchOutOfBoundary(const Vec2& addition); // what would bring the moved content back inside
    virtual void moveInnerContainer(const Vec2& delta, bool reachedEnd);
    virtual void startAttenuatingAutoScroll(const Vec2& delta, const Vec2& initialVelocity);

    void gatherTouchMove(const Vec2& delta);
    Vec2 calculateTouchMoveVelocity() const; // points a second
    void startInertiaScroll(const Vec2& velocity);
    bool startBounceBackIfNeeded();
    Vec2 flattenVectorByDirection(const Vec2& vector) const;
    static float calculateAutoScrollTimeByInitialSpeed(float speed);
    void startAutoScroll(const Vec2& delta, float time, bool attenuated);
    bool isNecessaryAutoScrollBrake();
    static bool fltEqualZero(const Vec2& vector);
    void processAutoScrolling(float dt);

    void onEnter() override;
    void update(float dt) override;

protected:
    void tellScrolled() override;
    void tellZoomed() override;
    void forgetTouches() override;
    size_t trackedTouchCount() const { return trackedTouches.size(); }

    ScrollViewDelegateSmooth* scrollDelegate = nullptr;
    RefVector<Touch> trackedTouches; // three at most
    bool skipReleaseOnce = false; // the next end of a touch lets the content stay where it is
    bool autoScrollActive = false;
    Vec2 autoScrollStart; // content offset

private:
    void endTouch(Touch* touch);
    Vec2 moveOf(const Touch* touch) const; // since its last event, in the view
    float pinchLength() const; // in the container
    Vec2 outsideAlongDirection();

    bool autoScrollWasOutside = false, autoScrollBrakeOn = false;
    Vec2 brakeStartPosition;
    int64_t lastSampleTimeMs = 0;
    std::deque<Vec2> moveSamples;
    std::deque<float> moveSampleTimes; // seconds
    Vec2 autoScrollDelta;
    float autoScrollDuration = 0, autoScrollElapsed = 0;
};

}
