#include "tests/tullo/play/board_test.h"

namespace tullo {
namespace {

using enum BoardItemModelType;

TEST_F(BoardTest, aPourMovesTheRunThatFits)
{
    start({ "abbb", "cbb", "ab", "" });
    pour(1, 2);
    EXPECT_EQ(units(1), "abb");
    EXPECT_EQ(units(2), "cbbb");
    pour(1, 3);
    EXPECT_EQ(units(1), "a");
    EXPECT_EQ(units(3), "abbb");
    pour(1, 3); // another colour: refused, and nothing stays selected
    EXPECT_EQ(units(1), "a");
    EXPECT_FALSE(bottle(1)->isSelected());
}

TEST_F(BoardTest, aSolvedBoardWinsOnce)
{
    start({ "aabb", "bbaa", "", "" });
    pour(1, 3);
    pour(2, 1);
    pour(2, 3);
    advance(1);
    EXPECT_EQ(host.wins, 1);
    EXPECT_EQ(host.stars, 2);
    EXPECT_FALSE(GameInputManager::getInstance().canInput());
    EXPECT_FALSE(host.enabled[ButtonClickEvent::UNDO]);
}

}
}
