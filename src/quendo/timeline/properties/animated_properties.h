// What timelines can change of a node: one table from property name to "set now" and "go there".
#pragma once

#include "src/quendo/timeline/animation_manager.h"

#include <string>

namespace quendo {

struct KIVNodePropertyHelper {
    // The way from one keyframe to the next, or what happens when the next one's time has come; null for an unknown
    // property, or one that the node does not have. Without a node, for any node.
    static ActionInterval* getAction(
        KIVAnimationManager* manager, KIVKeyframe* from, KIVKeyframe* to, const std::string& name, Node* node);

    // The object is the sprite frame of a picture. Nothing is changed by a null value.
    static void setAnimatedProperty(
        KIVAnimationManager* manager, const std::string& name, Node* node, const Value& value, Ref* object);
};

}
