/*
 * Puts a two-column grid below a square in a one-column stack and arranges only the outer stack,
 * whose layout shows how high it takes the grid to be.
 */
#include "src/engine_ext/layout/stack_node.h"

#include "tests/support/stage.h"

class NestedStacksTest : public Stage { };

TEST_F(NestedStacksTest, aGridInAColumnTakesTheRoomOfItsVisibleRows)
{
    auto addSquare = [](vestra::Node* parent) {
        auto* square = vestra::Node::create();
        square->setContentSize({ 100, 100 });
        square->setAnchorPoint({ 0.5f, 0.5f });
        parent->addChild(square);
        return square;
    };
    auto *column = StackNode::create(), *grid = StackNode::create();
    column->setColumns(StackNode::oneColumn);
    grid->setColumns(2);
    vestra::Node* above = addSquare(column);
    column->addChild(grid);
    addSquare(grid);
    addSquare(grid);
    vestra::Node* inSecondRow = addSquare(grid);

    column->arrange();
    // Three squares' height centred on zero gives 150 - 50 = 100; without the second row it is 100
    // - 50 = 50.
    EXPECT_FLOAT_EQ(above->getPosition().y, 100);
    inSecondRow->setVisible(false);
    column->arrange();
    EXPECT_FLOAT_EQ(above->getPosition().y, 50);
}
