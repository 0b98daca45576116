// Lets a label count from one number to another.
#pragma once

#include "platform/engine/action/action.h"

namespace kivaction {

// Adds the same amount each frame, whatever time has passed, and ends on the exact number.
class LbNumberIncrease : public vestra::ActionInterval {
public:
    static LbNumberIncrease* create(float duration, int start, int end);
    bool init(float duration, int start, int end);

    void startWithTarget(vestra::Node* target) override;
    void stop() override;
    void update(float t) override;

private:
    void show(int number);

    int start = 0, end = 0;
    float perFrame = 0;
    int frames = 0; // since the last stop
};

}
