// Grid neighbours, points and shapes, flight paths.
#pragma once

#include "platform/engine/object/geometry.h"

#include <string>
#include <vector>

namespace vestra {
struct BezierConfig;
}

namespace kivutils {

// Rows grow downwards.
inline vestra::Vec2 up(const vestra::Vec2& cell) { return { cell.x, cell.y - 1 }; }
inline vestra::Vec2 down(const vestra::Vec2& cell) { return { cell.x, cell.y + 1 }; }
inline vestra::Vec2 left(const vestra::Vec2& cell) { return { cell.x - 1, cell.y }; }
inline vestra::Vec2 right(const vestra::Vec2& cell) { return { cell.x + 1, cell.y }; }
inline vestra::Vec2 upLeft(const vestra::Vec2& cell) { return up(left(cell)); }
inline vestra::Vec2 upRight(const vestra::Vec2& cell) { return up(right(cell)); }
inline vestra::Vec2 downLeft(const vestra::Vec2& cell) { return down(left(cell)); }
inline vestra::Vec2 downRight(const vestra::Vec2& cell) { return down(right(cell)); }

bool isPointOnLine(const vestra::Vec2& point, const vestra::Vec2& a, const vestra::Vec2& b); // between the two
bool isPointInPolygon(const vestra::Vec2& point, const std::vector<vestra::Vec2>& polygon); // the border counts

struct BezierParams {
    float sideFactor; // how far the second control point lies aside
    float backFactor; // how far the first lies behind the start
    float alongFactor; // how far the second lies on the way
};

// A path that first sinks back, for the type "Subsidence"; other types leave the control points at (0, 0).
vestra::BezierConfig calBezierConfig(
    const vestra::Vec2& from, const vestra::Vec2& to, const std::string& type, BezierParams* params);

}
