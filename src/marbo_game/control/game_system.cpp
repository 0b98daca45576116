/*
 * Hands the host's calls on to one z5GameControl or to the parts it gives access to: the notify
 * object, the protocol, the data center, the view and the subsystems. It keeps no state beyond the
 * owning pointer, so the effect of a call is decided in those parts. The host sets up first, then
 * passes the nodes, and enters a level after that. There are three ways in: through the start
 * tasks, at once, or back to a recoverable board.
 */
#include "src/marbo_game/control/game_system.h"

#include "src/marbo_game/control/game_control.h"

namespace z5 {

// The control is made here and its pointer is const, so the other methods use it without a null
// check. The phases are taken by value and moved on, which spares a copy.
z5GameSystem::z5GameSystem(LevelPhases phases) : control(std::make_unique<z5GameControl>(std::move(phases))) { }

// Defaulted here and not in the header, because unique_ptr needs the complete z5GameControl to
// delete it and the header only declares that class.
z5GameSystem::~z5GameSystem() = default;

void z5GameSystem::setUp(const z5GameSystemParams& params)
{
    // The data comes first, so that the set-up below can rely on it.
    control->prepareData();
    control->setUp(params);
}

void z5GameSystem::prepareData() { control->prepareData(); }

// The const of these getters covers the pointer alone: unique_ptr does not pass it on, so the
// compiler would not stop a change to the control.
std::vector<std::string> z5GameSystem::getPreloadRes() const { return control->getPreloadRes(); }

void z5GameSystem::setNodes(const z5GameSystemNodes& nodes) { control->setPosNodes(nodes); }

// --- Into a level -----------------------------------------------------------------------------------------------------

void z5GameSystem::tryEnterGame() { control->getNotify().onBeforeStartTasksOuter(); }

// Goes straight to the protocol and so leaves out the tasks that tryEnterGame announces.
void z5GameSystem::enterGameDirectly() { control->getProtocol().loadingBeforeStartGame(LevelStart::atOnce); }

bool z5GameSystem::isCanRecoverGame() const { return control->getSubSystems().board.isCanRecover(); }

// Nothing is checked here, so ask isCanRecoverGame first.
void z5GameSystem::enterAndRecoverGame() { control->getSubSystems().board.onRecover(); }

void z5GameSystem::gameDidEnterForeground() { control->getSubSystems().board.gameDidEnterForeground(); }

void z5GameSystem::gameDidEnterBackground() { control->getSubSystems().board.gameDidEnterBackground(); }

// --- The home page ----------------------------------------------------------------------------------------------------

void z5GameSystem::showButton() { control->getSubSystems().status->showButtonView(); }

void z5GameSystem::refreshStartButton() { control->getSubSystems().status->updateMainButton(); }

void z5GameSystem::destoryButton() { control->getSubSystems().status->destoryButtonView(); }

void z5GameSystem::showContinueWindow() { control->getSubSystems().status->showContinueWindow(); }

void z5GameSystem::playCollectAni() { control->getSubSystems().status->playCollectAni(); }

// --- The player's progress and boosters -------------------------------------------------------------------------------

int z5GameSystem::getLevelID() const { return control->getSubSystems().status->getLevelID(); }

// The status takes the new level before the notification goes out, so that listeners who ask for
// the level do not get the old one.
void z5GameSystem::setLevelID(int level)
{
    control->getSubSystems().status->setLevelID(level);
    control->getNotify().onChangeLevelIDForDebug();
}

int z5GameSystem::getFirstPlaySucceedCount() const { return control->getSubSystems().status->getFirstPlaySucceedCount(); }

bool z5GameSystem::isWinstreakActive() const { return control->getSubSystems().winStreak->isWinsteakOpen(); }

int z5GameSystem::getPropCount(z5GameAssetType booster) const { return control->getSubSystems().boosters.getPropCount(booster); }

std::vector<z5GameAssetType> z5GameSystem::getUnlockProps() const { return control->getSubSystems().boosters.getUnlockProps(); }

void z5GameSystem::addPropCount(z5GameAssetType booster, int count, z5GameEventPlacement placement, bool fromVideo)
{
    control->getSubSystems().boosters.addPropCount(booster, count, placement, fromVideo);
}

void z5GameSystem::addPropSecond(z5GameAssetType booster, int seconds, z5GameEventPlacement placement, bool fromVideo)
{
    control->getSubSystems().boosters.addPropSecond(booster, seconds, placement, fromVideo);
}

void z5GameSystem::saveNow() { control->getDataCenter().saveDataNoDelay(); }

// --- In a level -------------------------------------------------------------------------------------------------------

void z5GameSystem::updateCoinUI() { control->getNotify().onUpdateCoinUI(); }

void z5GameSystem::updateUI()
{
    // The buttons are refreshed by a direct call, while coins and lives are announced through the
    // notify object, the coins just as in updateCoinUI.
    control->getSubSystems().boosters.buttons().refreshButtons();
    control->getNotify().onUpdateCoinUI();
    control->getNotify().onUpdateLifeUI();
}

// The pause button asks the same question and ignores taps while the answer is true.
bool z5GameSystem::isRunGameReliveTasks() const { return control->getNotify().isRunGameReliveTasks(); }

void z5GameSystem::showAddBottleWnd(Done onBought) { control->getSubSystems().boosters.showAddBottleWnd(std::move(onBought)); }

void z5GameSystem::setHasReward(int indicator) { control->getSubSystems().succeed->setHasReward(indicator); }

vestra::Node* z5GameSystem::getIngameWindowParent() const { return control->getView().getWindowParent(); }

z5GameSkinInfo z5GameSystem::getSkinInfo(int skinId) const { return control->getSubSystems().board.getSkinInfoByID(skinId); }

std::vector<z5RecorderBase*> z5GameSystem::getRecorders() const { return control->getSubSystems().board.getRecorders(); }

std::string z5GameSystem::getLeakNodeLog() const { return control->getView().getLeakNodesLog(); }

}
