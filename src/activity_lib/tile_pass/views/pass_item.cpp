/*
 * Shows one step of the track: its number, its bar and its two reward panels. The page drives it
 * from outside, first with updateProgress() for the bar and then, once the position is saved, with
 * displayClaim() for the rewards. A row out of sight takes part as well, since it keeps the goal
 * of its bar and draws it on entering.
 */
#include "src/activity_lib/tile_pass/views/pass_item.h"

#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"

namespace actlib {

CtlPassItem::CtlPassItem(TPCtlRuntime& owner, int step, CtlTableViewTip& tips)
    : pass(&owner)
    , tips(&tips)
    , step(step)
    , need(owner.passConf().track().needOf(step))
    , freePanel(owner, step, true)
    , premiumPanel(owner, step, false)
{
    setCascadeOpacityEnabled(true);
}

void CtlPassItem::onEnter()
{
    Node::onEnter();
    // A row enters again whenever it comes back into sight. The scene is loaded once, but the bar
    // is drawn each time, since it may have moved on meanwhile.
    if (!scene)
        load();
    progressBar.show(keysShown(), need);
}

void CtlPassItem::updateProgress(const TrackStretch& stretch)
{
    // Kept even when the row is not running, so that keysShown() finds it on the next onEnter().
    keysRunTo = stretch.to;
    if (isRunning())
        progressBar.run(stretch.from, stretch.to, need, secondsToFill);
}

void CtlPassItem::displayClaim()
{
    setZappetVars();
    freePanel.unlock();
    premiumPanel.unlock();
}

void CtlPassItem::setZappetVars()
{
    // Step 1 counts as unlocked here from the start, whatever the saved state says.
    scene.set("P-tState", step == 1 ? "unlocked" : nameOf(pass->saved().getStepState(step)));
    scene.set("P-tIsFirst", step == 1 ? "yes" : "no");
}

vestra::Vec2 CtlPassItem::getRewardWorldPos(bool free) const
{
    return worldPlaceOf((free ? freeRewardNode : premiumRewardNode).get());
}

void CtlPassItem::load()
{
    // The number on a row is one less than its step, so step 1 reads 0 and step 4 reads 3.
    scene = ScriptScene::open(this, pass->passConf().getPassItemResName(),
        {
            { "绑定免费奖励节点", &freeRewardNode },
            { "绑定付费奖励节点", &premiumRewardNode },
            { "绑定免费奖励", [this](const ScriptCall& call) { freePanel.doOwnInit(call.node, *tips); } },
            { "绑定付费奖励", [this](const ScriptCall& call) { premiumPanel.doOwnInit(call.node, *tips); } },
            { "绑定等级数字",
                [this](const ScriptCall& call) { kivutils::setKivLabelOrLabelString(call.node, std::to_string(step - 1)); } },
            { "绑定等级提示节点", &levelTipNode },
            { "绑定进度条", &progressBar.bar },
            { "绑定按钮",
                [this](const ScriptCall& call) {
                    tips->addItemClickable(dynamic_cast<vestra::Control*>(call.node), [this] { return showStepTip(); });
                } },
        });
    centreInParent(scene.node());
    setZappetVars();
    scene.run("初始化");
}

int CtlPassItem::keysShown() const
{
    const TPUserData& saved = pass->saved();
    const int current = saved.getCurrentStep();
    // With step 3 current and 2 keys in it, step 2 shows a full bar, step 3 shows 2 and step 4
    // shows 0. A goal set by updateProgress() goes before all of these, because the saved position
    // is still the old one then.
    return keysRunTo.value_or(step < current ? need : step == current ? saved.getProgressInCurrentStepIdx() : 0);
}

CtlTip* CtlPassItem::showStepTip() const
{
    // A step that is already filled needs no hint on how to reach it.
    if (step < pass->saved().getCurrentStep())
        return nullptr;
    return CtlTip::showOver(
        levelTipNode.get(), pass->delegate->getActivityScene(), {}, pass->passConf().getTip4Step(), TipPos::middle);
}

}
