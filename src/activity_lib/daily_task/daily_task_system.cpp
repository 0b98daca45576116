/*
 * Draws a list of tasks for each day and advances it with the messages that the game sends. setUp
 * loads the tables, stores the delegate, renews the list if the day has changed and only then
 * starts to listen. Progress goes into the saved data, which the view shows and in which it marks
 * claims. Whether the entry shows depends on the player's level and on the chest.
 */
#include "src/activity_lib/daily_task/daily_task_system.h"

#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/activity_lib/daily_task/daily_task_message.h"
#include "src/kiv_core/log.h"
#include "src/zaroz/tools/lib_time.h"

#include <algorithm>

using zq_daily::TaskId;

namespace {
vestra::EventDispatcher& taskEvents() { return *vestra::Director::getInstance()->getEventDispatcher(); }
}

void DailyTaskMessage::send()
{
    // The event carries itself as user data, which the listener casts back to a message.
    setUserData(this);
    taskEvents().dispatchEvent(this);
}

DailyTaskNewSystem* DailyTaskNewSystem::getInstance() { return os::singleton<DailyTaskNewSystem>(); }

// The view is given saved and config by reference, so they are declared before it and outlive it.
DailyTaskNewSystem::DailyTaskNewSystem() : view(saved, config, [this] { checkEntraceNode(); }) { }

DailyTaskNewSystem::~DailyTaskNewSystem() { _removeEventListeners(); }

bool DailyTaskNewSystem::setUp(const DailyTaskSystemParams& params)
{
    // A repeated call keeps the loaded tables. After a failed load the pool is still empty, and
    // the next call tries again.
    if (config.taskPool.empty()) {
        config.loadTaskPoolCSV(params.taskPoolFile);
        config.loadAllDailyTaskCSV(params.dailyRewardFile);
        config.loadDisplayNamesCSV(params.displayNameFile);
        config.loadRewardIcon(params.taskIconFile);
        config.loadBaseCfgJson(params.baseConfigFile);
    }
    if (config.taskPool.empty()) {
        kivcore::log(
            kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} is missing or damaged", params.taskPoolFile);
        return false;
    }
    // The delegate has to be in place before the list is drawn, which asks it for the level and
    // the version.
    delegate = params.delegate;
    view.setDelegate(params.delegate);
    initTaskWithDays();
    _addEventListeners();
    return true;
}

void DailyTaskNewSystem::checkEntraceNode()
{
    if (!delegate)
        return;
    if (!_canShowEntranceView())
        return removeEntry();
    delegate->onShowEntrance();
    view.showEntrance();
    view.updateEntrance(_isUnlockDailyTask());
}

void DailyTaskNewSystem::removeEntry()
{
    if (delegate)
        delegate->onHideEntrance();
    view.hiddenEntrance();
}

int DailyTaskNewSystem::hasRewardUnlock(int coins, int stars) const
{
    if (!delegate || !_isUnlockDailyTask())
        return 0;
    if (newComplete)
        return 1;
    int result = 0;
    for (const auto& [id, task] : saved.tasks) {
        // A task that is not in the pool counts as missing nothing and is passed over.
        const int missing = config.taskPool.contains(id) ? config.taskPool.at(id).target - task.progress : 0;
        if (task.claimed || task.completed || missing <= 0)
            continue;
        // A level brings one win at most, so the wins task is completed here only when a single
        // win is missing.
        const int gain = id == TaskId::wins ? 1 : id == TaskId::stars ? stars : id == TaskId::coins ? coins : 0;
        if (gain >= missing)
            return 1;
        // For stars the answer is 2. For coins it is the factor needed, rounded up: 50 missing at
        // 20 a level gives 3. The loop goes on, since a later task may still be completed by the
        // plain gain.
        if (id == TaskId::stars && 2 * gain >= missing)
            result = 2;
        else if (id == TaskId::coins && gain > 0)
            result = (missing + gain - 1) / gain;
    }
    return result;
}

void DailyTaskNewSystem::initTaskWithDays()
{
    const int today = zaroz::LibTime::todayTo19000101();
    if (saved.firstDay <= 0)
        saved.firstDay = today;
    // With a first day of 100, day 105 has index 5. Any other index, even an earlier one, leads to
    // a new list.
    if (today - saved.firstDay == saved.dayIndex && saved.tasksGenerated >= 1 && !saved.tasks.empty())
        return;
    // The launch pays what the player has earned with the last list and not taken.
    const kv::Batch together;
    // This has to come before resetAllData, which clears the records that the rewards are worked
    // out from.
    if (delegate && _isUnlockDailyTask())
        actlib::owed::add(view.getUntakenRewards());
    saved.tasksGenerated = 1;
    saved.resetAllData();
    saved.dayIndex = today - saved.firstDay;
    // Being there on a new day is enough for this task, so it can be claimed from the start.
    saved.tasks[TaskId::comeBack] = { .id = TaskId::comeBack, .progress = 1, .completed = true };
    for (const int id : drawTasks())
        saved.tasks[id] = { .id = id };
    saved.saveDataNoDelay();
}

std::vector<int> DailyTaskNewSystem::drawTasks() const
{
    constexpr int changing[] { TaskId::coins, TaskId::stars, TaskId::videos, TaskId::chests, TaskId::wins };
    const bool isFixed = delegate && delegate->getDailyTaskVersion() == 2;
    // Both bounds of the draw are possible results, hence the size less one. The third id never
    // equals the first two or the come-back task, so the map always ends up with four entries.
    return { TaskId::startLevels, TaskId::boosters,
        isFixed ? TaskId::wins : changing[os::randomInt(0, std::ssize(changing) - 1)] };
}

void DailyTaskNewSystem::_addEventListeners()
{
    // setUp may run again, and with two listeners each message would count twice.
    _removeEventListeners();
    listener = taskEvents().addCustomEventListener(DailyTaskMessage::eventName, [this](vestra::CustomEvent* event) {
        const auto* message = static_cast<const DailyTaskMessage*>(event->getUserData());
        if (message && message->cmd == DailyTaskMessage::addProgress)
            _addTaskProgress(message->taskId, message->value);
        else if (message && message->cmd == DailyTaskMessage::refreshEntry)
            checkEntraceNode();
    });
}

void DailyTaskNewSystem::_removeEventListeners()
{
    if (listener)
        taskEvents().removeEventListener(std::exchange(listener, nullptr));
}

void DailyTaskNewSystem::_addTaskProgress(int id, int value)
{
    // Events of tasks that are not on today's list are dropped.
    if (!saved.tasks.contains(id))
        return;
    zq_daily::TaskRecord& task = saved.tasks[id];
    // A streak of 5 followed by 3 stays at 5, while 5 coins and then 3 make 8.
    task.progress = taskIsnotAdd(id) ? std::max(task.progress, value) : task.progress + value;
    if (task.progress >= config.taskPool[id].target)
        task.completed = newComplete = true;
    // Progress is saved with a delay, whereas a claim in the view is saved at once.
    saved.saveDataDelay(1);
}
