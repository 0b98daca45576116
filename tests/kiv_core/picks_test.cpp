/*
 * Draws weighted and plain random numbers and checks their share and their limits.
 */
#include "src/kiv_core/picks.h"

#include <gtest/gtest.h>

TEST(Picks, followTheWeights)
{
    int counts[3] = {};
    for (int i = 0; i < 3000; ++i)
        ++counts[kivutils::randomIndexByRatio({ 0, 1, 2 })];
    EXPECT_EQ(counts[0], 0);
    // Weight 1 of 3 gives about 1000 of 3000 draws; 150 is nearly six standard deviations.
    EXPECT_NEAR(counts[1], 1000, 150);
    EXPECT_EQ(kivutils::randomIndexByRatio({}), 0);
    EXPECT_EQ(kivutils::randomIndexByRatio({ 0, 0 }), 0);
    EXPECT_EQ(kivutils::randomInt(3, 3), 3);
}
