// The board as a module of the level: it makes one game for each start, and reports the level's events to the statistics.
#pragma once

#include "src/marbo_game/common/level_module.h"

#include <memory>

class z5RecorderBase;

namespace tullo {
class GameController;
}

namespace z5 {

class TulloCoreGame;

class z5GameBoardTemplate : public LevelModule {
public:
    z5GameBoardTemplate();
    ~z5GameBoardTemplate() override;

    void onStart(const z5GameStartParams& start) override;
    void onGameStarted(); // the transition has uncovered the board
    void onPause() override;
    void onResume() override;
    void onRelive(const z5GameReliveParams& relive);
    void onFail(const z5GameOverParams&) override;
    void onSucceed(const z5GameOverParams& over) override; // the board stays until the next start or the quit
    void onUserBreak(const z5GameOverParams& over) override;
    void onQuit() override { removeGame(); } // a hidden board would still swallow the taps on the home page

    void saveNow() const;
    bool hasGame() const { return game != nullptr; }
    tullo::GameController* getController() const; // null without a game
    z5GameHardType getHardType() const;
    int getRewardFactorByHardLevel() const { return static_cast<int>(getHardType()); }

    // Whether the board takes the booster. `onResult` is always called; `onDone` when a swap has been made.
    bool useOneProp(z5GameAssetType booster, std::function<void(bool)> onResult, Done onDone);

    void setSoundEnable(bool on) const;
    void setMusicEnable(bool on) const;
    void setVibrateEnable(bool on) const;

    // --- What a board may ask about the player's bonuses. This one gives none -----------------------------------------
    bool getBoostOutsideUsed(z5GameAssetType booster) const;
    bool getIsWinStreak3On() const;
    bool getIsWinStreakTenOn() const;

    // --- What other kinds of boards have. This one has no skins, tiles, countdown or replay, and saves itself ---------
    z5GameSkinInfo getSkinInfoByID(int) const { return { 0, "0.png", "0.png", "0.png" }; }
    z5GameTileInfo getTileInfoByID(int) const { return {}; }
    std::vector<z5RecorderBase*> getRecorders() const { return {}; }
    bool isMarBoDropMode() const { return false; }
    int getStashCount(const std::vector<StashElemType>&) const { return 0; }
    int getOuterTeachType() const { return 0; }
    int getIngameUsePropCount() const { return 0; }
    int getNowLevelFailCount() const { return 0; }
    std::string getDebugLog() const { return {}; }
    bool isCanRecover() const { return false; }
    void onRecover() { }
    void resetCantEraseTip() { }
    void removeFrontTilesAll() { }
    void setFailCounts(int) { }
    void addTime(int) { }
    void setUserSkillTime(int) { }
    void gameDidEnterForeground() { }
    void gameDidEnterBackground() { }

private:
    void removeGame(); // and its saved board
    void appendDebugLog(const std::string& line) const;
    z5GameDelegate::Properties eventProperties() const;
    void addStatistics(z5GameDelegate::Properties& properties, int levelId) const;

    std::unique_ptr<TulloCoreGame> game;
};

}
