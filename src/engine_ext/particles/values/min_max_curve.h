// Every number of a particle system: a constant or a curve, or a random pick between two of either, times a scalar.
#pragma once

#include "src/engine_ext/particles/values/polynomial_curve.h"

namespace RRP {

enum class MinMaxCurveState : int16_t { Constant, Curve, TwoCurves, TwoConstants }; // Any other value acts as Curve.

struct MinMaxCurve {
    MinMaxCurve(); // the constant 1

    // Whoever changes the keys, the scalar or the state calls this afterwards.
    void BuildCurves();

    bool isRandom() const { return minMaxState == MinMaxCurveState::TwoCurves || minMaxState == MinMaxCurveState::TwoConstants; }
    float evaluateKeys(float t, float random) const; // the slow way, which every curve allows
    MinMaxPolyCurves generalForms() const;

    Range FindMinMax() const;
    Range FindMinMaxIntegrated() const;
    Range FindMinMaxDoubleIntegrated() const;

    float scalar = 1;
    MinMaxCurveState minMaxState = MinMaxCurveState::Constant;
    AnimationCurve maxCurve, minCurve; // For two constants, each holds its constant as its first key.
    MinMaxOptimizedPolyCurves polyCurves; // with the scalar applied
    bool isOptimized = false; // whether polyCurves are valid
};

float Evaluate(const MinMaxCurve& curve, float t, float random);
float CurveGetMaxValue(const MinMaxCurve& curve); // a quick estimate that ignores the shape of curves
bool CurvesSupportProcedural(const MinMaxCurve& curve); // whether its general forms are exact

// A curve's integrals from the time 0 on. Procedural mode gets a particle's path from them, without taking steps.
class CurveIntegrals {
public:
    explicit CurveIntegrals(const MinMaxCurve& curve);
    float once(float t, float random) const;
    float twice(float t, float random) const;

private:
    MinMaxPolyCurves integrated, doubleIntegrated;
};

}
