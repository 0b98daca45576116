#include "src/kiv_core/shapes.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/node.h"

#include <algorithm>
#include <cmath>

using vestra::Vec2;

namespace kivutils {

bool isPointOnLine(const Vec2& point, const Vec2& a, const Vec2& b)
{
    constexpr float tolerance = 1e-5f;
    auto [left, right] = std::minmax(a.x, b.x);
    auto [bottom, top] = std::minmax(a.y, b.y);
    return point.x >= left && point.x <= right && point.y >= bottom && point.y <= top
        && std::abs((b - a).cross(point - a)) < tolerance;
}

bool isPointInPolygon(const Vec2& point, const std::vector<Vec2>& polygon)
{
    bool inside = false;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vec2& corner = polygon[i];
        const Vec2& previous = polygon[i == 0 ? polygon.size() - 1 : i - 1];
        if (isPointOnLine(point, previous, corner))
            return true;
        if ((corner.y > point.y) != (previous.y > point.y)
            && point.x < corner.x + (previous.x - corner.x) * (point.y - corner.y) / (previous.y - corner.y))
            inside = !inside;
    }
    return inside;
}

vestra::BezierConfig calBezierConfig(const Vec2& from, const Vec2& to, const std::string& type, BezierParams* params)
{
    vestra::BezierConfig config { .endPosition = to, .controlPointCount = 2 };
    const double distance = from.distance(to);
    if (type != "Subsidence")
        return config;
    const Vec2 way = to - from;
    const double across = distance > 0 ? std::abs(way.x) / distance : 0;
    const double upward = std::sqrt(std::max(0.0, 1 - across * across));
    const double signX = way.x > 0 ? 1 : -1;
    const double signY = way.y > 0 ? 1 : -1;
    const double back = params->backFactor * distance;
    const double side = params->sideFactor * distance;
    config.controlPoint1
        = { static_cast<float>(from.x - signX * back * across), static_cast<float>(from.y - signY * back * upward) };
    config.controlPoint2 = { static_cast<float>(from.x + params->alongFactor * way.x + signX * side * upward),
        static_cast<float>(from.y + params->alongFactor * way.y - signY * side * across) };
    return config;
}

}
