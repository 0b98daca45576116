/*
 * Checks that ordered errands take their turns, that awaitAll() waits for them, and that it gives
 * up on one left open.
 */
#include "platform/base/errand.h"

#include <gtest/gtest.h>
#include <thread>

using namespace std::chrono_literals;

namespace {

class Errands : public testing::Test {
    void TearDown() override { os::Errand::setOrdered(false); }
};

TEST_F(Errands, orderedOnesEndInTheOrderInWhichTheyWereTaken)
{
    os::Errand::setOrdered(true);
    std::string order;
    for (int i = 0; i < 4; ++i) {
        // The capture is made on this thread, so errands are taken in loop order, whichever thread
        // starts first.
        std::thread([&order, i, errand = os::Errand()] {
            errand.adopt();
            const os::Errand nested;
            // Later errands sleep for less and would otherwise finish first.
            std::this_thread::sleep_for((4 - i) * 5ms);
            order += std::to_string(i);
        }).detach();
    }
    EXPECT_TRUE(os::Errand::awaitAll());
    EXPECT_EQ(order, "0123");
}

TEST_F(Errands, nobodyWaitsInNormalPlay)
{
    const os::Errand first, second;
    EXPECT_TRUE(os::Errand::awaitAll());
}

TEST_F(Errands, oneThatNeverEndsIsReported)
{
    os::Errand::setOrdered(true, 10ms);
    os::Errand stuck;
    // Lives until the end of the test, so it is still open at awaitAll().
    const os::Errand next;
    stuck.end();
    EXPECT_FALSE(os::Errand::awaitAll());
}

}
