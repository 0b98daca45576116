#include "src/activity_lib/temple/temple_entry.h"

#include "src/activity_lib/framework/base_system.h"

namespace actlib {

void HTempleEntry::setZappetVars()
{
    const int boxes = temple().waitingBoxes();
    scene.set("P-活动阶段", temple().saved().getStage());
    scene.set("P-有奖励", boxes > 0 ? "1" : "0");
    scene.set("P-奖励数量", boxes);
    scene.set("P-有任务", temple().saved().isEntryShowKivTips() ? "1" : "0");
}

// The round starts before a page opens, since its start clears what the page reads. It does not count as visited while only
// its invitation has been opened.
void HTempleEntry::onTapped()
{
    if (ActivityPage::isAnyOpenOn(runtime->delegate->getActivityScene()))
        return;
    const bool wantsStartupPage = !runtime->isRoundRunning() && !runtime->conf->getGuidePageResName().empty();
    const bool hasStarted = !runtime->system->participated() && runtime->startANewRound();
    if (!hasStarted || !wantsStartupPage)
        return ALBaseEntry::onTapped();
    runtime->showStartupPage({});
    refresh();
}

}
