/*
 * Registers itself on a control button and passes the button's events to the handlers set on it.
 * The static gesture functions are called from such a handler and turn the sequence of events into
 * clicks, long presses or drags. Their state outlives the single call: click pauses lie in the
 * scheduler, presses in timers of the button, and drags in the button's CompoButton, which follows
 * the finger with its own touch listener. A press therefore needs the release as well as the
 * touch-down, or its timers go on.
 */
#include "src/zaroz/button/compo_button.h"

#include "platform/engine/device/audio_engine.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"

namespace zaroz {

using vestra::Control;
using vestra::RefPtr;
using vestra::Touch;

namespace {

constexpr float clickPause = 0.3f;
constexpr const char* pressKey = "2021_07_23_Button_Press";
constexpr const char* pressThresholdKey = "2021_07_23_Button_Press_Threshold";
constexpr const char* dragAboveKey = "2022_06_11_Button_DragIn";
constexpr const char* dragBelowKey = "2022_06_11_Button_DragOut";

vestra::EventDispatcher& dispatcher() { return *vestra::Director::getInstance()->getEventDispatcher(); }

// Whether enough time has passed since the sender's last click; if so, the next pause begins.
bool mayClick(const char* keyFormat, const Ref* sender, float pause)
{
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    // The empty timer is only a mark: while it waits, clicks are refused. The key joins prefix and
    // sender address, so different buttons, and the two kinds of click, pause independently.
    const std::string key = keyFormat + vestra::format("%p", static_cast<const void*>(sender));
    if (scheduler->isScheduled(key, scheduler))
        return false;
    scheduler->schedule([](float) {}, scheduler, 0, 0, pause, false, key);
    return true;
}

void call(const std::function<void(bool)>& handler, bool value)
{
    if (handler)
        handler(value);
}

}

CompoButton* CompoButton::GetOrCreateFrom(Ref* object)
{
    auto* node = dynamic_cast<Node*>(object);
    return node ? GetOrCreateFrom(node) : nullptr;
}

void CompoButton::onAdd()
{
    if (auto* button = dynamic_cast<ControlButton*>(getOwner())) {
        // Both actions get the button's events, so a click handler and an easy click can be set
        // side by side.
        addTargetWithActionForControlEvents(button, this, &CompoButton::onClick);
        addTargetWithActionForControlEvents(button, this, &CompoButton::onEasyClick);
    }
}

void CompoButton::onRemove()
{
    if (auto* button = dynamic_cast<ControlButton*>(getOwner()))
        button->removeTarget(this, allEvents);
    // The listener's functions hold plain pointers to this object and its button, so it must not
    // outlive them.
    if (dragListener)
        dispatcher().removeEventListener(dragListener);
    dragListener = nullptr;
}

void CompoButton::onClick(Ref* sender, int event)
{
    if (const ClickHandler handler = clickHandler) // it may set another one
        handler(sender, event);
}

// --- Clicks -----------------------------------------------------------------------------------------------------------

void CompoButton::click(Ref* sender, int event, const Action& action)
{
    if (event != Control::TouchUpInside || !mayClick("CompoButton_Click", sender, clickPause))
        return;
    // onEasyClick passes its member by reference, and the action may replace that member. The copy
    // keeps the running function alive.
    if (const Action kept = action)
        kept();
}

void CompoButton::click(Ref* sender, int event, const Action& action, Node* animationNode, const std::string& downAnimation,
    const std::string& clickAnimation, const std::string& sound, const std::string& releaseAnimation)
{
    const auto play
        = [animationNode](const std::string& name) { name.empty() ? void() : playAni(animationNode, name, 0, false); };
    switch (event) {
    case Control::TouchDown:
    case Control::DragEnter: return play(downAnimation);
    case Control::DragExit:
    case Control::TouchCancel: return play(releaseAnimation.empty() ? clickAnimation : releaseAnimation);
    case Control::TouchUpInside: break;
    default: return;
    }
    // Only a release inside starts a pause. It lasts as long as the click animation, or 0.3 s
    // without one.
    if (!mayClick("Button_Click", sender, clickAnimation.empty() ? clickPause : getAniTime(animationNode, clickAnimation)))
        return;
    if (clickAnimation.empty() && !action)
        return;
    play(clickAnimation.empty() ? releaseAnimation : clickAnimation);
    if (!sound.empty())
        vestra::AudioEngine::play(sound);
    if (const Action kept = action)
        kept();
}

// --- Long presses -----------------------------------------------------------------------------------------------------

void CompoButton::press(Ref* sender, int event, const std::function<void(bool)>& handler, float interval, float threshold)
{
    const RefPtr<ControlButton> button(dynamic_cast<ControlButton*>(sender));
    if (!button)
        return;
    if (event == Control::TouchDown) {
        // The first timer waits for the threshold and then starts the repeating one. With a
        // threshold of 0.5 and an interval of 0.08, nothing repeats during the first 0.5 s.
        const auto repeat = [button = button.get(), handler, interval](
                                float) { button->schedule([handler](float) { call(handler, true); }, interval, pressKey); };
        button->scheduleOnce(repeat, threshold, pressThresholdKey);
    } else if (event & (Control::TouchUpInside | Control::TouchUpOutside | Control::TouchCancel)) {
        // This must be read before the timers are removed. A scheduled pressKey means the
        // threshold has passed, and then the release gives no false. A release outside and a
        // cancelled touch count like a release inside.
        const bool wasHeld = button->isScheduled(pressKey);
        button->unschedule(pressThresholdKey);
        button->unschedule(pressKey);
        if (!wasHeld)
            call(handler, false);
    }
}

// --- Drags ------------------------------------------------------------------------------------------------------------

void CompoButton::drag(
    Ref* sender, int event, const std::function<void(bool)>& above, const std::function<void(bool)>& below, float interval)
{
    auto* button = dynamic_cast<ControlButton*>(sender);
    CompoButton* self = event == Control::TouchDown && button ? GetOrCreateFrom(button) : nullptr;
    if (!self)
        return;
    button->setControlSwallowTouches(false); // the listener below the button's own is to have the touch too
    self->dragActive = true;
    // Each touch brings its own handlers, while the listener is installed once and reads them from
    // here.
    self->dragHandlers = { above, below, interval };
    if (self->dragListener)
        return;
    self->dragListener = vestra::TouchListener::create();
    self->dragListener->setSwallowTouches(true);
    self->dragListener->onTouchBegan = [self, button](Touch* touch, vestra::Event*) {
        const vestra::Rect area({}, button->getPreferredSize());
        const bool claims = area.containsPoint(button->touchToNodeSpace(touch));
        if (claims)
            self->followDrag(touch);
        return claims;
    };
    self->dragListener->onTouchMoved = [self](Touch* touch, vestra::Event*) { self->followDrag(touch); };
    const auto end = [self](Touch*, vestra::Event*) { self->endDrag(); };
    self->dragListener->onTouchEnded = end;
    self->dragListener->onTouchCancelled = end;
    dispatcher().addListener(self->dragListener, button);
}

void CompoButton::followDrag(const Touch* touch)
{
    const auto* button = static_cast<ControlButton*>(getOwner());
    const float y = button->touchToNodeSpace(touch).y;
    // For a button 80 high, y 95 starts the calls for above and y -5 those for below; y 40 starts
    // and stops nothing.
    if (dragActive && y > button->getPreferredSize().height)
        repeatDrag(dragAboveKey, dragBelowKey, dragHandlers.above);
    else if (dragActive && y < 0)
        repeatDrag(dragBelowKey, dragAboveKey, dragHandlers.below);
}

void CompoButton::repeatDrag(const char* key, const char* otherKey, const std::function<void(bool)>& handler)
{
    // A timer that already runs is left alone, since restarting it at each move would keep putting
    // off the next call.
    if (getOwner()->isScheduled(key))
        return;
    getOwner()->unschedule(otherKey);
    getOwner()->schedule([handler](float) { call(handler, true); }, dragHandlers.interval, key);
}

void CompoButton::endDrag()
{
    // The actions and handlers may remove the button, so both objects are held until the end.
    const RefPtr<CompoButton> self(this);
    const RefPtr<ControlButton> button(static_cast<ControlButton*>(getOwner()));
    button->sendActionsForControlEvents(Control::TouchUpInside);
    dragActive = false;
    // The copy keeps both functions alive while they run, even if one of them leads to new
    // handlers.
    const DragHandlers handlers = dragHandlers;
    for (const auto& [key, handler] : { std::pair(dragAboveKey, handlers.above), std::pair(dragBelowKey, handlers.below) }) {
        // Only a side that was not repeating gets false: after a drag upwards that is below, and
        // after a touch that never left the button it is both.
        const bool wasRepeating = button->isScheduled(key);
        button->unschedule(key);
        if (!wasRepeating)
            call(handler, false);
    }
}

}
