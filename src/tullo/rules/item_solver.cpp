#include "src/tullo/rules/item_solver.h"

#include "src/tullo/config/levels_config_loader.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <utility>

namespace tullo {
namespace {

// A stack of units in one word, the bottom unit in the lowest byte. A unit is the number of its colour, from 1, and a bit that
// is set while it is hidden; to the player all hidden units look alike.
using Stack = uint64_t;
using Unit = uint8_t;
constexpr int maxUnits = 8;
constexpr int maxStacks = 64;
constexpr int maxColors = 126;
constexpr Unit hiddenBit = 0x80;
constexpr Unit noUnitColor = 0xFF; // what a hidden unit shows, and what is known of it once it lies in a spare slot

int sizeOf(Stack stack) { return (std::bit_width(stack) + 7) / 8; }
Unit unitAt(Stack stack, int index) { return static_cast<Unit>(stack >> 8 * index); }
Unit shown(Unit unit) { return unit & hiddenBit ? noUnitColor : unit; }

int topRun(Stack stack, int size)
{
    const Unit color = shown(unitAt(stack, size - 1));
    int run = 1;
    while (run < size && shown(unitAt(stack, size - 1 - run)) == color)
        ++run;
    return run;
}

// A hidden unit that comes to the top is shown, with those of its colour right below.
Stack reveal(Stack stack)
{
    int index = sizeOf(stack) - 1;
    if (index < 0)
        return stack;
    const Unit top = unitAt(stack, index);
    if (!(top & hiddenBit) || top == noUnitColor)
        return stack;
    for (const Unit color = top & ~hiddenBit; index >= 0 && (unitAt(stack, index) & ~hiddenBit) == color; --index)
        stack &= ~(Stack { hiddenBit } << 8 * index);
    return stack;
}

// What the search knows of a board: its stacks, then one more for the spare slots.
struct Board {
    std::vector<Stack> stacks;
    uint64_t givers = 0; // a bit for each stack that can be poured from; every stack can be poured into
    int spareCapacity = 0;
    bool isWon = false;
    bool isTooLarge = false;
};

class BoardReader {
public:
    BoardReader(int fullCount) : fullCount(fullCount) { }

    Board extractState(const BoardItems& boardItems, const Items& spareTops)
    {
        bool allDone = true;
        int unfinishedSpecial = 0;
        for (const BoardItemModel* item : boardItems) {
            if (!item->isVisible())
                continue;
            const bool plain = item->getType() == BoardItemModelType::BOTTLE;
            const bool special = item->getType() == BoardItemModelType::COMPLICATED;
            if (special && item->isDroppable()) {
                unfinishedSpecial += !isStackCompleted(*item, item->getFullCount());
            } else if (!(plain && isStackCompleted(*item, fullCount))) {
                allDone = allDone && (item->isEmpty() || isStackCompleted(*item, fullCount));
                if (item->isDroppable()) // the others never change
                    addStack(*item, plain);
            }
        }
        board.isWon = allDone || (LevelsConfigLoader::hasComplicatedBottle() && unfinishedSpecial == 0);
        board.isTooLarge
            |= fullCount < 1 || fullCount > maxUnits || board.stacks.size() > maxStacks || spareTops.size() > maxUnits;

        Stack spares = 0;
        int held = 0;
        for (const ItemModel* item : spareTops)
            if (item && held < maxUnits)
                spares |= Stack { unitOf(item->getColor()) } << 8 * held++;
        board.spareCapacity = static_cast<int>(spareTops.size());
        board.stacks.push_back(spares);
        return std::move(board);
    }

private:
    static bool isStackCompleted(const BoardItemModel& item, int fullCount)
    {
        const Items& items = item.getItems();
        return !items.empty() && static_cast<int>(items.size()) == fullCount && !items.front()->isUnknown()
            && std::ranges::all_of(items, [&](const ItemModel* unit) { return unit->getColor() == items.front()->getColor(); });
    }

    void addStack(const BoardItemModel& item, bool plain)
    {
        Stack stack = 0;
        int size = 0;
        for (const ItemModel* unit : item.getItems()) {
            if (size == maxUnits) {
                board.isTooLarge = true;
                break;
            }
            stack |= Stack { static_cast<Unit>(unitOf(unit->getColor()) | (unit->isUnknown() ? hiddenBit : 0)) } << 8 * size++;
        }
        if (plain && board.stacks.size() < maxStacks)
            board.givers |= uint64_t { 1 } << board.stacks.size();
        board.stacks.push_back(reveal(stack)); // the game does it too, but only when the bottle stands in its place again
    }

    Unit unitOf(ColorId color)
    {
        if (color == noColor)
            return noUnitColor;
        auto found = std::ranges::find(colors, color);
        const auto number = static_cast<size_t>(found - colors.begin()) + 1;
        if (number > maxColors)
            board.isTooLarge = true;
        else if (found == colors.end())
            colors.push_back(color);
        return static_cast<Unit>(std::min<size_t>(number, maxColors));
    }

    const int fullCount;
    Board board;
    std::vector<ColorId> colors;
};

// A board's hash is the sum of the hashes of its stacks, so that a move changes only two of them.
uint64_t hashOf(size_t place, Stack stack)
{
    const auto product = static_cast<unsigned __int128>(stack ^ (place + 1) * 0x9E3779B97F4A7C15) * 0xD6E8FEB86659FD93;
    return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
}

// The boards seen. Their 64-bit hashes tell them apart well enough for some thousand boards.
class VisitedBoards {
public:
    int size() const { return count; }

    bool add(uint64_t hash) // true when it is new
    {
        if (2 * (count + 1) > static_cast<int>(table.size()))
            grow();
        uint64_t& slot = slotOf(hash);
        if (slot == hash)
            return false;
        slot = hash;
        ++count;
        return true;
    }

private:
    uint64_t& slotOf(uint64_t hash)
    {
        size_t index = hash & (table.size() - 1);
        while (table[index] && table[index] != hash)
            index = (index + 1) & (table.size() - 1);
        return table[index];
    }

    void grow()
    {
        const std::vector<uint64_t> old = std::exchange(table, std::vector<uint64_t>(table.size() * 4));
        for (uint64_t hash : old)
            if (hash)
                slotOf(hash) = hash;
    }

    std::vector<uint64_t> table = std::vector<uint64_t>(256); // 0 is a free place
    int count = 0;
};

class Search {
public:
    enum class Pours { wholeRuns, alsoSplit };
    enum class Outcome { finishesBottle, givenUp, exhausted };

    Search(const Board& board, int fullCount, Pours pours, int budget, std::vector<uint64_t>& memory)
        : givers(board.givers)
        , stackCount(static_cast<int>(board.stacks.size()) - 1)
        , spareCapacity(board.spareCapacity)
        , fullCount(fullCount)
        , pours(pours)
        , budget(budget)
        , fullOfOnes(~Stack { 0 } / 0xFF >> 8 * (maxUnits - fullCount))
        , current(board.stacks)
        , hashes(current.size())
        , open(memory)
    {
        open.clear();
        for (size_t place = 0; place < current.size(); ++place)
            currentHash += hashOf(place, current[place]);
    }

    // Searches depth first until a move finishes a bottle.
    Outcome run()
    {
        if (std::any_of(current.begin(), current.end() - 1, [this](Stack stack) { return isStackCompleted(stack); }))
            return Outcome::finishesBottle;
        visited.add(currentHash);
        while (!expand()) {
            if (open.empty())
                return Outcome::exhausted;
            currentHash = open.back();
            open.pop_back();
            std::copy(open.end() - static_cast<ptrdiff_t>(current.size()), open.end(), current.begin());
            open.resize(open.size() - current.size());
        }
        return isBeyondBudget() ? Outcome::givenUp : Outcome::finishesBottle;
    }

private:
    bool isBeyondBudget() const { return visited.size() - 1 > budget; }

    // A stack as a move leaves it, and what that does to the board's hash.
    struct Change {
        int place;
        Stack stack;
        uint64_t hash;
    };
    Change change(int place, Stack stack) const { return { place, stack, hashOf(place, stack) - hashes[place] }; }

    bool isStackCompleted(Stack stack) const
    {
        return stack && !(stack & hiddenBit) && (stack & ~(fullOfOnes * hiddenBit)) == (stack & 0xFF) * fullOfOnes;
    }

    // All moves of the current board; true as soon as one finishes a bottle or goes beyond the budget.
    bool expand()
    {
        for (size_t place = 0; place < current.size(); ++place)
            hashes[place] = hashOf(place, current[place]);
        uint64_t empty = 0;
        for (int i = 0; i < stackCount; ++i) {
            const int size = sizeOf(current[i]);
            if (size == 0)
                empty |= uint64_t { 1 } << i;
            else if (size < fullCount)
                receivers[shown(unitAt(current[i], size - 1))] |= uint64_t { 1 } << i;
        }
        const bool found = pourAll(empty) || emptySpares(empty);
        for (int i = 0; i < stackCount; ++i)
            if (current[i])
                receivers[shown(unitAt(current[i], sizeOf(current[i]) - 1))] = 0;
        return found;
    }

    bool pourAll(uint64_t empty)
    {
        const Stack spares = current[stackCount];
        for (uint64_t left = givers & ~empty; left; left &= left - 1) {
            const int from = std::countr_zero(left);
            const Stack source = current[from];
            const int size = sizeOf(source);
            const Unit color = shown(unitAt(source, size - 1));
            const uint64_t targets = (receivers[color] | empty) & ~(uint64_t { 1 } << from);
            const int held = sizeOf(spares);
            if (!targets && held == spareCapacity)
                continue;

            const int run = topRun(source, size);
            const Change withoutRun = change(from, reveal(source & lowest(size - run)));
            for (uint64_t rest = targets; rest; rest &= rest - 1) {
                const int to = std::countr_zero(rest);
                const Stack target = current[to];
                const int targetSize = sizeOf(target);
                const int room = fullCount - targetSize;
                const int kept = size - std::min(run, room);
                const Stack poured = target | source >> 8 * kept << 8 * targetSize;
                if (isStackCompleted(poured))
                    return true;
                if (run > room && pours == Pours::wholeRuns)
                    continue;
                if (visit(run <= room ? withoutRun : change(from, reveal(source & lowest(kept))), change(to, poured)))
                    return true;
            }
            if (held < spareCapacity
                && visit(change(from, source & lowest(size - 1)), change(stackCount, spares | Stack { color } << 8 * held)))
                return true;
        }
        return false;
    }

    bool emptySpares(uint64_t empty)
    {
        const Stack spares = current[stackCount];
        for (int i = 0; i < sizeOf(spares); ++i) {
            const Unit color = unitAt(spares, i);
            const Stack others = (spares & lowest(i)) | (i + 1 < maxUnits ? spares >> 8 * (i + 1) << 8 * i : 0);
            for (uint64_t rest = receivers[color] | empty; rest; rest &= rest - 1) {
                const int to = std::countr_zero(rest);
                const Stack poured = current[to] | Stack { color } << 8 * sizeOf(current[to]);
                if (isStackCompleted(poured) || visit(change(stackCount, others), change(to, poured)))
                    return true;
            }
        }
        return false;
    }

    static Stack lowest(int units) { return (Stack { 1 } << 8 * units) - 1; } // of fewer than maxUnits

    // Notes the current board with two stacks changed. True when that goes beyond the budget.
    bool visit(const Change& from, const Change& to)
    {
        const uint64_t hash = currentHash + from.hash + to.hash;
        if (!visited.add(hash))
            return false;
        open.insert(open.end(), current.begin(), current.end());
        Stack* stacks = &open[open.size() - current.size()];
        stacks[from.place] = from.stack;
        stacks[to.place] = to.stack;
        open.push_back(hash);
        return isBeyondBudget();
    }

    const uint64_t givers;
    const int stackCount;
    const int spareCapacity;
    const int fullCount;
    const Pours pours;
    const int budget;
    const Stack fullOfOnes; // a full stack with 1 in each unit
    std::vector<Stack> current;
    std::vector<uint64_t> hashes;
    uint64_t currentHash = 0;
    uint64_t receivers[256] = {}; // by the colour they show on top: stacks with room
    VisitedBoards visited;
    std::vector<uint64_t>& open; // the stacks of each board still to look at, and its hash
};

}

ItemSolver::Verdict ItemSolver::evaluateState(
    const BoardItems& boardItems, const Items& spareTops, int fullCount, int budget, int splitBudget)
{
    const Board board = BoardReader(fullCount).extractState(boardItems, spareTops);
    if (board.isWon)
        return WON;
    if (board.isTooLarge)
        return OPEN;
    thread_local std::vector<uint64_t> memory; // kept: fresh memory would cost more than the search
    if (Search(board, fullCount, Search::Pours::wholeRuns, budget, memory).run() != Search::Outcome::exhausted)
        return OPEN;
    return Search(board, fullCount, Search::Pours::alsoSplit, splitBudget, memory).run() == Search::Outcome::finishesBottle
        ? OPEN
        : DEAD_END;
}

}
