/*
 * Passes the calls of the host on to one DigGameLayer. It holds the layer weakly, so the scene
 * that contains the layer decides how long it lives.
 */
#include "src/activity_lib/dig/dig_system.h"

namespace actlib {

void DigSystem::createGame(const std::string& levelFile, bool isRandomPosition, bool isCounterShown, bool isShowGuide)
{
    layer = DigGameLayer::create({ levelFile, isRandomPosition, isCounterShown, isShowGuide });
    if (layer)
        layer->setDelegate(delegate);
}

void DigSystem::setParentNode(vestra::Node* parent)
{
    // Keeps the layer alive between leaving one parent and joining the next.
    const vestra::RefPtr<DigGameLayer> kept = layer.get();
    if (!parent || !kept)
        return;
    kept->removeFromParentAndCleanup(false);
    parent->addChild(kept);
    kept->setPosition(parent->getContentSize().width / 2, parent->getContentSize().height / 2);
}

void DigSystem::parentNodeRemoved()
{
    // The member is emptied before the removal, so calls made during it find no level.
    if (DigGameLayer* old = std::exchange(layer, nullptr).get())
        old->removeFromParent();
}

void DigSystem::setPickaxesCount(int count)
{
    // Must be read before the change, as the delegate gets the difference: from 5 to 8 gives 3.
    const int before = getPickaxesCount();
    DigModule::getInstance()->setPickaxesCount(count);
    if (delegate)
        delegate->onPickaxesCountChanged(count - before);
}

}
