// Shows the coordinates of the finger beside it, and leaves its trail on the running scene.
#pragma once

#include "platform/engine/scene/node.h"

namespace zaroz::libdebug {

void addCursor(vestra::Node* host); // it works while the host is on stage

}
