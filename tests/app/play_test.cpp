// The program itself, as a player starts it.
#include "tests/engine/temporary_folder.h"

#include <gmock/gmock.h>
#include <sstream>

TEST(Play, aScriptWinsTheFirstLevel)
{
    TemporaryFolder folder;
    const std::string script = folder.packaged() + "taps.txt", output = folder.packaged() + "log.txt";
    std::ofstream(script) << "wait 1.5\n"
                             "tap 546 1073\n" // the bottle in the middle
                             "tap 690 1073\n" // into the right one
                             "wait 2\n"
                             "tap 400 1073\n"
                             "tap 546 1073\n"
                             "wait 2\n"
                             "tap 400 1073\n"
                             "tap 690 1073\n"
                             "wait 8\n";
    const std::string command = "VESTRA_SCREEN=540x1170 " BUILD_FOLDER "/programs/play --package " SOURCE_FOLDER
                                "/build/content --data "
        + folder.writable() + " --script " + script + " >" + output + " 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0);
    std::ostringstream log;
    log << std::ifstream(output).rdbuf();
    EXPECT_THAT(log.str(), testing::HasSubstr("startGame levelId: 2,"));
}
