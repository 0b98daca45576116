/*
 * Drives the scenes of the cauldron, the board, the reward output and the chest. The functions in
 * answers() collect nodes as the scenes bind them, and the later calls set variables and run
 * functions on what was collected. The current step is read from the saved data each time. That
 * step moves on when the reward is claimed, so the methods that end a step are told which one was
 * solved.
 */
#include "src/activity_lib/cauldron/views/brew_track.h"

#include "platform/engine/action/progress_actions.h"
#include "platform/skeleton/skeleton_node.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/text.h"

namespace actlib {

namespace {

// The values with which the scene binds its rewards.
constexpr int currentRewardView = 2, nextRewardView = 3, yieldedRewardView = 4;

// Twelve steps fill the bar up to where the chest stands on it.
constexpr float barPercentPerStep = 80.F / 12;

}

ScriptTable BrewTrack::answers()
{
    const auto bindReward = [this](const ScriptCall& call) {
        // The bound value is the key under which showReward() finds the view again; the one for
        // the next reward looks a step ahead.
        const int view = kivcore::leadingInt(call.value);
        rewardViews[view] = CtlRewardItem::create(ScriptScene::of(call.node).scripts());
        showReward(view, view == nextRewardView ? step() + 1 : step());
    };
    const auto bindBoard = [this](const ScriptCall& call) {
        board = ScriptScene::of(call.node);
        showCurrentStep();
    };
    const auto bindBar = [this](const ScriptCall& call) {
        // Steps solved so far, not the current one: at step 4, three are done and the bar starts
        // at 3 * 80 / 12 = 20 percent.
        if ((bar = dynamic_cast<vestra::ProgressTimer*>(call.node)))
            bar->setPercentage(static_cast<float>(step() - 1) * barPercentPerStep);
    };
    const auto bindCauldron = [this](const ScriptCall& call) {
        pot = call.node;
        cauldron = ScriptScene::of(call.scripts->getRootNode());
        dressCauldron();
    };
    return {
        { "绑定奖励", bindReward },
        { "绑定进度牌", bindBoard },
        { "绑定进度条", bindBar },
        { "绑定魔法锅", bindCauldron },
        { "绑定魔法锅药剂位置", [this](const ScriptCall& call) { pouringPlaces.emplace_back(call.node); } },
        { "绑定奖励物产出", &output },
        { "奖励物产出完成", [this] { board.run("获得反馈"); } },
        { "绑定总宝箱", &chest },
        { "绑定总宝箱奖励", [this](const ScriptCall& call) { bindGrandReward(call); } },
    };
}

void BrewTrack::bindGrandReward(const ScriptCall& call)
{
    const RewardPairs items = runtime.magicConf().paraseRewardItemAt(MagicConf::grandStep).parts();
    const int number = kivcore::leadingInt(call.value);
    if (!call.node)
        return;
    // Places beyond the chest's items are hidden: with three items, number 4 is, and so is 0.
    if (number < 1 || number > std::ssize(items))
        return call.node->setVisible(false);
    const auto& [kind, count] = items[number - 1];
    grandViews.push_back(CtlRewardItem::create(ScriptScene::of(call.node).scripts()));
    grandViews.back()->doOwnInit(&runtime, { kind, kind == "coin" ? "coin" : "normal", count, {} });
}

vestra::Vec2 BrewTrack::pouringPlace(int slot) const
{
    // A slot without a bound place pours at the pot itself.
    return worldPlaceOf(slot < std::ssize(pouringPlaces) ? pouringPlaces[slot].get() : pot.get());
}

void BrewTrack::yield(int solved)
{
    showReward(yieldedRewardView, solved);
    output.run("播放动画");
}

void BrewTrack::closeStep(int solved)
{
    board.set("P-curStep", solved);
    showReward(nextRewardView, solved + 1);
    cauldron.run("锅退出");
    // After the last step there is no page to turn to, and showReward() has kept the last reward
    // on the board.
    if (solved < lastStep())
        board.run("翻页");
    moveBarTo(solved);
}

void BrewTrack::bringNextCauldron()
{
    // Once the track is finished, the cauldron comes back in with the look it had.
    if (step() <= lastStep())
        dressCauldron();
    cauldron.run("锅进入");
}

void BrewTrack::showCurrentStep()
{
    showReward(currentRewardView, step());
    // A finished track stands one past the end, so step 13 of 12 is shown as 12.
    board.set("P-curStep", std::min(step(), lastStep()));
    board.run("更新");
}

void BrewTrack::openChest() const
{
    // Here the step is already past the last: at 13 the bar heads for 13 * 80 / 12, about 87
    // percent, beyond the chest at 80.
    moveBarTo(step());
    chest.run("宝箱打开");
}

void BrewTrack::dressCauldron()
{
    const int shown = std::min(step(), lastStep());
    if (auto* dressed = dynamic_cast<skeleton::SkeletonRenderer*>(pot.get()))
        dressed->setSkin("等级" + std::to_string(shown));
    // Emptied before the refresh, so that places bound from then on count from slot 0 again.
    pouringPlaces.clear();
    cauldron.set("P-curStep", shown);
    cauldron.set("P-bottleCnt", runtime.magicConf().getStepBottleCnt(shown));
    cauldron.run("刷新");
}

void BrewTrack::showReward(int view, int ofStep)
{
    // A view that the scene has not bound is skipped, and steps past the end show the last step's
    // reward.
    if (const auto found = rewardViews.find(view); found != rewardViews.end())
        found->second->doOwnInit(&runtime, runtime.magicConf().paraseRewardItemAt(std::min(ofStep, lastStep())));
}

void BrewTrack::moveBarTo(int steps) const
{
    if (bar)
        bar->runAction(vestra::ProgressTo::create(0.5F, static_cast<float>(steps) * barPercentPerStep));
}

}
