// The program itself, as a player starts it.
#include "tests/engine/temporary_folder.h"

#include <gmock/gmock.h>
#include <sstream>
#include <sys/wait.h>

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class Play : public testing::Test {
protected:
    static std::string read(const std::string& file)
    {
        std::ostringstream text;
        text << std::ifstream(file).rdbuf();
        return text.str();
    }

    // Gives the exit status; what the program said is in `log`.
    int start(const std::string& options)
    {
        const std::string output = folder.packaged() + "log.txt";
        const std::string command = "VESTRA_SCREEN=540x1170 " BUILD_FOLDER "/programs/play --package " SOURCE_FOLDER
                                    "/build/content --data "
            + folder.writable() + " " + options + " >" + output + " 2>&1";
        const int status = std::system(command.c_str());
        log = read(output);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    int play(const std::string& steps)
    {
        const std::string script = folder.packaged() + "steps.txt";
        std::ofstream(script) << steps;
        return start("--script " + script);
    }

    TemporaryFolder folder;
    std::string log;
};

TEST_F(Play, aScriptWinsTheFirstLevel)
{
    EXPECT_EQ(play("wait 1.5\n"
                   "tap 546 1073\n" // the bottle in the middle
                   "tap 690 1073\n" // into the right one
                   "wait 2\n"
                   "tap 400 1073\n"
                   "tap 546 1073\n"
                   "wait 2\n"
                   "tap 400 1073\n"
                   "tap 690 1073\n"
                   "wait 8\n"),
        0);
    EXPECT_THAT(log, HasSubstr("startGame levelId: 2,"));
}

TEST_F(Play, aScriptRepeatsToThePixel)
{
    std::string pictures[2];
    for (std::string& picture : pictures) {
        const std::string file = folder.packaged() + "picture.png";
        EXPECT_EQ(
            play("wait 1.5\ntap 546 1073\ntap 690 1073\nwait 0.7 # in the middle of it\nscreenshot " + file + "\nquit\n"), 0);
        picture = read(file);
        std::filesystem::remove(file);
    }
    EXPECT_FALSE(pictures[0].empty());
    EXPECT_TRUE(pictures[0] == pictures[1]);
}

TEST_F(Play, leavesOtherFilesInTheDataFolderAlone)
{
    std::ofstream(folder.writable() + "mine.txt") << "mine";
    EXPECT_EQ(play("quit"), 0);
    EXPECT_EQ(read(folder.writable() + "mine.txt"), "mine");
}

TEST_F(Play, refusesWhatItDoesNotKnowInOneLine)
{
    const std::pair<const char*, const char*> cases[] = {
        { "--levle 3", "unknown option --levle" },
        { "--level", "--level needs a value" },
        { "--level 0", "--level: begins at 1" },
        { "--seed 1x", "--seed: not a whole number: 1x" },
        { "--package /none", "--package: no such folder: /none" },
        { "--package /usr", "--package: no content package: /usr" },
        { "--script /none", "--script: no such file: /none" },
    };
    for (const auto& [options, problem] : cases) {
        EXPECT_EQ(start(options), 2) << options;
        EXPECT_THAT(log, StartsWith("play: " + std::string(problem)));
        EXPECT_EQ(log.find('\n'), log.size() - 1) << log;
    }
    for (const char* step : { "jump", "tap 1", "tap 1 2 3", "wait inf", "key zz", "screenshot a b", "quit now" }) {
        EXPECT_EQ(play("# a comment\n" + std::string(step)), 2) << step;
        EXPECT_THAT(log, HasSubstr("steps.txt:2: "));
    }
    EXPECT_EQ(start("--scene none"), 2);
    EXPECT_THAT(log, EndsWith("play: --scene: no such scene: none\n"));
    EXPECT_EQ(play("screenshot /none/picture.png"), 1);
}

TEST_F(Play, showsScenesByTheirNameOrAPartOfIt)
{
    std::ofstream(folder.packaged() + "quit.txt") << "quit";
    for (const char* name : { "Z5P_体力模块_弹窗_更多体力", "冰块" })
        EXPECT_EQ(start("--scene " + std::string(name) + " --script " + folder.packaged() + "quit.txt"), 0) << log;
}

}
