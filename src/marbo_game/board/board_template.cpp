/*
 * Turns the events of a level into calls on one TulloCoreGame and into reports to the host. Each
 * start drops the previous game and makes a new one, so the game pointer is null before the first
 * start, after a failed start and once the level is left. The methods that need a game check the
 * pointer first and do nothing, or answer null or false, without one. Two ways of ending a game
 * must be kept apart: removeGame() quits it through its controller, while just resetting the
 * pointer leaves its saved board alone.
 */
#include "src/marbo_game/board/board_template.h"

#include "src/kiv_core/log.h"
#include "src/marbo_game/board/core_game.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/serializer.h"

using kivcore::LogLevel;

namespace z5 {
namespace {

constexpr char boardLogTag[] = "图洛默认TAG";
constexpr int shortStatisticsWindow = 5, longStatisticsWindow = 10; // in levels

}

z5GameBoardTemplate::z5GameBoardTemplate() = default;

z5GameBoardTemplate::~z5GameBoardTemplate() = default;

void z5GameBoardTemplate::onStart(const z5GameStartParams& start)
{
    // A recovered level goes on with a report that was paused on the way home, so it must not be
    // counted as a new start.
    if (start.isRecover) {
        host().resumeDailyReport();
    } else {
        // A restart reports the replay first and then a start of its own. A silent restart reports
        // only the start.
        if (start.isRestart && !start.isSilentRestart)
            host().levelReplay("", eventProperties(), 0, 0);
        host().levelStart();
    }
    // After a return to the home page the pointer is already null, so nothing is quit here and the
    // saved board is still there to be recovered.
    removeGame();
    game = std::make_unique<TulloCoreGame>(params, nodes);
    // Recovery wins over restart: with both flags set, replay is false. When the level cannot be
    // read the game is dropped at once, and later calls find no game.
    if (!game->start(start.levelID, start.isRestart && !start.isRecover))
        game = nullptr;
}

void z5GameBoardTemplate::onGameStarted()
{
    if (game)
        game->onGameStarted();
}

void z5GameBoardTemplate::onPause()
{
    if (game)
        game->setPaused(true);
}

void z5GameBoardTemplate::onResume()
{
    if (game)
        game->setPaused(false);
}

void z5GameBoardTemplate::onRelive(const z5GameReliveParams& relive)
{
    appendDebugLog("reliveFromFail");
    if (game)
        game->reviveFromFail(relive.reliveType);
}

void z5GameBoardTemplate::onFail(const z5GameOverParams&)
{
    host().levelFail("", eventProperties(), 0, 0);
    removeGame();
}

void z5GameBoardTemplate::onSucceed(const z5GameOverParams& over)
{
    z5GameDelegate::Properties properties = eventProperties();
    // The score key looks back over five levels, so levels 1 to 4 send only the basic properties.
    if (over.levelID >= shortStatisticsWindow)
        addStatistics(properties, over.levelID);
    host().levelFinish("", properties, 0, 0);
}

void z5GameBoardTemplate::onUserBreak(const z5GameOverParams& over)
{
    if (over.isBackHome) {
        host().pauseDailyReport();
        // Resetting the pointer skips quitGame(), which removeGame() would call. Using
        // removeGame() here would take away the board that the player comes back to.
        game = nullptr; // The saved board waits for the player's return.
    } else {
        host().levelQuit("", eventProperties(), 0, 0);
        removeGame();
    }
}

void z5GameBoardTemplate::removeGame()
{
    // The controller belongs to the game, so it has to quit before the game is destroyed.
    if (game)
        game->getController().quitGame();
    game = nullptr;
}

void z5GameBoardTemplate::saveNow() const
{
    // Both the game and its serializer may be null, and then there is nothing to write.
    if (tullo::Serializer* serializer = game ? game->getController().getSerializer() : nullptr)
        serializer->flush();
}

tullo::GameController* z5GameBoardTemplate::getController() const { return game ? &game->getController() : nullptr; }

z5GameHardType z5GameBoardTemplate::getHardType() const
{
    // The result is also cast to a number by getRewardFactorByHardLevel(), so a change in this
    // mapping changes rewards too.
    switch (tullo::LevelsConfigLoader::Instance().getHardLevel(protocol().getLevelID())) {
    case 0: return z5GameHardType::normal;
    case 1: return z5GameHardType::hard;
    case 2: return z5GameHardType::superHard;
    default: return z5GameHardType::none;
    }
}

bool z5GameBoardTemplate::useOneProp(z5GameAssetType booster, std::function<void(bool)> onResult, Done onDone)
{
    // With a game, both callbacks are handed over to it. Without one, onResult still gets its
    // answer, false, and onDone is dropped.
    if (game)
        return game->useBoostInGame(booster, std::move(onResult), std::move(onDone));
    if (onResult)
        onResult(false);
    return false;
}

// The sound engine keeps these three switches itself, so the board only logs their changes.
void z5GameBoardTemplate::setSoundEnable(bool on) const { appendDebugLog("setGameSoundEnable: " + std::to_string(on)); }

void z5GameBoardTemplate::setMusicEnable(bool on) const { appendDebugLog("setGameMusicEnable: " + std::to_string(on)); }

void z5GameBoardTemplate::setVibrateEnable(bool on) const { appendDebugLog("setGameVibrationEnable: " + std::to_string(on)); }

void z5GameBoardTemplate::appendDebugLog(const std::string& line) const
{
    if (game)
        game->appendDebugLog(line);
}

bool z5GameBoardTemplate::getBoostOutsideUsed(z5GameAssetType booster) const { return protocol().isPrePropContain(booster); }

bool z5GameBoardTemplate::getIsWinStreak3On() const { return protocol().getWinStreakCount() >= 3; }

// The two streak checks overlap: a streak of 12 turns on this one and the one for three wins.
bool z5GameBoardTemplate::getIsWinStreakTenOn() const { return protocol().getWinStreakCount() >= 10; }

// --- Statistics -------------------------------------------------------------------------------------------------------

z5GameDelegate::Properties z5GameBoardTemplate::eventProperties() const
{
    return { { "video_ad_num", protocol().getVideoShowCount() }, { "used_steps", 0 }, { "props_used_num", 0 } };
}

void z5GameBoardTemplate::addStatistics(z5GameDelegate::Properties& properties, int levelId) const
{
    using tullo::ScoreType;
    // Stores the sum under the key for the report and also returns it for the log line below.
    const auto add = [&](const char* key, int window, ScoreType type) {
        const int sum = tullo::StatManager::getInstance().getStatData(levelId, window, type);
        properties[key] = sum;
        return sum;
    };
    const int score5 = add("pre_5_levels_score", shortStatisticsWindow, ScoreType::SCORE);
    // Level 7 sends no ten-level score at all, though the log shows it as 0. From level 10 on the
    // key is present.
    const int score10 = levelId >= longStatisticsWindow ? add("pre_10_levels_score", longStatisticsWindow, ScoreType::SCORE) : 0;
    const int adBottles = add("ad_bottle_count", longStatisticsWindow, ScoreType::AD_BOTTLE);
    const int swaps = add("color_change_count", longStatisticsWindow, ScoreType::SWAP);
    const int addedBottles = add("add_bottle_count", longStatisticsWindow, ScoreType::PROPS_BOTTLE);
    const int undos = add("step_back_count", longStatisticsWindow, ScoreType::UNDO);
    kivcore::log(LogLevel::Info, boardLogTag,
        "[{}] [stat]: level: {}, score5: {}, score10: {}, propsBottleAddCnt: {}, colorChangeCnt: {}, adBottleAddCnt: {}, "
        "stepBackCnt: {}",
        levelId, score5, score10, addedBottles, swaps, adBottles, undos);
}

}
