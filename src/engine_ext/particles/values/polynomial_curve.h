// Keyed curves as plain polynomials over the times from 0 to 1, which are quick to evaluate and can be integrated.
//
// A form is built, then integrated at most once. Which of its Evaluate functions applies depends on that stage.
#pragma once

#include "src/engine_ext/particles/values/keyed_curve.h"

namespace RRP {

// The fast form: at most three keys, the outer ones at the times 0 and 1.
struct OptimizedPolynomialCurve {
    bool BuildOptimizedCurve(const AnimationCurve& curve, float scale); // A curve that does not fit changes nothing.
    float Evaluate(float t) const
    {
        const float before = segments[0](t), after = segments[1](t - splitTime);
        return t <= splitTime ? before : after;
    }

    void Integrate();
    float EvaluateIntegrated(float t) const;
    Range FindMinMaxIntegrated() const;

    void DoubleIntegrate();
    float EvaluateDoubleIntegrated(float t) const;
    Range FindMinMaxDoubleIntegrated() const;

    std::array<Cubic, 2> segments {};
    float splitTime = 1;
    float integralAtSplit = 0;
};

bool IsValidPolynomialCurve(const AnimationCurve& curve); // whether it fits the fast form
void ConstrainToPolynomialCurve(AnimationCurve& curve);
void SetPolynomialCurveToValue(AnimationCurve& curve, OptimizedPolynomialCurve& fast, float value);
void SetPolynomialCurveToLinear(AnimationCurve& curve, OptimizedPolynomialCurve& fast);

// The general form.
struct PolynomialCurve {
    static constexpr size_t mostSegments = 8;

    static bool IsValidCurve(const AnimationCurve& curve);
    void BuildCurve(const AnimationCurve& curve, float scale); // A curve that is not valid is approximated.

    void Integrate();
    float EvaluateIntegrated(float t) const;
    Range FindMinMaxIntegrated() const;

    void DoubleIntegrate();
    float EvaluateDoubleIntegrated(float t) const;
    Range FindMinMaxDoubleIntegrated() const;

    std::array<Cubic, mostSegments> segments {};
    std::array<float, mostSegments> integrationCache {}, doubleIntegrationCache {}; // at the start of each segment
    std::array<float, mostSegments> times {}; // at which each segment ends
    size_t segmentCount = 0;

private:
    void append(const Cubic& segment, float end);
    void appendKeys(const AnimationCurve& curve);
    void appendSamples(const AnimationCurve& curve);
    void GenerateIntegrationCache();
    void GenerateDoubleIntegrationCache();
    float startOf(size_t segment) const { return segment > 0 ? times[segment - 1] : 0; }
    size_t segmentAt(float t) const; // segmentCount beyond the last
};

// The two forms between which a particle's random factor blends.
template <typename Form> struct MinMaxForms {
    Form max, min;

    MinMaxForms integrated() const
    {
        MinMaxForms copy = *this;
        copy.max.Integrate();
        copy.min.Integrate();
        return copy;
    }
    MinMaxForms doubleIntegrated() const
    {
        MinMaxForms copy = *this;
        copy.max.DoubleIntegrate();
        copy.min.DoubleIntegrate();
        return copy;
    }
};

using MinMaxOptimizedPolyCurves = MinMaxForms<OptimizedPolynomialCurve>;
using MinMaxPolyCurves = MinMaxForms<PolynomialCurve>;

}
