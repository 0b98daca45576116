// The eases that timelines name by number and scripts by name.
#pragma once

#include "platform/engine/action/ease_actions.h"

#include <array>
#include <string>

namespace quendo {

using vestra::ActionInterval;

// Shows the end value from the first moment on.
class KIVEaseInstant : public vestra::ActionEase {
public:
    static KIVEaseInstant* create(ActionInterval* inner) { return vestra::makeEase<KIVEaseInstant>(inner); }
    Action* clone() const override { return create(inner); }
    Action* reverse() const override { return create(dynamic_cast<ActionInterval*>(inner->reverse())); }
    void update(float t) override { inner->update(t < 0 ? 0 : 1); }
};

// Along a cubic Bezier curve from (0, 0) to (1, 1): time to the right, progress upwards.
class EaseBezierByTimeAction : public vestra::ActionEase {
public:
    static EaseBezierByTimeAction* create(ActionInterval* inner) { return vestra::makeEase<EaseBezierByTimeAction>(inner); }
    virtual void setBezierParamer(float x1, float y1, float x2, float y2) { points = { x1, y1, x2, y2 }; }
    Action* clone() const override;
    Action* reverse() const override;
    void update(float t) override;

private:
    std::array<float, 4> points {};
};

// The code that a keyframe stores for a script's name, "EaseSineOut"; an unknown name is linear.
int easingCode(const std::string& scriptName);

// The action eased by a keyframe's code; a sequence and an unknown code leave it as it is.
ActionInterval* getEaseAction(ActionInterval* action, int code, const std::array<float, 4>& options);

}

struct BTCurveActionFactory {
    // The action eased by a name like "EaseSineOut"; an unknown name leaves it as it is. The parameter is a rate or a
    // period; 0 takes the usual one.
    static vestra::ActionInterval* createEaseAction(vestra::ActionInterval* action, const std::string& name, float parameter);
};
