#include "content/tool/generator/plan.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <random>
#include <set>
#include <vector>

namespace content {
namespace {

enum class Twist { Hidden, Video, Cover, Heart, PartlyFilled, Columns, Ice, Gourd, ThickIce };
using Recipe = std::set<Twist>;

// Each comes first alone in an easy level, and again two levels later.
struct Debut {
    int level;
    Twist twist;
    int weight; // how often it is used from then on, beside the others
};
constexpr Debut debuts[] = { { 11, Twist::Hidden, 4 }, { 16, Twist::Video, 0 }, { 21, Twist::Cover, 4 }, { 31, Twist::Heart, 2 },
    { 41, Twist::PartlyFilled, 3 }, { 56, Twist::Columns, 4 }, { 71, Twist::Ice, 4 }, { 91, Twist::Gourd, 2 },
    { 106, Twist::ThickIce, 3 } };
constexpr int firstWithSeeds = 80; // From here on, a second attempt at a marked level gets another board.

int between(int from, int to, double share)
{
    return static_cast<int>(std::lround(from + (to - from) * std::clamp(share, 0.0, 1.0)));
}

// Every fifth level is harder, the next one easy again.
bool isHarder(int number) { return number % 5 == 0; }
bool isEasy(int number) { return number % 5 == 1; }
bool isDebut(int number) { return std::ranges::count(debuts, number, &Debut::level) > 0; }
bool isShape(Twist twist) { return twist == Twist::Heart || twist == Twist::Gourd; }
bool isIce(Twist twist) { return twist == Twist::Ice || twist == Twist::ThickIce; }

// Beside a special shape no bottle is ever finished, so none could open another; and the game places shapes only in rows.
bool goTogether(Twist a, Twist b)
{
    const auto suitsAShape = [](Twist twist) { return twist == Twist::Hidden || twist == Twist::PartlyFilled; };
    if (isShape(a) || isShape(b))
        return suitsAShape(a) || suitsAShape(b);
    return !(isIce(a) && isIce(b));
}

// Deals the known twists out to one level after the other. What has rested longest is the likeliest.
class Menu {
public:
    Recipe next()
    {
        ++number;
        const Recipe recipe = choose();
        for (Twist twist : recipe)
            lastUse[twist] = number;
        return recipe;
    }

private:
    Recipe choose()
    {
        std::multimap<int, Twist, std::greater<>> byUrge;
        for (const auto& [level, twist, weight] : debuts) {
            if (number == level || number == level + 2)
                return { twist };
            // The game announces no dead end beside a special shape, so the marked levels have none.
            if (number > level && weight > 0 && !(isShape(twist) && isHarder(number)))
                byUrge.emplace((number - lastUse[twist] - 1) * weight * static_cast<int>(2 + random() % 3), twist);
        }
        const size_t most = isEasy(number) ? random() % 2 : 1 + (number > 40 && random() % 2) + (number > 20 && isHarder(number));
        Recipe recipe;
        for (const auto& [urge, twist] : byUrge) {
            const bool fits = std::ranges::all_of(recipe, [twist = twist](Twist other) { return goTogether(twist, other); });
            if (fits && urge > 0 && recipe.size() < most)
                recipe.insert(twist);
        }
        return recipe;
    }

    int number = 0;
    std::map<Twist, int> lastUse;
    std::mt19937 random;
};

Recipe recipeOf(int number)
{
    Menu menu;
    for (int before = 1; before < number; ++before)
        menu.next();
    return menu.next();
}

// The way leads from the tenth level to the sixtieth, where the game has its full difficulty.
Plan difficultyOf(int number, double way)
{
    const int colors = between(3, 10, std::sqrt(number / 70.0));
    if (number <= 10)
        return { .wins = isHarder(number) ? 94 : 98, .colors = colors };
    if (isDebut(number))
        return { .wins = 94, .colors = between(4, 6, way) };
    if (isEasy(number))
        return { .wins = between(94, 50, way), .colors = colors - 2 };
    if (!isHarder(number))
        return { .wins = between(90, 42, way), .colors = colors - (number > 30 ? number % 3 : 0) };
    const bool isHardest = number % 20 == 0;
    return { .hard = isHardest ? 2 : 1,
        .wins = isHardest ? between(46, 20, way) : between(66, 30, way),
        .colors = colors + isHardest,
        .seeds = number >= firstWithSeeds ? 3 : 1,
        .video = number > 16 };
}

}

Plan planWithBags(int number)
{
    const double way = (number - 10) / 50.0;
    Plan plan = difficultyOf(number, way);
    const bool isFirst = isDebut(number);
    for (const Twist twist : recipeOf(number)) {
        switch (twist) {
        case Twist::Hidden: plan.hidden = between(2, 4, way) + plan.hard; break;
        case Twist::Video: plan.video = true; break;
        case Twist::Cover: plan.covers = isFirst ? "1" : number > 40 && number % 2 ? "13" : "2"; break;
        case Twist::PartlyFilled: plan.partlyFilled = true; break;
        case Twist::Columns: plan.inColumns = true; break;
        case Twist::Ice: plan.keyBottles = 1; break;
        case Twist::ThickIce: plan.keyBottles = 2; break;
        case Twist::Heart: plan.shape = Plan::Heart; break;
        case Twist::Gourd: plan.shape = Plan::Gourd; break;
        }
    }
    plan.colors -= plan.keyBottles == 2; // The key colour fills two bottles.
    if (plan.shape != Plan::None) {
        // Only one colour has to be dug out, which is no puzzle with two empty bottles.
        plan.spare = isFirst ? 2 : 1;
        plan.wins = isFirst ? 100 : plan.wins;
        plan.colors = std::min(plan.colors, isFirst ? 4 : 7);
    }
    return plan;
}

Plan planPlain(int number)
{
    switch (number) {
    case 5: return { .wins = 96, .colors = 4 };
    case 6:
    case 7: return { .wins = 96, .colors = 4, .keyBottles = 1 };
    case 8:
    case 9: return { .wins = 96, .colors = 4, .clay = true };
    case 10: return { .wins = 94, .colors = 5 };
    case 11: return { .wins = 92, .colors = 4, .plaster = true };
    case 12: return { .wins = 80, .colors = 5, .plaster = true };
    case 13: return { .wins = 78, .colors = 6, .hidden = 2 };
    case 14: return { .wins = 72, .colors = 6, .keyBottles = 1, .video = true };
    case 15: return { .hard = 1, .wins = 50, .colors = 6, .hidden = 2, .plaster = true };
    }
    return { .wins = 98, .colors = 3 };
}

}
