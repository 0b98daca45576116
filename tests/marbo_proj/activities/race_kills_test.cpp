// The prizes of the races are given once, in whichever frame of their claim the game is killed.
#include "app/screen_reader.h"
#include "tests/marbo_proj/support/killed_project.h"
#include "tests/marbo_proj/support/racing_project.h"

using namespace z5;

namespace {

class RaceKilledInEveryFrame : public KilledInEveryFrame {
protected:
    // Every tap is followed by a second and a half, so that the page it opens has come before the
    // next button is pressed.
    void join(const std::string& race, std::initializer_list<const char*> buttons)
    {
        goToADayOf(race);
        launchOnly(race, 39);
        goOnline();
        for (const char* button : buttons) {
            press(button);
            pass(1.5F);
        }
    }

    // From the home page, or from wherever a launch has led.
    void expectPaidOnce(const std::vector<std::string>& buttons, int coins)
    {
        // A kill can leave any page of the claim open, so pressIfThere skips the buttons that are
        // absent. The second round catches a page that came only after its button had been tried.
        const auto takeAll = [&] {
            goOnline();
            for (int round = 0; round < 2; round++) {
                for (const std::string& button : buttons) {
                    if (pressIfThere({ button }))
                        pass(4);
                }
            }
            EXPECT_EQ(gained(), coins);
        };
        // The same steps serve as both arguments, which is why takeAll may not assume where it
        // starts.
        killThroughout(takeAll, takeAll);
    }
};

TEST_F(RaceKilledInEveryFrame, theResultOfTheStarsRush)
{
    join("StarsRush", { "race_join", "race_go_on" });
    settleWins(40);
    os::clock::shiftWall(actlib::secondsPerHour);
    pass(1.5F);
    expectPaidOnce({ "Finished", "race_collect", "reward_take" }, 200);
}

TEST_F(RaceKilledInEveryFrame, theChestOfTheCartRace)
{
    join("ShoppingCartRush", { "race_join", "关闭按钮" });
    settleWins(10);
    expectPaidOnce({ "点击", "用户点击奖励", "reward_take" }, 300);
}

TEST_F(RaceKilledInEveryFrame, theShareOfTheLavaPrize)
{
    join("LavaTreasure", { "点击start", "continue", "lava_goal" });
    settleWins(7);
    const std::string bots = stored().getStringForKey("lavaTreasure.bots");
    // The player counts as the first winner, and each match in the stored text adds one. Three
    // matches make four winners and a share of 10000 / 4 = 2500.
    int winners = 1;
    for (size_t at = 0; (at = bots.find(":7:,", at + 1)) != std::string::npos;)
        winners++;
    const auto takeShare = [&] {
        pressIfThere({ "点击" });
        pass(3);
        takeWhatWaits();
        // Whole numbers divide here, so the rest is dropped: three winners get 3333 each.
        EXPECT_EQ(gained(), 10000 / winners);
    };
    killThroughout(takeShare, takeShare);
}

TEST_F(RaceKilledInEveryFrame, theBoxesTheTrackAndThePrizeOfTheSockRace)
{
    join("Socks", { "race_join", "race_go_on" });
    settleWins(100);
    os::clock::shiftWall(actlib::secondsPerDay);
    pass(1.5F);
    const auto takeAll = [this] {
        goOnline();
        pressIfThere({ "Finished" });
        pass(5);
        // The range is evaluated once, before the first tap, so the taps do not start the walk
        // over the buttons again.
        for (const screen_reader::Button& button : screen_reader::buttons()) {
            if (std::ranges::count(button.names, "礼盒按钮") > 0) {
                tap(button.middle);
                pass(0.3F);
                tap({ 540, 400 }); // An opened box shows a bubble instead.
                pass(0.5F);
            }
        }
        pressIfThere({ "race_collect" });
        // Two pages of coins may wait, so they are taken in two goes; the sum is 890 whichever
        // step was cut short.
        takeWhatWaits();
        takeWhatWaits();
        EXPECT_EQ(gained(), 30 + 60 + 100 + 200 + 500);
    };
    killThroughout(takeAll, takeAll);
}

}
