/*
 * Turns the moments around a level into chains of questions to the player, and passes smaller news
 * on to the modules. A chain is built in full by runChain and then begun: an answer that settles
 * the matter runs a last step and stops, any other leads to the next question, and the step at the
 * end handles the case that none settled it. The steps act through the protocol, which leads back
 * to the level control. One chain per name is kept, so that a new one can end its forerunner and
 * the destructor can end what still runs.
 */
#include "src/marbo_game/common/game_notify.h"

#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/control/game_control.h"
#include "src/zaroz/task/task_list.h"

namespace z5 {
namespace {

// A task that is over when its action returns.
Task step(const std::string& name, Done action = {})
{
    return Task::create(name, [action = std::move(action)](TaskPtr* task) {
        // The handle is copied before the action runs, so the finish below does not depend on what
        // the action does to the pointer behind `task`.
        const TaskPtr running = *task;
        if (action)
            action();
        // The finish follows the action, so the next step does not begin before the action has
        // returned.
        running.finishCurrentTask("");
    });
}

void stopAfter(TaskListCell* branch, const Task& last)
{
    branch->addTask(last);
    // Without the stop, the chain would go on to the steps added after this branch.
    branch->addTaskStop();
}

// Adds a task that asks the player something. If the result is `answer`, the chain runs `last` and ends; otherwise it goes on.
void ask(TaskListCell& chain, const Task& question, const char* answer, const Task& last)
{
    chain.addTask(question);
    stopAfter(chain.addTaskIfList(question, answer), last);
}

void abandon(const std::weak_ptr<TaskList>& chain)
{
    if (const auto list = chain.lock()) {
        // The stop is requested before the current task is finished; in the other order the finish
        // would lead on to the next question. A chain that is gone already, or a name used for the
        // first time, gives no list and nothing happens.
        list->stopTaskTreeAtCurrentTaskEnd();
        list->finishCurrentTask();
    }
}

}

z5GameNotify::~z5GameNotify()
{
    // The steps hold `this`, so chains still waiting for an answer must end with this object.
    for (const auto& [name, chain] : chains)
        abandon(chain);
}

z5GameProtocol& z5GameNotify::protocol() const { return *params.protocol; }

// The bound itself is included: with outerTasksOpenLevel at 5, level 5 starts directly and level 6
// is the first with questions.
bool z5GameNotify::startsDirectly() const { return protocol().getLevelID() <= params.outerTasksOpenLevel; }

// A double tap starts the same chain twice. The second takes over the windows, so the first, which waits for them, is ended.
void z5GameNotify::runChain(const std::string& name, const std::function<void(TaskListCell&)>& addSteps)
{
    const auto list = TaskList::create();
    abandon(std::exchange(chains[name], list));
    TaskListCell* chain = list->createTaskListCell(name);
    // The steps are added during this call, so the builders may capture their surroundings by
    // reference. The actions inside the steps run later, and therefore capture by value or through
    // `this`.
    addSteps(*chain);
    list->taskBegin(chain);
}

// --- Before and after a start -----------------------------------------------------------------------------------------

void z5GameNotify::onBeforeStartTasksOuter()
{
    const auto enter = [this] { protocol().loadingBeforeStartGame(LevelStart::behindTransition); };
    if (startsDirectly())
        return enter();
    // A refusal runs an empty step and stops, so the player stays where they are. Entering takes
    // both questions to pass, lives first and then the win streak.
    runChain("游戏外开始前任务链", [&](TaskListCell& chain) {
        PrestartPhase& prestart = *modules.prestartOuter;
        ask(chain, prestart.createLifeTask(), taskResult::refused, step("生命进入游戏失败"));
        ask(chain, prestart.createWinStreakTask(), taskResult::refused, step("连胜进入游戏失败"));
        chain.addTask(step("所有前置任务都成功后,通知各模块开始游戏", enter));
    });
}

void z5GameNotify::onBeforeStartTasksInner(bool fromLevel, bool winStreakFlag)
{
    const auto leave = [this] { protocol().loadingBeforeQuitGame(false); };
    const auto playAgain = [this, fromLevel] {
        // From within a level the restart happens directly. Otherwise it goes through the loading
        // module, which has the start made at once.
        fromLevel ? protocol().restartGame(false) : protocol().loadingBeforeStartGame(LevelStart::atOnce);
    };
    // Up to the level where the questions begin, nothing is asked here and the player is led out
    // of the level.
    if (startsDirectly())
        return leave();
    runChain("游戏内开始前任务链", [&](TaskListCell& chain) {
        PrestartPhase& prestart = *modules.prestartInner;
        ask(chain, prestart.createLifeTask(), taskResult::refused, step("生命系统进入失败后,退出游戏", leave));
        // A refusal at either question leads out of the level, and the stop in ask keeps playAgain
        // from running after it.
        ask(chain, prestart.createWinStreakTask(fromLevel, winStreakFlag), taskResult::refused,
            step("连胜系统进入失败后,退出游戏", leave));
        chain.addTask(step("所有前置任务都成功后,通知各模块重玩游戏", playAgain));
    });
}

// After a win the next level starts whatever the player answers.
void z5GameNotify::onAfterSucceedButBeforeStartTasksInner()
{
    const auto start = [this] { protocol().loadingBeforeStartGame(LevelStart::atOnce); };
    runChain(">游戏内成功后，开始游戏前任务链", [&](TaskListCell& chain) {
        PrestartPhase& prestart = *modules.prestartInner;
        // Refusing lives starts the level without the win streak question. Each path runs `start`
        // once, as the stop cuts off the steps behind it.
        ask(chain, prestart.createLifeTask(), taskResult::refused, step("生命系统进入失败后,退出游戏", start));
        ask(chain, prestart.createWinStreakTask(), taskResult::refused, step("连胜系统进入失败后,直接开始游戏", start));
        chain.addTask(step("所有前置任务都成功后,开始游戏", start));
    });
}

void z5GameNotify::onDidStart(const z5GameStartParams& start)
{
    // A damaged level gets here as well when it was restarted, while its quit still waits for the
    // next frame; there is no board to start then.
    if (start.isNoBoard || !modules.board.hasGame())
        return;
    // A recovered board is started too, since that gives the player back the stars that were saved with it.
    runChain("游戏开始后任务链",
        [&](TaskListCell& chain) { chain.addTask(step("开始board", [this] { modules.board.onGameStarted(); })); });
    if (start.isRecover)
        modules.status->onDidStart(start);
}

// --- Before the player leaves -----------------------------------------------------------------------------------------

void z5GameNotify::onBackHome()
{
    // Must come before breakGame, which reads this flag: false makes isBackHome true in the
    // parameters of the break. giveUp sets it to true for the opposite result.
    modules.status->setIsRestart(false);
    modules.prequit->removeRes();
    protocol().breakGame();
    onBeforeStartTasksInner(PlayAgain::fromLevel);
}

void z5GameNotify::onBeforeQuitTasks()
{
    const auto playOn = [this] {
        modules.prequit->removeRes();
        protocol().resumeGame();
    };
    runChain("游戏内退出前任务链", [&](TaskListCell& chain) {
        PrequitPhase& prequit = *modules.prequit;
        // The resources are loaded before the windows are created. The paths out of this chain,
        // playing on, trying again and giving up, remove them again.
        prequit.loadRes();
        // The reset is a step of its own, so it runs when the chain begins and not while it is
        // built.
        chain.addTask(step("任务链开始时，重置", [this] { modules.prequit->reset(); }));
        if (KivABTest::getInstance()->isPlayedWithLives())
            ask(chain, prequit.createLifeAndStarTask(), taskResult::retained, step("生命+星星挽留成功，继续游戏", playOn));
        // If the player is kept here, say, playOn resumes the level and the chain stops, so
        // neither the offer to try again nor the activity is shown.
        ask(chain, prequit.createWinStreakTask(), taskResult::retained, step("连胜挽留成功，继续游戏", playOn));
        offerToTryAgain(chain);
        ask(chain, prequit.createActivityTask(), taskResult::retained, step("活动挽留成功，继续游戏", playOn));
        chain.addTask(step("所有挽留任务都失败后,执行游戏内开始前任务链", [this] { giveUp(); }));
    });
}

void z5GameNotify::offerToTryAgain(TaskListCell& chain)
{
    // Shared by the quit and the failure chain. The step restarts the level without calling
    // failGame or breakGame.
    ask(chain, modules.prequit->createTryAgainWindow(), taskResult::tryAgain, step("重新开始此关卡", [this] {
        modules.prequit->removeRes();
        protocol().restartGame(false);
    }));
}

void z5GameNotify::giveUp()
{
    modules.status->setIsRestart(true);
    modules.prequit->removeRes();
    protocol().breakGame();
    modules.status->setIsRestart(true); // whatever the modules made of the break
    // With an open win streak the player is asked about playing again. Otherwise there is nothing
    // to ask, and the level is left through the loading module.
    if (modules.winStreak->isWinsteakOpen())
        onBeforeStartTasksInner(PlayAgain::fromLevel);
    else
        protocol().loadingBeforeQuitGame(false);
}

// --- Before the level is lost -----------------------------------------------------------------------------------------

void z5GameNotify::onBeforeFailTasks(const z5GameOverParams& over)
{
    const auto reviveByCoins = [this] {
        modules.prefail->removeTasksRes();
        protocol().reliveGame(ReliveType::addBottle);
        protocol().updateCoinUI();
    };
    const auto reviveByVideo = [this] {
        modules.prefail->removeTasksRes();
        protocol().reliveGame(ReliveType::openAdBottle);
    };
    const auto fail = [this] {
        modules.prefail->removeTasksRes();
        // The parameters are made when the step runs, so they hold the counts at the failure
        // itself and not those from when the chain was built.
        protocol().failGame(protocol().makeOverParams(z5GameOverType::finalFailure));
    };

    // The level stands still while the player decides. reliveGame resumes it if they go on.
    protocol().pauseGame();
    // Has to come before the chain is built, because createFailTask is called during the building.
    modules.prefail->setPrefailParams(over.overType, over.reviveOptions);
    runChain("游戏内失败前任务链", [&](TaskListCell& chain) {
        const Task offer = modules.prefail->createFailTask();
        ask(chain, offer, taskResult::revivedByCoins, step("复活成功，继续游戏", reviveByCoins));
        // The same offer has two good answers. This branch continues the condition that ask has
        // just added, so nothing may be added in between.
        stopAfter(chain.addTaskElseIfList(offer, taskResult::revivedByVideo), step("复活成功，继续游戏AD", reviveByVideo));
        if (over.reviveOptions)
            ask(chain, modules.prefail->createlifeAndStarTaskTask(), taskResult::revivedAfterAll,
                step("重新开始", reviveByCoins));
        offerToTryAgain(chain);
        chain.addTask(step("所有挽留任务都失败后,通知各模块失败", fail));
        chain.addTaskFinish(step("清空流程标记位", [this] { isReviving = false; }));
        // Set while the chain is being built, hence before it begins. Set afterwards, it could
        // overwrite the reset of a chain that ends at once.
        isReviving = true;
    });
}

// --- News -------------------------------------------------------------------------------------------------------------

void z5GameNotify::onDidSucceed()
{
    modules.status->onDidSucceed();
    modules.succeed->onDidSucceed();
}

void z5GameNotify::onDidFail() { modules.fail->onDidFail(); }

void z5GameNotify::onTouchOnce() { modules.boosters.buttons().destoryWordsTip(); }

void z5GameNotify::onEraseOnce() { modules.boosters.buttons().destoryAllButtonTip(); }

void z5GameNotify::onTimeChange(int secondsLeft)
{
    // The display, the booster buttons and the success module get the same remaining seconds, in
    // this order.
    modules.status->refreshTimerLabel(secondsLeft);
    modules.boosters.buttons().onTimeChange(secondsLeft);
    modules.succeed->onTimeChange(secondsLeft);
}

void z5GameNotify::onUpdateCoinUI()
{
    // Both prestart modules are told, as either may have a window open, and so are the two that
    // make offers before a quit or a failure.
    modules.prestartInner->updateCoinUI();
    modules.prestartOuter->updateCoinUI();
    modules.prequit->updateCoinUI();
    modules.prefail->updateCoinUI();
    modules.boosters.updateCoinUI();
}

void z5GameNotify::onUpdateLifeUI()
{
    // Unlike the news about coins, this does not go to the prequit module.
    modules.prestartInner->updateLifeUI();
    modules.prestartOuter->updateLifeUI();
    modules.boosters.updateLifeUI();
    modules.prefail->updateLifeUI();
}

void z5GameNotify::onDayChange() { params.gameDelegate->onDayChange(); }

void z5GameNotify::onChangeLevelIDForDebug() { params.gameDelegate->onChangeLevelIDForDebug(); }

}
