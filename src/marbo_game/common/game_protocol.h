// What a module may ask of the level it takes part in. The protocol knows which of the others has the answer.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/marbo_game/common/booster_table.h"
#include "src/marbo_game/common/level_types.h"

namespace z5 {

class z5GameControl;
struct z5GameControlSubSystem;

// Behind the transition a level goes on where it was left, unless it starts afresh.
enum class LevelStart { behindTransition, afresh, atOnce };

class z5GameProtocol {
public:
    using Result = std::function<void(bool)>;

    z5GameProtocol(z5GameControl& control, z5GameControlSubSystem& modules) : control(control), modules(modules) { }

    // --- The course of a level ----------------------------------------------------------------------------------------
    void loadingBeforeStartGame(LevelStart how) { loadingBeforeStartGame(how == LevelStart::atOnce, how == LevelStart::afresh); }
    void loadingBeforeStartGame(bool startAtOnce, bool restart);
    void loadingBeforeQuitGame(bool startAtOnce); // with true it starts a level instead
    void startGame();
    void startGameForRecover();
    void restartGame(bool silently);
    void leaveUnreadableLevel();
    void pauseGame();
    void resumeGame();
    void reliveGame(ReliveType type);
    void succeedGame();
    void failGame(const z5GameOverParams& over);
    void breakGame();
    void quitGame();
    z5GameOverParams makeOverParams(z5GameOverType type) const; // with the level as it stands now

    // Makes a change that touches several of the board, the boosters, the level's number, the coins and the lives, and stores
    // them all at once. A game that is killed meanwhile keeps the whole change or nothing of it.
    void saveTogether(const Done& change);

    // --- The board ----------------------------------------------------------------------------------------------------
    z5GameHardType getHardLevel() const;
    int getRewardFactorByHardLevel() const;
    bool useOneProp(z5GameAssetType booster, Result onResult, Done onDone);
    bool isMarBoDropMode() const;
    int getOuterTeachType() const;
    z5GameTileInfo getTileInfoByID(int tileId) const;
    z5GameSkinInfo getSkinInfoByID(int skinId) const;
    int getIngameUsePropCount() const;
    int getNowLevelFailCount() const;
    int getStashCount(const std::vector<StashElemType>& types) const;
    void resetCantEraseTip();
    void setMusicEnable(bool on);
    void setSoundEnable(bool on);
    void setVibrateEnable(bool on);

    // --- The collection bars ------------------------------------------------------------------------------------------
    void collect(StashElemType type, int tileId, vestra::Vec2 position, int count);
    void addStar(int count);
    void hardAddStarNum(int count);
    CollectedElements getElemNums() const;
    int getStarFactor() const; // how often the bar counts each star of the board
    vestra::Vec2 getStarNodePos() const;
    void TriggerCollectStarEffect();
    void onBoardPause(bool paused);

    // --- The status ---------------------------------------------------------------------------------------------------
    int getLevelID() const;
    bool isGamming() const;
    void updateCoinUI(); // the level's own coin bar
    void onMusicSwitch();
    void tryShowVideoAD(vestra::Node* parent, z5GameADType type, Done onReward, Done onFailed, Done onNoVideo);
    int getVideoShowCount() const;
    void flyAddTimeAni(int seconds, Done done);
    void playTimeLabelActAnim();
    vestra::Vec2 getTimeLabelPos() const;
    void playStopTimeFreezeAnim(float seconds);

    // --- Boosters -----------------------------------------------------------------------------------------------------
    GamePropInfo getPropInfo(z5GameAssetType booster) const;
    void addPropCount(z5GameAssetType booster, int count, z5GameEventPlacement placement, bool fromVideo);
    void addPropCount(ItemType booster, int count); // unreported; only of the three that the board knows
    void addPropSecond(z5GameAssetType booster, int seconds, z5GameEventPlacement placement, bool fromVideo);
    z5GameAssetType randomOneUnlockProp() const;
    std::vector<z5GameAssetType> getPrelevelItemSelectVector() const;
    void setPrelevelItemSelectVector(const std::vector<z5GameAssetType>& chosen);
    void setPrelevelItemByAd();
    bool isPrePropContain(z5GameAssetType booster) const;
    bool isInUse(ItemType booster) const;
    void setPropLocked(ItemType booster, bool locked);
    void setPropBtnEnable(ItemType booster, bool enabled);
    vestra::Vec2 getPropTipWorldPos(ItemType booster) const;
    void addNoArrowTipAnim();
    void showPurchaseGlassContainerPopup(int containerId, Result onResult);
    void showPurchaseTileContainerPopup(int tileId, const std::string& picture, Result onResult);

    // --- The win streak and revivals ----------------------------------------------------------------------------------
    bool isWinstreakActive() const;
    int getWinStreakCount() const;
    int getWinStreakCountMaxForHourglass() const;
    int getWinStreakTime() const;
    void addReliveCounts();
    void addRelivePopCounts(z5GameOverType type);
    int getReliveCounts() const;

private:
    z5GameStartParams makeStartParams() const;

    z5GameControl& control;
    z5GameControlSubSystem& modules;
};

}
