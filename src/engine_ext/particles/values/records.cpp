/*
 * Converts curves, gradients and bursts between their scene-file records and the run-time values.
 * Reading cuts lists down to the fixed run-time capacity and rebuilds what is derived, such as a
 * curve's polynomials. Writing gives back only the entries in use and leaves derived data out.
 */
#include "src/engine_ext/particles/values/records.h"

namespace RRP {

namespace {

void TransferAnimationCurveFromData(AnimationCurve& curve, const AnimationCurveData& data, MinMaxCurveState state)
{
    std::vector<Keyframe> keys = data.keys;
    // Only the first key counts for a constant. An empty list grows to one default key, whose
    // value is 0.
    if (state == MinMaxCurveState::TwoConstants)
        keys.resize(1);
    curve.Assign(std::move(keys));
    curve.SetPreInfinity(data.preInfinity);
    curve.SetPostInfinity(data.postInfinity);
}

AnimationCurveData TransferAnimationCurveToData(const AnimationCurve& curve)
{
    // The getters translate the wrap modes back to the codes of scene files.
    return { curve.keys(), curve.GetPreInfinity(), curve.GetPostInfinity() };
}

void TransferGradientNEWFromData(GradientNEW& gradient, const GradientNEWData& data)
{
    // The limit applies before the cast, since 256 keys would otherwise become a count of 0.
    gradient.m_NumColorKeys = static_cast<uint8_t>(std::min(data.colorKeys.size(), GradientNEW::mostKeys));
    for (size_t i = 0; i < gradient.m_NumColorKeys; ++i) {
        // Colour key i and alpha key i share a slot but have separate times. Colours go first
        // because this line sets the slot's alpha to 0, which would wipe out alphas written
        // earlier.
        gradient.keys[i] = Color4B(data.colorKeys[i].color, 0);
        gradient.colorTimes[i] = data.colorKeys[i].time;
    }
    gradient.m_NumAlphaKeys = static_cast<uint8_t>(std::min(data.alphaKeys.size(), GradientNEW::mostKeys));
    for (size_t i = 0; i < gradient.m_NumAlphaKeys; ++i) {
        gradient.keys[i].a = static_cast<uint8_t>(data.alphaKeys[i].alpha);
        gradient.alphaTimes[i] = data.alphaKeys[i].time;
    }
}

GradientNEWData TransferGradientNEWToData(const GradientNEW& gradient)
{
    GradientNEWData data;
    for (size_t i = 0; i < gradient.m_NumColorKeys; ++i)
        data.colorKeys.push_back({ gradient.colorTimes[i], { gradient.keys[i].r, gradient.keys[i].g, gradient.keys[i].b } });
    for (size_t i = 0; i < gradient.m_NumAlphaKeys; ++i)
        data.alphaKeys.push_back({ gradient.alphaTimes[i], gradient.keys[i].a });
    return data;
}

}

void TransferFromData(MinMaxCurve& curve, const MinMaxCurveData& data)
{
    curve.scalar = data.scalar;
    curve.minMaxState = data.state;
    TransferAnimationCurveFromData(curve.maxCurve, data.maxCurve, data.state);
    TransferAnimationCurveFromData(curve.minCurve, data.minCurve, data.state);
    // This comes last because it reads the scalar, the state and both curves set above.
    curve.BuildCurves();
}

void TransferFromData(MinMaxGradient& gradient, const MinMaxGradientData& data)
{
    TransferGradientNEWFromData(gradient.maxGradient, data.maxGradient);
    TransferGradientNEWFromData(gradient.minGradient, data.minGradient);
    gradient.minColor = data.minColor;
    gradient.maxColor = data.maxColor;
    gradient.minMaxState = data.state;
}

void TransferFromData(Bursts& bursts, const EmissionData& data)
{
    bursts.m_BurstCount = static_cast<uint8_t>(std::min(data.bursts.size(), bursts.slots.size()));
    // Of six bursts the first four are copied. Slots past the count keep their old contents, which
    // inUse() leaves out.
    std::copy_n(data.bursts.begin(), bursts.m_BurstCount, bursts.slots.begin());
}

MinMaxCurveData TransferToData(const MinMaxCurve& curve)
{
    // The order follows the record's members: the lower curve comes first here, but the upper
    // gradient does in the function below. Both are of one type, so the compiler would accept a
    // swap.
    return { curve.minMaxState, curve.scalar, TransferAnimationCurveToData(curve.minCurve),
        TransferAnimationCurveToData(curve.maxCurve) };
}

MinMaxGradientData TransferToData(const MinMaxGradient& gradient)
{
    return { TransferGradientNEWToData(gradient.maxGradient), TransferGradientNEWToData(gradient.minGradient), gradient.minColor,
        gradient.maxColor, gradient.minMaxState };
}

EmissionData TransferToData(const Bursts& bursts) { return { { bursts.inUse().begin(), bursts.inUse().end() } }; }

}
