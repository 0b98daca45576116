#include "src/kiv_core/picks.h"

#include "platform/base/clock.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/node.h"

#include <cstdlib>
#include <gtest/gtest.h>

using vestra::Vec2;

namespace {

TEST(Picks, followTheWeights)
{
    int counts[3] = {};
    for (int i = 0; i < 3000; ++i)
        ++counts[kivutils::randomIndexByRatio({ 0, 1, 2 })];
    EXPECT_EQ(counts[0], 0);
    EXPECT_NEAR(counts[1], 1000, 150);
    EXPECT_EQ(kivutils::randomIndexByRatio({}), 0);
    EXPECT_EQ(kivutils::randomIndexByRatio({ 0, 0 }), 0);
    EXPECT_EQ(kivutils::randomInt(3, 3), 3);
}

TEST(Shapes, countTheirBorder)
{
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
    auto path = kivutils::calBezierConfig({ 0, 0 }, { 30, 40 }, "Subsidence", &params);
    EXPECT_NEAR(path.controlPoint1.x, -3, 1e-4);
    EXPECT_NEAR(path.controlPoint1.y, -4, 1e-4);
    EXPECT_NEAR(path.controlPoint2.x, 6 + 4, 1e-4);
    EXPECT_NEAR(path.controlPoint2.y, 8 - 3, 1e-4);
    auto still = kivutils::calBezierConfig({ 5, 5 }, { 5, 5 }, "Subsidence", &params);
    EXPECT_EQ(still.controlPoint1, (Vec2 { 5, 5 }));
    EXPECT_EQ(kivutils::calBezierConfig({ 0, 0 }, { 1, 1 }, "", &params).controlPoint1, Vec2());
}

TEST(Days, countFrom1970InLocalTime)
{
    setenv("TZ", "Asia/Shanghai", 1);
    os::clock::shiftWall(1'709'222'400 - os::clock::seconds()); // 2024-02-29 16:00 UTC, the first of March there
    EXPECT_EQ(kivutils::getLocalToday(), 19783);
    os::clock::reset();
    unsetenv("TZ");
}

}
