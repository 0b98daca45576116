/*
 * Computes the easing curves from a few building blocks, and the height of a Bezier curve at a
 * given abscissa. Most curves come as a start, its mirror image for the end, and both joined at
 * half time by inOut(). For a Bezier curve, bezierByTime() asks cardano() for the parameter that
 * belongs to x and evaluates the height there; cardano() tries solveCubic() first and falls back
 * on bisect(). The functions keep no state.
 */
#include "platform/engine/action/ease_functions.h"

#include <algorithm>
#include <cmath>

namespace vestra::ease {

namespace {

constexpr float pi = 3.14159265f;

// Rounding must not spoil the ends.
float between(float t, float value) { return t == 0 || t == 1 ? t : value; }

template <int n> float powerIn(float t)
{
    float result = t;
    for (int i = 1; i < n; ++i)
        result *= t;
    return result;
}

// The power curve turned by half a turn: n = 3 gives 1 - 0.5³ = 0.875 at 0.5.
template <int n> float powerOut(float t) { return 1 - powerIn<n>(1 - t); }

float inOut(Curve in, Curve out, float t) { return t < 0.5f ? in(2 * t) / 2 : (1 + out(2 * t - 1)) / 2; }

// Negative while t < s / (s + 1), which is the swing backwards; a larger s swings further. At 1 it
// gives 1 for every s.
float swingIn(float t, float s) { return t * t * ((s + 1) * t - s); }

float swingOut(float t, float s)
{
    const float u = t - 1;
    return 1 + u * u * ((s + 1) * u + s);
}

}

float quadraticIn(float t) { return powerIn<2>(t); }
float quadraticOut(float t) { return powerOut<2>(t); }
float quadraticInOut(float t) { return inOut(quadraticIn, quadraticOut, t); }
float cubicIn(float t) { return powerIn<3>(t); }
float cubicOut(float t) { return powerOut<3>(t); }
float cubicInOut(float t) { return inOut(cubicIn, cubicOut, t); }
float quarticIn(float t) { return powerIn<4>(t); }
float quarticOut(float t) { return powerOut<4>(t); }
float quarticInOut(float t) { return inOut(quarticIn, quarticOut, t); }
float quinticIn(float t) { return powerIn<5>(t); }
float quinticOut(float t) { return powerOut<5>(t); }
float quinticInOut(float t) { return inOut(quinticIn, quinticOut, t); }

float sineIn(float t) { return between(t, 1 - std::cos(pi * t / 2)); }
float sineOut(float t) { return between(t, std::sin(pi * t / 2)); }
float sineInOut(float t) { return inOut(sineIn, sineOut, t); }

// The bare formula gives about 0.001 at 0, not 0, so between() pins the end.
float exponentialIn(float t) { return between(t, std::exp2(10 * (t - 1))); }
float exponentialOut(float t) { return between(t, 1 - std::exp2(-10 * t)); }
float exponentialInOut(float t) { return inOut(exponentialIn, exponentialOut, t); }

float circleIn(float t) { return 1 - std::sqrt(1 - t * t); }
float circleOut(float t) { return std::sqrt(1 - (t - 1) * (t - 1)); }
float circleInOut(float t) { return inOut(circleIn, circleOut, t); }

float backIn(float t) { return swingIn(t, 1.70158f); }
float backOut(float t) { return swingOut(t, 1.70158f); }
// Written out rather than built with inOut(), because its halves use a larger s than backIn and
// backOut.
float backInOut(float t) { return t < 0.5f ? swingIn(2 * t, 2.5949f) / 2 : (1 + swingOut(2 * t - 1, 2.5949f)) / 2; }

float bounceOut(float t)
{
    // Four parabolas of the same steepness meet at height 1. As k is 2.75², the first reaches 1 at
    // t = 1 / 2.75; the next ones dip to 0.75, 0.9375 and 0.984375.
    constexpr float k = 7.5625f;
    const float u = t * 2.75f;
    if (u < 1)
        return k * t * t;
    if (u < 2)
        return k * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f;
    if (u < 2.5f)
        return k * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f;
    return between(t, k * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f);
}

float bounceIn(float t) { return 1 - bounceOut(1 - t); }
float bounceInOut(float t) { return inOut(bounceIn, bounceOut, t); }

float rateIn(float t, float rate) { return std::pow(t, rate); }
// The inverse of rateIn, not its mirror image: a rate of 2 gives 0.5 at 0.25, where quadraticOut
// gives 0.4375.
float rateOut(float t, float rate) { return std::pow(t, 1 / rate); }
float rateInOut(float t, float rate) { return t < 0.5f ? std::pow(2 * t, rate) / 2 : 1 - std::pow(2 - 2 * t, rate) / 2; }

float elasticIn(float t, float period)
{
    // The shift by a quarter period puts a peak of the sine at the end: for t = 1 the formula is
    // -sin(-pi / 2) = 1.
    return between(t, -std::exp2(10 * (t - 1)) * std::sin(2 * pi * (t - 1 - period / 4) / period));
}

float elasticOut(float t, float period)
{
    return between(t, 1 + std::exp2(-10 * t) * std::sin(2 * pi * (t - period / 4) / period));
}

float elasticInOut(float t, float period)
{
    return t < 0.5f ? elasticIn(2 * t, period) / 2 : (1 + elasticOut(2 * t - 1, period)) / 2;
}

// --- Curves given by two control points -------------------------------------------------------------------------------

namespace {

constexpr float third = 0.33333334f;

// False for NaN too, so a failed formula sends cardano() on to bisect().
bool isShare(float t) { return t >= 0 && t <= 1; }

// The largest root between 0 and 1, or -1 when there is none.
template <size_t n> float pick(const float (&roots)[n])
{
    float best = -1;
    for (const float root : roots) {
        if (isShare(root))
            best = max(best, root);
    }
    return best;
}

// Cuts towards zero, which brings a root just outside the range back in: 1.00004 becomes 1 and
// -0.00004 becomes 0.
float cutToFourDecimals(float t) { return static_cast<float>(static_cast<int>(t * 10000) / 10000.0); }

// A root of t³ + a t² + b t + c between 0 and 1; anything else when it finds none there.
float solveCubic(float a, float b, float c)
{
    // Without the square term.
    const float p = (3 * b - a * a) * third;
    const float q = (2 * a * a * a - 9 * a * b + 27 * c) / 27;
    const float q2 = q * 0.5f;
    const float p3 = p * third;
    const float a3 = a * third;
    // Below zero there are three real roots, at zero some coincide, above zero there is one.
    const float discriminant = q2 * q2 + p3 * p3 * p3;

    if (discriminant < 0) {
        const float mp3 = p * -third;
        const float r = std::sqrt(mp3 * mp3 * mp3);
        // Rounding may push the value just past 1, where acos() would give NaN. r is not zero,
        // since a negative discriminant needs a negative p.
        const float cosine = std::clamp(static_cast<float>(-static_cast<double>(q) / (2.0 * r)), -1.f, 1.f);
        const float phi = std::acos(cosine);
        const float t1 = 2 * static_cast<float>(std::pow(static_cast<double>(r), 1.0 / 3));
        return pick({
            cutToFourDecimals(t1 * std::cos(phi * third) - a3),
            cutToFourDecimals(t1 * std::cos((phi + 6.2831855f) * third) - a3),
            cutToFourDecimals(t1 * std::cos((phi + 12.566371f) * third) - a3),
        });
    }
    if (discriminant == 0) {
        const float u = crt(-q2);
        return pick({ 2 * u - a3, -u - a3 });
    }
    const float root = std::sqrt(discriminant);
    return crt(root - q2) - crt(root + q2) - a3;
}

float bisect(float x1, float x2, float x)
{
    float low = 0, high = 1;
    // Needs an abscissa that rises with t, as it does for x1 and x2 from 0 to 1. 24 halvings
    // narrow the range to 2^-24, about the precision of a float.
    for (int i = 0; i < 24; ++i) {
        const float t = (low + high) / 2, u = 1 - t;
        (t * (3 * u * (u * x1 + t * x2) + t * t) < x ? low : high) = t;
    }
    return (low + high) / 2;
}

}

float crt(float v)
{
    // pow() gives NaN for a negative base with a fractional exponent, so the sign is put back
    // afterwards.
    const double root = std::pow(std::abs(static_cast<double>(v)), 1.0 / 3);
    return static_cast<float>(v < 0 ? -root : root);
}

float max(float a, float b) { return a > b ? a : b; }

float cardano(float x1, float x2, float x)
{
    const float pa = x, pb = x - x1, pc = x - x2, pd = x - 1;
    const float d = -pa + 3 * pb - 3 * pc + pd;
    // d is 3 (x2 - x1) - 1. Near zero the cubic term fades and the division would magnify rounding
    // errors; x1 = 1/3 with x2 = 2/3 is such a case.
    if (std::abs(d) >= 0.05f) {
        const float rd = 1 / d;
        const float t = solveCubic((3 * pa - 6 * pb + 3 * pc) * rd, (3 * pb - 3 * pa) * rd, pa * rd);
        if (isShare(t))
            return t;
    }
    return bisect(x1, x2, x); // where rounding spoils the formula
}

float bezierByTime(float x1, float y1, float x2, float y2, float x)
{
    const float t = cardano(x1, x2, x);
    // The Bezier polynomial with t factored out. For x1 = 1/3, x2 = 2/3, y1 = y2 = 1 and x = 0.5,
    // t is 0.5 and the result 0.5 * (1.5 + 0.25) = 0.875.
    const float height = std::fma(y2 - y1, t, y1);
    return t * std::fma((1 - t) * height, 3.f, t * t);
}

}
