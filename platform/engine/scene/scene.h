// The root of what is on stage.
#pragma once

#include "platform/engine/scene/node.h"

namespace vestra {

class Scene : public Node {
public:
    static Scene* create();
    bool init() override; // as large as the window
};

}
