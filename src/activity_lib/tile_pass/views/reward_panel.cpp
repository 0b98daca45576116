/*
 * Draws one reward from the saved state and pays it out on a tap. Both the script's claim and the
 * button lead to claimReward(), where the runtime decides what is given and the flights only show
 * it. The panel's handlers hold its address, so it must stay in place as long as its scene can
 * call them.
 */
#include "src/activity_lib/tile_pass/views/reward_panel.h"

#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/effects.h"

namespace actlib {

namespace {
constexpr float secondsBetweenBoxItems = 0.4F;
}

const char* nameOf(TPUserData::StepState state)
{
    // Indexed by the value of the state, so the names must keep the order of StepState, and a new
    // state needs a name here.
    constexpr const char* names[] { "locked", "now", "unlocked" };
    return names[static_cast<int>(state)];
}

void TPCtlRewardItem::doOwnInit(int step, bool isFree, const TPConf& conf, const ScriptScene& scene)
{
    const StepParams4TP item = conf.getStepParamsAt(step, isFree);
    scene.set("P-tStyle", item.style);
    // A count of 5 reads "X5", while a duration is shown as it is written.
    scene.set("P-tCntReward", isDuration(item.cnt) ? item.cnt : "X" + item.cnt);
    scene.set("P-tPlist", conf.getRewardResPlist(item.reward));
    scene.set("P-tResPng", conf.getRewardResPng(item.reward));
    scene.run("本地初始化");
}

void flyRewardUp(TPCtlRuntime& pass, const std::string& kind, const vestra::Node* from, Done done)
{
    // The effect hangs on the activity scene and not on the reward's node, so it does not scroll
    // away with the row.
    vestra::Node* parent = pass.delegate->getActivityScene();
    SceneEffect { .file = "tp_奖励上飞",
        .place = placeOf(from, parent),
        .z = 1'000'000,
        .variables = { { "P-tPng", pass.conf->getRewardResPng(kind) }, { "P-tPngPlist", pass.conf->getRewardResPlist(kind) } },
        .function = "初始化" }
        .play(parent, std::move(done));
}

void TPCtlRewardPanel::doOwnInit(vestra::Node* root, CtlTableViewTip& tips)
{
    const auto onTap = [this]() -> CtlTip* {
        if (!pass.isClaimable(step, isFree))
            return showTip();
        claimReward();
        // Null tells the tips that there is none to show, as the tap was spent on the claim.
        return nullptr;
    };
    scene = ScriptScene::of(root,
        {
            { "claim", [this] { claimReward(); } },
            { "点击claim", [this] { claimReward(); } },
            { "绑定按钮",
                [&tips, onTap](
                    const ScriptCall& call) { tips.addItemClickable(dynamic_cast<vestra::Control*>(call.node), onTap); } },
            { "绑定奖励区域",
                [this](const ScriptCall& call) {
                    TPCtlRewardItem::doOwnInit(step, isFree, pass.passConf(), ScriptScene::of(call.node));
                } },
            { "绑定上飞节点", &flyNode },
            { "绑定提示节点", &tipNode },
        });
    setZappetVars();
    scene.run("本地初始化");
}

void TPCtlRewardPanel::setZappetVars() const
{
    const TPUserData& saved = pass.saved();
    // Without the pass a premium reward looks locked even when its step is filled, while the free
    // one beside it shows the true state.
    scene.set("P-tState", nameOf(isFree || saved.passActivated() ? saved.getStepState(step) : TPUserData::StepState::locked));
    scene.set("P-tIsClaimed", saved.isRewardClaimed(step, isFree) ? "claimed" : "notClaimed");
    scene.set("P-激活pass", saved.passActivated() ? "Yes" : "No");
}

void TPCtlRewardPanel::unlock() const
{
    setZappetVars();
    // The variables are set before this, so that the script starts from the new state.
    if (pass.isClaimable(step, isFree))
        scene.run("变成可claim状态");
}

void TPCtlRewardPanel::claimReward(const Done& done)
{
    // The claim comes before any effect, so a page that closes early cuts short only the show.
    // With nothing to fly, `done` is called once and at once.
    const RewardPairs rewards = pass.claim(step, isFree);
    if (rewards.empty() || !flyNode)
        return callIfSet(done);
    // The items wait on the page, since their row may be scrolled out of sight meanwhile.
    float delay = 0;
    for (const auto& [kind, count] : rewards) {
        // Three items start at 0, 0.4 and 0.8 seconds. The runtime is held until then, but the
        // node only weakly: if it is gone or out of sight, the flight is left out and `done` still
        // comes for that item.
        runAfter(pass.parentNode.get(), delay, [runtime = vestra::RefPtr(&pass), kind, from = flyNode, done] {
            from && from->isRunning() ? flyRewardUp(*runtime, kind, from.get(), done) : callIfSet(done);
        });
        delay += secondsBetweenBoxItems;
    }
    scene.run("claim");
    setZappetVars();
}

CtlTip* TPCtlRewardPanel::showTip() const
{
    const TPUserData& saved = pass.saved();
    const TPConf& conf = pass.passConf();
    // A claimed reward gets a tip with text alone, without pictures of what was in it.
    const RewardPairs content = saved.isRewardClaimed(step, isFree) ? RewardPairs() : conf.getStepParamsAt(step, isFree).content;
    // The text depends on the kind of reward, on whether the step is still to be filled, and on
    // the pass. With step 4 current, steps 4 and up count as unfilled.
    return CtlTip::showOver(tipNode.get(), pass.delegate->getActivityScene(), conf.withPictures(content),
        conf.getTip(isFree, step >= saved.getCurrentStep(), saved.passActivated()));
}

}
