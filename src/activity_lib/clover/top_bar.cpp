/*
 * Brings the entry's bar up to date with the tokens gained in a level. showCollectAnim sends a
 * token flying to the bar and updateProgress leaves the flight out, but both lead to
 * updateProgressInternal. That method fills one step, then is called again from the bar's callback
 * until the tokens are used up, and updateFinished claims the rewards. The step, the progress, the
 * open tokens and the callback are shared by the whole run, so one run has to end before the next
 * begins.
 */
#include "src/activity_lib/clover/top_bar.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/shapes.h"

namespace actlib {

void CTCtlTopBar::init(ALBaseRuntime* owner)
{
    ALBaseEntry::init(owner);
    showSavedProgress();
}

void CTCtlTopBar::setStepAndProgress(int newStep, int newProgress)
{
    step = newStep;
    progress = newProgress;
}

void CTCtlTopBar::showSavedProgress()
{
    // With three steps completed the bar stands at step 4. The values are set even without a bar,
    // since later updates start from them.
    setStepAndProgress(track().saved().completedSteps() + 1, track().saved().getProgressInStep());
    if (!bar)
        return;
    bar->doOwnInit(true, step, progress);
    refresh();
}

void CTCtlTopBar::showCollectAnim(int count, bool isDouble, Done done)
{
    const int gained = isDouble ? 2 * count : count;
    vestra::Node* parent = layer ? layer->getParent() : nullptr;
    const vestra::Node* screen = runtime->delegate->getActivityScene();
    // The flight needs a start and an end. Without them the tokens still count, and the callback
    // still gets its turn.
    if (!bar || !parent || !screen)
        return updateProgress(gained, std::move(done));

    vestra::Node* holder = vestra::Node::create();
    token = ScriptScene::open(holder, runtime->conf->getTokenAnimResName(), { { "开始飞行", [this] { flyToken(); } } });
    if (!token)
        return updateProgress(gained, std::move(done));
    // Both are set before the timeline runs, because it triggers flyToken, and the arrival spends
    // them.
    collectDone = std::move(done);
    tokens = gained;
    parent->addChild(holder, layer->getLocalZOrder() + 1);
    holder->setPosition(parent->convertToNodeSpace({ screen->getContentSize().width / 2, screen->getContentSize().height / 2 }));
    centreInParent(token.node());
    token.set("P-pngPlist", runtime->conf->getPageResName("collectResPlist"));
    token.set("P-pngName", runtime->conf->getPageResName("collectResPng"));
    token.set("P-原始数字", count);
    token.set("P-新的数字", gained);
    token.set("P-是否double", yesOrNo(isDouble));
    token.run("出现");
    playSound("Act_top_btfly_showup");
}

void CTCtlTopBar::updateProgress(int count, Done done)
{
    tokens = count;
    collectDone = std::move(done);
    updateProgressInternal(step, progress);
}

void CTCtlTopBar::setZappetVars()
{
    scene.set("P-是否结束", yesOrNo(runtime->isRoundTimeout()));
    // The host comes after the bar's own variable, so it can set its own on top.
    if (CloverTreasureDelegate* host = track().trackDelegate())
        host->topBarSetZappetVars(scene);
}

void CTCtlTopBar::doWhileDisplayed()
{
    // The bar is drawn from the members and not from the saved data, which may be ahead of what
    // the player has seen arrive.
    if (bar)
        bar->doOwnInit(true, step, progress);
    if (CloverTreasureDelegate* host = track().trackDelegate(); host && track().trackConf().isInEmbededMode())
        host->onTopBarDisplayed(scene);
}

void CTCtlTopBar::onNotifyDevelopment(const ScriptCall& call)
{
    ALBaseEntry::onNotifyDevelopment(call);
    // The bar exists only once the embedded scene has reported itself, which is why the other
    // methods test for it.
    if (call.name == "绑定进度条")
        bar = vestra::makeRef<CTCtlProgressBar>(call.scripts, track());
    if (CloverTreasureDelegate* host = track().trackDelegate())
        host->topBarOnNotifyDevelopment(call, scene);
}

void CTCtlTopBar::onSubNotifyDevelopment(const std::string& name, const ScriptScene& embedded)
{
    if (CloverTreasureDelegate* host = track().trackDelegate())
        host->topBarOnSubNotifyDevelopment(name, embedded);
}

void CTCtlTopBar::flyToken()
{
    using namespace vestra;
    constexpr float secondsPerPoint = 0.0007F, scaleOnArrival = 0.48F;
    Node* holder = token.node()->getParent();
    // Both points are in the space of the holder's parent, in which the holder moves.
    const Vec2 start = holder->getPosition(), end = holder->getParent()->convertToNodeSpace(bar->getPos4TaskNode());
    // The time grows with the way: 1000 points take 0.7 seconds.
    const float seconds = start.distance(end) * secondsPerPoint;
    kivutils::BezierParams bend { -0.35F, 0.1F, 0.8F };
    auto* flight = Spawn::create(BezierTo::create(seconds, kivutils::calBezierConfig(start, end, "Subsidence", &bend)),
        ScaleTo::create(seconds, scaleOnArrival));
    const auto arrive = guard(this, [this] {
        playSound("Act_top_btfly_collect");
        token.run("消失");
        updateProgressInternal(step, progress);
    });
    // The bar starts to fill on arrival. The holder stays three more seconds, so the token's last
    // animation can be seen before it is removed.
    holder->runAction(
        Sequence::create(EaseIn::create(flight, 1.8F), CallFunc::create(arrive), DelayTime::create(3), RemoveSelf::create()));
}

void CTCtlTopBar::updateProgressInternal(int fromStep, int fromProgress)
{
    setStepAndProgress(fromStep, fromProgress);
    // With nothing to draw on, or beyond the last step, the run goes straight to the claim.
    if (!bar || !scene || step > track().trackConf().getTotalSteps())
        return updateFinished();
    // At 3 of 5 with 4 tokens, reached is 7: this step fills up and 2 tokens go on to the next.
    const int target = track().trackConf().getStepParams(step).cnt, reached = progress + tokens;
    if (reached < target) {
        progress = reached;
        return bar->updateProgress(step, reached, true, vestra::guard(this, [this] { updateFinished(); }));
    }
    // The report comes before the animation, so it does not depend on the callback.
    track().reportCompletedStep(step);
    tokens = reached - target;
    // The next step starts from 0. When the tokens just fill this one, the next call finds 0 left,
    // draws the new step empty and finishes.
    bar->updateProgress(step, target, true, vestra::guard(this, [this] { updateProgressInternal(step + 1, 0); }));
}

void CTCtlTopBar::updateFinished()
{
    tokens = 0;
    // The member is emptied before the claim starts, so the callback is handed on once.
    if (scene)
        track().claimPendingRewards(std::exchange(collectDone, nullptr));
}

}
