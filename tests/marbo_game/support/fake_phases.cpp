/*
 * Builds level phases that open no windows and are steered by one PhaseScript. makePhases() hands
 * the same script to every phase, so what one of them writes, such as the level or the win streak,
 * is read at once by the others and by the test. The common hooks leave a line in script.hooks.
 * Tasks come from question(), which logs its name and then either finishes with the scripted
 * answer or parks the task for the test. Phases and tasks refer to the script itself, so it must
 * outlive them and stay at its address.
 */
#include "tests/marbo_game/support/fake_phases.h"

#include "src/marbo_game/common/game_protocol.h"

namespace z5 {
namespace {

// Sits between a phase interface and its fake, so that the common hooks are recorded in one place.
// The name tells apart two fakes of one type: a pause gives "outer pause" from one PrestartPhase
// and "inner pause" from the other.
template <typename Phase> struct Scripted : Phase {
    Scripted(PhaseScript& script, std::string name) : script(script), name(std::move(name)) { }

    void onStart(const z5GameStartParams&) override { note("start"); }
    void onPause() override { note("pause"); }
    void onResume() override { note("resume"); }
    void onFail(const z5GameOverParams&) override { note("fail"); }
    void onSucceed(const z5GameOverParams&) override { note("succeed"); }
    void onUserBreak(const z5GameOverParams&) override { note("break"); }
    void onQuit() override { note("quit"); }
    void note(const char* hook) { script.hooks.push_back(name + " " + hook); }

    PhaseScript& script;
    const std::string name;
};

struct ScriptedStatus : Scripted<StatusPhase> {
    using Scripted::Scripted;
    int getLevelID() const override { return script.level; }
    void setLevelID(int level) override { script.level = level; }
    int getFirstPlaySucceedCount() const override { return 0; }
    bool getIsRestart() const override { return script.isRestart; }
    void setIsRestart(bool restart) override { script.isRestart = restart; }
    bool isGamming() const override { return true; }
    void onDidStart(const z5GameStartParams&) override { note("didStart"); }
    // A win advances the level here, so 10 is read as 11 by whatever asks getLevelID() after this
    // hook. It leaves no line in script.hooks.
    void onDidSucceed() override { ++script.level; }
    void showButtonView() override { }
    void updateMainButton() override { }
    void destoryButtonView() override { }
    void showContinueWindow() override { }
    void playCollectAni() override { }
    void refreshTimerLabel(int) override { }
    void flyAddTimeAni(int, Done) override { }
    void playTimerReact() override { }
    void beginFreeze(float) override { }
    vestra::Vec2 getTimerLabelPos() const override { return {}; }
    void onMusicSwitch() override { }
    void tryShowVideoAD(vestra::Node*, z5GameADType type, Done onReward, Done onFailed, Done onNoVideo) override
    {
        // The node is dropped and the rest handed on, so the host decides which callback runs.
        host().tryShowVideoAD(type, onReward, onFailed, onNoVideo);
    }
    int getVideoShowCount() const override { return 0; }
};

struct ScriptedWinStreak : Scripted<WinStreakPhase> {
    using Scripted::Scripted;
    void onSucceed(const z5GameOverParams& over) override
    {
        // Called explicitly, since this override would otherwise swallow the "streak succeed"
        // line.
        Scripted::onSucceed(over);
        ++script.winStreak;
    }
    bool isWinsteakOpen() const override { return script.isWinStreakOpen; }
    int getWinStreakCount() const override { return script.winStreak; }
    int getWinStreakCountMaxForHourglass() const override { return 0; }
    int getWinStreakTime() const override { return 0; }
};

struct ScriptedPrestart : Scripted<PrestartPhase> {
    using Scripted::Scripted;
    Task createLifeTask() override { return script.question(name + " life"); }
    Task createWinStreakTask(bool, bool) override { return script.question(name + " panel"); }
};

struct ScriptedSucceed : Scripted<SucceedPhase> {
    using Scripted::Scripted;
    void setHasReward(int) override { }
    void onDidSucceed() override { note("didSucceed"); }
    void onTimeChange(int) override { }
};

struct ScriptedPrefail : Scripted<PrefailPhase> {
    using Scripted::Scripted;
    void setPrefailParams(z5GameOverType, int) override { }
    Task createFailTask() override { return script.question("revive"); }
    Task createlifeAndStarTaskTask() override { return script.question("last chance"); }
    void removeTasksRes() override { }
};

struct ScriptedFail : Scripted<FailPhase> {
    using Scripted::Scripted;
    void onDidFail() override { protocol().loadingBeforeQuitGame(false); }
    void addReliveCounts() override { }
    void addRelivePopCounts(z5GameOverType) override { }
    int getReliveCounts() const override { return 0; }
};

struct ScriptedPrequit : Scripted<PrequitPhase> {
    using Scripted::Scripted;
    void loadRes() override { }
    void reset() override { }
    Task createLifeAndStarTask() override { return script.question("keep life"); }
    Task createWinStreakTask() override { return script.question("keep streak"); }
    Task createActivityTask() override { return script.question("keep activity"); }
    Task createTryAgainWindow() override { return script.question("try again"); }
    void removeRes() override { }
};

}

Task PhaseScript::question(const std::string& name)
{
    // The name is logged when the task runs, not when it is created, so script.asked shows the
    // order in which questions were reached.
    return Task::create(name, [this, name](TaskPtr* task) {
        asked.push_back(name);
        // A question named in waitsAt stays open and its pointer is kept for the test to finish.
        // For the rest, operator[] adds a default entry under a name the test has not scripted, so
        // answers grows as questions are asked.
        if (name == waitsAt)
            waiting = *task;
        else
            task->finishCurrentTask(answers[name]);
    });
}

LevelPhases PhaseScript::makePhases()
{
    // Designated initialisers must follow the order in which LevelPhases declares its members.
    return {
        .winStreak = std::make_unique<ScriptedWinStreak>(*this, "streak"),
        .status = std::make_unique<ScriptedStatus>(*this, "status"),
        .prestartOuter = std::make_unique<ScriptedPrestart>(*this, "outer"),
        .prestartInner = std::make_unique<ScriptedPrestart>(*this, "inner"),
        .succeed = std::make_unique<ScriptedSucceed>(*this, "succeed"),
        .prefail = std::make_unique<ScriptedPrefail>(*this, "prefail"),
        .fail = std::make_unique<ScriptedFail>(*this, "fail"),
        .prequit = std::make_unique<ScriptedPrequit>(*this, "prequit"),
    };
}

}
