/*
 * Converts the places and sizes stored in scene files into points within a container. In the newer
 * form each axis is first converted by its own unit, and the finished point is then mirrored to
 * the corner it was measured from; the older form packs corner and unit into one code. Both share
 * one resolution scale, which is read at the moment of conversion, so a change affects later
 * results only.
 */
#include "src/quendo/timeline/positions.h"

#include <cmath>

using vestra::Size;
using vestra::Vec2;

namespace quendo {

namespace {

float resolutionScale = 1;

// Shares ignore both scales: 25 percent of an extent of 200 is 50 whatever the resolution.
float coordinate(float scale, float value, int unit, float extent)
{
    switch (static_cast<PositionUnit>(unit)) {
    case PositionUnit::Points: return value * resolutionScale;
    case PositionUnit::UIPoints: return value * scale * resolutionScale;
    case PositionUnit::Percent: return value * extent / 100;
    default: return 0;
    }
}

float dimension(float scale, float value, int unit, float extent)
{
    switch (static_cast<SizeUnit>(unit)) {
    case SizeUnit::Points: return value * resolutionScale;
    case SizeUnit::UIPoints: return value * resolutionScale * scale;
    case SizeUnit::Percent: return value * extent / 100;
    // Insets say what is left free, not what is filled: 10 at a resolution scale of 2 in an extent
    // of 200 leaves 180. An inset larger than the extent gives a negative size.
    case SizeUnit::InsetPoints: return extent - value * resolutionScale;
    case SizeUnit::InsetUIPoints: return extent - value * resolutionScale * scale;
    default: return 0;
    }
}

// Expects a point already in points, as distances from the named corner: (10, 20) from the top
// right of a 100 by 50 container becomes (90, 30).
Vec2 fromCorner(Vec2 point, int corner, const Size& container)
{
    switch (static_cast<PositionReferenceCorner>(corner)) {
    case PositionReferenceCorner::TopLeft: return { point.x, container.height - point.y };
    case PositionReferenceCorner::TopRight: return { container.width - point.x, container.height - point.y };
    case PositionReferenceCorner::BottomRight: return { container.width - point.x, point.y };
    default: return point;
    }
}

}

float getResolutionScale() { return resolutionScale; }

void setResolutionScale(float scale) { resolutionScale = scale; }

Vec2 getAbsolutePosition(float scale, const Vec2& point, int corner, int xUnit, int yUnit, const Size& container)
{
    const Vec2 converted { coordinate(scale, point.x, xUnit, container.width),
        coordinate(scale, point.y, yUnit, container.height) };
    return fromCorner(converted, corner, container);
}

Size getAbsoluteSize(float scale, const Size& size, int widthUnit, int heightUnit, const Size& container)
{
    return { dimension(scale, size.width, widthUnit, container.width),
        dimension(scale, size.height, heightUnit, container.height) };
}

Vec2 getAbsolutePosition(const Vec2& point, int positionType, const Size& container)
{
    // Codes below these, from 0 to 3, are the corners of PositionReferenceCorner.
    constexpr int percent = 4, scaled = 5;
    // Fractions are dropped towards zero: 33 percent of 50 is 16.5 and gives 16. The newer form
    // keeps them.
    if (positionType == percent)
        return { std::trunc(container.width * point.x / 100), std::trunc(container.height * point.y / 100) };
    if (positionType == scaled)
        return point * resolutionScale;
    // Corner codes take the point as it stands, without the resolution scale; codes outside the
    // range give the origin.
    return positionType >= 0 && positionType < percent ? fromCorner(point, positionType, container) : Vec2();
}

}
