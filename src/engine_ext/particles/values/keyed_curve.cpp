/*
 * Evaluates curves made of cubic segments between keys, for floats, vectors and rotations, one
 * component at a time. Evaluate and EvaluateClamp first try the segment they cached last, and
 * replace it when the time has left it. EvaluateWithoutCache works directly on the keys and also
 * serves ping-pong and curves of fewer than two keys. Code that changes keys or wrap modes has to
 * call InvalidateCache. The caches change inside const methods, so threads must not evaluate one
 * curve object at the same time.
 */
#include "src/engine_ext/particles/values/keyed_curve.h"

namespace RRP {

namespace {

enum ExternalWrapMode { ExternalRepeat = 2, ExternalPingPong = 4, ExternalClamp = 8 };

// The bit cast needs a T that consists of floats and nothing else.
template <typename T> using Components = std::array<float, sizeof(T) / sizeof(float)>;
template <typename T> Components<T> componentsOf(const T& value) { return std::bit_cast<Components<T>>(value); }

// A vector steps in each component by itself, but a rotation only as a whole.
template <typename T> bool isStepped(const KeyframeTpl<T>& left, const KeyframeTpl<T>& right, size_t component)
{
    const Components<T> out = componentsOf(left.outSlope), in = componentsOf(right.inSlope);
    // One infinite slope in any component, on either side, holds the whole rotation; mixing held
    // and blended components would distort it.
    if constexpr (std::is_same_v<T, vestra::Quaternion>)
        return std::ranges::count(out, infinity) + std::ranges::count(in, infinity) > 0;
    return out[component] == infinity || in[component] == infinity;
}

// Rounding down makes times before the start wrap forward: -0.5 with a length of 2 gives 1.5. The
// length must not be 0.
float repeated(float time, float length) { return time - std::floor(time / length) * length; }

// The keys go back through Assign, which drops the cache but does not sort, so a change must keep
// the times ascending.
template <typename Change> void changeKeys(AnimationCurve& curve, Change change)
{
    std::vector<Keyframe> keys = curve.keys();
    std::ranges::for_each(keys, change);
    curve.Assign(std::move(keys));
}

}

int32_t ToInternalInfinity(int32_t external)
{
    // An unknown code becomes Clamp, and so comes back from FromInternalInfinity as 8.
    return external == ExternalRepeat ? Repeat : external == ExternalPingPong ? PingPong : Clamp;
}

int32_t FromInternalInfinity(int32_t internal)
{
    return internal == Repeat ? ExternalRepeat : internal == PingPong ? ExternalPingPong : ExternalClamp;
}

template <typename T> void AnimationCurveTpl<T>::Assign(std::vector<Keyframe> ascendingKeys)
{
    m_Curve = std::move(ascendingKeys);
    InvalidateCache();
}

template <typename T> int AnimationCurveTpl<T>::AddKey(const Keyframe& key)
{
    InvalidateCache();
    const auto place = std::ranges::lower_bound(m_Curve, key.time, {}, &Keyframe::time);
    // A second key at the same time is refused and the existing one stays.
    if (place != m_Curve.end() && place->time == key.time)
        return -1;
    const auto index = static_cast<int>(place - m_Curve.begin());
    m_Curve.insert(place, key);
    return index;
}

template <typename T> void AnimationCurveTpl<T>::RemoveKeys(size_t first, size_t last)
{
    // The range is half open: `last` itself is not removed.
    m_Curve.erase(m_Curve.begin() + first, m_Curve.begin() + last);
    InvalidateCache();
}

template <typename T> Range AnimationCurveTpl<T>::GetRange() const
{
    // An empty curve gives an inverted range, which contains no time.
    return m_Curve.empty() ? Range { infinity, -infinity } : Range { m_Curve.front().time, m_Curve.back().time };
}

template <typename T> void AnimationCurveTpl<T>::SetPreInfinity(int32_t external)
{
    m_PreInfinity = ToInternalInfinity(external);
    InvalidateCache();
}

template <typename T> void AnimationCurveTpl<T>::SetPostInfinity(int32_t external)
{
    m_PostInfinity = ToInternalInfinity(external);
    InvalidateCache();
}

template <typename T> T AnimationCurveTpl<T>::Evaluate(float time) const
{
    return evaluateThrough(m_Cache, time, m_PreInfinity, m_PostInfinity);
}

template <typename T> T AnimationCurveTpl<T>::EvaluateClamp(float time) const
{
    // Clamping has its own cache, because a segment cached for a repeated cycle would give wrong
    // values past the ends here.
    return evaluateThrough(m_ClampCache, time, Clamp, Clamp);
}

template <typename T> T AnimationCurveTpl<T>::evaluateThrough(Cache& cache, float time, int32_t before, int32_t after) const
{
    // The cached span is in unwrapped time, so a hit needs neither wrapping nor a search. Put this
    // way, the test also treats NaN as a miss.
    if (!(cache.timeBegin <= time && time < cache.timeEnd)) {
        if (m_Curve.size() < 2)
            return EvaluateWithoutCache(time);
        const auto [first, last] = GetRange();
        float inside = time;
        // The time of the last key already counts as outside, so Repeat begins its next cycle
        // there.
        if (time >= last || time < first) {
            const int32_t mode = time >= last ? after : before;
            // Every other ping-pong cycle runs backwards, which the cached forward segment cannot
            // express.
            if (mode == PingPong)
                return EvaluateWithoutCache(time);
            // Keys that span no time are treated like Clamp, since repeating them would divide by
            // zero.
            if (mode != Repeat || first == last)
                return time >= last ? m_Curve.back().value : m_Curve.front().value;
            inside = first + repeated(time - first, last - first);
        }
        const auto [left, right] = FindIndexForSampling(inside);
        // The offset moves the segment to the cycle in which it was asked for. With keys at 0 and
        // 2 and a time of 5, `inside` is 1, the offset is 4 and the cache covers 4 to 6.
        cache = CalculateCacheData(left, right, time - inside);
    }
    Components<T> value;
    for (size_t i = 0; i < components; ++i)
        value[i] = cache.coeff[i](time - cache.timeBegin);
    return std::bit_cast<T>(value);
}

template <typename T> T AnimationCurveTpl<T>::EvaluateWithoutCache(float time) const
{
    if (m_Curve.size() < 2)
        return m_Curve.empty() ? Keyframe::flat : m_Curve.front().value;
    const float inside = WrapTime(time);
    const auto [leftIndex, rightIndex] = FindIndexForSampling(inside);
    const Keyframe &left = m_Curve[leftIndex], &right = m_Curve[rightIndex];
    const float dx = right.time - left.time;
    // At or after the last key both indexes are the same, so there is no segment to divide by.
    if (dx == 0)
        return left.value;

    // A cubic Hermite blend over u from 0 to 1. The slopes are per unit of time and are therefore
    // multiplied by dx. A stepped component keeps the left value.
    const float u = (inside - left.time) / dx, u2 = u * u, u3 = u2 * u;
    Components<T> value = componentsOf(left.value);
    for (size_t i = 0; i < components; ++i) {
        if (isStepped(left, right, i))
            continue;
        const float leaving = dx * componentsOf(left.outSlope)[i], arriving = dx * componentsOf(right.inSlope)[i];
        value[i] = (2 * u3 - 3 * u2 + 1) * value[i] + (u3 - 2 * u2 + u) * leaving + (u3 - u2) * arriving
            + (-2 * u3 + 3 * u2) * componentsOf(right.value)[i];
    }
    return std::bit_cast<T>(value);
}

template <typename T> float AnimationCurveTpl<T>::WrapTime(float time) const
{
    const auto [first, last] = GetRange();
    if (m_Curve.empty() || (first <= time && time <= last))
        return time;
    const float length = last - first;
    const int32_t mode = time < first ? m_PreInfinity : m_PostInfinity;
    if (mode == Repeat && length > 0)
        return first + repeated(time - first, length);
    // The time is folded back at each end: with keys at 0 and 2, a time of 3.5 gives 2 - |3.5 - 2|
    // = 0.5.
    if (mode == PingPong && length > 0)
        return first + (length - std::abs(repeated(time - first, 2 * length) - length));
    return time < first ? first : last;
}

template <typename T> int AnimationCurveTpl<T>::FindIndex(float time) const
{
    if (!(GetRange().min < time && time < GetRange().max))
        return -1;
    // A time exactly on a key yields the segment that ends there, whereas FindIndexForSampling
    // yields the one that starts there. For keys at 0, 1 and 2, a time of 1 gives 0 here.
    return static_cast<int>(std::ranges::lower_bound(m_Curve, time, {}, &Keyframe::time) - m_Curve.begin()) - 1;
}

// Both indexes are valid even when the time is NaN or the keys are out of order.
template <typename T> std::pair<size_t, size_t> AnimationCurveTpl<T>::FindIndexForSampling(float time) const
{
    // Counts the keys up to the time. None gives the first key twice and all of them the last key
    // twice; the curve must not be empty.
    const size_t later = std::ranges::upper_bound(m_Curve, time, {}, &Keyframe::time) - m_Curve.begin();
    return { std::max<size_t>(later, 1) - 1, std::min(later, m_Curve.size() - 1) };
}

template <typename T> auto AnimationCurveTpl<T>::CalculateCacheData(size_t leftIndex, size_t rightIndex, float timeOffset) const
    -> Cache
{
    const Keyframe &left = m_Curve[leftIndex], &right = m_Curve[rightIndex];
    Cache cache { left.time + timeOffset, right.time + timeOffset };
    // The lower bound keeps keys that share a time from causing a division by zero.
    const float dx = std::max(right.time - left.time, 0.0001f);
    for (size_t i = 0; i < components; ++i) {
        const float start = componentsOf(left.value)[i], dy = componentsOf(right.value)[i] - start;
        const float m1 = componentsOf(left.outSlope)[i], m2 = componentsOf(right.inSlope)[i];
        if (isStepped(left, right, i))
            cache.coeff[i] = { .d = start };
        else
            cache.coeff[i] = { (dx * m1 + dx * m2 - dy - dy) / (dx * dx) / dx,
                (dy + 2 * dy - dx * m1 - dx * m1 - dx * m2) / (dx * dx), m1, start };
    }
    return cache;
}

// The member templates are defined in this source file, so a curve of another type needs its own
// line here to link.
template class AnimationCurveTpl<float>;
template class AnimationCurveTpl<Vec3>;
template class AnimationCurveTpl<vestra::Quaternion>;

void ScaleCurveValue(AnimationCurve& curve, float factor)
{
    changeKeys(curve, [=](Keyframe& key) {
        // The slopes scale with the values; a positive factor leaves an infinite slope infinite,
        // so steps survive.
        key = { key.time, key.value * factor, key.inSlope * factor, key.outSlope * factor, key.extra };
    });
}

void OffsetCurveValue(AnimationCurve& curve, float offset)
{
    changeKeys(curve, [=](Keyframe& key) { key.value += offset; });
}

void ScaleCurveTime(AnimationCurve& curve, float factor)
{
    changeKeys(curve, [=](Keyframe& key) {
        // Stretching time flattens the curve: a factor of 2 turns a slope of 3 into 1.5. The
        // factor must be positive, as 0 would divide by zero and a negative one would reverse the
        // keys.
        key = { key.time * factor, key.value, key.inSlope / factor, key.outSlope / factor, key.extra };
    });
}

void OffsetCurveTime(AnimationCurve& curve, float offset)
{
    // Moving every key by the same amount leaves order and slopes as they are.
    changeKeys(curve, [=](Keyframe& key) { key.time += offset; });
}

}
