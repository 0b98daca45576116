/*
 * Makes the three kinds of listeners and hands them out autoreleased: whoever wants to keep one
 * must hold a reference, as the dispatcher does for those added to it.
 */
#include "platform/engine/input/event.h"

namespace vestra {

CustomEventListener* CustomEventListener::create(const std::string& eventName, Callback callback)
{
    auto* listener = new CustomEventListener;
    listener->eventName = eventName;
    listener->callback = std::move(callback);
    listener->autorelease();
    return listener;
}

TouchListener* TouchListener::create()
{
    auto* listener = new TouchListener;
    listener->autorelease();
    return listener;
}

KeyboardListener* KeyboardListener::create()
{
    auto* listener = new KeyboardListener;
    listener->autorelease();
    return listener;
}

}
