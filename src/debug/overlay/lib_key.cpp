/*
 * Turns key events into actions on a node inspector and on the scheduler's time scale. Enabling
 * registers the listeners and a per-frame update, then fills a table of shortcuts. Each key event
 * is matched against that table and the set of keys now down: a click shortcut calls back at once,
 * while a press shortcut only raises a flag that update() turns into one call a frame.
 */
#include "src/debug/overlay/lib_key.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

namespace zaroz::libdebug {

using namespace vestra;

const char* const LibKey::help = "R\"( \n"
                                 "opt + shift            切换节点进行选中\n"
                                 "opt + d + 上下左右箭头   移动节点\n"
                                 "opt + d + +/-          缩放节点\n"
                                 "opt + d + h            显示触摸轨迹\n"
                                 "opt + t + +/-          加减速\n"
                                 ")\"\n";

LibKey::~LibKey()
{
    if (!keyboardListener)
        return;
    const Director* director = Director::getInstance();
    // The listeners and the schedule hold a plain this, so they must go before the object does.
    director->getEventDispatcher()->removeEventListener(keyboardListener);
    director->getEventDispatcher()->removeEventListener(touchListener);
    director->getScheduler()->unscheduleUpdate(this);
}

void LibKey::setEnable(bool on)
{
    // A second call must stop here, or the listeners and the shortcuts would all be registered
    // twice.
    if (!on || keyboardListener)
        return;
    keyboardListener = KeyboardListener::create();
    keyboardListener->onKeyPressed = [this](KeyCode key, Event*) { keyDown(key); };
    keyboardListener->onKeyReleased = [this](KeyCode key, Event*) { keyUp(key); };
    touchListener = TouchListener::create();
    touchListener->onTouchBegan = [this](Touch* touch, Event*) {
        // Touches are handed on outside selection too: the inspector remembers the point, but
        // picks a node only while selecting.
        inspector.touchAt(touch->getLocation());
        return true;
    };
    const Director* director = Director::getInstance();
    director->getEventDispatcher()->addListener(keyboardListener, -1);
    director->getEventDispatcher()->addListener(touchListener, -1);
    director->getScheduler()->schedulePerFrame(this, Scheduler::firstPriority + 3, false);
    // Must follow the creation of keyboardListener, since click() and press() drop what they get
    // while it is null.
    listenKeyBoard();
}

void LibKey::click(Keys held, Keys triggers, Callback callback)
{
    if (keyboardListener)
        events.push_back({ .held = std::move(held), .triggers = std::move(triggers), .onClick = std::move(callback) });
}

void LibKey::press(Keys held, Keys triggers, Callback callback)
{
    if (keyboardListener)
        events.push_back({ .held = std::move(held), .triggers = std::move(triggers), .onPress = std::move(callback) });
}

void LibKey::update(float)
{
    for (const EventInfo& event : events) {
        if (event.pressed)
            event.onPress(true);
    }
    // Comes after the shortcuts, so a step they add shows in the same frame.
    inspector.update();
}

void LibKey::listenKeyBoard()
{
    using enum KeyCode;
    // Runs the action on true and ignores false, which keyUp() also sends to a shortcut that never
    // fired when one of its held keys is let go.
    const auto whileDown = [](std::function<void()> act) { return [act](bool down) { down ? act() : void(); }; };
    const auto scale = [&](float step) { return whileDown([this, step] { inspector.scaleTarget(step); }); };
    const auto move = [&](Vec2 step) { return whileDown([this, step] { inspector.moveTarget(step); }); };
    // The factor applies anew in every frame of the press: from speed 1, two frames at 1.3 give
    // 1.69.
    const auto changeSpeed = [&](float factor) {
        Scheduler* scheduler = Director::getInstance()->getScheduler();
        return whileDown([=] { scheduler->setTimeScale(scheduler->getTimeScale() * factor); });
    };

    click({}, { LeftAlt }, [this](bool down) {
        touchListener->setSwallowTouches(down);
        down ? inspector.beginSelecting() : inspector.endSelecting();
    });
    click({ LeftAlt }, { LeftShift }, whileDown([this] { inspector.onChangeNodeToDraw(); }));
    press({ LeftAlt, D }, { Equal }, scale(0.01f));
    press({ LeftAlt, D }, { Minus }, scale(-0.01f));
    press({ LeftAlt, D }, { UpArrow }, move({ 0, 1 }));
    press({ LeftAlt, D }, { DownArrow }, move({ 0, -1 }));
    press({ LeftAlt, D }, { LeftArrow }, move({ -1, 0 }));
    press({ LeftAlt, D }, { RightArrow }, move({ 1, 0 }));
    press({ LeftAlt, T }, { Equal }, changeSpeed(1.3f));
    press({ LeftAlt, T }, { Minus }, changeSpeed(0.7f));
}

void LibKey::keyDown(KeyCode key)
{
    for (EventInfo& event : events) {
        // The held keys must match exactly: with alt, D and T all down, Equal neither scales nor
        // changes the speed.
        if (event.held != heldKeys || !event.triggers.contains(key))
            continue;
        if (event.onClick)
            event.onClick(true);
        // Click shortcuts have no onPress, so their flag stays false and update() passes them by.
        event.pressed = event.onPress != nullptr;
    }
    // Added after the loop, because a trigger does not count among the held keys of its own
    // shortcut.
    heldKeys.insert(key);
}

void LibKey::keyUp(KeyCode key)
{
    // Removed before the loop for the same comparison: letting go of Equal leaves alt and D, which
    // is just what the scale shortcut holds.
    heldKeys.erase(key);
    for (EventInfo& event : events) {
        const bool triggerEnds = event.held == heldKeys && event.triggers.contains(key);
        if (!triggerEnds && !event.held.contains(key))
            continue;
        event.pressed = false;
        if (const Callback& callback = event.onClick ? event.onClick : event.onPress)
            callback(false);
    }
}

}
