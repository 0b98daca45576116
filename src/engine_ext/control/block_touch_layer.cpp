#include "src/engine_ext/control/block_touch_layer.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

bool QSBlockTouchLayer::init()
{
    if (!Layer::init())
        return false;
    _registTouch();
    return true;
}

// A listener of its own: the layer's own touch switch does not open the block.
void QSBlockTouchLayer::_registTouch()
{
    auto* listener = vestra::TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [this](vestra::Touch*, vestra::Event*) { return isVisible() && hasVisibleParents(); };
    vestra::Director::getInstance()->getEventDispatcher()->addListener(listener, this);
}
