// The steps of a script and the phone's settings, through the real program.
#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::StartsWith;

namespace {

using Scripts = PlayedGame;

// Starts at a dialog with a single button, so steps can be tried without playing a level. The
// space at the end lets further options follow.
const std::string popup = "--scene phone_dialog --set title=Question --set message=Really --set buttons=1 --set button1=Yes ";

TEST_F(Scripts, winTheTutorialWhoseGuideSwallowsEarlyTaps)
{
    // solve is the very first step, so it has to cope with the guide by itself; nothing here waits
    // for it.
    ASSERT_TRUE(plays("solve\nscreen won.json"));
    EXPECT_EQ(readScreen("won.json")["level"], 1);
    EXPECT_EQ(readScreen("won.json")["inputOpen"], false);
}

TEST_F(Scripts, seeNoButtonThatTheTutorialBlocks)
{
    // Waiting for the guide's text makes sure that the screen is read while the guide is blocking.
    ASSERT_TRUE(plays("expect Tap this bottle\nscreen guided.json"));
    const std::string buttons = readScreen("guided.json")["buttons"].dump();
    EXPECT_THAT(buttons, HasSubstr("点击暂停按钮"));
    // The pause button must be the single one listed, so whatever else the scene contains has to
    // count as blocked.
    EXPECT_EQ(readScreen("guided.json")["buttons"].array_items().size(), 1u) << buttons;
}

TEST_F(Scripts, loseALevelOrSayThatItHasNoDeadEnd)
{
    ASSERT_TRUE(plays(pastTheWheel + intoLevel + "lose\nscreen lost.json", "--group 1 --level 12"));
    EXPECT_EQ(readScreen("lost.json")["level"], 12);
    EXPECT_EQ(readScreen("lost.json")["inputOpen"], false);
    data = "";
    // Status 1 means that a step failed during play; a script refused before the game starts gives
    // 2.
    EXPECT_EQ(play("lose"), 1);
    EXPECT_THAT(output, StartsWith("play: steps.txt:1: lose: no dead end"));
}

TEST_F(Scripts, repeatToThePixel)
{
    data = "";
    // The picture is taken while things move, so a difference in timing between the runs would
    // show. The step after quit would fail if it were carried out, so success also shows that quit
    // ends the script.
    for (const std::string file : { "first.png", "second.png" })
        ASSERT_TRUE(plays(
            intoLevel + "solve\nwait 0.7 # in the middle of a pour\nscreenshot " + file + "\nquit\nexpect nothing", "--level 3"));
    // Two empty files would be equal as well.
    EXPECT_FALSE(read("first.png").empty());
    EXPECT_TRUE(read("first.png") == read("second.png"));
}

TEST_F(Scripts, pressAButtonByAnyOfItsNames)
{
    // The label, the node's name and the answer it gives all lead to the same button. For expect,
    // the beginning of the scene's name is enough.
    for (const std::string name : { "Yes", "button1", "answer 1" }) {
        ASSERT_TRUE(plays("expect phone_dial\npress " + name + "\nwait 0.1", popup));
        EXPECT_THAT(output, HasSubstr("answer 1"));
    }
}

TEST_F(Scripts, aStepThatFailsTellsItsLineAndTheScreen)
{
    EXPECT_EQ(play("wait 0.1\n\npress No such thing # anywhere", popup), 1);
    EXPECT_THAT(
        output, HasSubstr("play: steps.txt:3: press No such thing: no such button can be hit\n  scenes: [\"phone_dialog"));
    EXPECT_THAT(output, HasSubstr("button1"));
    // None of these can succeed at the dialog: it has no such text, no edit box and no level, and
    // the folder /none does not exist.
    for (const char* step : { "expect Nothing", "type Hello", "solve", "screenshot /none/a.png", "screen /none/a.json" })
        EXPECT_EQ(play(step, popup), 1) << step;
}

TEST_F(Scripts, aLaunchKeepsProgressAndSettingsAndPicturesEachScreenOnce)
{
    data = "";
    const std::string diary = R"(
        dismiss 完成
        to win {some} levels:
            repeat {some}:
                reach 点击暂停按钮 by 关卡进入按钮点击
                solve
                expect JRQ_成功模块
                reach 点击暂停按钮
        launch 2026-03-02 19:00
        count
        win 1 levels
        check level +1
        launch 2026-03-03 19:00
        win 1 levels
        popups 1
        check level 4
        check coins 1
    )";
    EXPECT_EQ(play(diary, "--level 2 --pictures album"), 1);
    // The check fails although the message goes on with "it is 1", because that is just the
    // beginning of the real, longer number.
    EXPECT_THAT(output, HasSubstr("steps.txt:17: check coins 1: it is 1"));
    const std::string index = read("album/index.txt"), winPage = "\t[JRQ_成功模块_奖励结算_按钮组.quendo]";
    EXPECT_THAT(index, HasSubstr(winPage));
    // Equal first and last positions mean that the page stands in the index once, although the
    // level was won twice.
    EXPECT_EQ(index.find(winPage), index.rfind(winPage));
    EXPECT_FALSE(read("album/001.png").empty());
}

TEST_F(Scripts, aFaultyBlockIsRefusedBeforeTheGameStarts)
{
    // In "steps.txt:3 > 2" the first number is the line that calls the block and the second the
    // line inside it, where "a while" turns out not to be a number.
    const std::pair<const char*, const char*> cases[] = {
        { "repeat 2:\nwait 1", "steps.txt:1: no indented steps follow" },
        { "repeat often:\n  wait 1", "steps.txt:1: repeat takes a number" },
        { "to go on:\n  go on\ngo on", "a block calls itself" },
        { "to rest {long}:\n  wait {long}\nrest a while", "steps.txt:3 > 2: wait takes a number of seconds" },
        { "launch tomorrow", "launch takes something like" },
        { "check luck +1", "check takes something like" },
    };
    for (const auto& [steps, problem] : cases) {
        EXPECT_EQ(play(steps), 2) << steps;
        EXPECT_THAT(output, HasSubstr(problem));
    }
}

TEST_F(Scripts, theLanguageIsTheOptionsOrElseTheMachines)
{
    // Returns the texts of the same notice for different options, so two results differ by the
    // language alone.
    const auto texts = [this](const std::string& options) {
        EXPECT_TRUE(
            plays("wait 1\nscreen screen.json", "--scene phone_notice --set kind=mail --set detail=a --run show " + options));
        return readScreen("screen.json")["texts"].dump();
    };
    const std::string english = texts(""), chinese = texts("--language zh-cn");
    EXPECT_THAT(chinese, HasSubstr("手机"));
    EXPECT_NE(english, chinese);
    // The machine's language decides when no option is given, and the option wins when both are
    // there.
    prefix = "LC_ALL=zh_CN.UTF-8";
    EXPECT_EQ(texts(""), chinese);
    EXPECT_EQ(texts("--language en"), english);
}

TEST_F(Scripts, theClockBeginsAtTheDateAndSkipsForward)
{
    // 86400 seconds are one day, so the log must go on at the same hour of the next date.
    ASSERT_TRUE(plays(intoLevel + "wait 2\nskip 86400\nsolve", "--level 2 --date '2026-10-30 12:00'"));
    EXPECT_THAT(log(), StartsWith("2026-10-30 12:00:00"));
    EXPECT_THAT(log(), HasSubstr("\n2026-10-31 12:00:"));
}

TEST_F(Scripts, setThePhonesDateAloneUntilTheNextLaunch)
{
    // launch sets the real time and the phone's date together, while date moves the phone's alone,
    // first a year ahead and then a year back. The second launch brings both together again.
    ASSERT_TRUE(plays("launch 2026-10-30 12:00\ndate 2027-10-30 12:00\n" + intoLevel
            + "wait 2\ndate 2025-10-30 12:00\nsolve\nlaunch 2026-10-30 12:05\nwait 1",
        "--level 2"));
    // The first line already has the changed date, so the step must take effect before the game
    // begins to write its log.
    EXPECT_THAT(log(), StartsWith("2027-10-30 12:00:00"));
    // The last two digits of the seconds are left out, so the network time may be up to 99 seconds
    // later and still match.
    EXPECT_THAT(log(), HasSubstr("NTP 时间: 17933616")); // 2026-10-30 12:00
    EXPECT_THAT(log(), HasSubstr("\n2025-10-30 12:00:"));
    EXPECT_THAT(log(), HasSubstr("\n2026-10-30 12:05:00"));
}

}
