// The short form of the monkey's run; CONTRIBUTING.md tells the long one.
#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

using testing::HasSubstr;

using Monkey = PlayedGame;

TEST_F(Monkey, findsNoFaultInThreeLaunchesOfWhichOneIsAYearAhead)
{
    // Both output streams go into told.txt, which the next check prints when the exit status is
    // not 0.
    const std::string command = "cd '" + folder.string() + "' && '" BUILD_FOLDER "/programs/monkey' . 1 1 40 >told.txt 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << read("told.txt");
    // The third launch is back in 2026, so the clock also runs backwards once.
    EXPECT_THAT(
        read("1/steps.txt"), testing::AllOf(HasSubstr("LAUNCH 2: group 1, 2027-"), HasSubstr("LAUNCH 3: group 1, 2026-")));
}

TEST(Chance, otherThreadsDoNotDrawFromTheSeededSequence)
{
    std::srand(7);
    const int first = std::rand();
    std::srand(7);
    // join() finishes the other thread's draw first; a shared sequence would then give the second
    // number after seed 7.
    std::thread(std::rand).join();
    EXPECT_EQ(std::rand(), first);
}

}
