/*
 * Checks that the wall clock can be shifted without moving the steady one, and that local time
 * follows the TZ variable.
 */
#include "platform/base/clock.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {

class Clock : public testing::Test {
protected:
    void TearDown() override
    {
        os::clock::reset();
        unsetenv("TZ");
    }
};

TEST_F(Clock, wallAndSteadyTimeMoveApart)
{
    int64_t wall = os::clock::milliseconds();
    double steady = os::clock::steadySeconds();
    os::clock::shiftWall(3600);
    EXPECT_NEAR(os::clock::milliseconds() - wall, 3'600'000, 1000);
    EXPECT_NEAR(os::clock::steadySeconds() - steady, 0, 1);
}

TEST_F(Clock, breakDownFollowsTheTimeZoneAndNormalises)
{
    setenv("TZ", "Europe/Berlin", 1);
    std::tm summer = os::clock::localTime(1'720'000'000); // 2024-07-03 09:46:40 UTC
    EXPECT_EQ(summer.tm_hour, 11);
    summer.tm_mday += 31; // 34 July is 3 August
    // Both dates are in summer time, so the days have 86400 seconds.
    EXPECT_EQ(os::clock::fromLocalTime(summer), 1'720'000'000 + 31 * 86400);
    // Month 12 is January of the next year. Taking over July's summer time flag would give 10
    // o'clock.
    summer.tm_mon += 6; // in winter, an hour later in UTC
    EXPECT_EQ(os::clock::localTime(os::clock::fromLocalTime(summer)).tm_hour, 11);
}

}
