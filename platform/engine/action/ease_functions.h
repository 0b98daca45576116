// Easing curves, which map elapsed time (0 to 1) to progress. Each gives exactly 0 for 0 and 1 for 1; in between, some
// overshoot that range on purpose.
#pragma once

namespace vestra::ease {

using Curve = float(float t);

Curve quadraticIn, quadraticOut, quadraticInOut;
Curve cubicIn, cubicOut, cubicInOut;
Curve quarticIn, quarticOut, quarticInOut;
Curve quinticIn, quinticOut, quinticInOut;
Curve sineIn, sineOut, sineInOut;
Curve exponentialIn, exponentialOut, exponentialInOut;
Curve circleIn, circleOut, circleInOut;
Curve backIn, backOut, backInOut;
Curve bounceIn, bounceOut, bounceInOut;

using ParameterCurve = float(float t, float parameter);

ParameterCurve rateIn, rateOut, rateInOut; // t to the power of the rate
ParameterCurve elasticIn, elasticOut, elasticInOut; // swings with the given period

// --- Curves given by two control points -------------------------------------------------------------------------------

// The height at abscissa x of the cubic Bezier curve from (0, 0) to (1, 1).
float bezierByTime(float x1, float y1, float x2, float y2, float x);

// The parameter at which the curve reaches abscissa x.
float cardano(float x1, float x2, float x);

float crt(float v); // real cube root
float max(float a, float b);

}
