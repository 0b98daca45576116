/*
 * Drives the game by script: the first launch finds a team, joins it and sees the confirmation,
 * and the second finds it still joined and leaves it.
 */
#include "tests/support/board/played_game.h"

namespace {

using Teams = PlayedGame;

TEST_F(Teams, aNewPlayerJoinsOneAndIsStillInItAtTheNextLaunch)
{
    EXPECT_TRUE(plays("wait 1\npress 点公会\npress team_find\nwait 1\npress team_search\npress 输入\ntype pour\nkey return\n"
                      "press 点击查找按钮\npress team_view\nexpect Maple\npress 点击加入按钮\nexpect has joined",
        "--level 6"));
    EXPECT_TRUE(plays("wait 1\npress 点公会\npress 点击公会信息按钮\npress team_leave\npress 点击确认按钮\nexpect team_create"));
}

}
