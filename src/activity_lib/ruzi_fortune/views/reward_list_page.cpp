/*
 * Opens the list of steps and their rewards above a parent page, and closes it together with its
 * tips.
 */
#include "src/activity_lib/ruzi_fortune/views/reward_list_page.h"

namespace actlib {

namespace {
constexpr int rewardListZ = 10000;
}

void RuziRewardListPage::show(RuziCtlRuntime& runtime, vestra::Node* parent, int currentStep)
{
    // `rewardOf` holds this reference too, so the configuration lives as long as the list may ask
    // for rows.
    const vestra::RefPtr<RuziConf> conf = &runtime.ruziConf();
    const ScriptTable table {
        { "绑定奖励列表", &listNode },
        { "底部按钮被点击", [this] { steps.hideTip(); } },
        { "点击关闭按钮", [this] { onCloseCliked(); } },
    };
    if (!parent || parent->getChildByName(conf->getRewardPageResName()) || !open(parent, conf->getRewardPageResName(), table))
        return;
    // open() has bound `listNode` through the table, so the steps can be shown only after it.
    scene.node()->setLocalZOrder(rewardListZ);
    scene.run("初始化");
    steps.show(&runtime, listNode.get(),
        { .rowFile = conf->getStepInfoPageResName(),
            .total = conf->getTotalSteps(),
            .current = currentStep,
            .lowestOpeningStep = 5,
            .rewardOf = [conf](int step) { return conf->paraseRewardItemAt(step); },
            .tip = conf->getTip() });
}

void RuziRewardListPage::onCloseCliked()
{
    steps.stopTips();
    closeAfter(0.2F);
}

}
