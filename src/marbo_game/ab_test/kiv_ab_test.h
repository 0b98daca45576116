// The player's test group, 1 to 90, and every setting that differs between the groups.
//
// The group is drawn at the first start and kept in the user defaults. For a group outside 1 to 90 every number is 0,
// every text is "0" and every switch is off.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace z5 {

// The groups that a new player may be given.
struct VersionConfig {
    std::map<int, double> groupWeights { { 90, 1.0 } };
    std::vector<std::string> groupNames { "用户分组90" }; // in the order of the weights

    static VersionConfig& current(); // A host or a test may change it before the group is drawn.
    static VersionConfig only(int group);
};

class KivABTest {
public:
    static constexpr int noGroup = -1;
    static constexpr int lastGroup = 90; // The first is 1.

    static KivABTest* getInstance(); // The first call fixes the group.
    explicit KivABTest(int group = noGroup) : group(group) { }

    // --- The group ----------------------------------------------------------------------------------------------------
    bool initialize() { return initializeUserGroup(); }
    bool initializeUserGroup(); // Draws or reads the group and hands its settings to the sound and the board.
    bool checkAndUpdateGroupId(); // Moves the players of retired groups; true when this one was moved.
    void updateCoreGameConfigWhenGroupChanged() const;
    void sendCustomInt13(const std::function<void(int index, int value)>& setCustomInt); // Reports such a move, once.

    int getCurrentGroup() const { return group; }
    int getInitialGroup() const;
    void setCurrentGroupForDebug(int) { } // A shipped game does not let anybody change the group.
    std::string getGroupName(int groupId) const;
    std::vector<std::string> getAllGroupNames() const { return VersionConfig::current().groupNames; }
    std::vector<int> getAllGroupIds() const;

    // --- Its settings (group_settings.cpp) ----------------------------------------------------------------------------
    int getPlayMode() const; // 0 is the plain mode, 1 the one with bags.
    int getUIVersion() const;
    int enterAnimationVersion() const;
    int getTemplateType() const; // 0 is the full layout; the others have no tab bar and no cards.
    bool isPlayedWithLives() const { return getTemplateType() != 2; }
    int getTutorialLevelNum() const;
    int getSucceedPageType() const;
    int getDailyTaskVersion() const;

    std::string getLevelConfigDirectory() const;
    std::string getColorConfigFileName() const;
    std::string getWaterConfigFileName() const;
    std::string getTutorialConfigFileName() const;
    std::string getHowToEnterNextLevel() const;
    std::string getPackageBagConfigFileName() const;

    bool isBannerADEnabled() const;
    bool isPourOptimize() const;
    bool isSucceedPageADEnable() const;
    bool isNewADBottleClickArea() const;
    bool isOnresumeADEnabled() const;
    bool isStarTreasureDoubleClaimEnabled() const;
    bool isMusicEnabled() const;
    bool isClickVibration() const;
    bool isUseReliveBoard() const;
    bool isNotMatchUp() const;
    bool isSevenByFourAddStrategy() const;
    bool isCoinBottleEnabled() const;
    bool isComboEnabled() const;
    bool isComboAudioEnabled() const;
    bool isNotificationEnabled() const;
    bool isEnterDirectly() const;
    bool isContinueWndEnable() const;

private:
    void moveTo(int newGroup);

    int group;
    int pendingCustomInt13 = 0;
};

}
