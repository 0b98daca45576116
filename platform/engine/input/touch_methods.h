// Touch listeners for classes that have a method for each of their functions.
#pragma once

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

namespace vestra {

// The receiver must outlive the listener, or remove it.
template <typename Receiver> TouchListener* listenWithMethodsOf(Receiver* receiver)
{
    TouchListener* listener = TouchListener::create();
    listener->onTouchBegan = [receiver](Touch* touch, Event* event) { return receiver->onTouchBegan(touch, event); };
    listener->onTouchMoved = [receiver](Touch* touch, Event* event) { receiver->onTouchMoved(touch, event); };
    listener->onTouchEnded = [receiver](Touch* touch, Event* event) { receiver->onTouchEnded(touch, event); };
    listener->onTouchCancelled = [receiver](Touch* touch, Event* event) { receiver->onTouchCancelled(touch, event); };
    return listener;
}

// Turns the touches of such a node on or off; `listener` is there while they are on.
template <typename Node> void switchTouches(Node* node, RefPtr<TouchListener>& listener, bool on, bool swallows)
{
    if (on == static_cast<bool>(listener))
        return;
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    if (on) {
        listener = listenWithMethodsOf(node);
        listener->setSwallowTouches(swallows);
        dispatcher->addListener(listener, node);
    } else {
        dispatcher->removeEventListener(listener);
        listener = nullptr;
    }
}

}
