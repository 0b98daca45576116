/*
 * Shows the daily tasks as an entry and as a panel, and pays out what has been completed.
 * selectTasksToShow joins the saved records with the tables, and the rows, the red dot and the
 * untaken rewards all come from its result. A tap on a reward goes through startClaim and
 * _completeTask to the delegate, and claiming holds off other claims until its callback. Once all
 * tasks are claimed, _collectBigReward pays the chest and drops the panel. The panel is otherwise
 * kept after closing, so isPanelOpen and not the node tells whether it is in use.
 */
#include "src/activity_lib/daily_task/daily_task_view.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/picks.h"
#include "src/kiv_core/text.h"
#include "src/kivutils/node_helpers.h"
#include "src/zaroz/scene/core_node.h"
#include "src/zaroz/scene/zappet_compt.h"
#include "src/zaroz/tools/call_back_node.h"

#include <algorithm>
#include <fmt/core.h>

using kivutils::setKivLabelOrLabelString;
using vestra::Node;
using vestra::Ref;
using zaroz::CoreLoader;
using zaroz::CoreNode;
using zq_daily::TaskInfo;

namespace {

constexpr const char* taskTipFile = "每日任务活动_全屏反馈文本.quendo";
constexpr const char* panelExitKey = "panel_exit";

void showShare(const CoreLoader& scene, const char* bar, const char* label, int part, int whole)
{
    // 3 of 4 gives 75 percent, and a whole of 0 gives an empty bar instead of a division by zero.
    if (auto* timer = scene.get<vestra::ProgressTimer>(bar))
        timer->setPercentage(whole > 0 ? 100.F * static_cast<float>(part) / static_cast<float>(whole) : 0);
    setKivLabelOrLabelString(scene.getNode(label), fmt::format("{}/{}", part, whole));
}

void showIf(Node* node, bool isShown)
{
    if (node)
        node->setVisible(isShown);
}

}

DailyTaskViewCtrl::DailyTaskViewCtrl(DailyTaskSavedData& saved, DailyTaskConfigData& config, actlib::Done checkEntry)
    : saved(saved)
    , config(config)
    , checkEntry(std::move(checkEntry))
{
}

DailyTaskViewCtrl::~DailyTaskViewCtrl() = default;

// --- The entry --------------------------------------------------------------------------------------------------------

void DailyTaskViewCtrl::showEntrance()
{
    // An entry that is already there is kept, so this may be called on each refresh.
    if (entryNode || !nodes.entryParent)
        return;
    entryNode = zaroz::loadCoreNode("每日任务活动_活动入口.quendo");
    if (!entryNode)
        return;
    nodes.entryParent->addChild(entryNode.get());
    actlib::centreInParent(entryNode.get());
    entryNode->onClickLoaderSender = lifetime.guard([this](CoreLoader* entry, Ref* button) {
        if (button == entry->getNode("unlocked"))
            showTaskPanel();
        else if (button == entry->getNode("locked"))
            showTip("文本提示_解锁信息");
    });
}

void DailyTaskViewCtrl::updateEntrance(bool unlocked)
{
    // The state is kept even without an entry, because the panel later refreshes the entry with
    // it.
    isEntryUnlocked = unlocked;
    if (!entryNode)
        return;
    entryNode->fplayAnimation(unlocked ? "常态_已解锁" : "常态_未解锁");
    const auto isReady = [](const TaskInfo& task) { return task.completed && !task.claimed; };
    // The dot shows while a task can be claimed, and also when all are claimed and only the chest
    // is left.
    showIf(entryNode->getNode("red_dot"), unlocked && (std::ranges::any_of(selectTasksToShow(), isReady) || areAllClaimed()));
    setKivLabelOrLabelString(entryNode->getNode("unlock_level"), std::to_string(config.unlockLevel));
}

void DailyTaskViewCtrl::hiddenEntrance()
{
    // The member is emptied first, so the next showEntrance loads a new entry.
    if (CoreNode* entry = std::exchange(entryNode, nullptr).get())
        vestra::keepForFrame(entry)->removeFromParent();
}

// --- The panel --------------------------------------------------------------------------------------------------------

void DailyTaskViewCtrl::showTaskPanel()
{
    if (!panel)
        panel = zaroz::loadCoreLayer("每日任务活动_活动弹窗.quendo");
    // The flag is exchanged last, so it is set only when there is a panel and a place for it. A
    // second tap finds it set and stops here.
    if (!panel || !nodes.popupParent || std::exchange(isPanelOpen, true))
        return;
    // A panel reopened during its closing animation is still attached, and the pending removal
    // would take it away again.
    panel->unschedule(panelExitKey);
    if (!panel->getParent())
        nodes.popupParent->addChild(panel);
    updateTimeLable(panel->getNode("act_time_label"));
    panel->onClickLoaderSender = lifetime.guard([this](CoreLoader* scene, Ref* button) {
        if (button == scene->getNode("btn_close"))
            destoryTaskPanel(true);
        else if (button == scene->getNode("btn_big_reward"))
            _collectBigReward();
    });
    panel->fplayAnimation("动画_进入");
    _updateTaskPanel();
}

void DailyTaskViewCtrl::destoryTaskPanel(bool animated)
{
    // Closing twice does nothing, which the chest relies on, as it asks for it twice.
    if (!std::exchange(isPanelOpen, false))
        return;
    // Claims made in the panel may have changed the red dot.
    updateEntrance(isEntryUnlocked);
    const auto remove = [leaving = panel.get()] { leaving->removeFromParentAndCleanup(false); }; // Its loops go on next time.
    if (animated)
        actlib::runAfter(panel, panel->fplayAnimation("动画_退出") + 0.02F, panelExitKey, remove);
    else
        remove();
}

std::vector<TaskInfo> DailyTaskViewCtrl::selectTasksToShow() const
{
    std::vector<TaskInfo> tasks;
    for (const auto& [id, record] : saved.tasks) {
        TaskInfo& task = tasks.emplace_back(config.taskPool[id]);
        task.id = id;
        task.name = config.displayNames[id];
        // The shown progress stops at the target: 23 of 20 reads 20/20.
        task.progress = std::min(record.progress, task.target);
        // Enough progress counts as completed even if the stored flag is not set, as when the
        // target in the table has become smaller.
        task.completed = record.completed || record.progress >= task.target;
        task.claimed = record.claimed;
    }
    // In descending order claimed tasks come first, then those ready to claim, then the open ones.
    // The stable sort keeps the order of ids within each group.
    std::ranges::stable_sort(tasks, std::greater(), [](const TaskInfo& task) { return std::pair(task.completed, task.claimed); });
    return tasks;
}

bool DailyTaskViewCtrl::areAllClaimed() const
{
    return std::ranges::all_of(saved.tasks, [](const auto& task) { return task.second.claimed; });
}

void DailyTaskViewCtrl::_updateTaskPanel()
{
    if (!panel)
        return;
    const std::vector<TaskInfo> tasks = selectTasksToShow();
    for (size_t i = 0; i < tasks.size(); i++) {
        // The rows are named from task1 on. A task for which the scene has no row is not shown.
        if (CoreNode* item = panel->getCoreNode(fmt::format("task{}", i + 1)))
            _updateTaskItem(*item, tasks[i]);
    }
    _updateProgress(tasks);
}

void DailyTaskViewCtrl::_updateTaskItem(CoreNode& item, const TaskInfo& task)
{
    showShare(item, "progressbar", "progress_text", task.progress, task.target);
    if (KivLabel* name = item.getKivLabel("task_name")) {
        name->setLocalizationString(task.name);
        // The target fills the placeholder in the translated name.
        name->updatePlaceHolderContent(std::to_string(task.target), "", "", "");
    }
    // A row has room for one reward and shows the first by name, while a claim pays all of them.
    const auto [reward, amount] = task.rewards.empty() ? zq_daily::Rewards::value_type() : *task.rewards.begin();
    setKivLabelOrLabelString(item.getNode("reward_num"), std::to_string(kivcore::leadingInt(amount)));
    vestra::SpriteFrameCache& frames = *vestra::SpriteFrameCache::getInstance();
    // The sheet has to be in the cache before a picture is looked up by name. Without a matching
    // picture the icon stays as it is.
    frames.addSpriteFramesWithFile("通用资源_道具.plist");
    vestra::Sprite* icon = item.getSprite("reward_icon");
    if (vestra::SpriteFrame* picture = frames.getSpriteFrameByName(config.rewardIcons[reward]); picture && icon)
        icon->setSpriteFrame(picture);
    _updateTaskItemStatus(item, task);
}

void DailyTaskViewCtrl::_updateTaskItemStatus(CoreNode& item, const TaskInfo& task)
{
    CoreNode* status = item.getCoreNode("status");
    if (!status)
        return;
    // Just one of the three parts is visible: go to the game, get the reward, or done.
    status->fplayAnimation(!task.completed ? "常态_游戏按钮" : task.claimed ? "常态_任务完成" : "常态_获取按钮");
    showIf(status->getNode("btn_goto_game"), !task.completed);
    showIf(status->getNode("btn_get_reward"), task.completed && !task.claimed);
    showIf(status->getNode("status_complete"), task.completed && task.claimed);
    // The handler is set anew on each update, because after sorting the same row may stand for
    // another task id.
    status->onClickLoaderSender = lifetime.guard([this, &item, id = task.id](CoreLoader* buttons, Ref* button) {
        // The panel can still be seen while it closes, and taps then must not count.
        if (!isPanelOpen)
            return;
        if (button == buttons->getNode("btn_get_reward")) {
            startClaim(item, id);
        } else if (button == buttons->getNode("btn_goto_game")) {
            destoryTaskPanel(true);
            delegate->gotoPlayMetaGame();
        }
    });
}

void DailyTaskViewCtrl::_updateProgress(const std::vector<TaskInfo>& tasks)
{
    // The bar counts completed tasks, but the chest waits until all of them are claimed.
    const auto completedCount = static_cast<int>(std::ranges::count(tasks, true, &TaskInfo::completed));
    showShare(*panel, "task_progressbar", "task_big_progress_text", completedCount, static_cast<int>(tasks.size()));
    if (CoreNode* chest = panel->getCoreNode("red_box"); chest && areAllClaimed())
        chest->fplayAnimation(saved.bigRewardCollected ? "常态" : "动画_宝箱获得");
}

void DailyTaskViewCtrl::updateTimeLable(Node* label)
{
    actlib::ActivityUtils::showTimingInLable(label, [] {
        // With 3725 seconds left until the next midnight in UTC the label reads 1:02:05.
        const actlib::Stamp now = actlib::ActivityUtils::getUTC(), left = actlib::calendar::midnight(now, 1) - now;
        return fmt::format("{}:{:02}:{:02}", left / actlib::secondsPerHour, left / actlib::secondsPerMinute % 60, left % 60);
    });
}

void DailyTaskViewCtrl::showTip(const std::string& timeline)
{
    CoreNode* tip = nodes.popupParent ? zaroz::loadCoreNode(taskTipFile) : nullptr;
    if (!tip)
        return;
    // The file name serves as the node's name, by which an earlier tip is found and replaced, so
    // tips do not pile up.
    if (Node* earlier = nodes.popupParent->getChildByName(taskTipFile))
        earlier->removeFromParent();
    nodes.popupParent->addChild(tip, 0, taskTipFile);
    if (KivLabel* level = tip->getKivLabel("unlock_text"))
        level->updatePlaceHolderContent(std::to_string(config.unlockLevel), "", "", "");
    actlib::runAfter(tip, tip->fplayAnimation(timeline) + 0.01F, [tip] { tip->removeFromParent(); });
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

actlib::PicturedRewards DailyTaskViewCtrl::getUntakenRewards() const
{
    actlib::PicturedRewards rewards;
    const std::vector<TaskInfo> tasks = selectTasksToShow();
    for (const TaskInfo& task : tasks) {
        // The come-back task is completed by the drawing of the list itself, so it pays only when
        // the player claims it.
        if (!task.completed || task.claimed || task.id == zq_daily::TaskId::comeBack)
            continue;
        for (const auto& [name, amount] : task.rewards)
            rewards.push_back({ .reward = name, .cnt = amount });
    }
    // Here completed tasks are enough for the chest, though in the panel each must be claimed
    // first. With four completed and one claimed, the rewards of the rest and of the chest are
    // owed.
    if (!tasks.empty() && std::ranges::all_of(tasks, &TaskInfo::completed) && !saved.bigRewardCollected) {
        for (const auto& [name, count] : _getReward())
            rewards.push_back({ .reward = name, .cnt = std::to_string(count) });
    }
    return rewards;
}

void DailyTaskViewCtrl::startClaim(CoreNode& item, int id)
{
    // The flag stays set through the animation and the payment, so a second tap on this or another
    // row does nothing.
    if (std::exchange(claiming, true))
        return;
    const float seconds = item.getCoreNode("status")->fplayAnimation("动画_任务完成出现");
    // The row is held weakly, as the panel may be gone when the animation ends. _completeTask then
    // gets null and merely frees the flag.
    zaroz::addCallBack(lifetime.guard([this, id, item = vestra::Weak(&item)] { _completeTask(item.get(), id); }), seconds);
}

void DailyTaskViewCtrl::_completeTask(CoreNode* item, int id)
{
    // The tasks are read again, because the list may have changed during the animation.
    const std::vector<TaskInfo> tasks = selectTasksToShow();
    const auto found = std::ranges::find(tasks, id, &TaskInfo::id);
    if (!item || found == tasks.end() || !found->completed || found->claimed) {
        claiming = false;
        return;
    }
    // The batch lasts until the end of the method, so it covers both the saved claim and the
    // rewards that the delegate books inside its call.
    const kv::Batch together;
    TaskInfo task = *found;
    task.claimed = true;
    // The record is written before the delegate is called, so a claimed task cannot be paid a
    // second time. Progress beyond the target is dropped.
    saved.tasks[id] = { .id = id, .progress = task.target, .completed = true, .claimed = true };
    saved.saveDataNoDelay();
    // Only this row changes at once. The rows are sorted again in the callback, when the reward's
    // animation is over.
    _updateTaskItemStatus(*item, task);
    delegate->onCollectSubTaskReward(task.rewards, actlib::worldPlaceOf(item->getNode("reward_icon")), lifetime.guard([this] {
        claiming = false;
        _updateTaskPanel();
        updateEntrance(isEntryUnlocked);
    }));
}

void DailyTaskViewCtrl::_collectBigReward()
{
    // A task's claim still under way also blocks the chest.
    if (saved.bigRewardCollected || claiming || !isPanelOpen)
        return;
    if (!areAllClaimed())
        return showTip("文本提示_还未解锁提示");
    claiming = true;
    // This runs when the rewards are claimed and again at the end. The second run stores the same
    // flag and finds the panel closed.
    const auto noteClaim = [this] {
        saved.bigRewardCollected = true;
        saved.saveDataNoDelay();
        destoryTaskPanel(true); // The rewards fly to the home page behind it.
    };
    const auto finish = [this, noteClaim] {
        noteClaim();
        claiming = false;
        // The collected chest is already noted, so this check takes the entry away.
        checkEntry();
        // The kept panel is dropped before the delegate is told to release the resources, and the
        // next opening loads a new one.
        if (panel)
            std::exchange(panel, nullptr)->removeFromParent();
        delegate->onReleaseWindowRes();
    };
    delegate->onCollectBigReward(_getReward(), lifetime.guard(noteClaim), lifetime.guard(finish));
}

// The booster is drawn anew on each call, so a payment has to use the result of a single call.
std::map<std::string, int> DailyTaskViewCtrl::_getReward() const
{
    constexpr int coins[] { 50, 50, 100 };
    constexpr const char* boosters[] { "锤子", "魔棒", "时间冻结" };
    // Days 0 and 1 bring 50 coins, day 2 brings 100, and day 3 starts over. Adding 3 keeps the
    // index in range for a negative day: -1 gives 2. The weights add up to 100, so the first
    // booster comes in about 70 of 100 draws and the last in one.
    return { { "金币", coins[(saved.dayIndex % 3 + 3) % 3] }, { boosters[kivutils::randomIndexByRatio({ 70, 29, 1 })], 1 } };
}
