/*
 * Checks delayed callbacks, an ID picker and a step logger. The callback tests advance time by
 * hand in frames of 0.1 s and reset the shared director afterwards; the logger test freezes the
 * clock instead, so that its durations come out exact.
 */
#include "src/zaroz/tools/call_back_node.h"
#include "src/zaroz/tools/lib_bugly.h"
#include "src/zaroz/tools/lib_id_pool.h"

#include "platform/base/clock.h"
#include "platform/engine/scene/director.h"
#include "tests/support/log_lines.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class CallBackTest : public testing::Test {
protected:
    void TearDown() override { vestra::Director::getInstance()->reset(); }
    static void frames(int count)
    {
        for (int i = 0; i < count; ++i)
            vestra::Director::getInstance()->runFrame(0.1f, vestra::Director::FrameEnd::Visited);
    }
};

TEST_F(CallBackTest, runsOnceInOrderOfExpiry)
{
    std::vector<int> calls;
    zaroz::addCallBack([&] { calls.push_back(5); }, 0.5f);
    zaroz::addCallBack([&] { calls.push_back(2); }, 0.2f)->setDebugLog("x");
    zaroz::addCallBack([&] { calls.push_back(0); }, 0);
    const LogLines log;
    // One second is twice the longest delay, so a callback that ran again would show up.
    frames(10);
    EXPECT_THAT(calls, ElementsAre(0, 2, 5));
    EXPECT_THAT(log, ElementsAre("[CallBackNode] x"));
}

TEST_F(CallBackTest, stoppedTwiceServesOnePerson)
{
    bool ran = false;
    auto* stopped = zaroz::addCallBack([&] { ran = true; }, 0.1f);
    stopped->stopCallBack();
    stopped->stopCallBack();
    zaroz::CallBackNode* inner = nullptr;
    // Declared with its type because the lambda reads it by reference; the callback runs in
    // frames(), after the assignment.
    zaroz::CallBackNode* first = zaroz::addCallBack(
        [&] {
            first->stopCallBack();
            inner = zaroz::addCallBack([] {}, 1);
        },
        0.1f);
    EXPECT_EQ(first, stopped) << "used again";
    frames(3);
    EXPECT_FALSE(ran);
    // A node that stops itself is not handed out while its own callback is still running.
    EXPECT_NE(inner, first);
    EXPECT_EQ(zaroz::addCallBack([] {}, 1), first);
    // Had the double stop filed the node twice, this second request would get it as well.
    EXPECT_NE(zaroz::addCallBack([] {}, 1), first);
}

TEST(LibIDPoolTest, picks)
{
    zaroz::LibIDPool pool;
    EXPECT_EQ(pool.getOneID(), 0);
    pool.setIDs(7, 9);
    pool.setPRs({ 0, 1, 0 });
    for (int i = 0; i < 20; ++i)
        EXPECT_EQ(pool.getOneIDByPR(), 8);
    // Stepping wraps at both ends of 7 to 9, and an unknown ID such as 99 gives the first.
    EXPECT_EQ(pool.getOneID(9, true), 7);
    EXPECT_EQ(pool.getOneID(7, false), 9);
    EXPECT_EQ(pool.getOneID(8, true), 9);
    EXPECT_EQ(pool.getOneID(99, true), 7);

    pool.setPRs({ 1, 0, 3 });
    int nines = 0;
    for (int i = 0; i < 4000; ++i)
        nines += pool.getOneIDByPR() == 9;
    // Weight 3 of 4 gives 3000 expected hits in 4000 draws; the standard deviation is about 27, so
    // 200 leaves ample room.
    EXPECT_NEAR(nines, 3000, 200);
}

TEST(LibBuglyTest, writesEachStepOnceInARow)
{
    os::clock::freeze(1000);
    LibBugly crumbs;
    const LogLines log;
    crumbs.logStr("忽略");
    crumbs.setEnable(true);
    crumbs.setTimeEnable(true);
    crumbs.setPart(2, "7");
    crumbs.setPart(1, "bl");
    crumbs.logStr("游戏前");
    crumbs.logStr("游戏前");
    for (const double seconds : { 0.25, 0.1 }) {
        crumbs.logTimeStart("x");
        os::clock::shiftWall(seconds);
        crumbs.logTimeEnd("x");
    }
    // Parts are joined by index, not by order of setting. Times for one name add up: 250 ms, then
    // 250 + 100 = 350.
    EXPECT_THAT(log, ElementsAre("setPart:7/", "setPart:bl/7/", "bl/7/游戏前", "bl/7/x/250", "bl/7/x/350"));
    os::clock::reset();
}

}
