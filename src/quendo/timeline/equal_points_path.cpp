/*
 * Spreads the progress evenly over the gaps between the points, sets the target on the straight
 * line between two neighbours, and on request turns it towards the next point.
 */
#include "src/quendo/timeline/equal_points_path.h"

#include "platform/engine/scene/node.h"

#include <algorithm>

using namespace vestra;

namespace {

// Turns the node by less than a full circle, from its place to the point.
void face(Node& node, const Vec2& place, const Vec2& point)
{
    const Node* parent = node.getParent();
    const Vec2 way = parent ? parent->convertToWorldSpace(point) - parent->convertToWorldSpace(place) : Vec2();
    // Without a parent, or once the last point is reached, there is no direction, and the rotation
    // stays.
    if (way == Vec2())
        return;
    const Vec2 direction = way.normalized();
    const float degrees = std::atan2(direction.y, direction.x) * 57.29578f;
    const float current = node.getRotation();
    // The angle is negated because a node's rotation counts clockwise. From 0, a way straight up
    // (90) gives fmod(90) - 180, so -90.
    node.setRotation(current + std::fmod(-degrees - current + 180, 360.f) - 180);
}

}

BezierEqualPointsAction* BezierEqualPointsAction::create(float duration, const std::vector<Vec2>& points, bool turnAlongPath)
{
    return makeAction<BezierEqualPointsAction>(duration, points, turnAlongPath);
}

bool BezierEqualPointsAction::initWithDuration(float duration, const std::vector<Vec2>& newPoints, bool turn)
{
    points = newPoints;
    turnAlongPath = turn;
    return ActionInterval::initWithDuration(duration);
}

void BezierEqualPointsAction::update(float t)
{
    Node* node = getTarget();
    if (!node || points.empty())
        return;
    const int last = static_cast<int>(points.size()) - 1;
    const float along = static_cast<float>(last) * t;
    // With five points, t = 0.6 gives 2.4: index 2 and a share of 0.4. At t = 1 both points are
    // the last one, so an ease that overshoots stays there.
    const int index = std::clamp(static_cast<int>(along), 0, last);
    const Vec2 point = points[index], next = points[std::min(index + 1, last)];
    const float share = along - static_cast<float>(index);
    const Vec2 place = share > 0 ? point + (next - point) * share : point;
    node->setPosition(place);
    if (turnAlongPath)
        face(*node, place, next);
}
