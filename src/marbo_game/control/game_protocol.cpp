/*
 * Gives the modules one place to ask each other for something, without knowing who does the work.
 * What concerns the whole level goes to the level control, which tells all the modules in order;
 * the rest goes straight to the board, the bars, the status, the boosters, the win streak or the
 * failure module. The protocol keeps no game state of its own and puts the parameters for a start
 * or an end together from the modules' current values. A call therefore gives an answer that is as
 * fresh as the module behind it.
 */
#include "src/marbo_game/common/game_protocol.h"

#include "src/marbo_game/control/game_control.h"

namespace z5 {

// --- The course of a level --------------------------------------------------------------------------------------------

z5GameStartParams z5GameProtocol::makeStartParams() const
{
    z5GameStartParams start;
    start.levelID = getLevelID();
    // Starts are silent unless the caller says otherwise; restartGame overwrites this with its own
    // argument.
    start.isSilentRestart = true;
    return start;
}

void z5GameProtocol::loadingBeforeStartGame(bool startAtOnce, bool restart)
{
    // Does not start the level itself. The loading module takes over with both choices.
    modules.loading.loadingBeforeStartGame(startAtOnce, restart);
}

void z5GameProtocol::loadingBeforeQuitGame(bool startAtOnce) { modules.loading.loadingBeforeQuitGame(startAtOnce); }

void z5GameProtocol::startGame()
{
    // The restart flag in the status decides: after giveUp it is true and the level starts afresh,
    // after onBackHome it is false and the start is marked as a recovery.
    if (!modules.status->getIsRestart())
        return startGameForRecover();
    control.onStart(makeStartParams());
}

void z5GameProtocol::startGameForRecover()
{
    z5GameStartParams start = makeStartParams();
    // This mark is what makes onDidStart tell the status about the start as well.
    start.isRecover = true;
    control.onStart(start);
}

void z5GameProtocol::restartGame(bool silently)
{
    z5GameStartParams start = makeStartParams();
    start.isRestart = true;
    start.isSilentRestart = silently;
    control.onStart(start);
    // Comes after onStart, because onDidStart checks whether the board has a game. startGame and
    // startGameForRecover do not make this call, so there it is up to their caller.
    control.getNotify().onDidStart(start);
}

void z5GameProtocol::leaveUnreadableLevel() { control.leaveUnreadableLevel(); }

void z5GameProtocol::pauseGame() { control.onPause(); }

void z5GameProtocol::resumeGame() { control.onResume(); }

void z5GameProtocol::reliveGame(ReliveType type)
{
    // The board is revived before the modules resume, so that they go on with a board that can be
    // played. This also ends the pause that onBeforeFailTasks began.
    control.onRelive({ .reliveType = type });
    control.onResume();
}

void z5GameProtocol::succeedGame()
{
    // The win is handled inside the joint save, so what the modules and the host change on hearing
    // of it is written along with the board. The parameters are made before any module hears of
    // the win, and thus carry the old win streak.
    saveTogether([this] { control.onSucceed(makeOverParams(z5GameOverType::success)); });
}

void z5GameProtocol::failGame(const z5GameOverParams& over) { control.onFail(over); }

void z5GameProtocol::breakGame()
{
    z5GameOverParams over = makeOverParams(z5GameOverType::userBreak);
    // A break without the restart flag means going home. The flag has to be set before this call,
    // as onBackHome and giveUp do.
    over.isBackHome = !modules.status->getIsRestart();
    control.onUserBreak(over);
}

void z5GameProtocol::quitGame() { control.onQuit(); }

void z5GameProtocol::saveTogether(const Done& change) { control.saveTogether(change); }

z5GameOverParams z5GameProtocol::makeOverParams(z5GameOverType type) const
{
    // A snapshot of this moment: elements and stars collected later are not in it. The reward
    // factor and the hard type both come from the board, so they belong to the same level.
    return {
        .popupNode = control.getView().getWindowParent(),
        .overType = type,
        .hardType = getHardLevel(),
        .collectedElements = getElemNums(),
        .levelID = getLevelID(),
        .winStreakCount = getWinStreakCount(),
        .rewardFactor = getRewardFactorByHardLevel(),
    };
}

// --- The board --------------------------------------------------------------------------------------------------------

z5GameHardType z5GameProtocol::getHardLevel() const { return modules.board.getHardType(); }

int z5GameProtocol::getRewardFactorByHardLevel() const { return modules.board.getRewardFactorByHardLevel(); }

bool z5GameProtocol::useOneProp(z5GameAssetType booster, Result onResult, Done onDone)
{
    // The callbacks are moved on, so the board holds them from here. Its return value goes back to
    // the caller unchanged.
    return modules.board.useOneProp(booster, std::move(onResult), std::move(onDone));
}

bool z5GameProtocol::isMarBoDropMode() const { return modules.board.isMarBoDropMode(); }

int z5GameProtocol::getOuterTeachType() const { return modules.board.getOuterTeachType(); }

z5GameTileInfo z5GameProtocol::getTileInfoByID(int tileId) const { return modules.board.getTileInfoByID(tileId); }

z5GameSkinInfo z5GameProtocol::getSkinInfoByID(int skinId) const { return modules.board.getSkinInfoByID(skinId); }

int z5GameProtocol::getIngameUsePropCount() const { return modules.board.getIngameUsePropCount(); }

int z5GameProtocol::getNowLevelFailCount() const { return modules.board.getNowLevelFailCount(); }

int z5GameProtocol::getStashCount(const std::vector<StashElemType>& types) const { return modules.board.getStashCount(types); }

void z5GameProtocol::resetCantEraseTip() { modules.board.resetCantEraseTip(); }

void z5GameProtocol::setMusicEnable(bool on) { modules.board.setMusicEnable(on); }

void z5GameProtocol::setSoundEnable(bool on) { modules.board.setSoundEnable(on); }

void z5GameProtocol::setVibrateEnable(bool on) { modules.board.setVibrateEnable(on); }

// --- The collection bars ----------------------------------------------------------------------------------------------

void z5GameProtocol::collect(StashElemType type, int tileId, vestra::Vec2 position, int count)
{
    // The bars do the counting, and getElemNums reads the result back for the parameters of an
    // end.
    modules.bars.collect(type, tileId, position, count);
}

void z5GameProtocol::addStar(int count) { modules.bars.addStar(count); }

void z5GameProtocol::hardAddStarNum(int count) { modules.bars.hardAddStarNum(count); }

CollectedElements z5GameProtocol::getElemNums() const { return modules.bars.getElemNums(); }

int z5GameProtocol::getStarFactor() const { return modules.bars.getStarFactor(); }

vestra::Vec2 z5GameProtocol::getStarNodePos() const { return modules.bars.getStarLabelPos(); }

void z5GameProtocol::TriggerCollectStarEffect() { modules.bars.triggerCollectStarEffect(); }

// Stops or resumes the bars alone. pauseGame and resumeGame, by contrast, reach the modules of the
// whole level.
void z5GameProtocol::onBoardPause(bool paused) { paused ? modules.bars.onPause() : modules.bars.onResume(); }

// --- The status -------------------------------------------------------------------------------------------------------

int z5GameProtocol::getLevelID() const { return modules.status->getLevelID(); }

bool z5GameProtocol::isGamming() const { return modules.status->isGamming(); }

void z5GameProtocol::updateCoinUI() { modules.status->updateCoinUI(); }

void z5GameProtocol::onMusicSwitch() { modules.status->onMusicSwitch(); }

void z5GameProtocol::tryShowVideoAD(vestra::Node* parent, z5GameADType type, Done onReward, Done onFailed, Done onNoVideo)
{
    // All three outcomes are handed on, and the status decides which of them is called.
    modules.status->tryShowVideoAD(parent, type, std::move(onReward), std::move(onFailed), std::move(onNoVideo));
}

int z5GameProtocol::getVideoShowCount() const { return modules.status->getVideoShowCount(); }

void z5GameProtocol::flyAddTimeAni(int seconds, Done done) { modules.status->flyAddTimeAni(seconds, std::move(done)); }

void z5GameProtocol::playTimeLabelActAnim() { modules.status->playTimerReact(); }

vestra::Vec2 z5GameProtocol::getTimeLabelPos() const { return modules.status->getTimerLabelPos(); }

void z5GameProtocol::playStopTimeFreezeAnim(float seconds)
{
    // Display and bars get the same duration, so that both stay frozen equally long.
    modules.status->beginFreeze(seconds);
    modules.bars.onFreeze(seconds);
}

// --- Boosters ---------------------------------------------------------------------------------------------------------

GamePropInfo z5GameProtocol::getPropInfo(z5GameAssetType booster) const { return modules.boosters.getPropInfo(booster); }

void z5GameProtocol::addPropCount(z5GameAssetType booster, int count, z5GameEventPlacement placement, bool fromVideo)
{
    modules.boosters.addPropCount(booster, count, placement, fromVideo);
}

void z5GameProtocol::addPropCount(ItemType booster, int count)
{
    // Other item types are ignored without a message. A call with Hammer and 2 goes to the longer
    // overload with the hammer's asset, 2, no reporting and no video.
    if (booster == ItemType::Clock || booster == ItemType::Hammer || booster == ItemType::MagicBar)
        addPropCount(boosterOf(booster).asset, count, z5GameEventPlacement::unreported, false);
}

void z5GameProtocol::addPropSecond(z5GameAssetType booster, int seconds, z5GameEventPlacement placement, bool fromVideo)
{
    modules.boosters.addPropSecond(booster, seconds, placement, fromVideo);
}

z5GameAssetType z5GameProtocol::randomOneUnlockProp() const { return modules.boosters.randomOneUnlockProp(); }

std::vector<z5GameAssetType> z5GameProtocol::getPrelevelItemSelectVector() const
{
    return modules.boosters.getPrelevelItemSelectVector();
}

void z5GameProtocol::setPrelevelItemSelectVector(const std::vector<z5GameAssetType>& chosen)
{
    // Choices made before a level are kept by the boosters, so the popup that sets them and the
    // level that reads them need not know each other.
    modules.boosters.setPrelevelItemSelectVector(chosen);
}

void z5GameProtocol::setPrelevelItemByAd() { modules.boosters.setPrelevelItemByAd(); }

bool z5GameProtocol::isPrePropContain(z5GameAssetType booster) const { return modules.boosters.isPrePropContain(booster); }

bool z5GameProtocol::isInUse(ItemType booster) const { return modules.boosters.isInUse(booster); }

// Locks, states and tips belong to the booster buttons, while counts and use are kept by the
// booster module itself.
void z5GameProtocol::setPropLocked(ItemType booster, bool locked) { modules.boosters.buttons().setPropLocked(booster, locked); }

void z5GameProtocol::setPropBtnEnable(ItemType booster, bool enabled)
{
    modules.boosters.buttons().setPropBtnEnable(booster, enabled);
}

vestra::Vec2 z5GameProtocol::getPropTipWorldPos(ItemType booster) const
{
    return modules.boosters.buttons().getPropTipWorldPos(booster);
}

void z5GameProtocol::addNoArrowTipAnim() { modules.boosters.buttons().createNoArrowTip(); }

void z5GameProtocol::showPurchaseGlassContainerPopup(int, Result onResult)
{
    // The unnamed argument has no effect: the container is opened by way of a video, and onResult
    // gets the outcome.
    modules.boosters.openContainerByVideo(std::move(onResult));
}

void z5GameProtocol::showPurchaseTileContainerPopup(int, const std::string&, Result onResult)
{
    // Takes the same way as the glass container, so both unnamed arguments are left unused.
    modules.boosters.openContainerByVideo(std::move(onResult));
}

// --- The win streak and revivals --------------------------------------------------------------------------------------

bool z5GameProtocol::isWinstreakActive() const { return modules.winStreak->isWinsteakOpen(); }

// During a win this still gives the old count until the win streak module has been told, which
// happens last. The level control reads it again after that for the host.
int z5GameProtocol::getWinStreakCount() const { return modules.winStreak->getWinStreakCount(); }

int z5GameProtocol::getWinStreakCountMaxForHourglass() const { return modules.winStreak->getWinStreakCountMaxForHourglass(); }

int z5GameProtocol::getWinStreakTime() const { return modules.winStreak->getWinStreakTime(); }

// The failure module keeps the count, and getReliveCounts reads the same one, so a revival added
// by the debug panel counts like any other.
void z5GameProtocol::addReliveCounts() { modules.fail->addReliveCounts(); }

void z5GameProtocol::addRelivePopCounts(z5GameOverType type) { modules.fail->addRelivePopCounts(type); }

int z5GameProtocol::getReliveCounts() const { return modules.fail->getReliveCounts(); }

}
