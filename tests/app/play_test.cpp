// The program itself, as a player starts it.
#include "app/host/data_folder.h"
#include "app/host/log_file.h"
#include "app/options.h"
#include "tests/support/board/played_game.h"

#include <fstream>
#include <gmock/gmock.h>

namespace fs = std::filesystem;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class Play : public PlayedGame {
protected:
    // Checks the output of the last start. The problem needs to be just the beginning of the
    // message, so callers may leave off its end.
    void expectRefusal(int status, const std::string& problem)
    {
        EXPECT_EQ(status, 2) << problem;
        EXPECT_THAT(output, StartsWith("play: " + problem));
        // The first line break must also be the last character, which makes the message exactly
        // one line.
        EXPECT_EQ(output.find('\n'), output.size() - 1) << output;
    }
};

TEST_F(Play, refusesWhatItDoesNotKnowInOneLine)
{
    // Each limit is tried just outside its range. 4294967295 would turn into -1 in a signed 32-bit
    // number and then be told that levels begin at 1, so the expected upper limit also shows that
    // nothing wraps.
    const std::pair<const char*, const char*> cases[] = {
        { "--levle 3", "unknown option --levle" },
        { "--level", "--level needs a value" },
        { "--level 0", "--level: begins at 1" },
        { "--level 4294967295", "--level: ends at 1000000000" },
        { "--group 0", "--group: begins at 1" },
        { "--group 91", "--group: ends at 90" },
        { "--seed 1x", "--seed: not a whole number: 1x" },
        { "--package /none", "--package: no such folder: /none" },
        { "--package /usr", "--package: no content package: /usr" },
        { "--script /none", "--script: no such file: /none" },
        { "--language de", "--language: not en, zh-cn or ar" },
        { "--date '2026-02-30 12:00'", "--date: not like" },
        { "--screen 540x0", "--screen: not like" },
        { "--data /proc/none", "cannot write to the folder /proc/none: " },
        { "--data /proc", "cannot write to the folder /proc: " },
    };
    for (const auto& [options, problem] : cases)
        expectRefusal(start(options), problem);
    for (const char* step :
        { "jump", "tap 1", "tap 1 2 3", "wait inf", "skip -1", "key zz", "screenshot a b", "quit now", "press" })
        expectRefusal(play("# a comment\n" + std::string(step)), "steps.txt:2: ");
    // Other lines may come before this message, so its end is compared and expectRefusal, which
    // wants a single line, is not used.
    EXPECT_EQ(start("--scene none"), 2);
    EXPECT_THAT(output, EndsWith("play: --scene: no such scene or sample: none\n"));
}

TEST_F(Play, theStartScriptRefusesAWrongOptionBeforeItBuilds)
{
    const std::string command = SOURCE_FOLDER "/play --verbose --levle 3 2>" + (folder / "output.txt").string();
    // std::system returns a wait status, from which WEXITSTATUS takes the script's own exit code.
    const int status = std::system(command.c_str());
    output = read("output.txt");
    expectRefusal(WEXITSTATUS(status), "unknown option --levle; there are --backend --data");
}

TEST_F(Play, refusesAFolderOnWhichAnotherGameRuns)
{
    // The test itself holds the folder, from here until first is destroyed at the end, so the
    // program started below finds it taken. open returns nullopt on success.
    DataFolder first;
    ASSERT_EQ(first.open(folder / data), std::nullopt);
    expectRefusal(play("quit"), "another game is running on ");
}

TEST_F(Play, refusesADisplayThatCannotBeOpened)
{
    // Without these two variables SDL is not told to use another driver or Wayland and turns to
    // the X display, which does not exist. The timeout ends a program that hangs instead of
    // refusing.
    prefix = "timeout 60 env -u SDL_VIDEODRIVER -u WAYLAND_DISPLAY DISPLAY=/none";
    prefix += " ASAN_OPTIONS=handle_segv=0:detect_leaks=0"; // SDL leaves a buffer of its D-Bus connection
    expectRefusal(start(""), "the display cannot be opened");
}

TEST_F(Play, printsNothingUnlessAskedAndKeepsALog)
{
    ASSERT_TRUE(plays(intoLevel + "solve", "--level 2"));
    // The log has the line about the level although the output is empty; with --verbose the same
    // kind of line appears in the output too.
    EXPECT_EQ(output, "");
    EXPECT_THAT(log(), HasSubstr("startGame levelId: 2,"));
    ASSERT_TRUE(plays(intoLevel + "wait 3", "--verbose --level 3"));
    EXPECT_THAT(output, HasSubstr("startGame levelId: 3,"));
}

TEST_F(Play, theLogKeepsItsLatestLinesInTwoSmallFiles)
{
    // Even without anything in front of them the 70 lines take 550 bytes, more than two files of
    // 100 can hold, so the oldest must go. Opening the log anew in each run checks that the limit
    // counts what earlier runs wrote.
    for (int run = 0; run < 10; ++run) {
        LogFile file(folder, 100);
        for (int line = 0; line < 7; ++line)
            file.write("line " + std::to_string(run * 7 + line));
    }
    EXPECT_THAT(read("log.txt"), EndsWith("line 69\n"));
    EXPECT_LE(read("log.txt").size(), 100u);
    // More than 90 bytes means that a file is nearly full before it becomes the old one.
    EXPECT_THAT(read("log.old.txt").size(), testing::AllOf(testing::Gt(90u), testing::Le(100u)));
}

TEST_F(Play, tryingALevelLeavesThePlayersProgressAlone)
{
    // Reads the words as the program's own arguments, the first being its name. The cast is there
    // because argv is not const; the words are literals, so read must not write to them.
    const auto dataFolderWith = [](std::vector<const char*> words) {
        Options options;
        EXPECT_EQ(options.read(static_cast<int>(words.size()), const_cast<char**>(words.data())), std::nullopt);
        return options.data;
    };
    // Without a level or group the player's own folder is used. Either option leaves the path
    // empty, unless --data names a folder.
    EXPECT_EQ(dataFolderWith({ "play" }).filename(), "bottles");
    EXPECT_EQ(dataFolderWith({ "play", "--level", "7" }), "");
    EXPECT_EQ(dataFolderWith({ "play", "--group", "1" }), "");
    EXPECT_EQ(dataFolderWith({ "play", "--level", "7", "--data", "mine" }), "mine");

    data = "";
    fs::create_directory(folder / "temporary");
    // Both places where the run could leave something lie inside the test's folder: home must not
    // even be created, and temporary must be empty again afterwards.
    prefix = "XDG_DATA_HOME=$PWD/home TMPDIR=$PWD/temporary";
    ASSERT_TRUE(plays("wait 1", "--level 7"));
    EXPECT_FALSE(fs::exists(folder / "home"));
    EXPECT_TRUE(fs::is_empty(folder / "temporary"));
}

TEST_F(Play, leavesOtherFilesInTheDataFolderAloneAndNoSocketBehind)
{
    fs::create_directories(folder / data);
    std::ofstream(folder / data / "mine.txt") << "mine";
    // The shell writes down its process number and then becomes the game through exec, so the
    // number in pid is the game's own. The last sh fills $0, and the game's command follows as
    // "$@".
    prefix = "sh -c 'echo $$ >pid; exec \"$@\"' sh";
    ASSERT_TRUE(plays("quit"));
    EXPECT_EQ(read(data + "/mine.txt"), "mine");
    // A Java machine on Linux opens its attach socket under this name, with its process number at
    // the end.
    EXPECT_FALSE(fs::exists("/tmp/.java_pid" + std::to_string(std::stoi(read("pid")))));
}

TEST_F(Play, showsScenesByTheirNameOrAPartOfIt)
{
    for (const char* name : { "phone_notice", "冰块" })
        EXPECT_TRUE(plays("quit", "--scene " + std::string(name)));
}

TEST_F(Play, theDebugOverlayJumpsToTheLevelThatIsTyped)
{
    // The tap goes to a point and not to a named button, so it depends on the screen size given
    // below. The button pressed after typing carries the current level in its name and has to
    // change together with --level.
    const std::string openPanel = "wait 2\npress 显示\npress 主游戏\n";
    EXPECT_TRUE(plays(pastTheWheel + intoLevel + openPanel + "tap 100 1053\ntype 14\nkey return\npress 关卡:9\nexpect Level 14",
        "--debug --level 9 --screen 540x1170"));
}

}
