// A touch listener for classes that have a method for each of its functions.
#pragma once

#include "platform/engine/input/event.h"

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

}
