// A new player's first days with the real program, by taps alone.
#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>

using testing::IsSupersetOf;

namespace {

class NewPlayer : public PlayedGame {
protected:
    std::vector<std::string> textsIn(const std::string& file) const
    {
        const json11::Json screen = readScreen(file);
        std::vector<std::string> texts;
        // Strings are copied out because the parsed screen ends with this call.
        for (const json11::Json& text : screen["texts"].array_items())
            texts.push_back(text.string_value());
        return texts;
    }
};

// After the last bottle it would only hold up the first win.
TEST_F(NewPlayer, hearsAboutBagsWithTheFirstFullBottle) { EXPECT_TRUE(plays("pour 2\nexpect guide_bag")); }

TEST_F(NewPlayer, winsRunsOutOfLivesShopsAndFindsItAllAgain)
{
    // Two rounds of this take a new player from level 1 to level 3.
    const std::string win = "solve\npress Collect\nwait 2\n";
    ASSERT_TRUE(plays(win + win + "expect Level 3"));

    std::string steps;
    // Each round enters the level and leaves it through the pause menu without winning.
    for (int attempt = 0; attempt < 5; ++attempt)
        steps += intoLevel + "wait 2\npress 点击暂停按钮\npress pause_home\nwait 3\n";
    ASSERT_TRUE(plays(steps + R"(
        screen last_life.json
        skip 1800
        wait 2
        screen waited.json
        press 主页生命栏被点击
        press Refill
        wait 1
        screen refilled.json
        press 点商店
        press $ 4.99
        press Collect
        expect +2500
    )"));
    // The coins can be followed from here: 1200 stay untouched while 1800 skipped seconds bring
    // the lives from 1 to 2, the refill leaves 300, and the purchase of 2500 makes 2800.
    EXPECT_THAT(textsIn("last_life.json"), IsSupersetOf({ "1", "1200" }));
    EXPECT_THAT(textsIn("waited.json"), IsSupersetOf({ "2", "1200" }));
    EXPECT_THAT(textsIn("refilled.json"), IsSupersetOf({ "5", "Full", "300" }));

    // A second start of the program, which must find the coins and the level in the data folder.
    ASSERT_TRUE(plays("wait 1\nscreen again.json"));
    EXPECT_THAT(textsIn("again.json"), IsSupersetOf({ "2800", "Level 3" }));
}

}
