// How the figures of the lava race move. The targets are in the space of the figure's parent.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/framework/activity_utils.h"

namespace actlib {

void playerJump(vestra::Node* figure, vestra::Vec2 target, Done landed);
void dropPlayer(vestra::Node* figure, vestra::Vec2 target, Done landed);

}
