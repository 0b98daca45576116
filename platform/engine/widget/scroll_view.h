// The engine's scroll view: one finger drags the content, which then glides to a halt.
#pragma once

#include "platform/engine/widget/scroll_area.h"

namespace vestra {

class ScrollView;

class ScrollViewDelegate {
public:
    virtual ~ScrollViewDelegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) { }
    virtual void scrollViewDidZoom(ScrollView*) { }
};

class ScrollView : public ScrollArea {
public:
    using Delegate = ScrollViewDelegate;

    static ScrollView* create(); // 200 x 200
    static ScrollView* create(const Size& viewSize, Node* container = nullptr);

    void setDelegate(ScrollViewDelegate* newDelegate) { scrollDelegate = newDelegate; } // not owned
    ScrollViewDelegate* getDelegate() const { return scrollDelegate; }
    void setBounceable(bool on) { bounceAllowed = on; }
    bool isBounceable() const { return bounceAllowed; }
    void setClippingToBounds(bool on) { clipToView = on; }
    bool isClippingToBounds() const { return clipToView; }
    bool isDragging() const { return dragActive; }
    bool isTouchMoved() const { return moveStarted; }

    // Bounds for subclasses that move the content themselves: -1, as at first, is none.
    void setMapMinOffset(float value) { mapMinOffset = value; }
    void setMapMaxOffset(float value) { mapMaxOffset = value; }
    bool checkIsCanMove(const Vec2& offset) const; // true: the offset lies beyond a bound

    // These also handle touches that other code forwards while the view's own are disabled.
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

protected:
    void tellScrolled() override;
    void tellZoomed() override { }
    void forgetTouches() override;
    Vec2 allowedOffset(Vec2 offset) const override;
    size_t trackedTouchCount() const { return finger ? 1 : 0; }

    ScrollViewDelegate* scrollDelegate = nullptr;

private:
    void letGo(const Touch* touch);
    void glide();
    void returnIntoBounds();
    Vec2 alongDirection(Vec2 way) const;
    Vec2 distanceBeyondBounds() const; // 0 inside

    RefPtr<Touch> finger;
    float mapMinOffset = -1, mapMaxOffset = -1;
};

}
