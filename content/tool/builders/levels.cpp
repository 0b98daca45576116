/*
 * Turns each text list of levels into folders of JSON: the list of levels, the list of repeats and
 * one file for each board. A job first plays the solutions of the list's own boards against the
 * game's rules and throws at the first fault, so nothing is written from a faulty list. Then it
 * lays the list over the one it goes on with, if there is one, and writes the result to the folder
 * named after the file and to the extra folders the list names.
 */
#include "content/tool/builders.h"
#include "content/tool/generator/level_player.h"
#include "content/tool/levels_text.h"

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/level_generator.h"

#include <mutex>

namespace content {
namespace {

using json11::Json;

// The levels themselves, then those that repeat them.
std::string listOf(const LevelList& list)
{
    Json::array entries;
    for (const Level& level : list.levels)
        entries.push_back(Json::object { { "seeds", static_cast<int>(level.seeds.size()) }, { "hardLevel", level.hard } });
    return Json(Json::object { { "tutorialCount", list.tutorials }, { "levelConfigModels", entries } }).dumpCompact();
}

std::string repeatsOf(const LevelList& list)
{
    Json::array entries;
    // Levels count from 1, seedsIndex from 0. With 10 levels, a length of 15 and a repeat from 4
    // to 6, the entries are 3, 4, 5, 3, 4. A length within the levels gives no entries.
    for (int number = static_cast<int>(list.levels.size()), next = list.repeatFrom; number < list.length; ++number) {
        entries.push_back(Json::object { { "seedsIndex", next - 1 } });
        next = next == list.repeatTo ? list.repeatFrom : next + 1;
    }
    return Json(Json::object { { "levelConfigModels", entries } }).dumpCompact();
}

// Own levels take the first places of the list they go on with: 3 own levels over 10 others leave
// numbers 4 to 10 from the other. Apart from the folders, all other settings, such as length and
// repeat, come from that other list.
LevelList wholeList(const Path& file)
{
    LevelList own = readLevels(file);
    if (own.continuedBy.empty())
        return own;
    LevelList list = readLevels(file.parent_path() / (own.continuedBy + ".txt"));
    list.folders = own.folders;
    // The copy below doesn't grow its target, and the own levels may be the longer list.
    list.levels.resize(std::max(list.levels.size(), own.levels.size()));
    std::ranges::copy(own.levels, list.levels.begin());
    return list;
}

// Nobody gets past a level that can't be won, so a board must be won by the solution that stands under it.
void checkSolution(const Path& file, const Board& board, bool bags)
{
    static std::mutex oneAtATime; // The game's rules keep settings of the board in one place.
    const std::lock_guard lock(oneAtATime);
    const auto refuse = [&](const std::string& fault) { throw ContentError(file, board.line, fault); };

    tullo::GameModel model;
    // This is a static setting, so it is put back for each board, within the lock.
    tullo::LevelsConfigLoader::setHasComplicatedBottle(false);
    if (!tullo::GameModelFromLevelGenerator::generateGameModel(levelFile(board, bags), model, 4, 2))
        refuse("the game refuses this board");
    if (board.solution.empty())
        refuse("no \"play\" line says how this board is won");
    LevelPlayer player(model, bags);
    const int bottles = static_cast<int>(player.bottles().size());
    for (size_t i = 0; i < board.solution.size(); ++i) {
        // Each pour is judged on the board that the pours before it have left. Bottles count from
        // 0 and are compared with their number before the player is asked; the message counts
        // pours from 1.
        const auto [from, to] = board.solution[i];
        if (from >= bottles || to >= bottles || player.countToPour(from, to) == 0)
            refuse("pour " + std::to_string(i + 1) + " of its solution is not possible");
        player.pour(from, to);
    }
    if (!player.isWon())
        refuse("its solution does not win this board");
}

void check(const Path& file)
{
    const LevelList list = readLevels(file);
    // A list that goes on with another is tried with bags, whatever its own setting says.
    for (const Level& level : list.levels)
        for (const Board& board : level.seeds)
            checkSolution(file, board, list.bags || !list.continuedBy.empty());
    const int count = static_cast<int>(list.levels.size());
    // Repeats matter only if the length goes beyond the levels. These bounds keep each seedsIndex
    // of repeatsOf() within the list and let its walk come round again.
    if (list.length > count && (list.repeatFrom < 1 || list.repeatTo < list.repeatFrom || list.repeatTo > count))
        throw ContentError(file, 0, "\"repeat\" names levels that are not there");
}

void writeFolder(Package& package, const std::string& folder, const LevelList& list)
{
    package.write(folder + "/LevelsConfig.json", listOf(list));
    package.write(folder + "/LoopLevelsConfig.json", repeatsOf(list));
    // Boards count from 1 anew in each level: the third board of level 12 is "lv12-3.json".
    for (size_t i = 0; i < list.levels.size(); ++i)
        for (int seed = 0; const Board& board : list.levels[i].seeds)
            package.write(
                folder + "/lv" + std::to_string(i + 1) + "-" + std::to_string(++seed) + ".json", levelFile(board, list.bags));
}

}

std::vector<Job> levels(const Content& content)
{
    vestra::FileUtils::getInstance()->addSearchPath((content.folder / "tables/board").string()); // the special bottles
    std::vector<Job> jobs;
    const std::vector<Path> files = content.files("levels", ".txt"); // One list may go on with another.
    for (const Path& file : files) {
        jobs.push_back({ "levels " + file.stem().string(), files, [file](Package& package) {
                            check(file);
                            const LevelList list = wholeList(file);
                            writeFolder(package, file.stem().string(), list);
                            for (const std::string& folder : list.folders)
                                writeFolder(package, folder, list);
                        } });
    }
    return jobs;
}

}
