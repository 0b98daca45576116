// The base of controls: layers that can be pressed, and report that to their targets.
#pragma once

#include "platform/engine/scene/layer.h"

#include <functional>

namespace vestra {

class Control : public Layer {
public:
    enum EventType {
        TouchDown = 1,
        DragInside = 2,
        DragOutside = 4,
        DragEnter = 8,
        DragExit = 16,
        TouchUpInside = 32,
        TouchUpOutside = 64,
        TouchCancel = 128,
        ValueChanged = 256,
    };
    enum State { Normal = 1, Highlighted = 2, Disabled = 4, Selected = 8 };
    using Handler = std::function<void(Ref* sender, int event)>;

    static Control* create();
    bool init() override;

    // Handlers are called in order for every event of the mask. The target is not retained, and a destroyed one is skipped.
    // Without a target the handler stays as long as the control.
    void addTarget(Ref* target, Handler handler, int mask);
    void removeTarget(Ref* target, int mask);
    void sendActionsForControlEvents(int mask);

    virtual void setEnabled(bool on);
    bool isEnabled() const { return enabled; }
    virtual void setSelected(bool on);
    bool isSelected() const { return selected; }
    virtual void setHighlighted(bool on);
    bool isHighlighted() const { return highlighted; }
    int getState() const { return !enabled ? Disabled : highlighted ? Highlighted : selected ? Selected : Normal; }
    virtual void needsLayout() { } // Called when the state or the size has changed.

    bool isTouchInside(const Touch* touch) const; // edges included
    void setControlSwallowTouches(bool on) { setSwallowsTouches(on); } // off: lets touches through while it still reacts

    // While pressed, the highlight follows the finger in and out. onTouchCancelled(nullptr, nullptr) brings it back to normal.
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

protected:
    virtual void willReport(int /*event*/) { } // Called for an event that a touch has caused, just before the targets are.

    bool pushed = false; // a touch began here and has not ended

private:
    void report(int event);

    struct Registration {
        bool hasTarget;
        Weak<Ref> target;
        Handler handler;
        int mask;
    };
    std::vector<Registration> registrations;
    bool enabled = true, selected = false, highlighted = false;
};

// A control that grows while it is pressed.
class ZoomingControl : public Control {
public:
    bool init() override;

    virtual Size getPreferredSize() const { return preferredSize; }
    virtual void setPreferredSize(const Size& size);
    virtual bool getZoomOnTouchDown() const { return zoomOnTouchDown; }
    virtual void setZoomOnTouchDown(bool zoom) { zoomOnTouchDown = zoom; }
    virtual float getScaleRatio() const { return scaleRatio; }
    virtual void setScaleRatio(float ratio) { scaleRatio = ratio; }

    void setHighlighted(bool on) override;

protected:
    Size preferredSize;

private:
    bool zoomOnTouchDown = true;
    float scaleRatio = 1.1f;
};

}
