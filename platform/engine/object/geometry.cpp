/*
 * Defines the named colours and the union of two rectangles.
 */
#include "platform/engine/object/geometry.h"

#include <algorithm>

namespace vestra {

const Color3B Color3B::WHITE { 255, 255, 255 };
const Color3B Color3B::BLACK { 0, 0, 0 };

const Color4B Color4B::WHITE { 255, 255, 255, 255 };
// Opaque, unlike a default Color4B, whose alpha is 0.
const Color4B Color4B::BLACK { 0, 0, 0, 255 };

const Color4F Color4F::RED { 1, 0, 0, 1 };
const Color4F Color4F::GREEN { 0, 1, 0, 1 };
const Color4F Color4F::BLUE { 0, 0, 1, 1 };
const Color4F Color4F::YELLOW { 1, 1, 0, 1 };
const Color4F Color4F::BLACK { 0, 0, 0, 1 };
const Color4F Color4F::WHITE { 1, 1, 1, 1 };
const Color4F Color4F::GRAY { 0.5f, 0.5f, 0.5f, 1 };

Rect Rect::unionWithRect(const Rect& other) const
{
    // Spans 0 to 2 and 5 to 6 give left 0 and width 6. An empty rectangle still counts with its
    // origin, so a union with a default one reaches to 0,0.
    float left = std::min(getMinX(), other.getMinX());
    float bottom = std::min(getMinY(), other.getMinY());
    return { left, bottom, std::max(getMaxX(), other.getMaxX()) - left, std::max(getMaxY(), other.getMaxY()) - bottom };
}

}
