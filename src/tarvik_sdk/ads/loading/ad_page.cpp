/*
 * Answers the two questions a page has: whether its gates are open, and which loaded ad it would
 * show. The gates are read once from the configuration and compared with the player's progress and
 * past display times at each check. Loaded bidders come first and waterfall units count only when
 * there are none, so a cheaper bidder beats a dearer unit.
 */
#include "src/tarvik_sdk/ads/loading/ad_page.h"

#include "platform/base/clock.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

#include <algorithm>

namespace ad {

AdCheckChain::AdCheckChain(AdShowType showType, const json11::Json& ctrl)
{
    // An absent key gives nullopt, which check() treats as an open gate; the two gaps below fall
    // back to the global settings instead.
    const auto read = [&](const char* key) {
        return ctrl.object_items().contains(key) ? std::optional(ctrl[key].int_value()) : std::nullopt;
    };
    level = read("level");
    launchDay = read("d");
    if (showType == AdShowType::Interstitial) {
        secondsSinceInterstitial = read("msg").value_or(AdUtils::shared()->_showGap);
        secondsSinceAnyAd = read("msg_adAnyBlockGap").value_or(AdUtils::shared()->_adAnyBlockGap);
    }
}

bool AdCheckChain::check() const
{
    // Gaps are in seconds and the clock in milliseconds: a gap of 30 passes from exactly 30000 ms
    // on.
    const auto hasPassed = [](std::optional<int> seconds, int64_t since) {
        return !seconds || os::clock::milliseconds() - since >= *seconds * int64_t(1000);
    };
    const AdGlobalData& times = *AdGlobalData::getInstance();
    return (!level || TarvikFile::getInstance()->getMaxLevel() >= *level) && (!launchDay || tarvik::dayOfUse() >= *launchDay)
        && hasPassed(secondsSinceInterstitial, times._lastInterstitialShowTimeMs)
        && hasPassed(secondsSinceAnyAd, times._lastAnyAdShowTimeMs);
}

AdBiddable AdPage::getMaxPriceBiddable() const
{
    // A loaded bidder met its bound price when it won the auction.
    std::vector<AdBiddable> loaded;
    for (AdBidder* bidder : bidders) {
        if (bidder->_state == AdBidderState::AD_READY && bidder->_adapter.isReady())
            loaded.emplace_back(bidder);
    }
    const bool hasBidder = !loaded.empty();
    if (!hasBidder)
        loaded = AdAuction::readyUnitsOf(pools);
    if (loaded.empty())
        return {};
    // Among equal prices the first entry is taken.
    const AdBiddable best = std::ranges::max(loaded, {}, &AdBiddable::getAuctionPrice);
    return hasBidder || best.getRealPrice() >= best.getBoundPrice() ? best : AdBiddable();
}

}
