// Every colour of a particle system: a colour or a gradient, or a random pick between two of either.
#pragma once

#include "src/engine_ext/particles/math/numbers.h"

#include <array>
#include <bit>
#include <span>

namespace RRP {

// Red is the lowest byte and alpha the highest. In this form two channels are blended by one multiplication.
using PackedColor = uint32_t;
inline constexpr PackedColor packedWhite = 0xffffffff;
static_assert(std::endian::native == std::endian::little);

inline PackedColor packed(Color4B color) { return std::bit_cast<PackedColor>(color); }
inline Color4B unpacked(PackedColor color) { return std::bit_cast<Color4B>(color); }

// The share runs from 0 to 256.
inline PackedColor lerpColor(PackedColor from, PackedColor to, uint32_t share)
{
    constexpr uint32_t even = 0x00ff00ff, odd = 0xff00ff00;
    const uint32_t low = (from & even) + ((((to & even) - (from & even)) * share) >> 8);
    const uint32_t high = (from & odd) + (((to >> 8) & even) - ((from >> 8) & even)) * share;
    return (low & even) | (high & odd);
}

// A white factor leaves a channel as it is.
inline uint8_t tinted(uint8_t channel, uint8_t factor) { return static_cast<uint8_t>((channel * (factor + 1)) >> 8); }
inline Color4B tinted(Color4B color, Color4B by)
{
    return { tinted(color.r, by.r), tinted(color.g, by.g), tinted(color.b, by.b), tinted(color.a, by.a) };
}

// Gradients count their times from 0 to 65535.
inline uint16_t gradientTime(float t) { return static_cast<uint16_t>(clamp01(t) * 65535 + 0.5f); }

// A gradient sampled at all of its key times, which is evaluated without a division.
struct OptimizedGradient {
    PackedColor Evaluate(float t) const
    {
        if (count < 2)
            return packedWhite;
        const uint32_t time = std::min(std::max<uint32_t>(gradientTime(t), times[0]), times[count - 1]);
        // Counting has no branch to mispredict, and neighbouring particles are seldom of the same age.
        uint32_t next = 1;
        for (uint32_t k = 1; k + 1 < count; ++k)
            next += times[k] < time;
        return lerpColor(colors[next - 1], colors[next], ((time - times[next - 1]) * invDeltas[next]) >> 16);
    }

    std::array<PackedColor, 16> colors {};
    std::array<uint32_t, 16> times {}, invDeltas {};
    uint32_t count = 0;
};

struct OptimizedMinMaxGradient {
    OptimizedGradient max, min;
};

inline PackedColor EvaluateRandomGradient(const OptimizedMinMaxGradient& gradients, float t, uint8_t random)
{
    return lerpColor(gradients.min.Evaluate(t), gradients.max.Evaluate(t), random);
}

// Colour keys and alpha keys have their own times, but the nth of each share one entry of `keys`.
struct GradientNEW {
    static constexpr size_t mostKeys = 8;

    struct ColorKey {
        vestra::Color4F color;
        float time;
    };
    struct AlphaKey {
        float alpha, time;
    };

    // They take the first eight keys, in any order.
    void SetColorKeys(std::span<const ColorKey> colorKeys);
    void SetAlphaKeys(std::span<const AlphaKey> alphaKeys);
    void SetKeys(std::span<const ColorKey> colorKeys, std::span<const AlphaKey> alphaKeys);
    void SwapColorKeys(size_t i, size_t j);
    void SwapAlphaKeys(size_t i, size_t j);

    // Fewer than two keys become two equal ones.
    void ValidateColorKeys();
    void ValidateAlphaKeys();

    void SetConstantColor(Color4B color);
    Color4B GetConstantColor() const { return keys[0]; }

    PackedColor Evaluate(float t) const;
    void InitializeOptimized(OptimizedGradient& out) const;

    std::array<Color4B, mostKeys> keys { unpacked(packedWhite), unpacked(packedWhite) };
    std::array<uint16_t, mostKeys> colorTimes { 0, 65535 }, alphaTimes { 0, 65535 };
    uint8_t m_NumColorKeys = 2, m_NumAlphaKeys = 2;
};

enum class MinMaxGradientState : int16_t { Color, Gradient, TwoColors, TwoGradients }; // Any other value acts as the last.

struct MinMaxGradient {
    Color4B Evaluate(float t, uint8_t random) const;
    void InitializeOptimized(OptimizedMinMaxGradient& out) const;

    GradientNEW maxGradient, minGradient;
    Color4B minColor = unpacked(packedWhite), maxColor = unpacked(packedWhite);
    MinMaxGradientState minMaxState = MinMaxGradientState::Color;
};

}
