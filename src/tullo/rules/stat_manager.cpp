/*
 * Scores the help used on each level in a window of ten consecutive levels, kept in the user
 * defaults. onStartGame() must come first: it sets the current level, loads the stored window and
 * moves it to cover that level. onAction() then adds to the score and counts and saves them, and
 * onFinishGame() stores a sum over the last five or ten levels.
 */
#include "src/tullo/rules/stat_manager.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"
#include "src/tullo/assert.h"

#include <algorithm>
#include <string>

namespace tullo {
namespace {

using Slots = ScoreWindowData::Slots;
constexpr int windowLevels = ScoreWindowData::windowLevels;

constexpr char windowKey[] = "Stat.ten.window";
constexpr char fiveLevelsKey[] = "pre_5_levels_score";
constexpr char tenLevelsKey[] = "pre_10_levels_score";

struct HelpAction {
    int score; // 0 for what is no help
    Slots ScoreWindowData::*count;
};
// Indexed by the value of ButtonClickEvent, so the order must follow that enum. The first entry
// adds 3 to the score and 1 to undoCounts; a null count adds to the score alone.
constexpr HelpAction helpActions[] = {
    { 3, &ScoreWindowData::undoCounts }, { 2, &ScoreWindowData::swapCounts },
    { 6, nullptr }, // the button, before the bottle is there
    { 5, &ScoreWindowData::propsBottleCounts }, { 4, &ScoreWindowData::adBottleCounts }, { 0, nullptr },
    { 1, nullptr }, // the level is started again
};

// Indexed by ScoreType, whose order differs from the stored order below.
constexpr Slots ScoreWindowData::*statisticFields[] = {
    &ScoreWindowData::scores,
    &ScoreWindowData::adBottleCounts,
    &ScoreWindowData::swapCounts,
    &ScoreWindowData::propsBottleCounts,
    &ScoreWindowData::undoCounts,
};

// All lists of the window, in the order in which they are stored.
constexpr Slots ScoreWindowData::*allSlots[] = {
    &ScoreWindowData::scores,
    &ScoreWindowData::propsBottleCounts,
    &ScoreWindowData::swapCounts,
    &ScoreWindowData::adBottleCounts,
    &ScoreWindowData::undoCounts,
};

// A score of -1 tells a level not started from one played without help, which has 0.
ScoreWindowData emptyWindow(int startLevel = 0)
{
    ScoreWindowData window;
    window.startLevel = startLevel;
    window.scores.fill(-1);
    return window;
}

}

StatManager& StatManager::getInstance()
{
    return *os::singleton<StatManager>([] { return new StatManager; });
}

void StatManager::onStartGame(int level)
{
    // Set before loading, because _loadData() checks it for level 1.
    currentLevel = level;
    _loadData();
    _ensureWindowCovers(level);
    kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] [stat]: vhq game start {}", level);
    const int slot = slotOf(level);
    // The first start turns -1 into 0; a later one finds 0 or more and counts as trying again.
    if (slot >= 0 && window.scores[slot] < 0)
        window.scores[slot] = 0;
    else
        onAction(level, ButtonClickEvent::TRY_AGAIN);
}

void StatManager::onAction(int level, ButtonClickEvent event)
{
    if (level < 0)
        level = currentLevel;
    const auto index = static_cast<size_t>(event);
    if (level < 1 || index >= std::size(helpActions) || helpActions[index].score == 0)
        return;
    const HelpAction action = helpActions[index];
    kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] [stat]: level: {}, add score: {}", level, action.score);

    _ensureWindowCovers(level);
    window.scores[slotOf(level)] += action.score;
    // The score belongs to the given level but the count to the current one, so the window must
    // cover that level before its slot is looked up.
    _ensureWindowCovers(currentLevel);
    if (const int slot = slotOf(currentLevel); slot >= 0 && action.count)
        ++(window.*action.count)[slot];
    _saveData();
}

void StatManager::onFinishGame(int level)
{
    tlo_assert(level == currentLevel, "onFinishGame 与 onStartGame 的 levelId 不一致");
    kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] [stat]: vhq game finished");
    // Levels 5 to 9 store a sum of five levels, later ones a sum of ten, and levels below 5 none.
    if (level >= 10)
        _sendScoreSum(tenLevelsKey, getStatData(level, 10, ScoreType::SCORE));
    else if (level >= 5)
        _sendScoreSum(fiveLevelsKey, getStatData(level, 5, ScoreType::SCORE));
    _saveData();
}

int StatManager::getStatData(int level, int count, ScoreType type) const
{
    const auto index = static_cast<size_t>(type);
    if (count <= 0 || index >= std::size(statisticFields))
        return 0;
    int sum = 0;
    for (int slot = 0; slot < windowLevels; ++slot) {
        const int counted = window.startLevel + slot;
        // For level 7 and count 5 this takes levels 3 to 7. Levels outside the window add nothing,
        // and -1 is raised to 0 so that unstarted levels do not lower the sum.
        if (window.startLevel > 0 && counted <= level && counted > level - count)
            sum += std::max((window.*statisticFields[index])[slot], 0);
    }
    return sum;
}

void StatManager::clearAllData()
{
    window = emptyWindow();
    auto* defaults = vestra::UserDefaults::getInstance();
    defaults->setStringForKey(windowKey, "");
    defaults->setIntegerForKey(fiveLevelsKey, 0);
    defaults->setIntegerForKey(tenLevelsKey, 0);
    defaults->flush();
    kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] [stat]: All statistical data cleared");
}

// The first level starts the statistics afresh.
void StatManager::_loadData()
{
    // The empty window supplies the values that remain when nothing is stored or the text has too
    // few numbers.
    window = emptyWindow();
    const std::string stored = currentLevel == 1 ? "" : vestra::UserDefaults::getInstance()->getStringForKey(windowKey);
    if (stored.empty())
        return;
    const auto fields = kivcore::split(stored, ",");
    window.startLevel = std::max(kivcore::leadingInt(fields[0]), 0);
    size_t next = 1;
    for (auto slots : allSlots)
        for (int& value : window.*slots)
            if (next < fields.size())
                value = kivcore::leadingInt(fields[next++]);
}

void StatManager::_saveData() const
{
    // 51 numbers in all: the start level, then five lists of ten.
    std::string text = std::to_string(window.startLevel);
    for (auto slots : allSlots)
        for (int value : window.*slots)
            text += "," + std::to_string(value);
    auto* defaults = vestra::UserDefaults::getInstance();
    defaults->setStringForKey(windowKey, text);
    defaults->flush();
}

// Levels 1 to 10 share a window; a later level is always the last of its own.
void StatManager::_ensureWindowCovers(int level)
{
    // Level 7 gives start 1; level 12 gives start 3, for levels 3 to 12.
    const int start = std::max(level, windowLevels) - (windowLevels - 1);
    if (level < 1 || start == window.startLevel)
        return;
    ScoreWindowData moved = emptyWindow(start);
    // slotOf() still reads the old window, so that is replaced only after the loop. Moving from
    // start 1 to 3 copies old slot 2 to slot 0, while the scores in slots 8 and 9 stay at -1 for
    // levels 11 and 12.
    for (int slot = 0; slot < windowLevels; ++slot)
        if (const int old = slotOf(start + slot); old >= 0)
            for (auto slots : allSlots)
                (moved.*slots)[slot] = (window.*slots)[old];
    window = moved;
}

void StatManager::_sendScoreSum(const char* key, int sum) const
{
    auto* defaults = vestra::UserDefaults::getInstance();
    defaults->setIntegerForKey(key, sum);
    defaults->flush();
    for (int slot = 0; slot < (currentLevel < 10 ? 5 : 10); ++slot) {
        const int level = window.startLevel + slot;
        const int score = std::max(window.scores[slot], 0);
        kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] [stat]: level: {}, score: {}", level, score);
    }
    kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] [stat]: total score: {}", sum);
}

int StatManager::slotOf(int level) const
{
    const int64_t slot = int64_t { level } - window.startLevel;
    return window.startLevel > 0 && slot >= 0 && slot < windowLevels ? static_cast<int>(slot) : -1;
}

}
