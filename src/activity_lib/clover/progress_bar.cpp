/*
 * Slides two fills along x and counts a label up to show how far one step has come. doOwnInit has
 * to come first, because it reads the ends of the slide and binds the nodes that the other methods
 * move. updateProgress then sets the place and the numbers, at once or animated. An animated step
 * that is full goes on to replaceReward, which draws the following step empty or plays the end of
 * the track before the caller's callback runs.
 */
#include "src/activity_lib/clover/progress_bar.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"

#include <algorithm>
#include <cstdlib>

namespace actlib {

namespace {

constexpr float fillSeconds = 0.5F;
constexpr const char* numbersKey = "updateNumbers1";

}

CTCtlProgressBar::CTCtlProgressBar(quendo::ZappetKivManager* scripts, CTCtlRuntime& runtime)
    : runtime(runtime)
    , scene(ScriptScene::of(scripts->getRootNode()))
{
}

void CTCtlProgressBar::doOwnInit(bool isTopbar, int step, int progress)
{
    const std::string variant = isTopbar ? "topbar" : "ui";
    // The two resource names are read as numbers: x when empty, and the way from there to full.
    // Text without a number gives 0.
    fillStart = std::strtof(runtime.conf->getPageResName(variant + "_startPos").c_str(), nullptr);
    fillLength = std::strtof(runtime.conf->getPageResName(variant + "_pngLength").c_str(), nullptr);
    scene = ScriptScene::of(scene.node(),
        {
            { "绑定任务", [this](const ScriptCall& call) { bindTask(call); } },
            { "绑定奖励", [this](const ScriptCall& call) { rewardItem = CtlRewardItem::create(call.scripts); } },
            { "绑定progressPngUp", variant, &fillUp },
            { "绑定progressPngDown", variant, &fillDown },
            { "绑定progressNd4Action", variant, &actionNode },
            { "绑定nd4LabelAction", &labelNode },
        });
    setTokenPicture(scene);
    scene.run("本地初始化");
    step = std::min(step, runtime.trackConf().getTotalSteps());
    showReward(step, false);
    updateProgress(step, progress, false);
}

void CTCtlProgressBar::updateProgress(int step, int count, bool animated, Done done)
{
    // With five steps, step 6 is drawn as step 5 with its count raised to the target.
    const bool isOver = step > runtime.trackConf().getTotalSteps();
    step -= isOver ? 1 : 0;
    const int target = runtime.trackConf().getStepParams(step).cnt;
    count = isOver ? target : count;
    const bool isFull = count >= target;
    // With start -100 and length 200, a count of 3 out of 4 puts the fills at x = 50. A count
    // above the target stops at the full position.
    const float x = fillStart + fillLength * (isFull ? 1 : static_cast<float>(count) / static_cast<float>(std::max(target, 1)));

    for (vestra::Node* fill : { fillUp.get(), fillDown.get() }) {
        if (!fill)
            continue;
        // A slide still under way would go on pulling the fill to its old end.
        fill->stopAllActions();
        if (animated)
            fill->runAction(vestra::MoveTo::create(fillSeconds, { x, fill->getPosition().y }));
        else
            fill->setPositionX(x);
    }
    // The ticks of an earlier count would write over the new numbers.
    if (labelNode)
        labelNode->unschedule(numbersKey);
    // Without animation the callback is not called and a full step keeps its reward. shownCount is
    // noted so that the next animated count starts from it.
    if (!animated)
        return showNumbers(shownCount = count, target);

    scene.run("进度条增长");
    countNumbersUp(count, target);
    // The wait is a little longer than the slide, so the fills have arrived before the reward
    // leaves.
    runAfter(actionNode ? actionNode.get() : scene.node(), fillSeconds + 0.01F, vestra::guard(this, [=, this] {
        if (isFull)
            return replaceReward(step, done);
        scene.run("进度条变暗");
        callIfSet(done);
    }));
}

vestra::Vec2 CTCtlProgressBar::getPos4TaskNode() const { return worldPlaceOf(taskNode ? taskNode.get() : scene.node()); }

void CTCtlProgressBar::bindTask(const ScriptCall& call)
{
    const ScriptScene task = ScriptScene::of(call.scripts->getRootNode());
    taskNode = call.node;
    setTokenPicture(task);
    task.run("刷新图片");
}

void CTCtlProgressBar::setTokenPicture(const ScriptScene& target) const
{
    target.set("P-spTaskResPlistName", runtime.conf->getPageResName("collectResPlist"));
    target.set("P-spTaskResName", runtime.conf->getPageResName("collectResPng"));
}

void CTCtlProgressBar::showReward(int step, bool isEntering)
{
    if (!rewardItem)
        return;
    // An entering reward belongs to a step that has just begun, so it is shown unfinished without
    // asking the runtime.
    rewardItem->setFinished(!isEntering && runtime.isStepDone(step));
    rewardItem->doOwnInit(&runtime, runtime.trackConf().getStepParams(step).item());
    if (isEntering)
        rewardItem->goIn();
}

void CTCtlProgressBar::showNumbers(int count, int target) const
{
    scene.set("P-tCntTotal", target);
    scene.set("P-tCntFinished", count);
    scene.run("更新进度");
}

void CTCtlProgressBar::countNumbersUp(int to, int target)
{
    constexpr int ticks = 30;
    // The end value is stored at once, so a later count starts from it even if this one is cut
    // short.
    const int from = std::exchange(shownCount, to);
    if (!labelNode)
        return showNumbers(to, target);
    auto tick = [=, this, done = 0](float) mutable {
        // Multiplying before dividing keeps the steps even: from 2 to 5, tick 10 shows 3 and tick
        // 30 exactly 5.
        showNumbers(from + (to - from) * ++done / ticks, target);
        if (done == ticks)
            labelNode->unschedule(numbersKey);
    };
    labelNode->schedule(vestra::guard(this, tick), 0.016F, numbersKey);
}

void CTCtlProgressBar::replaceReward(int step, const Done& done)
{
    // The next step is drawn empty before the callback runs, so the caller may start filling step
    // + 1 inside it.
    const Done goOn = vestra::guard(this, [this, step, done] {
        if (step < runtime.trackConf().getTotalSteps()) {
            showReward(step + 1, true);
            updateProgress(step + 1, 0, false);
        } else {
            taskFinished();
        }
        callIfSet(done);
    });
    rewardItem ? rewardItem->goOut(goOn) : goOn();
}

}
