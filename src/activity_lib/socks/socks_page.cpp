/*
 * Brings the race page and its box track together. After opening, it moves waiting socks onto the
 * track and then plays a pending ratio change, while the ranking result is held back until the
 * track is done. Rewards of completed steps and unopened boxes gather in ctRewards, which is
 * emptied either by the claim, with a page of its own, or silently when the page is dismissed.
 */
#include "src/activity_lib/socks/socks_page.h"

#include "platform/store/batch.h"
#include "src/activity_lib/socks/socks_system.h"
#include "src/kivutils/node_helpers.h"

#include <algorithm>

namespace actlib {

void SocksCtlDetailPage::closed()
{
    removeTrack();
    PPCtlDetailPage::closed();
}

void SocksCtlDetailPage::dismiss()
{
    const kv::Batch together;
    removeTrack();
    // Rewards that were gathered but not claimed are given here, so dismissing the page does not
    // lose them.
    runtime->giveSilently(ctRewards.take());
    PPCtlDetailPage::dismiss();
}

ScriptTable SocksCtlDetailPage::answers()
{
    // Calls the base version on purpose: this class's own pageClicked would hide the tip that has
    // just been noted.
    const auto noteTip = [this] {
        tipShown = true;
        PPCtlDetailPage::pageClicked(false);
    };
    return ScriptTable { { "绑定任务进度条", &taskBarNode }, { "点击倍数栏", noteTip }, { "点击进度条", noteTip } }
    + PPCtlDetailPage::answers();
}

// After a climb the page opens on the rung below.
void SocksCtlDetailPage::initZappetVars()
{
    PPCtlDetailPage::initZappetVars();
    const std::vector<int> ladder = static_cast<SocksSystem&>(*runtime->system).getMagRatios();
    const int ratio = socks().saved().getCurrentMagRatio();
    const auto rung = std::ranges::find(ladder, ratio);
    // On a ladder of 1, 2, 4 with a saved ratio of 4, the page opens on 2 and showRatio later
    // climbs to 4. The first rung has none below it and is shown as it is.
    scene.set("P-倍数", socks().saved().needUpdateMagRatioDisplayed() && rung != ladder.begin() ? *std::prev(rung) : ratio);
}

void SocksCtlDetailPage::doAfterDisplayed()
{
    if (socks().ctSystem) {
        socks().ctSystem->addEntryInto(taskBarNode.get());
        kivutils::iterateNode(taskBarNode.get(), [](vestra::Node* node) { node->setCascadeOpacityEnabled(true); });
        // Must be set before the base class continues, because checkAndShowRank reads it to decide
        // whether to wait.
        collecting = socks().saved().getCnt2Collect() > 0;
    }
    if (collecting)
        after(0.3F, "SCH_CheckRes", [this] { collectSocks(); });
    PPCtlDetailPage::doAfterDisplayed();
    if (socks().saved().needUpdateMagRatioDisplayed())
        after(1, "SCH_CheckMagR", [this] { showRatio(); });
}

void SocksCtlDetailPage::pageClicked(bool closing)
{
    PPCtlDetailPage::pageClicked(closing);
    hideOwnTip();
}

void SocksCtlDetailPage::checkAndShowRank()
{
    // If socks are still moving, only the wish is noted; the callback in collectSocks calls this
    // again.
    rankPending = collecting;
    if (!rankPending)
        PPCtlDetailPage::checkAndShowRank();
}

void SocksCtlDetailPage::claimRewards(Done done)
{
    const Done end = vestra::guard(this, [this, done] {
        if (auto* host = dynamic_cast<SocksDelegate*>(delegate.get()))
            host->onRewardEnd();
        done();
    });
    // The track's rewards come first, then the race's own, then the host is told, and done runs
    // last.
    giveCTRewards(vestra::guard(this, [this, end] { PPCtlDetailPage::claimRewards(end); }));
}

// No box can be opened after the end of the round.
void SocksCtlDetailPage::btnClaimClicked()
{
    const kv::Batch together;
    // Boxes that were reached but not opened are marked and added to ctRewards, which claimRewards
    // shows later.
    if (socks().ctDelegate)
        ctRewards.add(socks().ctDelegate->takeReachedBoxes());
    PPCtlDetailPage::btnClaimClicked();
}

void SocksCtlDetailPage::collectSocks()
{
    // Nothing has been taken yet, so the socks stay saved for the next visit.
    if (isClosing)
        return;
    const kv::Batch together;
    CloverTreasureSystem& track = *socks().ctSystem;
    const CTCtlRuntime& steps = *track.getRuntimePtr();
    // Both numbers are read before the socks move, since the steps below change them. The batch
    // keeps the removal and the track's gain together.
    const int count = socks().saved().getCnt2Collect(), completedBefore = steps.saved().completedSteps();
    socks().saved().addCnt2Collect(-count);
    track.resCollected(count, vestra::guard(this, [this] {
        collecting = false;
        if (rankPending)
            checkAndShowRank();
        socks().ctDelegate->refreshBox();
    }));
    // Runs right after resCollected and not in its callback, so it relies on the saved steps
    // having advanced by then. With 2 steps completed before and 4 now, the rewards of steps 3 and
    // 4 are added.
    for (int step = completedBefore + 1; step <= steps.saved().completedSteps(); step++)
        ctRewards.add(steps.trackConf().getStepParams(step).item().parts());
}

void SocksCtlDetailPage::showRatio()
{
    const int ratio = socks().saved().getCurrentMagRatio();
    scene.set("P-需要播放倍数变化", "Yes");
    scene.set("P-新的倍数", ratio);
    scene.run("更新倍数");
    // The shown ratio is replaced only after the animation was started from the old one. Clearing
    // the flag keeps the climb from playing again on the next visit.
    scene.set("P-倍数", ratio);
    socks().saved().setNeedUpdateMagRatioDisplayed(false);
}

void SocksCtlDetailPage::hideOwnTip()
{
    if (std::exchange(tipShown, false))
        scene.run("隐藏提示");
}

void SocksCtlDetailPage::removeTrack()
{
    rankPending = false; // A result that the player has not seen waits for the next visit.
    if (socks().ctSystem)
        socks().ctSystem->removeEntry();
}

void SocksCtlDetailPage::giveCTRewards(Done done)
{
    const kv::Batch together;
    const RewardPairs rewards = ctRewards.take();
    runtime->showClaimPage(runtime->conf->getPageResName("rewardPage"), rewards, std::move(done), [&](const ScriptScene& page) {
        page.set("P-奖励物个数", rewards.size());
        page.set("P-宝箱类型", 0);
        page.set("P-有无宝箱", "No");
    });
}

}
