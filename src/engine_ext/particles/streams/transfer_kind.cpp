/*
 * Breaks compound values down into basic fields and key arrays, which a derived stream then reads
 * or writes. The same calls run in both directions, so their order and names define the stored
 * form and cannot change on one side alone. After the fields of a value are through, the reading
 * modes repair or rebuild what depends on them.
 */
#include "src/engine_ext/particles/streams/transfer_kind.h"

#include <string>

namespace RRP {

template <typename State> void TransferKind::transferState(State& state)
{
    // The state passes through a local integer; when writing, the assignment back changes nothing.
    auto code = static_cast<int16_t>(state);
    Transfer(code, "minMaxState");
    state = static_cast<State>(code);
}

void TransferKind::Transfer(Vec2& vector, const char* name)
{
    TransferDeepData(name, [&] {
        Transfer(vector.x, "x");
        Transfer(vector.y, "y");
    });
}

void TransferKind::Transfer(Color4B& color, const char* name)
{
    TransferDeepData(name, [&] {
        Transfer(color.r, "r");
        Transfer(color.g, "g");
        Transfer(color.b, "b");
        Transfer(color.a, "a");
    });
}

void TransferKind::Transfer(AnimationCurve& curve, const char* name)
{
    TransferDeepData(name, [&] {
        TransferSTLStyleArray(curve.m_Curve, "m_Curve");
        Transfer(curve.m_PreInfinity, "m_PreInfinity");
        Transfer(curve.m_PostInfinity, "m_PostInfinity");
    });
    // The keys were filled in place without Assign, so a segment cached from the old keys must be
    // dropped here.
    curve.InvalidateCache();
}

void TransferKind::Transfer(MinMaxCurve& curve, const char* name)
{
    TransferDeepData(name, [&] {
        Transfer(curve.scalar, "scalar");
        Transfer(curve.maxCurve, "maxCurve");
        Transfer(curve.minCurve, "minCurve");
        transferState(curve.minMaxState);
    });
    if (mode != Mode::Write)
        curve.BuildCurves();
}

void TransferKind::Transfer(GradientNEW& gradient, const char* name)
{
    const auto numbered = [this](auto& fields, const char* prefix) {
        // The members are named key0, key1 and so on, and all eight entries are transferred
        // whatever the key counts say.
        for (size_t i = 0; i < fields.size(); ++i)
            Transfer(fields[i], (prefix + std::to_string(i)).c_str());
    };
    TransferDeepData(name, [&] {
        numbered(gradient.keys, "key");
        numbered(gradient.colorTimes, "ctime");
        numbered(gradient.alphaTimes, "atime");
        Transfer(gradient.m_NumColorKeys, "m_NumColorKeys");
        Transfer(gradient.m_NumAlphaKeys, "m_NumAlphaKeys");
    });
    // A count above eight would make later loops run past the arrays, so this check must come
    // before the gradient is validated or evaluated.
    if (std::max(gradient.m_NumColorKeys, gradient.m_NumAlphaKeys) > GradientNEW::mostKeys) {
        gradient = {};
        reject();
    }
    // A member missing from JSON reads as 0, so a count can arrive below two; validation turns
    // that into two equal keys.
    if (mode == Mode::ReadJson) {
        gradient.ValidateColorKeys();
        gradient.ValidateAlphaKeys();
    }
}

void TransferKind::Transfer(MinMaxGradient& gradient, const char* name)
{
    TransferDeepData(name, [&] {
        Transfer(gradient.maxGradient, "maxGradient");
        Transfer(gradient.minGradient, "minGradient");
        Transfer(gradient.minColor, "minColor");
        Transfer(gradient.maxColor, "maxColor");
        transferState(gradient.minMaxState);
    });
}

void TransferKind::transferElement(Keyframe& key)
{
    TransferDeepData("data", [&] {
        Transfer(key.time, "time");
        Transfer(key.value, "value");
        Transfer(key.inSlope, "inSlope");
        Transfer(key.outSlope, "outSlope");
    });
}

}
