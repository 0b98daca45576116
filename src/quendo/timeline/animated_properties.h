// What timelines can change of a node: one table from property name to "set now" and "go there".
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/object/value.h"
#include "src/quendo/timeline/sequence.h"

#include <string>

namespace quendo {

using vestra::ActionInterval;
using vestra::Node;

class KIVAnimationManager;

struct KIVNodePropertyHelper {
    // The way from one keyframe to the next, or what happens when the next one's time has come; null for an unknown
    // property, or one that the node does not have.
    static ActionInterval* getAction(
        KIVAnimationManager* manager, KIVKeyframe* from, KIVKeyframe* to, const std::string& name, Node* node);

    // The object is the sprite frame of a picture.
    static void setAnimatedProperty(
        KIVAnimationManager* manager, const std::string& name, Node* node, const Value& value, Ref* object);
};

Vec2 pointOf(const Value& value); // of a list [x, y]

}
