// Moves a node through points at equal distances, so at a constant speed.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/object/geometry.h"

#include <vector>

class BezierEqualPointsAction : public vestra::ActionInterval {
public:
    // The points are in the parent's space; the node may turn to face along the path.
    static BezierEqualPointsAction* create(float duration, const std::vector<vestra::Vec2>& points, bool turnAlongPath);
    bool initWithDuration(float duration, const std::vector<vestra::Vec2>& points, bool turnAlongPath);
    Action* clone() const override { return vestra::cloneOf(*this); }
    void update(float t) override;

private:
    std::vector<vestra::Vec2> points;
    bool turnAlongPath = false;
};
