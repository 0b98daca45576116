// The application's one entry to the levels.
#pragma once

#include "src/marbo_game/common/level_phases.h"

class z5RecorderBase;

namespace z5 {

class z5GameControl;

class z5GameSystem {
public:
    static std::unique_ptr<z5GameSystem> create() { return std::make_unique<z5GameSystem>(createPhases()); }
    explicit z5GameSystem(LevelPhases phases);
    ~z5GameSystem();

    // --- Once, in this order ------------------------------------------------------------------------------------------
    void setUp(const z5GameSystemParams& params); // also prepares the data
    void prepareData();
    std::vector<std::string> getPreloadRes() const;
    void setNodes(const z5GameSystemNodes& nodes); // the root must be on the stage

    // --- Into a level -------------------------------------------------------------------------------------------------
    void tryEnterGame(); // through the windows before a level
    void enterGameDirectly();
    bool isCanRecoverGame() const;
    void enterAndRecoverGame();
    void gameDidEnterForeground();
    void gameDidEnterBackground();

    // --- The home page ------------------------------------------------------------------------------------------------
    void showButton();
    void refreshStartButton();
    void destoryButton();
    void showContinueWindow();
    void playCollectAni();

    // --- The player's progress and boosters ---------------------------------------------------------------------------
    int getLevelID() const;
    void setLevelID(int level);
    int getFirstPlaySucceedCount() const;
    bool isWinstreakActive() const;
    int getPropCount(z5GameAssetType booster) const;
    std::vector<z5GameAssetType> getUnlockProps() const;
    void addPropCount(z5GameAssetType booster, int count, z5GameEventPlacement placement, bool fromVideo);
    void addPropSecond(z5GameAssetType booster, int seconds, z5GameEventPlacement placement, bool fromVideo);
    void saveNow(); // instead of with the next frame

    // --- In a level ---------------------------------------------------------------------------------------------------
    void updateCoinUI();
    void updateUI(); // boosters, coins and lives
    bool isRunGameReliveTasks() const;
    void showAddBottleWnd(Done onBought);
    void setHasReward(int indicator);
    vestra::Node* getIngameWindowParent() const;
    z5GameSkinInfo getSkinInfo(int skinId) const;
    std::vector<z5RecorderBase*> getRecorders() const;
    std::string getLeakNodeLog() const; // what is left on the anchors

    z5GameControl& getControl() const { return *control; }

private:
    const std::unique_ptr<z5GameControl> control;
};

}
