// level_generator FILE COUNT: appends levels to a file of levels/ until it has so many. Those that stand in it stay and are
// graded anew; one written by hand gets its solution. To replace a level, delete it and all that follow.
#include "content/tool/generator/board_maker.h"
#include "content/tool/generator/careless_player.h"

#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>
#include <iostream>

namespace content {
namespace {

// The level's number seeds the generator, so the same plan leads to the same boards again. The
// boards of one level draw on one generator in turn, and so each begins from a different state.
Level makeLevel(int number, bool bags)
{
    const Plan plan = bags ? planWithBags(number) : planPlain(number);
    std::mt19937 random(number);
    Level level { .hard = plan.hard, .seeds = {} };
    for (int seed = 0; seed < plan.seeds; ++seed)
        level.seeds.push_back(makeBoard(plan, bags, random));
    return level;
}

void generate(const Path& file, int count)
{
    // The game's tables are found from the place of the file: for levels/a.txt they are in
    // tables/board beside levels. canonical throws if the file does not exist.
    vestra::FileUtils::getInstance()->addSearchPath(
        std::filesystem::canonical(file).parent_path().parent_path() / "tables/board");
    LevelList list = readLevels(file);
    const std::string written = readFile(file);
    // Keeps what stands before the first level as it is, or the whole text if there is none yet.
    std::string text = written.substr(0, written.find("\nlevel "));
    // A count below the number of levels present removes nothing: with 12 in the file and a count
    // of 10, all 12 are graded and written.
    for (int number = 1; number <= std::max(count, static_cast<int>(list.levels.size())); ++number) {
        if (number > static_cast<int>(list.levels.size())) {
            std::cout << "making level " << number << std::endl;
            list.levels.push_back(makeLevel(number, list.bags));
        }
        // Taken only after the push_back above, which may move the levels in memory.
        Level& level = list.levels[number - 1];
        for (Board& board : level.seeds) {
            const Grade grade = gradeOf(board, list.bags);
            board.wins = grade.wins;
            if (board.solution.empty())
                board.solution = grade.solution;
        }
        text += "\n" + writeLevel(level, number);
    }
    // The file is replaced after the last level is done, so an error on the way leaves it as it
    // was.
    os::replaceFile(file.string(), text);
}

}
}

int main(int count, char** arguments)
{
    // atoi turns text that is no number into 0, which ends here as well.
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
