/*
 * Finds the real roots of polynomials up to the third degree in closed form. The cubic solver
 * computes one root in double precision, divides it out and leaves the rest to quadraticRoots(),
 * which also takes over when the leading coefficient is nearly zero.
 */
#include "src/engine_ext/particles/math/cubic.h"

#include <cmath>

namespace RRP {

namespace {

// One real root of x^3 + b x^2 + c x + d, by Cardano's formula.
double cardanoRoot(double b, double c, double d)
{
    const double f = b / 3, q = f * f * f - f * c / 2 + d / 2, p = c / 3 - f * f;
    const double discriminant = q * q + p * p * p;
    // Here the cubic has three real roots, and the cosine form avoids complex numbers. For x^3 -
    // x, p is -1/3 and q is 0, which gives 1.1547 * cos(30 degrees) = 1.
    if (discriminant < 0) {
        const double h = std::sqrt(-p * p * p), g = std::cbrt(h);
        return (g - p / g) * std::cos(std::acos(-q / h) / 3) - f;
    }
    const double l = std::cbrt(std::sqrt(discriminant) - q);
    // When l is 0, p is 0 as well, and dividing by l would give NaN.
    return l != 0 ? l - f - p / l : std::cbrt(-2 * q) - f;
}

}

Roots quadraticRoots(float a, float b, float c)
{
    constexpr float tiny = 0.00001f;
    if (std::abs(a) < tiny)
        return std::abs(b) > tiny ? Roots { { -c / b }, 1 } : Roots {};
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0)
        return {};
    const float root = std::sqrt(discriminant);
    return { { (root - b) * (0.5f / a), (-root - b) * (0.5f / a) }, 2 };
}

Roots CubicPolynomialRootsGeneric(double a, double b, double c, double d)
{
    const auto single = [](double value) { return static_cast<float>(value); };
    if (std::abs(a) < 0.0001f)
        return quadraticRoots(single(b), single(c), single(d));
    const float first = single(cardanoRoot(b / a, c / a, d / a));
    // Dividing by (x - first) leaves this quadratic. For x^3 - x and the root 1 it is x^2 + x,
    // with the roots 0 and -1.
    const Roots others = quadraticRoots(single(a), single(a * first + b), single(a * first * first + b * first + c));
    return { { first, others.values[0], others.values[1] }, others.count + 1 };
}

}
