/*
 * Leads a visit from the wheel to the paid prize. The wheel's popup calls startSpin, and
 * finishSpin once it has stopped; the reward popup then calls payPrize, and closeCallback ends the
 * visit. From startSpin to payPrize the prize stands in the owed list. Both build that entry from
 * the drawn slot and `partners`, so neither may change in between.
 */
#include "src/activity_lib/roulette/roulette_system.h"

#include "platform/engine/object/callbacks.h"
#include "platform/store/batch.h"
#include "src/activity_lib/roulette/reward_popup.h"
#include "src/activity_lib/roulette/roulette_entry.h"
#include "src/activity_lib/roulette/wheel_popup.h"

using actlib::callIfSet;

vestra::Node* RouletteSystem::createEntry()
{
    entry = QebRouletteUI::Layer(this);
    return entry.get();
}

void RouletteSystem::showPopupView(actlib::Done done)
{
    if (!entry || !popupParent || isShowing())
        return callIfSet(done);
    delegate.onAdOpportunity();
    partners = delegate.getCollectionActStatus();
    visitEnded = std::move(done);
    show(QebRoulettePopup::Layer(this));
    // The popup couldn't be shown, so the visit ends here and `done` is still called.
    if (!isShowing())
        closeCallback();
}

int RouletteSystem::startSpin()
{
    // The draw, the count and the debt belong in one batch, or a spin could be used up with no
    // prize owed for it.
    const kv::Batch together;
    const int slot = module.getReward();
    module.playOnceRoulette();
    actlib::owed::add(prizes());
    return slot;
}

void RouletteSystem::finishSpin()
{
    show(QebRewardPopup::Layer(this));
    // Without a reward popup the prize is paid straight away, and the visit ends when it has
    // landed.
    if (!isShowing())
        payPrize({}, vestra::guard(this, [this] { closeCallback(); }));
    if (!isReadyToPlay())
        delegate.removeEntry();
}

void RouletteSystem::payPrize(vestra::Vec2 from, const actlib::Done& landed)
{
    // The debt goes in the same batch as the payment, so that the prize is neither lost nor paid
    // twice.
    const kv::Batch together;
    actlib::owed::remove(prizes());
    const RouletteConf::Slot& slot = module.result();
    for (const RouletteCollectionActType kind : partners)
        delegate.addActCollectionCount(kind, slot.getActCollectCount(kind));
    if (actlib::isCoins(slot.prop))
        delegate.showCollectCoinAni(slot.count, from, landed);
    else
        delegate.showCollectPropAni(slot.count, slot.prop, from, landed);
}

void RouletteSystem::closeCallback()
{
    shownPopup = nullptr;
    // Emptied before the call, so a second close does nothing and the callback can begin a new
    // visit.
    callIfSet(std::exchange(visitEnded, nullptr));
}

actlib::PicturedRewards RouletteSystem::prizes() const
{
    const RouletteConf::Slot& slot = module.result();
    actlib::PicturedRewards list { { .reward = slot.prop, .cnt = std::to_string(slot.count) } };
    for (const RouletteCollectionActType kind : partners)
        list.push_back({ .reward = RoulettePartner::of(kind).prop, .cnt = std::to_string(slot.getActCollectCount(kind)) });
    return list;
}

void RouletteSystem::show(vestra::Node* popup)
{
    shownPopup = popupParent ? popup : nullptr;
    if (shownPopup)
        popupParent->addChild(popup);
}

const RoulettePartner& RoulettePartner::of(RouletteCollectionActType kind)
{
    static constexpr RoulettePartner rows[] { { "老虎机", "dogCoin" }, { "魔药课", "magicCoin" }, { "神庙", "templeCoin" } };
    // Kinds count from 1 and rows from 0: magicCauldron is 2 and gives row 1, "magicCoin".
    return rows[static_cast<size_t>(kind) - 1];
}
