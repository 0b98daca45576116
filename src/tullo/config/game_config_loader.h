// The switches of the player's test group, and the sizes and rules of its configuration file.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/tullo/config/ui_version.h"

#include <string>

namespace tullo {

class GameConfigLoader {
public:
    enum class PlayMode : int { PLAIN = 0, BAGS = 1 }; // with bags, finished bottles leave the board in colour bags

    struct ABTestData {
        PlayMode playMode = PlayMode::PLAIN;
        bool bannerADEnabled = false;
        int uiVersion = 0;
        std::string levelConfigDirectory;
        std::string colorConfigFileName;
        std::string waterConfigFileName;
        std::string tutorialConfigFileName;
        bool useReliveBoard = false; // a dead end ends the level; otherwise the guide gives a tip
        int enterAnimationVersion = 0;
        bool notMatchUp = false; // a refused pour selects its target
        bool sevenByFourAddStrategy = false;
        bool pourOptimize = false;
        std::string howToEnterNextLevel;
        int templateType = 0;
        bool succeedPageADEnable = false;
        bool newADBottleClickArea = false;
        std::string packageBagConfigFileName;
        bool coinBottleEnabled = false;
    };

    static GameConfigLoader& getInstance();

    void onChangePlayMode(ABTestData&& data); // also reads the configuration file of the new mode

    PlayMode getPlayMode() const { return test.playMode; }
    bool isBagMode() const { return test.playMode == PlayMode::BAGS; }
    bool isBannerADEnabled() const { return test.bannerADEnabled; }
    int getUIVersion() const { return test.uiVersion; }
    UiVersion ui() const { return uiVersionOf(test.uiVersion); }
    bool poursOverlap() const { return test.pourOptimize || ui().poursOverlap; }
    const std::string& getLevelConfigDirectory() const { return test.levelConfigDirectory; }
    const std::string& getColorConfigFileName() const { return test.colorConfigFileName; }
    const std::string& getWaterConfigFileName() const { return test.waterConfigFileName; }
    const std::string& getTutorialConfigFileName() const { return test.tutorialConfigFileName; }
    bool isUseReliveBoard() const { return test.useReliveBoard; }
    int enterAnimationVersion() const { return test.enterAnimationVersion; }
    bool isNotMatchUp() const { return test.notMatchUp; }
    bool isSevenByFourAddStrategy() const { return test.sevenByFourAddStrategy; }
    bool isPourOptimize() const { return test.pourOptimize; }
    const std::string& getHowToEnterNextLevel() const { return test.howToEnterNextLevel; }
    int getTemplateType() const { return test.templateType; }
    bool isSucceedPageADEnable() const { return test.succeedPageADEnable; }
    bool isNewADBottleClickArea() const { return test.newADBottleClickArea; }
    const std::string& getPackageBagConfigFileName() const { return test.packageBagConfigFileName; }
    bool isCoinBottleEnabled() const { return test.coinBottleEnabled; }

    vestra::Size getBoardItemsSize() const; // the area for the bottles of the current level
    void saveBoardItemsNodeDeltaY(float value) { boardItemsNodeDeltaY = value; }
    void saveBoardItemsNodeDeltaYWithoutCollectArea(float value) { boardItemsNodeDeltaYWithoutCollectArea = value; }

    vestra::Size boardItemsAreaSize;
    vestra::Size boardItemsAreaSizeWithoutCollectArea; // on levels with a special-shaped bottle
    vestra::Size boardItemSize;
    float boardItemMaxScale = 1; // how much a level with few bottles may enlarge them
    vestra::Size boardItemClickSize;
    vestra::Size itemSize;
    bool spareAreaShown = false;
    bool tutorialShown = false;
    bool adShown = true;
    int selectMode = 0; // 0: the water is picked up; 1: the bottle is lifted
    int stepThreshold = 5; // how many boards the solver may look at
    vestra::Size boardItemSpacing;
    float boardItemsNodeDeltaY = 0;
    float boardItemsNodeDeltaYWithoutCollectArea = 0;
    bool hasPaid = false;

    enum DebugLabel { bottleId = 1, otherId = 2, groupId = 4 };
    int debugLabels = 0; // flags: what is written beside bottles and spare slots

private:
    void _loadData();

    ABTestData test;
};

}
