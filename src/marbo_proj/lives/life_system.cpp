/*
 * Joins the life record to the bar and the popup that show it. A change in the record calls back
 * to refresh the bar, and reaching the floor calls back to arm a delayed gift. A tap on the bar
 * ends in a banner or the popup, both of which need the host delegate.
 */
#include "src/marbo_proj/lives/life_system.h"

#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "platform/engine/scene/director.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/tarvik_sdk/core/tarvik_time.h"

namespace z5 {

namespace {

vestra::Scheduler& giftScheduler() { return *vestra::Director::getInstance()->getScheduler(); }

}

LifeSystem* LifeSystem::getInstance() { return os::singleton<LifeSystem>(); }

LifeSystem::LifeSystem()
{
    data.onChange = [this] { bar.refresh(); };
    data.onFloorReached = [this] { scheduleSendGiftLife(); };
    data.isDateConfirmed = [] { return TarvikTime::getInstance()->isDateConfirmed(); };
}

// The scheduled gift captures this object, so it must not outlive it.
LifeSystem::~LifeSystem() { giftScheduler().unscheduleAll(this); }

void LifeSystem::destroyInstance()
{
    LifeSystem& lives = *getInstance();
    // The popup closes before the delegate is cleared, because its countdown dereferences the
    // delegate on each tick.
    lives.popup.close();
    lives.bar.remove();
    giftScheduler().unscheduleAll(&lives);
    lives.setDelegate(nullptr);
}

Inf_data_life* LifeSystem::getDataInterface(LifeDelegate* host)
{
    if (host)
        setDelegate(host);
    data.initDataBySelf();
    return &data;
}

void LifeSystem::showLifeBar(vestra::Node* parent)
{
    if (!KivABTest::getInstance()->isPlayedWithLives())
        return;
    data.checkDonateLife();
    bar.show(parent, [this] { onBarTapped(); });
}

LifeInfo LifeSystem::getLifeInfo()
{
    return {
        .nextLifeText = getNextLifeTimeString(),
        .unlimitedText = getInfinityLifeTimeString(),
        .donatedLives = getDonateLifeCount(),
        .lives = getLifeCounts(),
        .missingLives = data.missingLives(),
        .unlimitedSeconds = getInfinityLifeTime(),
        .isFull = data.lifeIsFull(),
    };
}

void LifeSystem::addLifeCounts(int delta)
{
    if (KivABTest::getInstance()->isPlayedWithLives())
        data.addLife(Item::count, delta);
}

void LifeSystem::onBarTapped()
{
    if (!data.delegate)
        return;
    if (data.missingLives() == 0)
        data.delegate->showFullScreenWarningBanner("生命值已满");
    else
        popup.open(data.delegate->getPopupNode());
}

void LifeSystem::scheduleSendGiftLife()
{
    // A draw of 2.5 minutes becomes a delay of 150 seconds. The size of the gift is also drawn
    // now, not when it is given.
    const float minutes = std::uniform_real_distribution<float>(2, 4)(os::randomEngine());
    const auto give = [this, gift = os::randomInt(1, 2)](float) {
        // Tested when the timer fires: free lives that arrived during the wait make the gift
        // lapse.
        if (getDonateLifeCount() == 0)
            data.setLife(Item::freeLives, gift);
    };
    giftScheduler().schedule(give, this, 0, 0, minutes * 60, false, "[Dorl]免费赠送生命值逻辑");
}

}
