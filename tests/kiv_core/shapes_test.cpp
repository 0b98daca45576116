/*
 * Checks by worked coordinates which points lie in a polygon and where a curved flight gets its
 * control points.
 */
#include "src/kiv_core/shapes.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/node.h"

#include <gtest/gtest.h>

using vestra::Vec2;

namespace {

TEST(Shapes, countTheirBorder)
{
    // The corner at (2, 2) cuts a notch into the square: (3, 3) lies on its edge and counts as
    // inside, while (2, 3) lies in the notch.
    const std::vector<Vec2> corner { { 0, 0 }, { 4, 0 }, { 4, 4 }, { 2, 2 }, { 0, 4 } };
    for (Vec2 inside : { Vec2 { 1, 1 }, Vec2 { 4, 2 }, Vec2 { 0, 0 }, Vec2 { 3, 3 } })
        EXPECT_TRUE(kivutils::isPointInPolygon(inside, corner)) << inside.x << " " << inside.y;
    for (Vec2 outside : { Vec2 { 2, 3 }, Vec2 { 5, 0 }, Vec2 { -1, 2 } })
        EXPECT_FALSE(kivutils::isPointInPolygon(outside, corner)) << outside.x << " " << outside.y;
    EXPECT_FALSE(kivutils::isPointInPolygon({ 0, 0 }, {}));
}

TEST(Flights, sinkBackBeforeTheyGo)
{
    kivutils::BezierParams params { .sideFactor = 0.1f, .backFactor = 0.1f, .alongFactor = 0.2f };
    // Back is -0.1 * (30, 40) = (-3, -4). The second point is 0.2 * (30, 40) = (6, 8) plus 0.1 *
    // (40, -30) = (4, -3) to the side.
    auto path = kivutils::calBezierConfig({ 0, 0 }, { 30, 40 }, "Subsidence", &params);
    EXPECT_NEAR(path.controlPoint1.x, -3, 1e-4);
    EXPECT_NEAR(path.controlPoint1.y, -4, 1e-4);
    EXPECT_NEAR(path.controlPoint2.x, 6 + 4, 1e-4);
    EXPECT_NEAR(path.controlPoint2.y, 8 - 3, 1e-4);
    // Without any distance there is no direction, and the control point stays at the start.
    auto still = kivutils::calBezierConfig({ 5, 5 }, { 5, 5 }, "Subsidence", &params);
    EXPECT_EQ(still.controlPoint1, (Vec2 { 5, 5 }));
    EXPECT_EQ(kivutils::calBezierConfig({ 0, 0 }, { 1, 1 }, "", &params).controlPoint1, Vec2());
}

}
