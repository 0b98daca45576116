// Nodes with touch built in, and the parts they are made of.
#pragma once

#include "platform/engine/input/event.h"
#include "platform/engine/scene/layer.h"

#include <functional>

namespace vestra {

class Widget : public Node {
public:
    enum class TouchPhase { Began, Moved, Ended, Cancelled };
    enum TextureKind { File = 0, FrameName = 1 }; // what the name of a picture stands for

    static Widget* create();
    Widget();
    ~Widget() override;
    bool init() override;

    // --- Touch: claims what begins inside while the widget and all its ancestors are visible -------------------------
    virtual void setTouchEnabled(bool on); // off at first
    bool isTouchEnabled() const { return touchListener; }
    void setSwallowTouches(bool on);
    bool isSwallowTouches() const { return swallowTouches; }
    void setTouchListener(std::function<void(Ref*, TouchPhase)> listener) { touched = std::move(listener); }
    void setClickListener(std::function<void(Ref*)> listener) { clicked = std::move(listener); } // released inside
    virtual bool onTouchBegan(Touch* touch, Event* event);
    virtual void onTouchMoved(Touch* touch, Event* event);
    virtual void onTouchEnded(Touch* touch, Event* event);
    virtual void onTouchCancelled(Touch* touch, Event* event);

    virtual void setEnabled(bool on); // Also switches between the normal and the disabled look.
    bool isEnabled() const { return enabled; }
    virtual void setBright(bool on); // false: looks disabled
    bool isBright() const { return bright; }
    bool isHighlighted() const { return highlighted; }

    // --- Size -----------------------------------------------------------------------------------------------------
    void ignoreContentAdaptWithSize(bool ignore); // true, as at first: as large as the picture; false: the picture is stretched
    bool isIgnoreContentAdaptWithSize() const { return followsPicture; }
    void setContentSize(const Size& size) override;
    virtual Node* getVirtualRenderer() { return this; } // what gives the widget its size
    virtual Size getVirtualRendererSize() const { return givenSize; }

    // --- Parts: drawn with the widget, on stage with it, but not among its children -----------------------------------
    void addProtectedChild(Node* child, int z = 0); // below 0: behind the widget itself
    void removeProtectedChild(Node* child, bool cleanup = true);
    void removeAllProtectedChildren();

    void onEnter() override;
    void onExit() override;
    void cleanup() override;
    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

protected:
    virtual void initRenderer() { } // makes the parts
    virtual void onSizeChanged(); // arranges them
    virtual void onPressStateChangedToNormal() { }
    virtual void onPressStateChangedToPressed() { }
    virtual void onPressStateChangedToDisabled() { }

    bool isInside(const Touch* touch) const;
    void updateSize(); // the picture has changed
    void updateColor() override;

private:
    void setHighlighted(bool on);
    void showPressState();
    void tell(TouchPhase phase);

    RefVector<Node> parts; // by z-order
    RefPtr<TouchListener> touchListener;
    std::function<void(Ref*, TouchPhase)> touched;
    std::function<void(Ref*)> clicked;
    Size givenSize;
    bool followsPicture = true;
    bool swallowTouches = true;
    bool enabled = true, bright = true, highlighted = false;
};

// A widget filled with one colour, at first with none.
class Layout : public Widget {
public:
    static Layout* create();

    void setBackGroundColor(const Color3B& color);
    void setBackGroundColorOpacity(uint8_t opacity);

protected:
    void initRenderer() override;
    void onSizeChanged() override;

private:
    RefPtr<LayerColor> background;
};

}
