// The host of the level system, and the only part of the application that talks to it. It answers the level's questions with
// the other features, and lets those reach the level.
#pragma once

#include "src/debug/recorder/player_base.h"
#include "src/marbo_game/control/game_system.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"
#include "src/marbo_proj/game/level_host.h"

namespace z5 {

class z5GameAdapter : public z5Module, public IGamePlayFeature, public z5PlayerBase {
public:
    explicit z5GameAdapter(const std::string& playerName = {});

    void setUp() override;
    std::vector<std::string> getPreloadRes() override { return levels->getPreloadRes(); }
    void setPosNodes(const z5PosNodes& nodes) override;
    void onSceneChange(z5SceneType from, z5SceneType to) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;
    void applicationDidEnterForeground(z5NavTabType tab);
    void applicationDidEnterBackground(z5NavTabType tab);

    void updateInGameCoinUI() { levels->updateCoinUI(); }
    Task createBeforeStartTask(bool withWinStreak); // Goes on into the next level while a win streak lasts.
    z5GameSystem& getLevelSystem() { return *levels; }

    // --- IGamePlayFeature ---------------------------------------------------------------------------------------------
    int getMaxLevelID() override { return levels->getLevelID(); }
    void setLevelID(int level) override { levels->setLevelID(level); }
    int getPropCount(z5GameAssetType asset) override { return levels->getPropCount(asset); }
    std::vector<z5GameAssetType> getUnlockProps() override { return levels->getUnlockProps(); }
    void addPropCount(z5GameAssetType asset, int count, z5GameEventPlacement placement) override;
    void addPropSecond(z5GameAssetType asset, int seconds, z5GameEventPlacement placement) override;
    void updateInGameUI() override { levels->updateUI(); }
    bool isRunGameReliveTasks() override { return levels->isRunGameReliveTasks(); }
    vestra::Node* getIngameWindowParent() override { return levels->getIngameWindowParent(); }
    void tryEnterGame() override { levels->tryEnterGame(); }
    void showContinueWindow() override { levels->showContinueWindow(); }
    void playEntryCollectAni() override { levels->playCollectAni(); }
    vestra::Vec2 getStartGameButtonWorldPos() override;
    int getFirstPlaySucceedCount() override { return levels->getFirstPlaySucceedCount(); }
    void refreshStartButton() override { levels->refreshStartButton(); }
    void saveNow() override { levels->saveNow(); }

private:
    void enterAtLaunch();

    LevelHost host; // It outlives the level system, which calls it.
    const std::unique_ptr<z5GameSystem> levels = z5GameSystem::create();
    vestra::Weak<vestra::Node> startButtonNode;
    bool firstHomeEntryDone = false;
};

}
