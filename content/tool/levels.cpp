/*
 * Turns each text file of levels into a folder of the package, with a list of its levels, a list
 * of those that repeat and one file for each level. levels() only sets up the jobs; the text is
 * read when a job runs, so a mistake in it shows up then.
 */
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
        entries.push_back(Json::object { { "seeds", 1 }, { "hardLevel", level.hard } });
    return Json(Json::object { { "tutorialCount", list.tutorials }, { "levelConfigModels", entries } }).dumpCompact();
}

std::string repeatsOf(const LevelList& list)
{
    Json::array entries;
    // Fills the numbers after the last level up to length, going round from repeatFrom to
    // repeatTo. With 10 levels, a length of 15 and repeats from 8 to 10, the indices are 7, 8, 9,
    // 7, 8, as they count from 0.
    for (int number = static_cast<int>(list.levels.size()), next = list.repeatFrom; number < list.length; ++number) {
        entries.push_back(Json::object { { "seedsIndex", next - 1 } });
        next = next == list.repeatTo ? list.repeatFrom : next + 1;
    }
    return Json(Json::object { { "levelConfigModels", entries } }).dumpCompact();
}

}

std::vector<Job> levels(const Content& content)
{
    std::vector<Job> jobs;
    for (const Path& file : content.files("levels", ".txt")) {
        const std::string folder = file.stem().string();
        // Captured by value, since the job outlives this turn of the loop.
        jobs.push_back({ "levels " + folder, { file }, [=](Package& package) {
                            const LevelList list = readLevels(file);
                            package.write(folder + "/LevelsConfig.json", listOf(list));
                            package.write(folder + "/LoopLevelsConfig.json", repeatsOf(list));
                            for (size_t i = 0; i < list.levels.size(); ++i)
                                package.write(
                                    folder + "/lv" + std::to_string(i + 1) + "-1.json", levelFile(list.levels[i], list.bags));
                        } });
    }
    return jobs;
}

}
