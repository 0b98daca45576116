/*
 * Builds gradients from keys and evaluates them in integer arithmetic. The setters convert, sort
 * and validate the keys; Evaluate then blends colour and alpha separately, since each has its own
 * times. InitializeOptimized merges both sets of times into one table for faster sampling, and has
 * to run again after the keys change.
 */
#include "src/engine_ext/particles/values/gradient.h"

namespace RRP {

namespace {

// Adding a half rounds to the nearest step, so 0.5 becomes 128.
uint8_t channelOf(float share) { return static_cast<uint8_t>(clamp01(share) * 255 + 0.5f); }

// An insertion sort, in which keys of equal time keep their order. The swap must exchange the very
// times that the span views, or the inner loop would compare stale values.
template <typename Swap> void sortByTime(std::span<const uint16_t> times, Swap swap)
{
    for (size_t sorted = 1; sorted < times.size(); ++sorted) {
        for (size_t i = sorted; i > 0 && times[i] < times[i - 1]; --i)
            swap(i - 1, i);
    }
}

struct BetweenKeys {
    size_t next;
    uint32_t share; // of the way from the key before, from 0 to 256
};

// Needs at least two times. Limiting the wanted time to the last key is what ends the search. For
// times 0 and 65535 and a wanted 32768, the share is 128.
BetweenKeys locate(std::span<const uint16_t> times, uint16_t wanted)
{
    const uint32_t time = std::min(std::max(wanted, times.front()), times.back());
    size_t next = 1;
    while (times[next] < time)
        ++next;
    const uint32_t before = times[next - 1], distance = times[next] - before;
    return { next, (((time - before) << 16) / std::max(distance, 1u)) >> 8 };
}

}

// Each entry's alpha is kept, because it belongs to the alpha key of the same index. An empty span
// keeps the old first colour, which validation then makes constant.
void GradientNEW::SetColorKeys(std::span<const ColorKey> colorKeys)
{
    m_NumColorKeys = static_cast<uint8_t>(std::min(colorKeys.size(), mostKeys));
    for (size_t i = 0; i < m_NumColorKeys; ++i) {
        const auto& [color, time] = colorKeys[i];
        keys[i] = { channelOf(color.r), channelOf(color.g), channelOf(color.b), keys[i].a };
        colorTimes[i] = gradientTime(time);
    }
    sortByTime({ colorTimes.data(), m_NumColorKeys }, [this](size_t i, size_t j) { SwapColorKeys(i, j); });
    ValidateColorKeys();
}

void GradientNEW::SetAlphaKeys(std::span<const AlphaKey> alphaKeys)
{
    m_NumAlphaKeys = static_cast<uint8_t>(std::min(alphaKeys.size(), mostKeys));
    for (size_t i = 0; i < m_NumAlphaKeys; ++i) {
        keys[i].a = channelOf(alphaKeys[i].alpha);
        alphaTimes[i] = gradientTime(alphaKeys[i].time);
    }
    sortByTime({ alphaTimes.data(), m_NumAlphaKeys }, [this](size_t i, size_t j) { SwapAlphaKeys(i, j); });
    ValidateAlphaKeys();
}

void GradientNEW::SetKeys(std::span<const ColorKey> colorKeys, std::span<const AlphaKey> alphaKeys)
{
    SetColorKeys(colorKeys);
    SetAlphaKeys(alphaKeys);
}

void GradientNEW::SwapColorKeys(size_t i, size_t j)
{
    std::swap(keys[i], keys[j]);
    // Swapping the alphas a second time puts them back where they were.
    std::swap(keys[i].a, keys[j].a);
    std::swap(colorTimes[i], colorTimes[j]);
}

void GradientNEW::SwapAlphaKeys(size_t i, size_t j)
{
    std::swap(keys[i].a, keys[j].a);
    std::swap(alphaTimes[i], alphaTimes[j]);
}

void GradientNEW::ValidateColorKeys()
{
    if (m_NumColorKeys >= 2)
        return;
    // A single key loses its own time: its colour is spread from 0 to 65535.
    keys[1] = { keys[0].r, keys[0].g, keys[0].b, keys[1].a };
    colorTimes[0] = 0;
    colorTimes[1] = 65535;
    m_NumColorKeys = 2;
}

void GradientNEW::ValidateAlphaKeys()
{
    if (m_NumAlphaKeys >= 2)
        return;
    keys[1].a = keys[0].a;
    alphaTimes[0] = 0;
    alphaTimes[1] = 65535;
    m_NumAlphaKeys = 2;
}

void GradientNEW::SetConstantColor(Color4B color)
{
    // With counts of 1, Evaluate does not use this colour; it is read by GetConstantColor, or
    // spread by the Validate functions.
    keys[0] = color;
    m_NumColorKeys = m_NumAlphaKeys = 1;
}

PackedColor GradientNEW::Evaluate(float t) const
{
    Color4B color = unpacked(packedWhite);
    if (m_NumColorKeys >= 2) {
        const auto [next, share] = locate({ colorTimes.data(), m_NumColorKeys }, gradientTime(t));
        // The alpha blended here follows the colour times; two or more alpha keys replace it
        // below.
        color = unpacked(lerpColor(packed(keys[next - 1]), packed(keys[next]), share));
    }
    if (m_NumAlphaKeys >= 2) {
        const auto [next, share] = locate({ alphaTimes.data(), m_NumAlphaKeys }, gradientTime(t));
        const uint32_t from = keys[next - 1].a, to = keys[next].a;
        // A falling alpha wraps around in unsigned arithmetic, but the low byte comes out right:
        // from 200 to 100 at share 128 gives 150.
        color.a = static_cast<uint8_t>(from + (((to - from) * share) >> 8));
    }
    return packed(color);
}

void GradientNEW::InitializeOptimized(OptimizedGradient& out) const
{
    uint32_t* const first = out.times.data();
    uint32_t* const last = std::copy_n(alphaTimes.data(), m_NumAlphaKeys, std::copy_n(colorTimes.data(), m_NumColorKeys, first));
    std::sort(first, last);
    // Equal times must be merged, or the division below would be by zero.
    out.count = static_cast<uint32_t>(std::unique(first, last) - first);
    for (size_t k = 0; k < out.count; ++k) {
        out.colors[k] = Evaluate(static_cast<float>(out.times[k]) / 65535);
        // The added 1 makes up for the truncated division, so that the end of a segment reaches
        // share 256. For a distance of 3, 5592406 * 3 >> 16 is 256, where 5592405 would give 255.
        if (k > 0)
            out.invDeltas[k] = 16777216 / (out.times[k] - out.times[k - 1]) + 1;
    }
}

Color4B MinMaxGradient::Evaluate(float t, uint8_t random) const
{
    // The random byte serves as a share of 256, so 255 weighs the second value by 255/256.
    switch (minMaxState) {
    case MinMaxGradientState::Color: return maxColor;
    case MinMaxGradientState::Gradient: return unpacked(maxGradient.Evaluate(t));
    case MinMaxGradientState::TwoColors: return unpacked(lerpColor(packed(minColor), packed(maxColor), random));
    default: return unpacked(lerpColor(minGradient.Evaluate(t), maxGradient.Evaluate(t), random));
    }
}

void MinMaxGradient::InitializeOptimized(OptimizedMinMaxGradient& out) const
{
    maxGradient.InitializeOptimized(out.max);
    // For a single gradient out.min stays as it was, and only out.max has meaning.
    if (minMaxState != MinMaxGradientState::Gradient)
        minGradient.InitializeOptimized(out.min);
}

}
