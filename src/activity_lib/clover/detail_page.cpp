/*
 * Shows the track as a progress bar and a list of steps, both filled from the saved progress in
 * showAt(). The scene supplies the bar and the list's area through answers(), and its buttons come
 * back the same way.
 */
#include "src/activity_lib/clover/detail_page.h"

#include "src/activity_lib/framework/base_system.h"

namespace actlib {

void CTCtlDetailPage::showAt(vestra::Node* parent)
{
    ALBaseDetailPage::showAt(parent);
    // The list's callback shares this reference, which keeps the configuration alive for as long
    // as the callback is kept.
    const vestra::RefPtr<CTTreasureConf> conf = &track().trackConf();
    const int current = track().saved().getStepIndex();
    if (bar)
        bar->doOwnInit(false, current, track().saved().getProgressInStep());
    steps.show(runtime, listArea.get(),
        { .rowFile = conf->getStepInfoPageResName(),
            .rowHeight = conf->getStepInfoPageSize().height,
            .total = conf->getTotalSteps(),
            .current = current,
            .isCurrentDone = track().isStepDone(current),
            .rewardOf = [conf](int step) { return conf->getStepParams(step).item(); },
            .tip = conf->getTip() });
}

void CTCtlDetailPage::closed()
{
    // A round that has run out is ended as the page closes. An embedded track is left out, since
    // its host ends its rounds.
    if (!track().trackConf().isInEmbededMode() && runtime->isRoundTimeout() && runtime->system)
        runtime->system->endRound();
    ALBaseDetailPage::closed();
}

ScriptTable CTCtlDetailPage::answers()
{
    return {
        { "绑定进度条", [this](const ScriptCall& call) { bar = vestra::makeRef<CTCtlProgressBar>(call.scripts, track()); } },
        { "绑定奖励列表", &listArea },
        { "点击play按钮", [this] { play(); } },
        { "底部按钮被点击", [this] { steps.hideTip(); } },
    };
}

void CTCtlDetailPage::initZappetVars()
{
    scene.set("P-是否结束", yesOrNo(runtime->isRoundTimeout()));
    scene.set("P-是否走完", yesOrNo(track().isStepDone(track().trackConf().getTotalSteps())));
}

void CTCtlDetailPage::play()
{
    // Once the round is over the button does nothing.
    if (delegate && !runtime->isRoundTimeout())
        delegate->playMetaGame();
}

}
