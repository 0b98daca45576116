/*
 * Runs the spin page apart from the spinning itself: its opening, guide, tips and ways out.
 * initZappetVars() prepares the save and the scene, and doAfterDisplayed() fills in the displays
 * and lets input in a little later. The way out leads from askToLeave() through leave(), which
 * plays the exit, to onLeft() when the scene reports its end.
 */
#include "src/activity_lib/ruzi_fortune/views/spin_page.h"

#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/ruzi_fortune/views/reward_list_page.h"

namespace actlib {

namespace {
constexpr int retentionZ = 1001;
}

void RuziCtlDetailPage::init(ALBaseRuntime* owner)
{
    ALBaseDetailPage::init(owner);
    // The bar reads the save through the runtime, so the base must have its owner first. answers()
    // dereferences the bar and therefore needs init() to have run.
    boneBar.emplace(*this, ruzi());
    boneBar->onDogCoinsWon = [this](int count, const vestra::Node* from) { awardDogCoins(count, from); };
    boneBar->onPackWon = [this] { stopAuto(); };
}

ScriptTable RuziCtlDetailPage::answers()
{
    const ScriptTable own {
        { "绑定倒计时",
            [this](const ScriptCall& call) { showCountdown(call.node, this, [this] { return ruzi().getLeftTime(); }); } },
        { "绑定游戏代币栏", &dogCoinBar },
        { "绑定代币栏弹框", &dogCoinPopup },
        { "绑定代币动画终点", &coinFlyEnd },
        { "点击代币栏按钮", [this] { toggleDogCoinPopup(); } },
        { "点击空白区域", [this] { hideTip(); } },
        { "显示奖励物列表", [this] { showRewardList(); } },
        { "开始退出", [this] { askToLeave(); } },
        { "退出完成", [this] { onLeft(); } },
    };
    return own + spinningAnswers() + boneBar->answers() + guide.answers();
}

// The guide needs coins, so a new player gets them at every opening until it has ended.
void RuziCtlDetailPage::initZappetVars()
{
    if (saved().getIsNewUser())
        ruzi().addDogCoins(runtime->conf->number("global", "defaultCoinNum"));
    saved().clicked(true); // The page may have opened by itself.
    scene.set("P-resGot", saved().getCntResourcesGot());
}

void RuziCtlDetailPage::doAfterDisplayed()
{
    showStage(timesButton, "刷新");
    showFreeSpins("刷新");
    showDogCoins();
    if (ruzi().isTrackFinished())
        scene.run("浮层结算界面");
    // Until this fires, askToLeave() does nothing. A finished track gets no guide, as no spin
    // could be played in it.
    after(0.6F, "SCH_newUserGuideInput", [this] {
        userCanInput = true;
        if (saved().getIsNewUser() && !ruzi().isTrackFinished())
            newUserGuide();
    });
}

void RuziCtlDetailPage::newUserGuide()
{
    const auto finish = [this] {
        // The flag falls only at the very end, so a guide that was broken off starts again at the
        // next opening. The tap that ends it also counts as a click on the times button.
        saved().setIsNewUser(false);
        onClickTimesBtn();
    };
    guide.show(scene.node(), runtime->conf->getPageResName("newUserPage"), saved().getCntResourcesGot(),
        { .payOut = [this] { afterSpin(); }, .showRewardList = [this] { showRewardList(); }, .finish = finish });
}

void RuziCtlDetailPage::showRewardList()
{
    hideTip();
    // The step comes from the bar and not from the save, which may be ahead of what the player has
    // seen.
    vestra::makeRef<RuziRewardListPage>()->show(ruzi(), scene.node(), boneBar->shownStep());
}

void RuziCtlDetailPage::toggleDogCoinPopup()
{
    if (saved().getIsNewUser())
        return;
    if (runtime->isRoundTimeout())
        return showTip(saved().getCntResourcesGot() > 0 ? "ruzi_last_coins" : timeIsUp);
    isCoinPopupShown = !isCoinPopupShown;
    dogCoinPopup.set("P-当前倍数", saved().getCurrentMagRatio());
    dogCoinPopup.run(isCoinPopupShown ? "播放时间线" : "隐藏");
}

void RuziCtlDetailPage::showTip(const std::string& text)
{
    tipLayer = ScriptScene::openOnce(scene.node(), runtime->conf->getPageResName("tipsPage"));
    // hideTip() only makes the layer invisible, so a layer that is still there has to be shown
    // again.
    if (tipLayer)
        tipLayer.node()->setVisible(true);
    tipLayer.set("P-TipName", text);
    tipLayer.run("播放Tip");
}

void RuziCtlDetailPage::hideTip()
{
    if (tipLayer)
        tipLayer.node()->setVisible(false);
    if (std::exchange(isCoinPopupShown, false))
        dogCoinPopup.run("隐藏");
}

// --- The way out ------------------------------------------------------------------------------------------------------

void RuziCtlDetailPage::askToLeave()
{
    if (!userCanInput)
        return;
    const bool hasCoins = saved().getCntResourcesGot() >= 1;
    // Coins that are left decide the way out. With the track finished they can buy nothing more,
    // so the round is settled or ended. With the time up but steps still open, the player is asked
    // first, since leaving gives them up. Otherwise the page just closes and the round goes on.
    if (hasCoins && ruzi().isTrackFinished()) {
        leave();
        runtime->conf->flag("global", "needSettle") ? ruzi().showSetlePage() : ruzi().endRoundAndLeave();
    } else if (hasCoins && runtime->isRoundTimeout()) {
        showRetentionPage();
    } else {
        leave();
    }
}

void RuziCtlDetailPage::showRetentionPage()
{
    const auto giveUp = [this] {
        retentionLayer.close();
        ruzi().endRoundAndLeave();
        leave();
    };
    if (retentionLayer)
        return;
    retentionLayer = ScriptScene::open(scene.node(), runtime->conf->getPageResName("retentionPage"),
        { { "点击退出", giveUp }, { "点击保留", [this] { retentionLayer.close(); } } });
    // If the question cannot be shown, the player leaves as if having given up, rather than being
    // stuck on the page.
    if (!retentionLayer)
        return giveUp();
    retentionLayer.node()->setLocalZOrder(retentionZ);
    retentionLayer.set("P-resGot", saved().getCntResourcesGot());
    retentionLayer.run("初始化");
}

void RuziCtlDetailPage::leave()
{
    // Input stays off while the exit plays, so a second request to leave is ignored.
    userCanInput = false;
    hideTip();
    scene.run("退出");
}

void RuziCtlDetailPage::onLeft()
{
    // Each exit that plays to its end comes through here, but the round is ended only for a
    // participant whose time has run below 0. Leaving earlier keeps it.
    if (runtime->system && runtime->system->participated() && ruzi().getLeftTime() < 0) {
        saved().setRewardClaimed();
        runtime->system->endRound();
        runtime->endCycle(0);
    }
    closed();
}

}
