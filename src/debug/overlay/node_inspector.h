// Picks the nodes under a point one after another, the deepest first, outlines them, and lets them be moved and scaled.
#pragma once

#include "platform/engine/scene/node.h"

#include <optional>

namespace zaroz::libdebug {

class NodeInspector {
public:
    void beginSelecting() { selecting = true; }
    void touchAt(vestra::Vec2 worldPoint);
    void onChangeNodeToDraw(); // picks the next node under the point
    void endSelecting(); // removes all marks; the scene itself is the target again

    void moveTarget(vestra::Vec2 step) { targetPosition += step; }
    void scaleTarget(float step) { targetScale += vestra::Vec2(step, step); }
    void update(); // every frame: holds the target at its position and scale

private:
    bool pick(vestra::Node* node);
    void setTarget(vestra::Node* node);
    static void restoreAllState();
    static void cleanAllState();

    bool selecting = false;
    std::optional<vestra::Vec2> touchPoint;
    vestra::RefVector<vestra::Node> visited; // since the last touch
    vestra::RefPtr<vestra::Node> target;
    vestra::Vec2 targetPosition, targetScale { 1, 1 };
};

// Offers the root's descendants level by level, from the deepest up, until one is taken.
void getLeaf(vestra::Node* root, const std::function<bool(vestra::Node*, int depth)>& take);
std::vector<vestra::Node*> getNodePath(vestra::Node* node); // the node, its parent, and so on up to the root

// Outlines a node and writes its class on it. Gives the nodes that the outline is made of.
std::vector<vestra::Node*> drawNodeBox(vestra::Node* node, const vestra::Color4F& color, const std::string& name);

}
