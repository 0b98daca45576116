/*
 * Turns touches on a layer into events for registered handlers. A touch accepted by onTouchBegan()
 * sets the pressed and highlighted flags; later touch calls update them before report() hands the
 * event to willReport() and then to the handlers whose mask holds it. The state setters end in
 * needsLayout(), where a subclass can redraw itself. ZoomingControl hooks into the highlight, so
 * the path that reports a press also drives its growth.
 */
#include "platform/engine/widget/control.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/input/event.h"
#include "platform/engine/widget/scroll_view.h"

namespace vestra {

namespace {

// What a list has scrolled out of its view is not drawn, so it must not take touches either.
bool isScrolledOutOfView(const Node& control, const Vec2& point)
{
    // Checks all ancestors, since an outer list can hide what an inner one shows. A ScrollView
    // that does not clip draws past its bounds and is passed over.
    for (const Node* above = control.getParent(); above; above = above->getParent()) {
        const auto* area = dynamic_cast<const ScrollArea*>(above);
        const auto* view = dynamic_cast<const ScrollView*>(above);
        if (area && (!view || view->isClippingToBounds()) && !area->getViewRect().containsPoint(point))
            return true;
    }
    return false;
}

}

// --- Control ----------------------------------------------------------------------------------------------------------

Control* Control::create() { return createWith<Control>(&Control::init); }

bool Control::init()
{
    if (!Layer::init())
        return false;
    setTouchEnabled(true);
    return true;
}

void Control::addTarget(Ref* target, Handler handler, int mask)
{
    // The flag is needed because the weak pointer reads null both for no target and for a
    // destroyed one.
    registrations.push_back({ target != nullptr, target, std::move(handler), mask });
}

void Control::removeTarget(Ref* target, int mask)
{
    for (auto& registration : registrations) {
        if (registration.target.get() == target)
            registration.mask &= ~mask;
    }
    // Events are bits: removing 32 from a mask of 96 leaves 64 and the entry stays; at 0 it goes.
    std::erase_if(registrations, [](const auto& registration) { return registration.mask == 0; });
}

void Control::sendActionsForControlEvents(int mask)
{
    // A handler may drop the last reference to this control while the loop still needs it.
    const RefPtr<Control> alive = this;
    // Doubling visits each bit from 1 to 256, so a mask of 96 sends 32 first, then 64.
    for (int event = TouchDown; event <= ValueChanged; event *= 2) {
        if (!(mask & event))
            continue;
        // Handlers may add or remove targets, which would break a loop over the member itself. The
        // copy is taken anew for each event.
        for (const auto& registration : std::vector(registrations)) {
            const RefPtr<Ref> target = registration.target.get();
            if ((registration.mask & event) && registration.handler && (target || !registration.hasTarget))
                registration.handler(this, event);
        }
    }
}

void Control::setEnabled(bool on)
{
    enabled = on;
    needsLayout();
}

void Control::setSelected(bool on)
{
    selected = on;
    needsLayout();
}

void Control::setHighlighted(bool on)
{
    highlighted = on;
    needsLayout();
}

bool Control::isTouchInside(const Touch* touch) const
{
    return Rect({}, getContentSize()).containsPoint(touchToNodeSpace(touch));
}

void Control::report(int event)
{
    willReport(event);
    sendActionsForControlEvents(event);
}

bool Control::onTouchBegan(Touch* touch, Event*)
{
    if (!isTouchInside(touch) || !enabled || !isVisible() || !hasVisibleParents())
        return false;
    if (isScrolledOutOfView(*this, touch->getLocation()))
        return false;
    // State comes before the report, so that handlers already see the control pressed.
    pushed = true;
    setHighlighted(true);
    report(TouchDown);
    return true;
}

void Control::onTouchMoved(Touch* touch, Event*)
{
    if (!enabled || !pushed || selected) {
        if (highlighted)
            setHighlighted(false);
        return;
    }
    const bool inside = isTouchInside(touch);
    // Must be chosen before the highlight changes: a finger coming back in finds it off and gives
    // DragEnter, and the next move inside gives DragInside.
    const int event = inside ? (highlighted ? DragInside : DragEnter) : (highlighted ? DragExit : DragOutside);
    if (inside != highlighted)
        setHighlighted(inside);
    report(event);
}

void Control::onTouchEnded(Touch* touch, Event*)
{
    pushed = false;
    setHighlighted(false);
    report(isTouchInside(touch) ? TouchUpInside : TouchUpOutside);
}

void Control::onTouchCancelled(Touch*, Event*)
{
    pushed = false;
    setHighlighted(false);
    report(TouchCancel);
}

// --- ZoomingControl ---------------------------------------------------------------------------------------------------

bool ZoomingControl::init()
{
    if (!Control::init())
        return false;
    // Virtual: a subclass's version runs here, before its own init() has made any children.
    setPreferredSize({});
    setIgnoreAnchorPointForPosition(false);
    // Centred, so that the zoom grows evenly to all sides.
    setAnchorPoint({ 0.5f, 0.5f });
    needsLayout();
    return true;
}

void ZoomingControl::setPreferredSize(const Size& size)
{
    preferredSize = size;
    setContentSize(size);
    needsLayout();
}

void ZoomingControl::setHighlighted(bool on)
{
    constexpr int zoomTag = static_cast<int>(0xCCCB0001);

    // Comes first because the target scale below reads the new highlight.
    Control::setHighlighted(on);
    // Stops a zoom still under way, or two actions would set the scale against each other.
    stopActionByTag(zoomTag);
    if (!zoomOnTouchDown)
        return;
    // An absolute scale: 1.1 by default while pressed, and 1 otherwise, whatever it was before.
    auto* zoom = ScaleTo::create(0.05f, isHighlighted() && isEnabled() && !isSelected() ? scaleRatio : 1);
    zoom->setTag(zoomTag);
    runAction(zoom);
}

}
