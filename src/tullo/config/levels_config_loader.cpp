#include "src/tullo/config/levels_config_loader.h"

#include "platform/base/json.h"
#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <fmt/core.h>

namespace tullo {

LevelsConfigLoader& LevelsConfigLoader::Instance()
{
    LevelsConfigLoader& instance = *os::singleton<LevelsConfigLoader>([] { return new LevelsConfigLoader; });
    // An empty list is loaded again at each call, so a call made before the folder is known does
    // no lasting harm. The object is assigned to, not replaced, so references to it stay valid.
    if (instance.levels.empty())
        instance = LevelsConfigLoader(GameConfigLoader::getInstance().getLevelConfigDirectory());
    return instance;
}

LevelsConfigLoader::LevelsConfigLoader(const std::string& folder)
{
    _loadFromFile(folder + "/LevelsConfig.json");
    _loadFromFile(folder + "/LoopLevelsConfig.json");
}

bool LevelsConfigLoader::_loadFromFile(const std::string& path)
{
    std::string error;
    const auto root = json11::Json::parse(vestra::FileUtils::getInstance()->getStringFromFile(path), error);
    // A file that cannot be parsed adds no levels and leaves tutorialCount as it was.
    if (!error.empty())
        return false;

    for (const auto& item : root["levelConfigModels"].array_items()) {
        LevelConfigModel level;
        level.hardLevel = item["hardLevel"].int_value();
        // A level has its own number of seeds or borrows the boards of another level; "seeds" wins
        // if both are given. "seedsIndex" counts from 0, so 4 refers to level 5, and 0 stays free
        // to mean no reference.
        if (item["seeds"].is_number())
            level.seeds = item["seeds"].int_value();
        else if (item["seedsIndex"].is_number())
            level.referenceLevel = item["seedsIndex"].int_value() + 1;
        levels.push_back(level);
    }
    // The second file overrides the count of the first if it has one.
    if (root["tutorialCount"].is_number())
        tutorialCount = root["tutorialCount"].int_value();
    return true;
}

// Brings the level into the list first and then follows its reference, one step only: a reference
// of the referenced level is not looked at.
int LevelsConfigLoader::getReferenceLevel(int level) const
{
    if (level > static_cast<int>(levels.size()))
        level = _getLevelForLoop(level);
    const int reference = entryOf(level).referenceLevel;
    return reference ? reference : level;
}

// Takes the level as it is, without looping or following a reference, so it expects one that
// getReferenceLevel() has already resolved.
int LevelsConfigLoader::getSeedsCount(int level) const { return entryOf(level).seeds; }

int LevelsConfigLoader::getHardLevel(int level) const { return entryOf(getReferenceLevel(level)).hardLevel; }

int LevelsConfigLoader::_getLevelForLoop(int level) const
{
    const int count = static_cast<int>(levels.size());
    if (!GameConfigLoader::getInstance().isBagMode())
        return (level - 300) % 80 + 220;
    // Leaves out the first 49 levels. The minimum keeps the range valid for a short list: with 30
    // levels only level 30 remains.
    return getUnusedLevelRecent(level, std::min(50, count), count);
}

const LevelConfigModel& LevelsConfigLoader::entryOf(int level) const
{
    // Static, so that the reference returned for a level outside the list stays valid.
    static const LevelConfigModel none;
    const bool isListed = tlo_assert(level >= 1 && level <= static_cast<int>(levels.size()), "Level index out of range");
    return isListed ? levels[level - 1] : none;
}

std::string LevelsConfigLoader::getLevelFileName(int referenceLevel, int seed) const
{
    return fmt::format("{}/lv{}-{}.json", GameConfigLoader::getInstance().getLevelConfigDirectory(), referenceLevel, seed);
}

std::string LevelsConfigLoader::getLevelFilePath(int referenceLevel, int seed) const
{
    return vestra::FileUtils::getInstance()->fullPathForFilename(getLevelFileName(referenceLevel, seed));
}

std::string LevelsConfigLoader::getLevelHash(int level, int seed) const
{
    const std::string path = getLevelFilePath(level, seed);
    // An empty path, for a level file that was not found, is returned as the hash, and no file is
    // read.
    return path.empty() ? path : vestra::md5OfFile(path);
}

namespace {

constexpr int rememberedLevels = 50;

// Which level was played for each of the last levels, as it is stored. The first two fields are the old form of the record, in
// which a level above 255 lost its upper half.
#pragma pack(push, 1)
struct RecentLoops {
    // The bytes are stored exactly as laid out here, so changing the order or size of the fields
    // would misread existing records.
    int32_t base = 0; // the level of the first entry
    std::array<uint8_t, rememberedLevels> low {};
    std::array<uint8_t, rememberedLevels> high {};

    // Level 300 is kept as low 44 and high 1, since 1 * 256 + 44 = 300. An entry of 0 means that
    // nothing was chosen yet.
    int at(int index) const { return low[index] | high[index] << 8; }
    void set(int index, int level)
    {
        low[index] = static_cast<uint8_t>(level);
        high[index] = static_cast<uint8_t>(level >> 8);
    }
};
#pragma pack(pop)

constexpr char recentLoopsKey[] = "levelData";
constexpr size_t oldLength = sizeof(int32_t) + rememberedLevels;

RecentLoops loadRecentLoops()
{
    RecentLoops recent;
    const vestra::Data stored = vestra::UserDefaults::getInstance()->getDataForKey(recentLoopsKey);
    // An old record of 54 bytes fills base and low and leaves high at zero; anything shorter is
    // ignored. The minimum keeps a longer record from writing past the struct.
    if (stored.getSize() >= oldLength)
        std::memcpy(&recent, stored.getBytes(), std::min(stored.getSize(), sizeof recent));
    return recent;
}

// Shifts the list so that it covers the level. A level beyond its end becomes the last entry.
void moveTo(int level, RecentLoops& recent)
{
    // Calculated in 64 bits, since the difference of two ints may not fit into an int.
    const int64_t distance = int64_t { level } - recent.base;
    if (distance >= 0 && distance < rememberedLevels)
        return;
    RecentLoops moved;
    // With base 301 the list covers 301 to 350. Level 352 moves the base to 303, so entries 2 to
    // 49 become 0 to 47 and the last two are empty. A level before the base starts an empty list
    // at that level.
    moved.base = distance < 0 ? level : level - (rememberedLevels - 1);
    const int64_t shift = int64_t { moved.base } - recent.base;
    for (int64_t i = shift; shift > 0 && i < rememberedLevels; ++i)
        moved.set(static_cast<int>(i - shift), recent.at(static_cast<int>(i)));
    recent = moved;
}

}

int getUnusedLevelRecent(int level, int minLevel, int maxLevel)
{
    if (maxLevel < minLevel)
        return minLevel;
    RecentLoops recent = loadRecentLoops();
    moveTo(level, recent);
    // Lies between 0 and 49, because moveTo() has just made the list cover the level.
    const int index = level - recent.base;
    const auto isInRange = [=](int candidate) { return candidate >= minLevel && candidate <= maxLevel; };
    // A remembered choice counts only while it is in range. An empty entry, or one beyond a list
    // that has become shorter, leads to a new draw.
    if (isInRange(recent.at(index)))
        return recent.at(index);

    std::vector<int> unused;
    for (int candidate = minLevel; candidate <= maxLevel; ++candidate)
        unused.push_back(candidate);
    for (int i = 0; i < rememberedLevels; ++i)
        std::erase(unused, recent.at(i));
    // When every candidate was used lately, the level number decides: for 50 to 59, level 123
    // gives 50 + 123 % 10 = 53.
    const int chosen = unused.empty() ? minLevel + level % (maxLevel - minLevel + 1)
                                      : unused[os::randomInt(0, static_cast<int>(unused.size()) - 1)];

    recent.set(index, chosen);
    auto* defaults = vestra::UserDefaults::getInstance();
    // Writes the full record, so an old short one is brought to the new form here.
    defaults->setDataForKey(recentLoopsKey, vestra::Data(&recent, sizeof recent));
    defaults->flush();
    return chosen;
}

}
