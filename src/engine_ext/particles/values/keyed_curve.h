// A curve through keys: cubic Hermite segments, with a wrap mode before the first key and one after the last.
#pragma once

#include "platform/engine/object/matrix.h"
#include "src/engine_ext/particles/math/cubic.h"
#include "src/engine_ext/particles/math/numbers.h"

#include <bit>
#include <vector>

namespace RRP {

template <typename T> struct KeyframeTpl {
    static constexpr T flat = std::bit_cast<T>(std::array<float, sizeof(T) / sizeof(float)> {});

    float time = 0;
    T value {};
    T inSlope = flat, outSlope = flat; // A slope of +infinity makes its segment a step.
    int32_t extra = 0; // It is carried along and never read.
};

// Streams store these codes. Scene files have others, which the two functions below translate.
enum WrapMode : int32_t { PingPong, Repeat, Clamp };
int32_t ToInternalInfinity(int32_t external);
int32_t FromInternalInfinity(int32_t internal);

// T is float, Vec3 or Quaternion. Evaluating writes a cache, so a curve belongs to one thread.
template <typename T> class AnimationCurveTpl {
public:
    using Keyframe = KeyframeTpl<T>;
    static constexpr size_t components = sizeof(T) / sizeof(float);

    // One segment, ready to be evaluated at the times from timeBegin up to, but not including, timeEnd.
    struct Cache {
        float timeBegin = infinity, timeEnd = 0;
        std::array<Cubic, components> coeff {};
    };

    const std::vector<Keyframe>& keys() const { return m_Curve; }
    void Assign(std::vector<Keyframe> ascendingKeys);
    int AddKey(const Keyframe& key); // gives its index, or -1 when that time has a key already
    void RemoveKeys(size_t first, size_t last);
    Range GetRange() const; // of the key times

    void SetPreInfinity(int32_t external);
    void SetPostInfinity(int32_t external);
    int32_t GetPreInfinity() const { return FromInternalInfinity(m_PreInfinity); }
    int32_t GetPostInfinity() const { return FromInternalInfinity(m_PostInfinity); }

    T Evaluate(float time) const;
    T EvaluateClamp(float time) const; // whatever the wrap modes are
    T EvaluateWithoutCache(float time) const;

    float WrapTime(float time) const;
    int FindIndex(float time) const; // of the segment; -1 at and beyond the end keys
    Cache CalculateCacheData(size_t left, size_t right, float timeOffset = 0) const;
    void InvalidateCache() { m_Cache = m_ClampCache = {}; }

private:
    friend class TransferKind;

    std::pair<size_t, size_t> FindIndexForSampling(float time) const;
    T evaluateThrough(Cache& cache, float time, int32_t before, int32_t after) const;

    mutable Cache m_Cache, m_ClampCache;
    std::vector<Keyframe> m_Curve;
    int32_t m_PreInfinity = Clamp, m_PostInfinity = Clamp;
};

using Keyframe = KeyframeTpl<float>;
using AnimationCurve = AnimationCurveTpl<float>;

inline Cubic segmentOf(const AnimationCurve& curve, size_t left) { return curve.CalculateCacheData(left, left + 1).coeff[0]; }

void ScaleCurveValue(AnimationCurve& curve, float factor);
void OffsetCurveValue(AnimationCurve& curve, float offset);
void ScaleCurveTime(AnimationCurve& curve, float factor);
void OffsetCurveTime(AnimationCurve& curve, float offset);

}
