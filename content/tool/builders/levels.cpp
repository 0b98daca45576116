#include "content/tool/builders.h"
#include "content/tool/levels_text.h"

#include "platform/base/json.h"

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
    for (int number = static_cast<int>(list.levels.size()), next = list.repeatFrom; number < list.length; ++number) {
        entries.push_back(Json::object { { "seedsIndex", next - 1 } });
        next = next == list.repeatTo ? list.repeatFrom : next + 1;
    }
    return Json(Json::object { { "levelConfigModels", entries } }).dumpCompact();
}

LevelList wholeList(const Path& file)
{
    LevelList own = readLevels(file);
    if (own.continuedBy.empty())
        return own;
    LevelList list = readLevels(file.parent_path() / (own.continuedBy + ".txt"));
    list.folders = own.folders;
    list.levels.resize(std::max(list.levels.size(), own.levels.size()));
    std::ranges::copy(own.levels, list.levels.begin());
    return list;
}

void writeFolder(Package& package, const std::string& folder, const LevelList& list)
{
    package.write(folder + "/LevelsConfig.json", listOf(list));
    package.write(folder + "/LoopLevelsConfig.json", repeatsOf(list));
    for (size_t i = 0; i < list.levels.size(); ++i)
        for (int seed = 0; const Board& board : list.levels[i].seeds)
            package.write(
                folder + "/lv" + std::to_string(i + 1) + "-" + std::to_string(++seed) + ".json", levelFile(board, list.bags));
}

}

std::vector<Job> levels(const Content& content)
{
    std::vector<Job> jobs;
    const std::vector<Path> files = content.files("levels", ".txt"); // One list may go on with another.
    for (const Path& file : files) {
        jobs.push_back({ "levels " + file.stem().string(), files, [file](Package& package) {
                            const LevelList list = wholeList(file);
                            writeFolder(package, file.stem().string(), list);
                            for (const std::string& folder : list.folders)
                                writeFolder(package, folder, list);
                        } });
    }
    return jobs;
}

}
