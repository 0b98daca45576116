// Short ways to write the values of a particle system.
#pragma once

#include "src/engine_ext/particles/values/records.h"

namespace RRP {

// The number travels in the scalar, and the curve beside it holds a single key of value 1.
inline MinMaxCurveData constant(float value) { return { MinMaxCurveState::Constant, value, {}, { { { 0, 1 } } } }; }

inline MinMaxCurveData between(float low, float high)
{
    // The lower bound goes into the first curve and the upper into the second, each as one key at
    // time 0.
    return { MinMaxCurveState::TwoConstants, 1, { { { 0, low } } }, { { { 0, high } } } };
}

inline MinMaxCurveData through(std::vector<Keyframe> keys, float scalar = 1)
{
    return { MinMaxCurveState::Curve, scalar, {}, { std::move(keys) } };
}

inline MinMaxCurveData line(float from, float to)
{
    // The keys lie one second apart, so the difference is also the slope: line(1, -1) gets
    // tangents of -2 and stays straight.
    return through({ { 0, from, to - from, to - from }, { 1, to, to - from, to - from } });
}

inline MinMaxGradientData solid(Color4B color) { return { .maxColor = color }; }

inline MinMaxGradientData fade(vestra::Color3B from, vestra::Color3B to, uint16_t lastAlpha = 255)
{
    // Key times are 16-bit fractions, 65535 being the end.
    const GradientNEWData keys { { { 0, from }, { 65535, to } }, { { 0, 255 }, { 65535, lastAlpha } } };
    return { .maxGradient = keys, .minGradient = keys, .state = MinMaxGradientState::Gradient };
}

inline EmissionData burstOf(uint16_t count, float time = 0) { return { { { time, count } } }; }

}
