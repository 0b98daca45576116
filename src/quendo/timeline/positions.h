// How scene files write places and sizes: in points, or in shares of what surrounds the node, from any corner.
#pragma once

#include "platform/engine/object/geometry.h"

namespace quendo {

enum class PositionUnit { Points, UIPoints, Percent };
enum class PositionReferenceCorner { BottomLeft, TopLeft, TopRight, BottomRight };
enum class SizeUnit { Points, UIPoints, Percent, InsetPoints, InsetUIPoints };

float getResolutionScale(); // 1 at first, the same for all readers
void setResolutionScale(float scale);

// Codes as they stand in the files; unknown units give 0, unknown corners the lower left.
vestra::Vec2 getAbsolutePosition(
    float scale, const vestra::Vec2& point, int corner, int xUnit, int yUnit, const vestra::Size& container);
vestra::Size getAbsoluteSize(float scale, const vestra::Size& size, int widthUnit, int heightUnit, const vestra::Size& container);

// The older form, with one code for corner and unit.
vestra::Vec2 getAbsolutePosition(const vestra::Vec2& point, int positionType, const vestra::Size& container);

}
