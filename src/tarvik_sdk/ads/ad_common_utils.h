// Small helpers of the ad system: the time, and whether a touch hits a node.
#pragma once

#include "platform/base/clock.h"
#include "platform/engine/scene/node.h"

namespace ad {

struct AdCommonUtils {
    static int64_t millisecondNow() { return os::clock::milliseconds(); }

    static bool isTouchInNode(const vestra::Touch* touch, const vestra::Node* node)
    {
        return vestra::Rect({}, node->getBoundingBox().size).containsPoint(node->touchToNodeSpace(touch));
    }
};

}
