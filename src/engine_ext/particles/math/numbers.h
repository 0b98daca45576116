// Small arithmetic that the particle code shares. The order of the single-precision steps is part of each effect's look.
#pragma once

#include "platform/engine/object/geometry.h"

#include <algorithm>
#include <limits>

namespace RRP {

using vestra::Color4B;
using vestra::Vec2;
using vestra::Vec3;

inline constexpr float infinity = std::numeric_limits<float>::infinity();
inline constexpr float fullTurn = 6.2831855f;
inline constexpr float shortestDirection = 1.1920929e-07f;

inline float lerp(float from, float to, float share) { return to * share + (1 - share) * from; }
inline Vec3 LerpV(Vec3 from, Vec3 to, float share) { return from * (1 - share) + to * share; }

// Both turn NaN into 0, so that a damaged setting never becomes an index.
inline float atLeastZero(float value) { return value > 0 ? value : 0; }
inline float clamp01(float value) { return value > 0 ? (value < 1 ? value : 1) : 0; }

// Rounds toward zero and saturates at the limits of the integer.
inline int32_t truncated(float value)
{
    if (value >= 2147483648.f)
        return std::numeric_limits<int32_t>::max();
    return std::isnan(value) ? 0 : static_cast<int32_t>(std::max(value, -2147483648.f));
}

// The share of a span of time that has passed. A span without length is always at its start.
inline float shareOf(float time, float length) { return length != 0 ? time / length : 0; }

inline Vec3 scaled(Vec3 vector, Vec3 factors) { return { vector.x * factors.x, vector.y * factors.y, vector.z * factors.z }; }
inline Vec3 divided(Vec3 vector, Vec3 by) { return { vector.x / by.x, vector.y / by.y, vector.z / by.z }; }
inline Vec3 divided(Vec3 vector, float by) { return { vector.x / by, vector.y / by, vector.z / by }; }
inline Vec3 lowest(Vec3 a, Vec3 b) { return { std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z) }; }
inline Vec3 highest(Vec3 a, Vec3 b) { return { std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z) }; }
inline bool isAllBelow(Vec3 a, Vec3 b) { return a.x < b.x && a.y < b.y && a.z < b.z; }

// The unit vector, or the zero vector for one that is too short to have a direction.
inline Vec3 directionOf(Vec3 vector)
{
    const float length = vector.length();
    return length > shortestDirection ? divided(vector, length) : Vec3();
}

struct Range {
    float min = 0, max = 0;
};

inline void CalculateMinMax(Range& range, float value) { range = { std::min(range.min, value), std::max(range.max, value) }; }

}
