// Curves, gradients and bursts as scene files give them, and their conversion to and from the run-time values.
#pragma once

#include "src/engine_ext/particles/values/gradient.h"
#include "src/engine_ext/particles/values/min_max_curve.h"

namespace RRP {

using KeyframeData = Keyframe;

struct AnimationCurveData {
    std::vector<KeyframeData> keys;
    int32_t preInfinity = 0, postInfinity = 0; // 2 repeats, 4 goes back and forth, anything else clamps
};

struct MinMaxCurveData {
    MinMaxCurveState state = MinMaxCurveState::Constant;
    float scalar = 0;
    AnimationCurveData minCurve, maxCurve;
};

struct GradientNEWData {
    struct ColorKey {
        uint16_t time;
        vestra::Color3B color;
    };
    struct AlphaKey {
        uint16_t time, alpha;
    };
    std::vector<ColorKey> colorKeys;
    std::vector<AlphaKey> alphaKeys;
};

struct MinMaxGradientData {
    GradientNEWData maxGradient, minGradient;
    Color4B minColor, maxColor;
    MinMaxGradientState state = MinMaxGradientState::Color;
};

struct Burst {
    float time = 0; // in seconds from the start of the cycle
    uint16_t count = 30;
};

struct EmissionData {
    std::vector<Burst> bursts;
};

// An emitter's bursts at run time.
struct Bursts {
    std::array<Burst, 4> slots;
    uint8_t m_BurstCount = 0;

    std::span<const Burst> inUse() const { return { slots.data(), std::min<size_t>(m_BurstCount, slots.size()) }; }
};

// What does not fit is left out: the ninth key of a gradient, the fifth burst.
void TransferFromData(MinMaxCurve& curve, const MinMaxCurveData& data);
void TransferFromData(MinMaxGradient& gradient, const MinMaxGradientData& data);
void TransferFromData(Bursts& bursts, const EmissionData& data);

MinMaxCurveData TransferToData(const MinMaxCurve& curve);
MinMaxGradientData TransferToData(const MinMaxGradient& gradient);
EmissionData TransferToData(const Bursts& bursts);

}
