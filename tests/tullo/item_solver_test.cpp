/*
 * Compares the solver's verdicts with a slow, exhaustive search and with small boards judged by
 * hand. Boards are written as texts; modelOf() turns them into the models the solver takes, while
 * PlainSearch works on the texts directly, so the two share only the verdict names. OPEN means
 * that at least one more bottle can be finished, not that the whole board can be won. The later
 * tests cover what the plain search does not know: budgets, spare slots and special bottles.
 */
#include "src/tullo/rules/item_solver.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <ranges>
#include <set>
#include <string>

namespace tullo {
namespace {

constexpr int fullBottle = 4;

// Bottles as texts, bottom first: a letter is a colour, a capital one is hidden.
using Board = std::vector<std::string>;

// Colours are numbered from 'a' as 0. A capital letter gives the same colour with the unknown mark
// set.
vestra::RefPtr<ItemModel> unitOf(char letter)
{
    auto unit = vestra::makeRef<ItemModel>();
    unit->setColor(std::tolower(letter) - 'a');
    unit->setUnknown(std::isupper(letter));
    return unit;
}

BoardItems modelOf(const Board& board)
{
    BoardItems items;
    for (const auto& bottle : board) {
        auto item = vestra::makeRef<BoardItemModel>(fullBottle);
        for (char letter : bottle)
            item->pushItem(unitOf(letter));
        items.push_back(item);
    }
    return items;
}

// An empty text for the spares means that there are no slots at all, whereas a blank is a slot
// that is free and passed as null. The default limits are high enough for the small boards here to
// be searched to the end.
int evaluate(const Board& board, int budget = 1 << 20, const std::string& spares = "")
{
    Items tops;
    for (char letter : spares) // a blank is an empty slot
        tops.push_back(letter == ' ' ? nullptr : unitOf(letter));
    return ItemSolver::evaluateState(modelOf(board), tops, fullBottle, budget, 1 << 20);
}

// The game's own way to play, spelt out: any pour that moves something.
class PlainSearch {
public:
    // Finished bottles are set aside first, since the search stops at the first finished bottle it
    // meets and would otherwise stop at once. If only empty bottles remain, or none, the board is
    // won.
    static int evaluate(const Board& board)
    {
        Board open;
        for (const auto& bottle : board)
            if (!isFinished(bottle))
                open.push_back(bottle);
        if (std::ranges::all_of(open, &std::string::empty))
            return ItemSolver::WON;
        return PlainSearch().canFinish(open) ? ItemSolver::OPEN : ItemSolver::DEAD_END;
    }

private:
    static bool isFinished(const std::string& bottle)
    {
        // The bottom unit must be visible, while hidden ones above it may count by their true
        // colour: "aAAa" is finished, "Aaaa" is not.
        return bottle.size() == fullBottle && std::islower(bottle[0])
            && std::ranges::all_of(bottle, [&](char unit) { return std::tolower(unit) == bottle[0]; });
    }

    // Hidden units look alike whatever their colour, so a pour is judged by what a player sees.
    static char seen(char unit) { return std::isupper(unit) ? '?' : unit; }

    bool canFinish(const Board& board)
    {
        // Pours can be undone by other pours, so without this set the search would go round in
        // circles. A board met before can be given up, because a success would already have ended
        // the search.
        if (!visited.insert(board).second)
            return false;
        if (std::ranges::any_of(board, isFinished))
            return true;
        for (size_t from = 0; from < board.size(); ++from)
            for (size_t to = 0; to < board.size(); ++to) {
                // pour() changes the bottles in place, so each attempt needs its own copy and the
                // board stays intact for the next pair.
                Board next = board;
                if (from != to && pour(next[from], next[to]) && canFinish(next))
                    return true;
            }
        return false;
    }

    static bool pour(std::string& from, std::string& to)
    {
        if (from.empty() || to.size() == fullBottle || (!to.empty() && seen(to.back()) != seen(from.back())))
            return false;
        const char color = seen(from.back());
        // Moves as much of the top run as fits, even if that splits it: from "baa" onto "caa" goes
        // one unit, which leaves "ba" and "caaa".
        while (!from.empty() && seen(from.back()) == color && to.size() < fullBottle) {
            to += from.back();
            from.pop_back();
        }
        // A hidden unit that comes to the top is uncovered together with its neighbours of the
        // same colour: when c leaves "bAAc", "baa" remains.
        if (!from.empty() && std::isupper(from.back()))
            for (char hidden = from.back(); char& unit : std::views::reverse(from)) {
                if (std::tolower(unit) != std::tolower(hidden))
                    break;
                unit = static_cast<char>(std::tolower(unit));
            }
        return true;
    }

    std::set<Board> visited;
};

std::string describe(const Board& board)
{
    std::string text;
    for (const auto& bottle : board)
        text += "|" + bottle;
    return text;
}

TEST(ItemSolver, agreesWithAPlainSearchOnSmallBoards)
{
    // The fixed seed makes a failing round come up again in the next run.
    std::mt19937 random(5);
    const auto draw = [&](int count) { return static_cast<int>(random() % count); };
    int verdicts[3] = {};
    for (int round = 0; round < 4000; ++round) {
        std::string units;
        for (int color = 0, colors = 1 + draw(4); color < colors; ++color)
            units += std::string(fullBottle, static_cast<char>('a' + color));
        std::ranges::shuffle(units, random);

        Board board;
        for (size_t next = 0; next < units.size();) {
            // Four units of each colour are cut into bottles of three or four; substr() stops at
            // the end, so the last bottle may be smaller. The loop below leaves out the top unit,
            // which is never hidden.
            board.push_back(units.substr(next, 3 + draw(2)));
            next += board.back().size();
            for (size_t i = 0; i + 1 < board.back().size(); ++i)
                if (draw(6) == 0)
                    board.back()[i] = static_cast<char>(std::toupper(board.back()[i]));
        }
        if (draw(3) == 0)
            board.emplace_back();

        const int expected = PlainSearch::evaluate(board);
        ASSERT_EQ(evaluate(board), expected) << describe(board);
        ++verdicts[expected];
    }
    // Makes sure that the random boards are a real mixture. If nearly all had the same verdict,
    // the agreement above would prove little.
    EXPECT_GT(verdicts[ItemSolver::OPEN], 500);
    EXPECT_GT(verdicts[ItemSolver::DEAD_END], 500);
}

TEST(ItemSolver, knowsFinishedOpenAndDeadBoards)
{
    EXPECT_EQ(evaluate({ "aaaa", "", "bbbb" }), ItemSolver::WON);
    EXPECT_EQ(evaluate({ "aAAa" }), ItemSolver::WON) << "hidden units above the bottom do not matter";
    EXPECT_EQ(evaluate({ "Aaaa" }), ItemSolver::DEAD_END) << "one at the bottom does";
    EXPECT_EQ(evaluate({ "abab", "baba" }), ItemSolver::DEAD_END);
    EXPECT_EQ(evaluate({ "bcaa", "caa", "cab", "bbc" }), PlainSearch::evaluate({ "bcaa", "caa", "cab", "bbc" }));
}

TEST(ItemSolver, givesUpBeyondItsBudget)
{
    const Board dead { "abab", "baba", "cdc", "dcd", "" };
    EXPECT_EQ(evaluate(dead), PlainSearch::evaluate(dead));
    // Two full bottles allow no pour, so the verdict is certain even without a budget. With "ab"
    // and an empty bottle a pour exists, and only a search can tell that two units never finish a
    // bottle; without a budget the solver stays with OPEN.
    EXPECT_EQ(evaluate({ "abab", "baba" }, 0), ItemSolver::DEAD_END);
    EXPECT_EQ(evaluate({ "ab", "" }, 0), ItemSolver::OPEN) << "any move will do";
    EXPECT_EQ(evaluate({ "ab", "" }), ItemSolver::DEAD_END);
}

TEST(ItemSolver, aPourThatSplitsARunCountsOnlyWhenItLeadsToAFinishedBottle)
{
    EXPECT_EQ(evaluate({ "baa", "caa", "bcbc" }, 0), ItemSolver::DEAD_END) << "one unit goes to and fro";

    // Only a run of two can move, and the other two bottles have room for one unit each.
    const BoardItems savedBySplit = modelOf({ "bbaa", "cca", "dda", "cdbb" });
    for (const int clay : { 1, 2 })
        savedBySplit[clay]->setType(BoardItemModelType::CLAY);
    EXPECT_EQ(ItemSolver::evaluateState(savedBySplit, {}, fullBottle, 0, 1000), ItemSolver::OPEN);
    EXPECT_EQ(ItemSolver::evaluateState(savedBySplit, {}, fullBottle, 0, 1), ItemSolver::DEAD_END) << "giving up saves nothing";
}

TEST(ItemSolver, usesSpareSlots)
{
    EXPECT_EQ(evaluate({ "aaab", "bbba" }), ItemSolver::DEAD_END);
    // The b on top goes to the slot, then "aaa" takes the a from "bbba" and is finished. Further
    // down, a unit lying in a slot can itself complete a bottle.
    EXPECT_EQ(evaluate({ "aaab", "bbba" }, 1000, " "), ItemSolver::OPEN);
    EXPECT_EQ(evaluate({ "aaab", "bbba" }, 1000, "c"), ItemSolver::DEAD_END) << "the slot is taken";
    EXPECT_EQ(evaluate({ "aaa", "bcbc" }, 1000, "a"), ItemSolver::OPEN);
}

TEST(ItemSolver, poursOnlyOutOfPlainBottlesAndIntoOpenOnes)
{
    BoardItems items = modelOf({ "aaa", "a" });
    // Takes the items by reference, so every call judges the board as the lines before it have
    // changed it.
    const auto judge = [&] { return ItemSolver::evaluateState(items, {}, fullBottle, 1000); };
    EXPECT_EQ(judge(), ItemSolver::OPEN);
    items[1]->setType(BoardItemModelType::CLAY);
    EXPECT_EQ(judge(), ItemSolver::OPEN) << "clay receives";
    items[0]->setType(BoardItemModelType::CURTAIN);
    EXPECT_EQ(judge(), ItemSolver::DEAD_END);
    items[0]->setVisible(false);
    items[1]->clear();
    EXPECT_EQ(judge(), ItemSolver::WON) << "what is not there needs no solution";
}

}
}
