// A node's place in the world, and giving it a new parent. Its actions and timers go on, unless it is cleaned up on the way.
#pragma once

#include "platform/engine/scene/node.h"

namespace kivutils {

// The origin for a node that is missing or has no parent.
inline vestra::Vec2 worldPosition(const vestra::Node* node)
{
    return node && node->getParent() ? node->getParent()->convertToWorldSpace(node->getPosition()) : vestra::Vec2();
}

inline void changeNodeParent(vestra::Node* node, vestra::Node* newParent, const vestra::Vec2& position, bool cleanup = false)
{
    if (!node || !newParent)
        return;
    const vestra::RefPtr<vestra::Node> kept(node);
    if (node->getParent())
        node->removeFromParentAndCleanup(cleanup);
    newParent->addChild(node);
    node->setPosition(position);
}

// The node stays where it is on the screen. Without an old parent it keeps its position.
inline void changeNodeParent(vestra::Node* node, vestra::Node* newParent, bool cleanup = false)
{
    if (!node || !newParent || node->getParent() == newParent)
        return;
    vestra::Vec2 position = node->getPosition();
    if (node->getParent())
        position = newParent->convertToNodeSpace(node->getParent()->convertToWorldSpace(position));
    changeNodeParent(node, newParent, position, cleanup);
}

}
