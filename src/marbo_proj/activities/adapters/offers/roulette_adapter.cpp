/*
 * Loads the wheel, keeps its entry in step with the player's level, and passes its prizes on.
 * Coins fly to the home page through the host, while tokens for other activities go through the
 * `ActivityManager`. All methods after `setUp()` rely on the wheel it creates.
 */
#include "src/marbo_proj/activities/adapters/offers/roulette_adapter.h"

#include "src/activity_lib/pages/effects.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

namespace z5 {

namespace {

// Read in both directions: to send tokens to a partner, and to tell the wheel which partners are
// running. A kind without a pair here gets no tokens and is never reported as running.
constexpr std::pair<RouletteCollectionActType, ActivityType> wheelPartners[] {
    { RouletteCollectionActType::ruziFortune, ActivityType::ruziFortune },
    { RouletteCollectionActType::magicCauldron, ActivityType::magicCauldron },
    { RouletteCollectionActType::hiddenTemple, ActivityType::hiddenTemple },
};

}

bool RouletteAdapter::setUp()
{
    if (std::optional<RouletteConf> conf = RouletteConf::load(configFile()))
        wheel = vestra::makeRef<RouletteSystem>(std::move(*conf), static_cast<RouletteDelegate&>(*this));
    // The wheel is null if its config did not load, and the result is then false.
    return wheel;
}

void RouletteAdapter::check()
{
    if (getMaxLvId() < numberSetting("level") || !wheel->isReadyToPlay())
        return removeEntry();
    // An entry is created only while there is none, so repeated checks do not build a second one.
    // It is centred only if `addEntry()` accepted it.
    if (vestra::Node* entry = isActive() ? nullptr : wheel->createEntry(); entry && addEntry(entry))
        actlib::centreInParent(entry);
}

void RouletteAdapter::popup(Outcome done)
{
    // The flag has to be tested last, since the test also sets it. A call while the wheel is
    // inactive leaves it false, and a later call can still pop up.
    if (!isActive() || wheel->module.getTodayOpenTimes() > 0 || std::exchange(hasPoppedUp, true))
        return ActBaseDelegateImpl::popup(done);
    wheel->showPopupView([done] { done(actlib::CallBackType::nothingEntered); });
}

bool RouletteAdapter::getUseAd2StartRoulette()
{
    // With 0 spins today the answer is false, and the spin is free. After the first it is true,
    // unless the no-ads offer was bought.
    return wheel->module.getTodayOpenTimes() > 0 && !ActivityManager::getInstance()->isNoAdsPurchasedOK();
}

void RouletteAdapter::onAdOpportunity() { TarvikPlatform::trackMaxEventIfApplovinUser("rewarded_ad_opportunity"); }

void RouletteAdapter::showCollectPropAni(int count, const std::string& prop, vestra::Vec2 from, Done done)
{
    host().flyRewardToMetaGame(
        { .name = prop, .start = from, .count = count, .type = row.type, .arrived = [done](const std::string&) { done(); } });
}

void RouletteAdapter::addActCollectionCount(RouletteCollectionActType kind, int count)
{
    for (const auto& [partner, type] : wheelPartners) {
        if (partner == kind)
            ActivityManager::getInstance()->sendActivityCoin(type, count);
    }
}

std::vector<RouletteCollectionActType> RouletteAdapter::getCollectionActStatus()
{
    std::vector<RouletteCollectionActType> running;
    for (const auto& [partner, type] : wheelPartners) {
        // The adapter is null for an activity that is switched off, so that is tested before its
        // round.
        if (ActBaseDelegateImpl* adapter = ActivityManager::getInstance()->adapterOf(type); adapter && adapter->hasRunningRound())
            running.push_back(partner);
    }
    return running;
}

}
