/*
 * Fills the prize scene from the module's last result, plays it in, and turns the first button
 * press into the payment. The popup stays on screen until the payment reports that the prize has
 * landed; it then removes itself and ends the visit.
 */
#include "src/activity_lib/roulette/reward_popup.h"

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"

QebRewardPopup* QebRewardPopup::Layer(RouletteSystem* system)
{
    auto* popup = load<QebRewardPopup>("QebRewardPopup", "qebMap_luckspin_reward.quendo", system);
    if (popup)
        popup->showResult();
    return popup;
}

void QebRewardPopup::showResult()
{
    showPrize(getCoreLayer("rewardProp"), system->module.result());
    playOn(getByName("rewardProp"), "open");
    showPartnerPrize(getByName("actRewardProp"), system->module.result());
    play("in");
}

void QebRewardPopup::play(const std::string& way)
{
    // A jackpot without a partner plays "jackpot_in_单奖励".
    playOn(
        this, (system->module.result().isJackPot ? "jackpot_" : "") + way + (system->partners.empty() ? "_单奖励" : "_双奖励"));
}

void QebRewardPopup::onButton(const std::string&)
{
    // A second tap during "out" would otherwise pay the prize again.
    if (std::exchange(tapped, true))
        return;
    const vestra::Vec2 from = actlib::worldPlaceOf(getByName("rewardProp"));
    play("out");
    system->payPrize(from, vestra::guard(this, [this] {
        removeFromParent();
        if (system)
            system->closeCallback();
    }));
}
