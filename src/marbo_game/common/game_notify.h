// The task chains around a level: before it starts, before the player quits it and before it is lost. The phases bring the
// windows; the notifier decides what follows from the player's answers. It also hands news to the modules that want them.
#pragma once

#include "src/marbo_game/common/level_types.h"

#include <memory>

class TaskList;
class TaskListCell;

namespace z5 {

class z5GameProtocol;
struct z5GameAdapterParams;
struct z5GameControlSubSystem;

enum class PlayAgain { fromLevel, fromFailPage };

class z5GameNotify {
public:
    z5GameNotify(const z5GameAdapterParams& params, z5GameControlSubSystem& modules) : params(params), modules(modules) { }
    ~z5GameNotify();

    // --- Chains -------------------------------------------------------------------------------------------------------
    void onBeforeStartTasksOuter(); // from the home page
    void onBeforeStartTasksInner(PlayAgain from) { onBeforeStartTasksInner(from == PlayAgain::fromLevel, true); }
    void onBeforeStartTasksInner(bool fromLevel, bool winStreakFlag);
    void onAfterSucceedButBeforeStartTasksInner();
    void onDidStart(const z5GameStartParams& start);
    void onBackHome();
    void onBeforeQuitTasks();
    void onBeforeFailTasks(const z5GameOverParams& over);
    bool isRunGameReliveTasks() const { return isReviving; }

    // --- News ---------------------------------------------------------------------------------------------------------
    void onDidSucceed();
    void onDidFail();
    void onTouchOnce();
    void onEraseOnce();
    void onTimeChange(int secondsLeft);
    void onUpdateCoinUI();
    void onUpdateLifeUI();
    void onDayChange();
    void onChangeLevelIDForDebug();

private:
    z5GameProtocol& protocol() const;
    bool startsDirectly() const;
    void runChain(const std::string& name, const std::function<void(TaskListCell&)>& addSteps);
    void offerToTryAgain(TaskListCell& chain);
    void giveUp();

    const z5GameAdapterParams& params;
    z5GameControlSubSystem& modules;
    std::map<std::string, std::weak_ptr<TaskList>> chains; // the latest of each name, while it runs
    bool isReviving = false;
};

}
