// Files that are missing or damaged, and a player who leaves in the middle of a movement.
#include "platform/base/random.h"
#include "tests/support/log_lines.h"
#include "tests/tullo/play/board_test.h"

#include <gmock/gmock.h>

namespace tullo {
namespace {

using enum BoardItemModelType;
using Damage = BoardTest;
using Quit = BoardTest;

// Damages one file at a time and expects no start, no saved board and a log line with the file's
// name. The sound text is put back after each case, so the next one fails for its own reason only.
TEST_F(Damage, aLevelThatCannotBeReadDoesNotStartAndTheLogNamesTheFile)
{
    // Besides empty and broken text there is JSON that parses but holds no usable content, such as
    // a board without bottles or bag numbers that jump from 1 to 3.
    const std::pair<std::string, std::string> cases[] = {
        { "boards/lv30-1.json", "" },
        { "boards/lv30-1.json", R"({"B": []})" },
        { "colors.csv", "" },
        { "colors.csv", "id,color,surface,name\n0,#102030,#203040,only\n" },
        { "bags.json", "{" },
        { "bags.json", R"({"包装袋": [{"编号": 1, "类型": "广告"}]})" },
        { "bags.json", R"({"包装袋": [{"编号": 1, "类型": "普通"}, {"编号": 3, "类型": "普通"}]})" },
    };
    write("boards/lv30-1.json", levelText({ "aabb", "bbaa", "" }));
    for (const auto& [file, damaged] : cases) {
        SCOPED_TRACE(file + ": " + damaged);
        const std::string sound = vestra::FileUtils::getInstance()->getStringFromFile(file);
        write(file, damaged);
        // The game goes first, so that it does not outlive the singletons it was started with. The
        // mode is set after the reset because it belongs to a singleton too.
        game = nullptr;
        os::resetSingletons();
        setMode(PlayMode::BAGS);
        // Made anew for each case, so a line from an earlier case cannot satisfy the check.
        const LogLines log;
        startAgain();
        advance(30);
        EXPECT_FALSE(started);
        EXPECT_THAT(log, testing::Contains(testing::HasSubstr("cannot start: " + file)));
        // None of the three can be negative, so a sum of 0 means that each of them is 0.
        EXPECT_EQ(host.wins + host.losses + scene->getChildrenCount(), 0u);
        EXPECT_FALSE(use(ButtonClickEvent::ADD_BOTTLE));
        EXPECT_TRUE(vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey).isNull());
        write(file, sound);
    }
    // The singletons are not reset here: a failed start must not keep the next one from reading
    // the repaired file.
    startAgain();
    EXPECT_TRUE(started);
}

TEST_F(Damage, theHostHearsWhenTheTutorialCannotGoOn)
{
    // Two tutorial levels are announced, but the test supplies a board for the first alone.
    // Winning it leads to a level that cannot be read.
    write("boards/LevelsConfig.json", R"({"tutorialCount": 2, "levelConfigModels": [{"seeds": 1}, {"seeds": 1}]})");
    const LogLines log;
    start({ "aaa", "a" }, 1);
    pour(2, 1);
    advance(5);
    EXPECT_EQ(host.wins, 1);
    EXPECT_EQ(host.unreadable, 1);
}

TEST_F(Damage, noFlippedBitOfASavedBoardChangesItsColours)
{
    // Sorting drops the places and keeps the amounts. A resumed board may be arranged differently,
    // but it must still hold four units of each colour.
    const auto unitsOnBoard = [this] {
        std::string all = contents();
        std::erase(all, '|');
        std::ranges::sort(all);
        return all;
    };
    for (const PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS }) {
        setMode(mode);
        start({ "abca", "bcab", "cabc", "" });
        pour(1, 4);
        advance(1);
        const vestra::Data sound = vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey);
        const LogLines log;
        // Steps of 3 touch each byte at least twice and reach all eight bit positions in turn:
        // bits 0, 3 and 6 of the first byte, 1, 4 and 7 of the second, 2 and 5 of the third.
        for (size_t bit = 0; bit < sound.getSize() * 8; bit += 3) {
            // A fresh copy each time, so exactly one bit differs from the sound data. Bit 9, for
            // example, is changed in byte 1 with the mask 2.
            std::vector<uint8_t> bytes(sound.getBytes(), sound.getBytes() + sound.getSize());
            bytes[bit / 8] ^= 1 << bit % 8;
            vestra::UserDefaults::getInstance()->setDataForKey(kGameDataKey, vestra::Data(std::move(bytes)));
            killAndResume();
            ASSERT_EQ(unitsOnBoard(), "aaaabbbbcccc") << "bit " << bit;
        }
    }
}

TEST_F(Quit, keepsThePoursBehindABottleThatIsStillBeingFinished)
{
    setMode(PlayMode::BAGS);
    answers->atOnce = false;
    start({ "aaa", "ba", "bbc", "ccc", { "bddd", PLASTER }, { "d", CURTAIN, 0, 1 }, "" });
    // Lets the start finish. Answers asked for later stay waiting, so both pours are still moving
    // when the app goes to the background.
    answers->giveAll();
    pour(2, 1);
    pour(3, 7);
    goToBackground();
    // Must come before the resume, or the new game would wait for answers as well.
    answers->atOnce = true;
    killAndResume();
    advance(1);
    EXPECT_EQ(units(2) + "|" + units(3) + "|" + units(7), "b|bb|c");
    EXPECT_EQ(bottle(5)->getModel()->getType(), BOTTLE);
    EXPECT_EQ(bottle(6)->getModel()->getType(), BOTTLE);
    EXPECT_EQ(host.stars, 1);
    // Only the pour from 3 to 7 can be taken back; it gives "bbc" again.
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    EXPECT_EQ(units(3), "bbc");
}

// The pour completes "aaaa", the only colour on the board, but its movement is cut off. The win
// has to be reported by the resumed game.
TEST_F(Quit, inTheLastPourIsAWinAfterTheReturn)
{
    for (const PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS }) {
        setMode(mode);
        answers->atOnce = false;
        start({ "aaa", "a" });
        answers->giveAll();
        pour(2, 1);
        goToBackground();
        answers->atOnce = true;
        killAndResume();
        advance(1);
        EXPECT_EQ(host.wins, 1);
    }
}

}
}
