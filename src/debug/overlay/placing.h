// Finding, placing and shielding the overlay's nodes.
#pragma once

#include "platform/engine/scene/scene.h"

#include <limits>

namespace zaroz::libdebug {

inline constexpr int topmost = std::numeric_limits<int>::max();

vestra::Scene* getVisualScene(); // the one about to show, else the running one; may be null
vestra::Vec2 posInVisibleSize(float percentX, float percentY);
vestra::Size visualInSize(vestra::Node* node, vestra::Size most); // scales the node down to fit, and gives its new size
bool isTouchInNode(const vestra::Node* node, vestra::Vec2 worldPoint);

// Puts the node where it was last dragged to under this name, and lets it be dragged.
void dragMove(vestra::Node* node, const std::string& name, std::function<void()> onMoved = {});

enum class ShieldPos {
    Top = 1, // stops all touches on the node
    Bottom = 2, // stops those that none of its children takes
};
void addShield(vestra::Node* node, ShieldPos position);

}
