/*
 * Drives the preload passes of a show type, with three ways of ordering the same steps.
 * preloadAllAd asks the rules and the network and enters the virtual _preloadAll, which starts
 * pools and price requests. Their answers come back through the two _cb methods, which judge from
 * the current states of pools and bidders whether the next step is due. No variable records the
 * phase, so those states must be up to date when a callback arrives.
 */
#include "src/tarvik_sdk/ads/loading/ad_preloader.h"

#include "platform/base/clock.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/bridge/free_memory.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>
#include <fmt/core.h>

namespace ad {

namespace {

constexpr float secondsToFirstPass = 5, secondsToOfflineRetry = 180;

// Runs the pools first, then the price requests, then the auction. A reserve pool stays out of the
// first wave and is started by the base class when the admob bidder reports a price error.
class AdPreloaderTemp : public AdPreloader {
    using AdPreloader::AdPreloader;

    void _preloadAll() override
    {
        _updatePreloadIdx();
        preloadPools(reservePool());
        // A pool that did start still counts as running here, even if its units answered at once,
        // because its end comes from a timer.
        if (_isAllPoolPreloadFinish()) // No pool has started, so none will finish.
            _requestPriceAll();
    }

    void _cbPoolPreloadFinished(const std::string& pool) override
    {
        if (!_isAllPoolPreloadFinish())
            return;
        sendPoolEvents();
        // The reserve pool starts after the prices were asked for, so its end leads to the auction
        // and not to another round of requests.
        if (pool == reservePool())
            _prepareAuction();
        else
            _requestPriceAll();
    }

    void _prepareAuction() override
    {
        // Adds the reserve pool to what the auction waits for; the base class still waits for the
        // prices.
        if (isPoolPreloadFinished("admob"))
            AdPreloader::_prepareAuction();
    }
};

// Starts pools and price requests together and tests the auction's condition after each answer.
// Its bidder callback replaces that of the base class, so the "admob" pool is neither held back
// nor reset here.
class AdPreloaderAdmob : public AdPreloader {
    using AdPreloader::AdPreloader;

    void _preloadAll() override
    {
        if (!tarvik::isMemorySafe())
            return;
        _updatePreloadIdx();
        preloadPools("");
        // Without bidders _requestPriceAll would hold the auction at once, while the pools are
        // still loading.
        if (!bidders.empty())
            _requestPriceAll();
    }

    void _cbPoolPreloadFinished(const std::string&) override
    {
        if (_isAllPoolPreloadFinish())
            sendPoolEvents();
        _prepareAuction();
    }

    void _cbBidderRequestFinished(const AdBidder&) override
    {
        if (!isAwaitingPrices())
            sendBidRequestTime();
        _prepareAuction();
    }

    void _prepareAuction() override
    {
        const bool hasAdmobAds = pools.contains("admob") || _isHasAdmobBid();
        // With admob ads the auction may run while another network's price is outstanding. That
        // later answer comes through here again and can lead to another auction, unless a winner
        // is loading then.
        if (hasAdmobAds ? _isAdmobAdsCompleteLoad() : !isAwaitingPrices() && _isAllPoolPreloadFinish())
            auction.doAuction();
    }

    bool _isAdmobAdsCompleteLoad() const
    {
        return isPoolPreloadFinished("admob") && !isAnyBidder([](const AdBidder& bidder) {
            return bidder.getPlatform() == "admob" && bidder._state == AdBidderState::REQUETING_PRICE;
        });
    }
};

}

AdPreloader* AdPreloader::shared(AdShowType showType)
{
    const ShowPart* part = AdUtils::shared()->getPart(showType);
    SDK_ASSERT(part, "错误, 广告类型未定义");
    return part ? part->getPreloader() : nullptr;
}

// Kinds other than the two tested here get the base class, which is the parallel kind.
std::unique_ptr<AdPreloader> AdPreloader::create(
    PreloaderType kind, AdShowType showType, AdAuction& auction, const AdPools& pools, const AdBidders& bidders)
{
    if (kind == PreloaderType::Serial)
        return std::make_unique<AdPreloaderTemp>(showType, auction, pools, bidders);
    if (kind == PreloaderType::AuctionByAdmob)
        return std::make_unique<AdPreloaderAdmob>(showType, auction, pools, bidders);
    return std::make_unique<AdPreloader>(showType, auction, pools, bidders);
}

// countKey() reads showType, so that member must stay declared before passesEver: members are
// initialised in the order of their declaration. The auction is held by reference and must outlive
// the preloader.
AdPreloader::AdPreloader(AdShowType showType, AdAuction& auction, AdPools pools, AdBidders bidders)
    : auction(auction)
    , pools(std::move(pools))
    , bidders(std::move(bidders))
    , showType(showType)
    , passesEver(vestra::UserDefaults::getInstance()->getIntegerForKey(countKey()))
{
}

void AdPreloader::firstPreloadAllPool()
{
    laterPass.after(secondsToFirstPass, [this] { preloadAllAd(); });
}

void AdPreloader::preloadAllAd()
{
    // Counted before the rules and the network are asked, so refused calls count too.
    TarvikUserData::getInstance()->incrementLaunchAdRequestCount(static_cast<int>(showType));
    if (rules().stopsAllPreloads(showType))
        return;
    // While offline, one timer serves all calls: a call that finds it pending adds nothing. The
    // timer enters _preloadAll directly, so the retry is not counted as another request.
    if (TarvikPlatform::isNetworkAvailable())
        _preloadAll();
    else if (!laterPass.isPending())
        laterPass.after(secondsToOfflineRetry, [this] { _preloadAll(); });
}

// --- The parallel kind ------------------------------------------------------------------------------------------------

void AdPreloader::_preloadAll()
{
    // The number is raised first so that the start event carries that of this pass, and the event
    // precedes the pools so that it lists what was loaded before them.
    _updatePreloadIdx();
    _sendRequestStart();
    preloadPools(reservePool());
    if (!bidders.empty())
        _requestPriceAll();
}

void AdPreloader::_cbPoolPreloadFinished(const std::string&)
{
    // Only the last pool to finish gets past this, so the events are sent once for a wave. The
    // auction is told of the end but does not wait for it.
    if (!_isAllPoolPreloadFinish())
        return;
    sendPoolEvents();
    auction.onAdPoolPreloadFinish();
}

void AdPreloader::_cbBidderRequestFinished(const AdBidder& bidder)
{
    // The admob bidder's answer decides about the reserve pool. A price error starts the pool and
    // skips the auction check; otherwise its units are made unavailable, so ads left from an
    // earlier pass no longer count as ready.
    if (bidder.getPlatform() == "admob" && pools.contains("admob")) {
        if (bidder._state == AdBidderState::REQUEST_PRICE_ERROR)
            return _preloadPool("admob");
        pools.at("admob")->resestAdapterState();
    }
    _prepareAuction();
}

void AdPreloader::_prepareAuction()
{
    // With three bidders asked, the first two answers stop here and the third one goes on to the
    // auction.
    if (isAwaitingPrices())
        return;
    sendBidRequestTime();
    auction.doAuction();
}

// --- Steps of all kinds -----------------------------------------------------------------------------------------------

std::string AdPreloader::countKey() const { return fmt::format("{}_TarvikAdPreloadIdx", static_cast<int>(showType)); }

void AdPreloader::_updatePreloadIdx()
{
    ++passesInRun;
    vestra::UserDefaults::getInstance()->setIntegerForKey(countKey(), ++passesEver);
}

void AdPreloader::preloadPools(const std::string& except)
{
    for (const auto& [name, pool] : pools) {
        if (name == except)
            continue;
        // The reserve pool is started through _preloadPool alone and leaves this time as it is.
        poolRequestStart = os::clock::wholeSeconds();
        _preloadPool(name);
    }
}

void AdPreloader::_preloadPool(const std::string& name)
{
    using enum AdPoolPreloader::Timing;
    AdPoolPreloader& pool = pools.at(name)->preloader;
    if (pool.timing == Manual || (pool.timing == AdmobSpecialBind && !AdConfig::getInstance()->_useSpecialBind))
        return;
    // The floor is read anew for each pool, so a pool started later can get a higher one if
    // something has loaded meanwhile.
    pool.start(getNowMaxPriceAd().price, lifetime.guard([this, name] { _cbPoolPreloadFinished(name); }));
}

void AdPreloader::_requestPriceAll()
{
    // When no bidder can be asked, no answer will ever trigger the auction, so it is held right
    // away.
    if (!isAnyBidder(&AdBidder::isCanRequestPrice))
        return auction.doAuction();
    bidRequestStart = os::clock::wholeSeconds();
    for (const auto& [network, list] : bidders) {
        for (AdBidder* bidder : list) {
            if (!bidder->isStoppedByRules())
                bidder->requestPrice(lifetime.guard([this, bidder] { _cbBidderRequestFinished(*bidder); }));
        }
    }
}

bool AdPreloader::isPoolPreloadFinished(const std::string& name) const
{
    // A pool that does not exist or was never started counts as finished, so nobody waits for it.
    return !pools.contains(name) || !pools.at(name)->preloader.isRunning();
}

bool AdPreloader::_isAllPoolPreloadFinish() const
{
    return std::ranges::none_of(pools, [](const auto& pool) { return pool.second->preloader.isRunning(); });
}

bool AdPreloader::isAnyBidder(const std::function<bool(const AdBidder&)>& holds) const
{
    return std::ranges::any_of(bidders, [&](const auto& network) {
        return std::ranges::any_of(network.second, [&](const AdBidder* bidder) { return holds(*bidder); });
    });
}

bool AdPreloader::isAwaitingPrices() const
{
    return isAnyBidder([](const AdBidder& bidder) { return bidder._state == AdBidderState::REQUETING_PRICE; });
}

}
