// What the level control asks of the phases around a level, beyond the hooks of every module.
#pragma once

#include "src/marbo_game/common/level_module.h"
#include "src/zaroz/task/task.h"

#include <memory>

namespace z5 {

// The results of the phases' tasks on which the chains branch.
namespace taskResult {
inline constexpr char refused[] = "进入游戏失败";
inline constexpr char retained[] = "挽留成功";
inline constexpr char tryAgain[] = "再次尝试";
inline constexpr char revivedByCoins[] = "复活成功";
inline constexpr char revivedByVideo[] = "复活成功AD";
inline constexpr char revivedAfterAll[] = "复活";
}

// The player's level, the start button on the home page and the status bars in a level.
class StatusPhase : public LevelModule {
public:
    virtual int getLevelID() const = 0;
    virtual void setLevelID(int level) = 0;
    virtual int getFirstPlaySucceedCount() const = 0;
    virtual bool getIsRestart() const = 0; // false while a board that was left for the home page waits
    virtual void setIsRestart(bool restart) = 0;
    virtual bool isGamming() const = 0;
    virtual void onDidStart(const z5GameStartParams& start) = 0;
    virtual void onDidSucceed() = 0;

    virtual void showButtonView() = 0;
    virtual void updateMainButton() = 0;
    virtual void destoryButtonView() = 0;
    virtual void showContinueWindow() = 0;
    virtual void playCollectAni() = 0;

    virtual void refreshTimerLabel(int seconds) = 0;
    virtual void flyAddTimeAni(int seconds, Done done) = 0;
    virtual void playTimerReact() = 0;
    virtual void beginFreeze(float seconds) = 0;
    virtual vestra::Vec2 getTimerLabelPos() const = 0;
    virtual void onMusicSwitch() = 0;

    virtual void tryShowVideoAD(vestra::Node* parent, z5GameADType type, Done onReward, Done onFailed, Done onNoVideo) = 0;
    virtual int getVideoShowCount() const = 0; // in this level
};

class WinStreakPhase : public LevelModule {
public:
    virtual bool isWinsteakOpen() const = 0;
    virtual int getWinStreakCount() const = 0;
    virtual int getWinStreakCountMaxForHourglass() const = 0;
    virtual int getWinStreakTime() const = 0;
};

// Both tasks end with taskResult::refused when the level is not to begin.
class PrestartPhase : public LevelModule {
public:
    virtual Task createLifeTask() = 0;
    virtual Task createWinStreakTask(bool fromLevel = false, bool winStreakFlag = false) = 0;
};

class SucceedPhase : public LevelModule {
public:
    virtual void setHasReward(int indicator) = 0;
    virtual void onDidSucceed() = 0;
    virtual void onTimeChange(int secondsLeft) = 0;
};

class PrefailPhase : public LevelModule {
public:
    virtual void setPrefailParams(z5GameOverType type, int reviveOptions) = 0;
    virtual Task createFailTask() = 0; // may end with revivedByCoins or revivedByVideo
    virtual Task createlifeAndStarTaskTask() = 0; // may end with revivedAfterAll
    virtual void removeTasksRes() = 0;
};

class FailPhase : public LevelModule {
public:
    virtual void onDidFail() = 0;
    virtual void addReliveCounts() = 0;
    virtual void addRelivePopCounts(z5GameOverType type) = 0;
    virtual int getReliveCounts() const = 0;
};

class PrequitPhase : public LevelModule {
public:
    virtual void loadRes() = 0;
    virtual void reset() = 0;
    virtual Task createLifeAndStarTask() = 0; // these three may end with taskResult::retained
    virtual Task createWinStreakTask() = 0;
    virtual Task createActivityTask() = 0;
    virtual Task createTryAgainWindow() = 0; // may end with taskResult::tryAgain
    virtual void removeRes() = 0;
};

struct LevelPhases {
    std::unique_ptr<WinStreakPhase> winStreak;
    std::unique_ptr<StatusPhase> status;
    std::unique_ptr<PrestartPhase> prestartOuter; // from the home page
    std::unique_ptr<PrestartPhase> prestartInner; // from inside a level
    std::unique_ptr<SucceedPhase> succeed;
    std::unique_ptr<PrefailPhase> prefail;
    std::unique_ptr<FailPhase> fail;
    std::unique_ptr<PrequitPhase> prequit;
};

LevelPhases createPhases(); // the game's own, from the folder phases/

}
