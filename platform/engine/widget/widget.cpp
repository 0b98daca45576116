/*
 * Turns touches into a pressed look and calls to listeners, and keeps a node's size and its parts
 * in step; a plain coloured layout is built on top. Changes to the enabled, bright or highlighted
 * state end in showPressState(), which picks one of three looks. Changes of size pass through
 * updateSize(), which sets the node's size and then has onSizeChanged() arrange the parts. The
 * parts stand in a z-ordered list apart from the children, so entering, leaving, cleanup, drawing
 * and colours are handed on to them here.
 */
#include "platform/engine/widget/widget.h"

#include "platform/engine/input/touch_methods.h"

#include <algorithm>

namespace vestra {

Widget* Widget::create() { return createWith<Widget>(&Widget::init); }

Widget::Widget() = default;

Widget::~Widget()
{
    // A part may be held elsewhere and outlive the widget, so its pointer back is cleared.
    for (const auto& part : parts)
        part->setParent(nullptr);
}

bool Widget::init()
{
    setAnchorPoint({ 0.5f, 0.5f });
    // The parts have to exist before the size is set, because setting it runs onSizeChanged(), and
    // a layout reaches for its background there.
    initRenderer();
    setContentSize(getVirtualRendererSize());
    return true;
}

// --- Touch ------------------------------------------------------------------------------------------------------------

void Widget::setTouchEnabled(bool on) { switchTouches(this, touchListener, on, swallowTouches); }

void Widget::setSwallowTouches(bool on)
{
    // Kept even while there is no listener, as setTouchEnabled() passes the value on when touch is
    // switched.
    swallowTouches = on;
    if (touchListener)
        touchListener->setSwallowTouches(on);
}

bool Widget::isInside(const Touch* touch) const { return Rect({}, getContentSize()).containsPoint(touchToNodeSpace(touch)); }

bool Widget::onTouchBegan(Touch* touch, Event*)
{
    if (!enabled || !isVisible() || !hasVisibleParents() || !isInside(touch))
        return false;
    setHighlighted(true);
    tell(TouchPhase::Began);
    return true;
}

void Widget::onTouchMoved(Touch* touch, Event*)
{
    // The pressed look goes when the finger slides out and returns when it slides back in, while
    // the touch itself stays with the widget.
    setHighlighted(isInside(touch));
    tell(TouchPhase::Moved);
}

void Widget::onTouchEnded(Touch* touch, Event*)
{
    setHighlighted(false);
    tell(TouchPhase::Ended);
    // Read only after the Ended call, so a click listener set during that call is the one that
    // runs.
    const auto listener = clicked; // it may be replaced meanwhile
    if (listener && isInside(touch))
        listener(this);
}

void Widget::onTouchCancelled(Touch*, Event*)
{
    setHighlighted(false);
    tell(TouchPhase::Cancelled);
}

void Widget::tell(TouchPhase phase)
{
    // Calls a copy, so the function survives if it replaces the listener while running.
    const auto listener = touched;
    if (listener)
        listener(this, phase);
}

// --- State ------------------------------------------------------------------------------------------------------------

void Widget::setEnabled(bool on)
{
    enabled = on;
    setBright(on);
}

void Widget::setBright(bool on)
{
    bright = on;
    showPressState();
}

void Widget::setHighlighted(bool on)
{
    // Moves report the state again and again; only a real change runs the hooks for the look.
    if (highlighted == on)
        return;
    highlighted = on;
    showPressState();
}

void Widget::showPressState()
{
    // Disabled wins over pressed. The highlighted flag is left alone, so a widget made bright
    // again under a finger looks pressed at once.
    if (!bright)
        onPressStateChangedToDisabled();
    else if (highlighted)
        onPressStateChangedToPressed();
    else
        onPressStateChangedToNormal();
}

// --- Size -------------------------------------------------------------------------------------------------------------

void Widget::ignoreContentAdaptWithSize(bool ignore)
{
    followsPicture = ignore;
    updateSize();
}

void Widget::setContentSize(const Size& size)
{
    // Remembered even while the picture sets the size, so that ignoreContentAdaptWithSize(false)
    // can bring it back.
    givenSize = size;
    updateSize();
}

void Widget::updateSize()
{
    // Calls the base directly, as the widget's own setContentSize() would lead back here without
    // end.
    Node::setContentSize(followsPicture ? getVirtualRendererSize() : givenSize);
    onSizeChanged();
}

void Widget::onSizeChanged()
{
    for (const auto& part : parts)
        part->followParentSize();
}

// --- Parts ------------------------------------------------------------------------------------------------------------

void Widget::addProtectedChild(Node* child, int z)
{
    if (!child || child->getParent())
        return;
    child->setLocalZOrder(z);
    // Finds the place behind all parts of the same order: in -1, 0, 0, 1 a new 0 goes just before
    // the 1, so equal parts keep the order they were added in.
    const auto place = std::upper_bound(
        parts.begin(), parts.end(), z, [](int order, const auto& other) { return order < other->getLocalZOrder(); });
    parts.insert(place, child);
    child->setParent(this);
    child->followParentSize();
    updateColor();
    // The widget's own onEnter() has passed already, so a late part is brought on stage here.
    if (isRunning())
        child->onEnter();
}

void Widget::removeProtectedChild(Node* child, bool cleanup)
{
    const auto found = std::find(parts.begin(), parts.end(), child);
    if (found == parts.end())
        return;
    // The list may hold the last reference, and the part is still needed for the calls after the
    // erase.
    const RefPtr<Node> removed = *found;
    parts.erase(found);
    if (removed->isRunning())
        removed->onExit();
    if (cleanup)
        removed->cleanup();
    removed->setParent(nullptr);
}

void Widget::removeAllProtectedChildren()
{
    // Each removal erases from parts, so the loop needs a copy.
    for (const auto& part : RefVector<Node>(parts))
        removeProtectedChild(part);
}

void Widget::onEnter()
{
    for (const auto& part : RefVector<Node>(parts))
        part->onEnter();
    Node::onEnter();
}

void Widget::onExit()
{
    // The reverse of onEnter(): there the parts go first, here the widget does, so they are on
    // stage for as long as it is.
    Node::onExit();
    for (const auto& part : RefVector<Node>(parts))
        part->onExit();
}

void Widget::cleanup()
{
    Node::cleanup();
    for (const auto& part : RefVector<Node>(parts))
        part->cleanup();
}

void Widget::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    for (const auto& part : RefVector<Node>(parts))
        part->visit(renderer, transform, flags);
}

void Widget::updateColor()
{
    for (const auto& part : parts) {
        // Without cascading, full opacity and white are handed down, which leave the part's own
        // values as they are.
        part->updateDisplayedOpacity(isCascadeOpacityEnabled() ? getDisplayedOpacity() : 255);
        part->updateDisplayedColor(isCascadeColorEnabled() ? getDisplayedColor() : Color3B::WHITE);
    }
}

// --- Layout -----------------------------------------------------------------------------------------------------------

Layout* Layout::create() { return createWith<Layout>(&Layout::init); }

void Layout::initRenderer()
{
    setCascadeOpacityEnabled(true);
    // Starts without a size; init() sets it right after this through onSizeChanged().
    background = LayerColor::create(Color4B(0, 0, 0, 255), 0, 0);
    background->setOpacity(255);
    background->setVisible(false);
    addProtectedChild(background, -1);
}

void Layout::onSizeChanged()
{
    Widget::onSizeChanged();
    background->setContentSize(getContentSize());
}

void Layout::setBackGroundColor(const Color3B& color)
{
    background->setColor(color);
    // Setting a colour is what makes the background appear; an opacity alone leaves it hidden.
    background->setVisible(true);
}

void Layout::setBackGroundColorOpacity(uint8_t opacity) { background->setOpacity(opacity); }

}
