/*
 * Makes a scene the size of the director's window, with its anchor in the middle but ignored for
 * positioning.
 */
#include "platform/engine/scene/scene.h"

#include "platform/engine/scene/director.h"

namespace vestra {

Scene* Scene::create() { return createWith<Scene>(&Scene::init); }

bool Scene::init()
{
    setIgnoreAnchorPointForPosition(true);
    setAnchorPoint({ 0.5f, 0.5f });
    setContentSize(Director::getInstance()->getWindowSize());
    return true;
}

}
