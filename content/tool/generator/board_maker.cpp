/*
 * Searches at random for a board that a careless player wins about as often as the plan wants. An
 * Attempt deals the units and picks the places of the special bottles; its run() then swaps units,
 * builds a Board from them, has it played and keeps the change unless the result moves away from
 * the plan. makeBoard begins again with another Attempt when one runs out of steps. The caller's
 * generator drives the dealing, the swaps and the quick games, so its state moves on with every
 * try.
 */
#include "content/tool/generator/board_maker.h"

#include "content/tool/generator/careless_player.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <numeric>
#include <optional>

namespace content {
namespace {

constexpr size_t capacity = 4;
constexpr char air = '.';
constexpr int tolerance = 2; // wins of a hundred
constexpr int swapsOfAnAttempt = 300, gamesOfAGlance = 60;

// The first colours lie farthest apart. Orange and amber look dull beside them, and come only when all others are used.
constexpr std::string_view colorsByUse = "abcdefgklhij";

// Symmetric figures, by their number of bottles: how many stand in each column.
const std::map<size_t, std::vector<size_t>> figures { { 7, { 1, 2, 1, 2, 1 } }, { 8, { 2, 1, 2, 1, 2 } },
    { 9, { 1, 2, 3, 2, 1 } }, { 10, { 1, 2, 2, 2, 2, 1 } }, { 11, { 2, 1, 2, 1, 2, 1, 2 } }, { 12, { 2, 3, 2, 3, 2 } },
    { 13, { 3, 2, 3, 2, 3 } }, { 14, { 1, 2, 3, 2, 3, 2, 1 } } };

// Up to six bottles stand in one row. An odd one goes to the first of two rows: 7 gives 4 and 3.
std::vector<size_t> evenRows(size_t bottles)
{
    if (bottles <= 6)
        return { bottles };
    return { (bottles + 1) / 2, bottles / 2 };
}

class Attempt {
public:
    Attempt(const Plan& plan, bool bags, std::mt19937& random) : plan(plan), bags(bags), random(random)
    {
        // Below nine colours the choice is two wider than the need: for 5 colours the first 7 are
        // shuffled and 5 of them used.
        std::string palette(colorsByUse.substr(0, plan.colors + (plan.colors < 9 ? 2 : 0)));
        std::ranges::shuffle(palette, random);
        keyColor = palette[0];
        for (int i = 0; i < plan.colors; ++i)
            units.append(capacity, palette[i]);
        // Counted beyond the one bottle that the key colour fills like any other: a gourd needs
        // three in all, a heart or two key bottles need two.
        const int furtherKeyBottles = plan.shape == Plan::Gourd ? 2 : plan.shape == Plan::Heart || plan.keyBottles == 2;
        units.append(capacity * furtherKeyBottles, keyColor);
        // The free room is dealt out as units of air, 8 of them for 2 spare bottles. Otherwise
        // bottlesOf appends whole empty bottles.
        if (plan.partlyFilled)
            units.append(capacity * plan.spare, air);
        do
            std::ranges::shuffle(units, random);
        while (!isMixed(units));

        // Covers the filled bottles only and stays the same for the whole attempt, so that swaps
        // change what is in the bottles but never which are special.
        order.resize(units.size() / capacity);
        std::iota(order.begin(), order.end(), 0);
        std::ranges::shuffle(order, random);
    }

    std::optional<Board> run()
    {
        // No result can lie farther than 100 from the plan, so the first mixed candidate is always
        // accepted.
        int distance = 100;
        for (int step = 0; step < swapsOfAnAttempt; ++step) {
            std::string changed = units;
            for (auto swaps = 1 + random() % 2; swaps > 0; --swaps) {
                const size_t one = random() % changed.size(), other = random() % changed.size();
                std::swap(changed[one], changed[other]);
            }
            // A swap that sorts or empties a bottle is dropped, but still uses up a step.
            if (!isMixed(changed))
                continue;
            Board board = boardOf(changed);
            // In 60 games a single one weighs more than one percent, so this is only a rough
            // sieve. Boards within 4 of the plan are worth the longer grading, whose result then
            // replaces this one.
            int reached = std::abs(playCarelessly(board, bags, gamesOfAGlance, random).wins - plan.wins);
            if (reached <= 2 * tolerance)
                reached = std::abs(gradeOf(board, bags).wins - plan.wins);
            if (reached <= tolerance)
                return board;
            // An equal distance is accepted too, which lets the search drift on instead of
            // sticking to one arrangement.
            if (reached <= distance) {
                distance = reached;
                units = changed;
            }
        }
        return {};
    }

private:
    // Without the air the units sink together: "a.b." becomes "ab".
    static std::string contentOf(const std::string& units, size_t bottle)
    {
        std::string content = units.substr(bottle * capacity, capacity);
        std::erase(content, air);
        return content;
    }

    // No bottle begins sorted.
    static bool isMixed(const std::string& units)
    {
        // A bottle of nothing but air fails as well, since nothing is found in an empty string.
        // Whatever passes therefore has at least two units in each bottle.
        for (size_t bottle = 0; bottle < units.size() / capacity; ++bottle)
            if (const std::string content = contentOf(units, bottle); content.find_first_not_of(content[0]) == std::string::npos)
                return false;
        return true;
    }

    std::vector<Bottle> bottlesOf(const std::string& mixed) const
    {
        std::vector<Bottle> bottles;
        for (size_t i = 0; i < order.size(); ++i)
            bottles.push_back({ Bottle::Plain, contentOf(mixed, i) });
        // Hidden, covered and key bottles are taken one after the other from the same shuffled
        // order, so none gets two of these roles. Together they must not outnumber the filled
        // bottles.
        auto next = order.begin();
        for (int i = 0; i < plan.hidden; ++i) {
            std::string& content = bottles[*next++].units;
            // Upper case marks a hidden unit. The last one is the top and stays visible; isMixed
            // has made sure that there is one.
            std::transform(content.begin(), content.end() - 1, content.begin(), [](char unit) { return std::toupper(unit); });
        }
        const auto close = [&](int number, char color) {
            Bottle& bottle = bottles[*next++];
            bottle = { Bottle::Curtain, bottle.units, number, color };
        };
        // Covers of "13" close two bottles, with the numbers 1 and 3.
        for (char digit : plan.covers)
            close(digit - '0', 0);
        if (plan.keyBottles)
            close(plan.keyBottles, keyColor);
        // Chosen by its place among the filled bottles, not from the order: of 4 it is the one at
        // index 2.
        if (plan.plaster)
            bottles[bottles.size() / 2].kind = Bottle::Plaster;
        if (!plan.partlyFilled)
            bottles.insert(bottles.end(), plan.spare, Bottle {});
        // This has to come before the video bottle is appended, or back() would be that one.
        if (plan.clay)
            bottles.back().kind = Bottle::Clay;
        if (plan.video)
            bottles.push_back({ Bottle::Video });
        return bottles;
    }

    Board boardOf(const std::string& mixed) const
    {
        const std::vector<Bottle> bottles = bottlesOf(mixed);
        Board board;
        board.inColumns = plan.inColumns;
        if (plan.shape != Plan::None)
            board.groups.push_back({ { Bottle::Shape, "", plan.shape, keyColor } });
        auto next = bottles.begin();
        // The figure is looked up by all bottles, empty ones and video included but not the
        // booster. at() throws for a number that has no figure.
        for (const size_t count : plan.inColumns ? figures.at(bottles.size()) : evenRows(bottles.size())) {
            board.groups.emplace_back(next, next + static_cast<ptrdiff_t>(count));
            next += static_cast<ptrdiff_t>(count);
        }
        if (plan.inColumns) // The booster's bottle stands beside the figure, where it leaves no gap until it comes.
            board.groups.emplace_back();
        board.groups.back().push_back({ Bottle::Booster });
        return board;
    }

    const Plan& plan;
    const bool bags;
    std::mt19937& random;
    std::string units; // of one bottle after the other, lowest first
    std::vector<size_t> order; // in which bottles become special ones
    char keyColor = 0; // opens the ice, or fills the special shape
};

}

Board makeBoard(const Plan& plan, bool bags, std::mt19937& random)
{
    constexpr int mostAttempts = 100;
    for (int attempt = 0; attempt < mostAttempts; ++attempt)
        if (const std::optional<Board> board = Attempt(plan, bags, random).run())
            return *board;
    throw std::runtime_error("no board was found that fits its plan");
}

}
