/*
 * Draws one step of the track in a slot of the page. show() opens the scene that fits the number
 * of rewards, and its script calls back to bind the rewards and the price labels, while taps go to
 * the rows that the page passed in. After a purchase the rewards float from the panel, and
 * moveToFrontNode() carries a remaining panel to its next slot.
 */
#include "src/activity_lib/island/island_panel.h"

#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/rewards/reward_float.h"
#include "src/kivutils/node_helpers.h"

namespace actlib {

// Members are set in the order of their declaration, so `index` must stay above `rewards` in the
// class.
IslandCtlRewardPanel::IslandCtlRewardPanel(IslandCtlRuntime* runtime, int step)
    : step(step)
    , runtime(runtime)
    , index(runtime->islandConf().getRewardIndex(step))
    , rewards(runtime->islandConf().paraseRewardItemAt(index))
{
}

void IslandCtlRewardPanel::show(vestra::Node* slot, const ScriptTable& pageRows)
{
    const ScriptTable ownRows {
        { "绑定奖励", [this](const ScriptCall& call) { bindReward(call); } },
        { "绑定lbCost", [this](const ScriptCall& call) { showPrice(call.node); } },
        { "绑定lbCostUnlock", [this](const ScriptCall& call) { showPrice(call.node); } },
        { "购买成功", [this] { showRewardsFloating(); } },
        { "退出完成", [this] { close(); } },
    };
    open(slot, runtime->islandConf().getRewardPanel(index), ownRows + pageRows);
    centreOn(scene.node(), {});
    // Needed before the scene's first run. A panel that starts out locked is unlocked by the page
    // when it arrives in the first slot.
    scene.set("P-已解锁", runtime->saved().getStepState(step) == IslandUserData::StepState::current ? "1" : "0");
    scene.run("初始化");
}

void IslandCtlRewardPanel::toggleTip(vestra::Node* anchor)
{
    // A second tap closes the tip, and so does one that has no rewards to show or no scene to show
    // them in.
    if (tip || rewards.empty() || !runtime->delegate)
        return hideTip();
    vestra::Node* parent = runtime->delegate->getActivityScene();
    tip = CtlTip::create();
    tip->setBoxItems(runtime->conf->withPictures(rewards.front().parts()));
    tip->showAt(parent, placeOf(anchor, parent), TipPos::onScreen);
}

void IslandCtlRewardPanel::hideTip()
{
    // The tip is forgotten before it disappears, so a tap in the meantime opens a new one.
    if (CtlTip* shown = std::exchange(tip, nullptr).get())
        shown->disappear(true);
}

void IslandCtlRewardPanel::moveToFrontNode(vestra::Node* slot, Done arrived)
{
    constexpr float seconds = 0.2F;
    // The arrival is reported even without a scene, because the page waits for the last one before
    // it adds a panel and takes taps again.
    if (!scene)
        return arrived();
    changeNodeParent(scene.node(), slot);
    scene.node()->runAction(vestra::MoveTo::create(seconds, {}));
    after(seconds, std::move(arrived));
}

// The scene binds its rewards in their order.
void IslandCtlRewardPanel::bindReward(const ScriptCall& call)
{
    // The number of views made so far is the place of the next reward. With two rewards, a third
    // binding adds nothing.
    const size_t number = rewardViews.size();
    if (number < rewards.size())
        rewardViews.emplace_back(CtlRewardItem::create(call.scripts))->doOwnInit(runtime, rewards[number]);
}

void IslandCtlRewardPanel::showPrice(vestra::Node* label) const
{
    if (runtime->islandConf().isFree(index))
        showWord(label, "FREE");
    else
        kivutils::setKivLabelOrLabelString(label, runtime->islandConf().getRewardCost(index));
}

void IslandCtlRewardPanel::showRewardsFloating() const
{
    std::vector<RewardCollectFloatAnim::InputParams> shown;
    for (const PicturedReward& item : runtime->conf->withPictures(runtime->rewardsOf(step)))
        shown.push_back({ item.plist, item.png, item.cnt });
    if (runtime->delegate)
        RewardCollectFloatAnim::playAt(runtime->delegate->getActivityScene(), worldPlaceOf(scene.node()), shown);
}

}
