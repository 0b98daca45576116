// From where the window is seen. Only the direction counts: the projection has no perspective.
#pragma once

#include "platform/engine/scene/director.h"

namespace vestra {

class Camera {
public:
    static Camera* getDefault()
    {
        static Camera camera;
        return &camera;
    }

    Vec3 getPosition() const
    {
        const Size window = Director::getInstance()->getWindowSize();
        return { window.width / 2, window.height / 2, window.height };
    }
};

}
