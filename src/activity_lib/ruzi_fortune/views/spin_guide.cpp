/*
 * Leads through the steps of the guide, where a tap counts only in the step that it belongs to.
 * The spin page's table must have bound the nodes through answers() before show() can lift them.
 * The first two steps do not advance by themselves: the page has to call updateGuideStep() after
 * them.
 */
#include "src/activity_lib/ruzi_fortune/views/spin_guide.h"

#include "src/activity_lib/pages/effects.h"

namespace actlib {

namespace {
constexpr int guideZ = 1000;
}

ScriptTable SpinGuide::answers() { return { { "绑定滚动按钮总节点", &spinRoot.node }, { "绑定滚动栏节点", &scrollBar.node } }; }

void SpinGuide::show(vestra::Node* parent, const std::string& file, int dogCoins, const Actions& actions)
{
    const auto at = [this](Step wanted, Done action) { return [this, wanted, action] { isAt(wanted) ? action() : void(); }; };
    const auto payOut = [this, actions] {
        scrollBar.putBack();
        hide();
        actions.payOut();
    };
    const auto showList = [this, actions] {
        // The list lies above the guide, which has thus already moved on to the dog coins when the
        // list closes.
        actions.showRewardList();
        updateGuideStep();
    };
    const auto finish = [this, actions] {
        scene.close();
        actions.finish();
    };
    scene = ScriptScene::open(parent, file,
        {
            { "绑定滚动按钮父节点", [this](const ScriptCall& call) { spinRoot.liftOnto(call.node); } },
            { "绑定滚动栏父节点", [this](const ScriptCall& call) { scrollBar.liftOnto(call.node); } },
            { "点击全屏继续按钮", at(Step::reels, payOut) },
            { "点击进度条按钮", at(Step::track, showList) },
            { "点击代币栏按钮", at(Step::dogCoins, [this] { updateGuideStep(); }) },
            { "点击全屏屏蔽按钮", at(Step::dogCoins, [this] { updateGuideStep(); }) },
            { "点击倍数按钮", at(Step::rewardTimes, finish) },
        });
    // Without its scene the guide counts as finished, so the player is not held up.
    if (!scene)
        return actions.finish();
    scene.node()->setLocalZOrder(guideZ);
    scene.set("P-cntDogCoin", dogCoins);
    showStep();
}

void SpinGuide::updateGuideStep()
{
    if (!scene)
        return;
    spinRoot.putBack();
    scrollBar.putBack();
    step = static_cast<Step>(static_cast<int>(step) + 1);
    showStep();
}

void SpinGuide::showStep() const
{
    scene.set("P-guideStep", static_cast<int>(step));
    scene.run("播放时间线");
}

void SpinGuide::Lifted::liftOnto(vestra::Node* parent)
{
    // A second lift would record the guide's own node as `home`, and the lifted node would never
    // get back to the page.
    if (!node || home)
        return;
    home = node->getParent();
    changeNodeParent(node.get(), parent);
}

// Forgetting `home` allows another lift. updateGuideStep() calls this for nodes that are not
// lifted too; the new parent is null then.
void SpinGuide::Lifted::putBack() { changeNodeParent(node.get(), std::exchange(home, nullptr).get()); }

}
