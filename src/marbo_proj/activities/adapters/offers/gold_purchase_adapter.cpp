/*
 * Builds the gold offer from its config, decides whether it may start, and shows its rewards. If
 * the config does not load, `system` stays empty and `setUp()` returns false; the methods that use
 * it must not be called then.
 */
#include "src/marbo_proj/activities/adapters/offers/gold_purchase_adapter.h"

namespace z5 {

bool GoldPurchaseAdapter::setUp()
{
    if (std::optional<GoldOffer> offer = GoldOffer::load(configFile()))
        system.emplace(std::move(*offer), static_cast<GoldPurchaseDelegate&>(*this));
    return system.has_value();
}

bool GoldPurchaseAdapter::canActive()
{
    const double last = host().getAllActivityLastPurchaseTime(row.type);
    const double pause = system->getOtherPurchaseItemIntervalDays() * double { actlib::secondsPerDay };
    const auto now = static_cast<double>(actlib::ActivityUtils::getUTC());
    // With a pause of 3 days, the offer is held back until exactly `last` plus three times
    // `secondsPerDay`. A missing purchase or a pause of 0 lets it through at once.
    return last <= 0 || pause <= 0 || now >= last + pause || actlib::ActivityPlatform::get().isTooFarAhead(last, now);
}

void GoldPurchaseAdapter::showRewardsView(const std::map<std::string, int>& rewards, vestra::Vec2 from)
{
    std::map<std::string, std::string> asTexts;
    for (const auto& [kind, count] : rewards)
        asTexts[kind] = std::to_string(count);
    giveWithFlyingCoins(asTexts, from, {});
}

}
