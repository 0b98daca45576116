// The polynomial that every curve segment is made of.
#pragma once

#include <array>

namespace RRP {

struct Cubic {
    float a = 0, b = 0, c = 0, d = 0;

    float operator()(float x) const { return ((a * x + b) * x + c) * x + d; }
    Cubic operator*(float factor) const { return { a * factor, b * factor, c * factor, d * factor }; }

    // The integral from 0 to x is x * integrated()(x), and the double integral x * x * doubleIntegrated()(x).
    Cubic integrated() const { return { a / 4, b / 3, c / 2, d }; }
    Cubic doubleIntegrated() const { return { a / 20, b / 12, c / 6, d / 2 }; }
};

// The real roots of a polynomial. They may repeat.
struct Roots {
    std::array<float, 3> values {};
    int count = 0;

    const float* begin() const { return values.data(); }
    const float* end() const { return values.data() + count; }
};

Roots quadraticRoots(float a, float b, float c);
Roots CubicPolynomialRootsGeneric(double a, double b, double c, double d);

}
