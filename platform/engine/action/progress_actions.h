// Actions of progress timers, in percent.
#pragma once

#include "platform/engine/action/interval_actions.h"

namespace vestra {

class ProgressTo : public PropertyAction<float> {
public:
    static ProgressTo* create(float duration, float percentage);
    Action* clone() const override { return cloneOf(*this); }

protected:
    float read(Node* node) const override;
    void write(Node* node, const float& percentage) const override;
};

class ProgressFromTo : public ProgressTo {
public:
    static ProgressFromTo* create(float duration, float fromPercentage, float toPercentage);
    Action* clone() const override { return cloneOf(*this); }

protected:
    // Ignores what the node shows: from 20 to 80, update(0.5) writes 50 even if the timer stood at
    // 90.
    float read(Node*) const override { return start; }

private:
    // Kept apart from `from`, which startWithTarget() overwrites with the result of read().
    float start = 0;
};

}
