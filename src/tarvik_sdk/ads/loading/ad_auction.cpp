/*
 * Decides which ad of one show type is to be used, among bidders that offer a price and units of
 * the ad pools. The constructor gathers both in one map by ad key, and doAuction() ranks copies of
 * those that are ready. If a bidder wins, it still has to load its ad, and the auction stays open
 * until onAdBidderPreloadFinish() is called. In all other cases finish() runs at once, stores the
 * outcome and, for banners, passes the news on.
 */
#include "src/tarvik_sdk/ads/loading/ad_auction.h"

#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>

namespace ad {

namespace {

constexpr float priceFloorVector[]
    = { 0.03F, 0.05F, 0.09F, 0.11F, 0.14F, 0.19F, 0.24F, 0.32F, 0.41F, 0.54F, 0.7F, 0.91F, 1.18F, 1.54F, 2.0F, 2.6F, 3.37F, 4.39F,
          5.7F, 7.41F, 9.64F, 12.53F, 16.28F, 21.17F, 27.52F, 35.78F, 42.93F, 51.52F, 61.82F, 74.19F, 89.02F };

}

AdAuction* AdAuction::shared(AdShowType showType)
{
    const ShowPart* part = AdUtils::shared()->getPart(showType);
    SDK_ASSERT(part, "错误, 广告类型未定义");
    return part ? part->getAuction() : nullptr;
}

AdAuction::AdAuction(AdShowType showType, const AdPools& pools, const AdBidders& bidders) : showType(showType)
{
    for (const auto& [network, list] : bidders) {
        for (AdBidder* bidder : list)
            biddables[bidder->_adapter._adKey] = AdBiddable(bidder);
    }
    for (const auto& [name, pool] : pools) {
        // emplace() keeps what is there, so a unit with the same key as a bidder is left out.
        for (AdAdapter* unit : pool->units)
            biddables.emplace(unit->_adKey, unit);
    }
}

void AdAuction::doAuction()
{
    // The last winner is still loading, and a new auction would overwrite it.
    if (winner)
        return;
    std::vector<AdBiddable> ranking = getBeReadyBiddableVector();
    sortPrice(ranking);
    if (ranking.empty()) {
        reports().addAuctionResult(showType, ranking);
        return finish(false);
    }

    const AdBiddable top = ranking.front();
    worth().setMaxAdRequestEcpm(showType, top.getLastPrice());
    const float bound = top.getBoundPrice();
    const bool reachesBound = top.getRealPrice() >= bound;
    // The price that losing bidders are told. A top bidder with 3.0 over a bound of 2.0 makes it
    // 3.0; one with 1.2 makes it 2.0 and loses as well. If a unit is on top, it is 0.
    const float lossPrice = top._bidder ? std::max(top.getRealPrice(), bound) : 0;
    if (top._bidder && reachesBound) {
        winner = top._bidder;
        // The winner is told the real price of the runner-up, or 0 if it stood alone: 3.0 against
        // 2.5 passes 2.5.
        winner->auctionWin(ranking.size() > 1 ? ranking[1].getRealPrice() : 0);
        winner->preloadAd(this);
    }
    for (const AdBiddable& entry : ranking) {
        // This also covers a top bidder that stayed below its bound, if it is still at
        // PRICE_READY.
        if (entry._bidder && entry._bidder->_state == AdBidderState::PRICE_READY) {
            entry._bidder->auctionLoss(lossPrice);
            entry._bidder->_state = AdBidderState::INIT;
        }
    }
    reports().addAuctionResult(showType, ranking);
    // No bidder is loading, so the result is known now: there is an ad if the top entry reaches
    // its bound.
    if (!winner)
        finish(reachesBound);
}

void AdAuction::onAdBidderPreloadFinish()
{
    // Cleared before finish(), so a repeated call does nothing and the next auction is free to
    // start.
    if (const AdBidder* loaded = std::exchange(winner, nullptr))
        finish(loaded->_state == AdBidderState::AD_READY);
}

void AdAuction::finish(bool hasAd)
{
    TarvikUserData::setLastAdRequestStatus(static_cast<int>(showType), hasAd);
    // After a failure the price of the last success stays stored.
    if (const float price = hasAd ? getCurrentMaxLoadedAdPrice().price : 0; price > 0)
        TarvikUserData::setLastAdPreloadSuccessEcpm(static_cast<int>(showType), price);
    onAdPoolPreloadFinish();
}

void AdAuction::onAdPoolPreloadFinish() const
{
    // Banners hear of a failed auction too, as finish() calls this with or without an ad.
    if (showType == AdShowType::Banner)
        AdUtils::shared()->getBannerAdUtils()->onBannerAdReadyToShow();
}

std::vector<AdBiddable> AdAuction::getBeReadyBiddableVector() const
{
    std::vector<AdBiddable> ready;
    for (const auto& [key, entry] : biddables) {
        if (entry.isCanAuction())
            ready.push_back(entry);
    }
    return ready;
}

AdAuction::BestPrice AdAuction::getCurrentMaxLoadedAdPrice() const
{
    BestPrice best;
    for (const AdBiddable& entry : getBeReadyBiddableVector()) {
        if (const float price = entry.getLastPrice(); price > best.price)
            best = { price, entry._adapter->_platform };
    }
    return best;
}

std::vector<std::string> AdAuction::getCurrentLoadedAdInfo() const
{
    std::vector<std::string> loaded;
    for (const auto& [key, entry] : biddables) {
        // Type 1 with priority 3 gives "1_3".
        if (entry.isCanShow())
            loaded.push_back(fmt::format("{}_{}", static_cast<int>(entry._adapter->_adType), worth().getPriority(key)));
    }
    return loaded;
}

std::vector<AdBiddable> AdAuction::readyUnitsOf(const AdPools& pools)
{
    std::vector<AdBiddable> ready;
    for (const auto& [name, pool] : pools) {
        for (AdAdapter* unit : pool->units) {
            if (unit->isReady())
                ready.emplace_back(unit);
        }
    }
    return ready;
}

void AdAuction::sortPrice(std::vector<AdBiddable>& entries)
{
    // Highest first, since doAuction() takes the front as the top entry. Equal prices keep the
    // order in which they came.
    std::ranges::stable_sort(entries, std::greater(), &AdBiddable::getAuctionPrice);
}

float AdAuction::getStatisticPrice(float price)
{
    // The nearest step, up or down: 1.0 lies 0.09 from 0.91 and 0.18 from 1.18, so it becomes
    // 0.91. Prices beyond the ends give 0.03 or 89.02.
    return std::ranges::min(priceFloorVector, {}, [price](float step) { return std::abs(step - price); });
}

}
