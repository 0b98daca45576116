/*
 * Fills the wheel with its slots and takes the player through one spin, with `state` deciding
 * which taps count. The prize is drawn and saved before the wheel moves, so the turning only shows
 * a settled result. When it stops, the page waits a second, leaves, and lets the system show the
 * prize. The close button ends the visit without one.
 */
#include "src/activity_lib/roulette/wheel_popup.h"

#include "platform/engine/action/ease_functions.h"
#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/countdown_label.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"

using actlib::ActivityUtils;

QebRoulettePopup* QebRoulettePopup::Layer(RouletteSystem* system)
{
    auto* popup = load<QebRoulettePopup>("QebRoulettePopup", "qebMap_luckspin.quendo", system);
    if (popup)
        popup->initUI();
    return popup;
}

void QebRoulettePopup::initUI()
{
    // The close button comes through the scene's script, not through onButton like the others.
    scene = actlib::ScriptScene::of(this, { { "关闭按钮点击", [this] { onClickClose(); } } });
    for (int i = 0; i < RouletteConf::slotCount; i++) {
        if (QCoreLayer* slot = getCoreLayer(std::to_string(i))) {
            playOn(slot, "normal");
            showPrize(slot, system->module.conf.slots[i]);
            showPartnerPrize(slot->getByName("活动奖励定位点_1"), system->module.conf.slots[i]);
        }
    }
    // Asked before the spins left are shown, since isReadyToPlay resets the count on a new day.
    scene.set("P-可以转动", system->isReadyToPlay());
    scene.set("P-需要视频", system->delegate.getUseAd2StartRoulette());
    showSpinsLeft(RouletteModule::spinsPerDay - system->module.getTodayOpenTimes());

    const actlib::Stamp midnight = actlib::calendar::midnight(ActivityUtils::getUTC(), 1);
    kivutils::nowAndEvery(1, this, "轮盘页面倒计时", [this, midnight] { showTimeLeft(midnight); });
}

void QebRoulettePopup::showTimeLeft(actlib::Stamp midnight) const
{
    scene.set("P-剩余时间", CountdownLabel::formatTimeString(static_cast<float>(midnight - ActivityUtils::getUTC())));
}

void QebRoulettePopup::showSpinsLeft(int spins) const
{
    scene.set("P-剩余次数", spins);
    scene.set("P-总次数", RouletteModule::spinsPerDay);
}

void QebRoulettePopup::onButton(const std::string& callback)
{
    if (callback == "onClickStartBtn")
        onClickStartBtn();
    else if (callback == "onClickClockDownBtn")
        onClickClockDownBtn();
}

void QebRoulettePopup::onClickStartBtn()
{
    RouletteDelegate& host = system->delegate;
    if (state != State::idle)
        return;
    if (!host.getUseAd2StartRoulette())
        return spin();
    if (!host.hasVideo())
        return scene.run("暂无视频");
    // Set before showVideo, so that an answer given before that call returns still finds the state
    // it checks.
    state = State::waitingForVideo;
    const auto videoEnded = [this](bool rewarded) {
        return vestra::guard(this, [this, rewarded] {
            // The first answer moves the state on, and a later one is dropped. If the player
            // closed the page meanwhile, the state is closing and no spin starts.
            if (state != State::waitingForVideo || !system)
                return;
            state = State::idle;
            if (rewarded)
                spin();
        });
    };
    host.showVideo(videoEnded(true), videoEnded(false));
}

void QebRoulettePopup::onClickClockDownBtn()
{
    Node* anchor = getByName("tipsPos");
    if (QCoreLayer* tips = anchor ? QCoreLayer::Layer("qebMap_tips") : nullptr) {
        anchor->addChild(tips);
        tips->playAnimAndRemoveSelf("in");
    }
}

void QebRoulettePopup::onClickClose()
{
    // A spin can't be closed, since its prize is handed on only at its end. Waiting for a video
    // can.
    if (state == State::spinning || state == State::closing || !system)
        return;
    leave();
    // The visit ends at once, while the page is still playing its way out.
    system->closeCallback();
}

// Twenty turns, most of them in the first moments. A timer turns the wheel, since RotateTo would take the shortest way.
void QebRoulettePopup::spin()
{
    static constexpr float seconds = 5, easeRate = 15, fullTurns = 7200, degreesPerSlot = 45;
    static constexpr const char* key = "SCH_Spin";
    state = State::spinning;
    // The spin is counted here, so the number of spins left is read after it.
    const int slot = system->startSpin();
    showSpinsLeft(RouletteModule::spinsPerDay - system->module.getTodayOpenTimes());
    scene.run("播放转盘旋转音效");
    playOn(getByName("light"), "start");
    const auto turn = [this, slot, elapsed = 0.F](float step) mutable {
        // Capped at the full time, so that the last step lands exactly on the slot. Slot 3 ends at
        // 7200 - 135 = 7065 degrees, which is 19 full turns and 225 degrees.
        elapsed = std::min(elapsed + step, seconds);
        if (Node* wheel = getByName("rotateObj"))
            wheel->setRotation(
                (fullTurns - degreesPerSlot * static_cast<float>(slot)) * vestra::ease::rateOut(elapsed / seconds, easeRate));
        if (elapsed < seconds)
            return;
        endSpin(slot);
        // Otherwise every later frame would end the spin again.
        unschedule(key);
    };
    schedule(turn, 0, key);
}

void QebRoulettePopup::endSpin(int slot)
{
    playOn(getByName(std::to_string(slot)), "spin_show");
    scene.run("转盘停止");
    actlib::runAfter(this, 1, [this] {
        leave();
        // finishSpin comes after leave, so the prize appears while the wheel is still playing
        // "out".
        if (system)
            system->finishSpin();
    });
}

void QebRoulettePopup::leave()
{
    // Set first, so that taps on start or close during the 0.8 seconds of "out" do nothing.
    state = State::closing;
    scene.run("out");
    actlib::runAfter(this, 0.8F, "[Dorl]移除当前页面", [this] { removeFromParent(); });
}
