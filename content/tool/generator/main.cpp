// level_generator FILE COUNT: appends levels to a file of levels/ until it has so many. Those that stand in it stay; one written
// by hand gets its grade and its solution. To replace a level, delete it and all that follow.
#include "content/tool/generator/careless_player.h"

#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <iostream>
#include <numeric>

namespace content {
namespace {

constexpr int COLORS = 12;

// What a level shall be.
struct Plan {
    int hard = 0;
    int wins = 0; // of a careless player's hundred games
    int colors = 3;
    int hidden = 0; // bottles of which only the top is seen
    std::string curtains {}, clay {}, plaster {}; // a sign for each bottle: how many bottles open it, or which
    bool heart = false;
    bool video = false;
};

int between(int from, int to, double share)
{
    return static_cast<int>(std::lround(from + (to - from) * std::clamp(share, 0.0, 1.0)));
}

// A new kind of bottle comes alone in an easy level. Every fifth level is harder, the next one easy again.
Plan planWithBags(int number)
{
    const double way = (number - 10) / 50.0; // to the sixtieth, where the game has its full difficulty
    Plan plan { .wins = number <= 10 ? 97 : between(90, 38, way), .colors = between(3, 10, std::sqrt(number / 70.0)) };
    const bool isHarder = number % 5 == 0, isEasy = number % 5 == 1;
    if (isHarder) {
        plan.hard = number < 15 ? 0 : number % 20 == 0 ? 2 : 1;
        plan.wins = number <= 10 ? 94 : between(75, 24, way);
        plan.colors += number > 10;
    } else if (isEasy) {
        plan.wins = number <= 10 ? 98 : between(94, 45, way);
        plan.colors -= number > 5;
    }
    switch (number) {
    case 11: return { .wins = 92, .colors = 4, .hidden = 2 };
    case 16: return { .wins = 92, .colors = 5, .video = true };
    case 21: return { .wins = 92, .colors = 5, .curtains = "1" };
    case 31: return { .wins = 92, .colors = 4, .heart = true };
    }
    if (number > 11 && (number % 5 == 2 || isHarder))
        plan.hidden = between(2, 5, way);
    if (number > 21 && (number % 5 == 3 || number % 10 == 5))
        plan.curtains = number > 40 ? "13" : "2";
    plan.heart = number > 31 && number % 10 == 4;
    plan.video = number > 16 && isHarder;
    return plan;
}

Plan planPlain(int number)
{
    switch (number) {
    case 5: return { .wins = 93, .colors = 4 };
    case 6: return { .wins = 95, .colors = 4, .curtains = "a" };
    case 7: return { .wins = 92, .colors = 4, .curtains = "b" };
    case 8: return { .wins = 95, .colors = 4, .clay = "1" };
    case 9: return { .wins = 91, .colors = 4, .clay = "1" };
    case 10: return { .wins = 91, .colors = 5 };
    case 11: return { .wins = 90, .colors = 4, .plaster = "1" };
    case 12: return { .wins = 80, .colors = 5, .plaster = "1" };
    case 13: return { .wins = 75, .colors = 5, .hidden = 2 };
    case 14: return { .wins = 70, .colors = 6, .curtains = "c", .video = true };
    case 15: return { .hard = 1, .wins = 55, .colors = 6, .hidden = 2, .plaster = "1" };
    }
    return { .wins = 97, .colors = 3 };
}

class Maker {
public:
    Maker(const LevelList& list, int number)
        : bags(list.bags)
        , plan(list.bags ? planWithBags(number) : planPlain(number))
        , random(number)
    {
    }

    // Starts from chance and swaps units as long as that brings the level nearer to its plan.
    Level make()
    {
        for (;;) {
            std::string units = shuffledUnits();
            order.resize(units.size() / 4);
            std::iota(order.begin(), order.end(), 0);
            std::shuffle(order.begin(), order.end(), random);
            int distance = 100;
            for (int step = 0; step < 250 && distance > 3; ++step) {
                std::string changed = units;
                for (int swaps = 1 + static_cast<int>(random() % 2); swaps > 0; --swaps)
                    std::swap(changed[random() % changed.size()], changed[random() % changed.size()]);
                if (hasFinished(changed))
                    continue;
                const int reached = std::abs(playCarelessly(levelOf(changed), bags, 60, random).wins - plan.wins);
                if (reached <= distance) {
                    distance = reached;
                    units = changed;
                }
            }
            Level level = levelOf(units);
            const Grade grade = playCarelessly(level, bags, 500, random);
            if (std::abs(grade.wins - plan.wins) > 4 || (plan.wins > 90 && grade.wins <= 90))
                continue;
            level.wins = grade.wins;
            level.solution = grade.solution;
            return level;
        }
    }

private:
    std::string shuffledUnits()
    {
        std::string palette; // the first colours of the table lie farthest apart
        for (int i = 0; i < std::min(plan.colors + 2, COLORS); ++i)
            palette += static_cast<char>('a' + i);
        if (plan.curtains.empty() || bags) // a colour that opens a curtain has to be there
            std::shuffle(palette.begin(), palette.end(), random);
        std::string units;
        for (int i = 0; i < plan.colors; ++i)
            units += std::string(4, palette[i]);
        heartColor = palette[0];
        if (plan.heart)
            units += std::string(4, heartColor);
        std::shuffle(units.begin(), units.end(), random);
        return units;
    }

    static bool hasFinished(const std::string& units)
    {
        for (size_t i = 0; i < units.size(); i += 4)
            if (units.substr(i, 4) == std::string(4, units[i]))
                return true;
        return false;
    }

    Level levelOf(const std::string& units) const
    {
        std::vector<Bottle> bottles;
        for (size_t i = 0; i < units.size(); i += 4)
            bottles.push_back({ Bottle::Plain, units.substr(i, 4) });
        for (int i = 0; i < plan.hidden; ++i)
            for (int unit = 0; unit < 3; ++unit)
                bottles[order[i]].units[unit] = static_cast<char>(std::toupper(bottles[order[i]].units[unit]));
        size_t next = order.size();
        for (char sign : plan.curtains) {
            Bottle& bottle = bottles[order[--next]];
            bottle.kind = Bottle::Curtain;
            (std::isdigit(sign) ? bottle.number = sign - '0' : bottle.color = sign);
        }
        if (!plan.plaster.empty())
            bottles[bottles.size() / 2].kind = Bottle::Plaster;
        bottles.insert(bottles.end(), 2, Bottle {});
        if (!plan.clay.empty())
            bottles.back().kind = Bottle::Clay;
        if (plan.video)
            bottles.push_back({ Bottle::Video });
        bottles.push_back({ Bottle::Booster });

        Level level;
        level.hard = plan.hard;
        if (plan.heart)
            level.rows.push_back({ { Bottle::Heart, "", 0, heartColor } });
        const size_t rows = bottles.size() <= 6 ? 1 : bottles.size() <= 18 ? 2 : 3;
        for (size_t row = 0, begin = 0; row < rows; ++row) {
            const size_t end = begin + (bottles.size() - begin + rows - row - 1) / (rows - row);
            level.rows.emplace_back(
                bottles.begin() + static_cast<ptrdiff_t>(begin), bottles.begin() + static_cast<ptrdiff_t>(end));
            begin = end;
        }
        return level;
    }

    const bool bags;
    const Plan plan;
    std::mt19937 random;
    std::vector<int> order; // in which bottles become special ones
    char heartColor = 0;
};

void generate(const Path& file, int count)
{
    vestra::FileUtils::getInstance()->addSearchPath(
        std::filesystem::canonical(file).parent_path().parent_path() / "tables/board");
    LevelList list = readLevels(file);
    const std::string written = readFile(file);
    std::string text = written.substr(0, written.find("\nlevel "));
    for (int number = 1; number <= std::max(count, static_cast<int>(list.levels.size())); ++number) {
        if (number > static_cast<int>(list.levels.size())) {
            list.levels.push_back(Maker(list, number).make());
            std::cout << "made level " << number << ", won " << list.levels.back().wins << " % carelessly" << std::endl;
        }
        Level& level = list.levels[number - 1];
        if (level.solution.empty()) {
            std::mt19937 random(number);
            const Grade grade = playCarelessly(level, list.bags, 500, random);
            level.wins = grade.wins;
            level.solution = grade.solution;
        }
        text += "\n" + writeLevel(level, number);
    }
    os::replaceFile(file.string(), text);
}

}
}

int main(int count, char** arguments)
{
    if (count != 3 || std::atoi(arguments[2]) < 1) {
        std::cerr << "usage: level_generator FILE COUNT\n";
        return 2;
    }
    os::setLogSink([](int, const std::string&, const std::string&) {});
    try {
        content::generate(arguments[1], std::atoi(arguments[2]));
        return 0;
    } catch (const content::ContentError& error) {
        std::cerr << error.file.string() << ':' << error.line << ": " << error.what() << '\n';
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
    }
    return 1;
}
