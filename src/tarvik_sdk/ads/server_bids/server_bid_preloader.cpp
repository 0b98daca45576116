/*
 * Runs the repeating cycle of token, request and auction. _generateBidToken asks the bidders for
 * tokens, their points return through addPointToArray, and the last one to answer sets off
 * _request. From _postRequest until finishRequest, isRequesting is set and the tick is stopped,
 * retries included, so rounds cannot overlap. The answer is matched to bidders by ad key, and the
 * show types that won a price then go to auction.
 */
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/encoding.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/loading/ad_preloader.h"
#include "src/tarvik_sdk/ads/server_bids/async_post.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>

namespace ad {

using json11::Json;

namespace {

constexpr char requestIndexKey[] = "KivGoogleBidRequestIdx";
constexpr int bidApiVersion = 301, httpOk = 200;
constexpr float secondsBetweenRequests = 20, firstRetryDelay = 2, lastRetryDelay = 32;

}

AdServerBidPreloader* AdServerBidPreloader::getInstance() { return os::singleton<AdServerBidPreloader>(); }

bool AdServerBidPreloader::isFirstSendAfterShowAd(AdShowType showType) const
{
    // A type without a count gives false and so passes for a repeated request. The contains check
    // must come first, since at() throws on a missing key.
    return requestsSinceShow.contains(showType) && requestsSinceShow.at(showType) == 0;
}

void AdServerBidPreloader::restartCount(AdShowType showType, RequestTiming timing)
{
    // Unknown is kept out of the map because _request raises every entry in it. Only an
    // interstitial starts a new round at once; the other types just have their count reset.
    if (showType != AdShowType::Unknown)
        requestsSinceShow[showType] = 0;
    if (showType == AdShowType::Interstitial)
        _setRequestScheduler(timing);
}

// --- Collecting the points --------------------------------------------------------------------------------------------

void AdServerBidPreloader::_setRequestScheduler(RequestTiming timing)
{
    // The tick is set before the round is tried, so a round that is refused below is still
    // followed by later ones.
    _resetRequestScheduler();
    _generateBidToken(timing);
}

void AdServerBidPreloader::_resetRequestScheduler()
{
    tick.every(secondsBetweenRequests, [this] { _generateBidToken(RequestTiming::Tick); });
}

void AdServerBidPreloader::_generateBidToken(RequestTiming timing)
{
    // A round during a request or its retries would gather tokens that could not be sent yet.
    if (isRequesting || !TarvikPlatform::isNetworkAvailable())
        return;
    for (const auto& [key, bidder] : bidders) {
        if (!bidder->isStoppedByRules())
            bidder->generateBidToken(timing, lifetime.guard(std::bind_front(&AdServerBidPreloader::addPointToArray, this)));
    }
}

void AdServerBidPreloader::nativeOnGotQueryInfo(const std::string& adKey, const std::string& token)
{
    // Checked first because operator[] would insert a null bidder for an unknown key.
    if (bidders.contains(adKey))
        bidders[adKey]->gotServerBidToken(token);
}

void AdServerBidPreloader::nativeOnGotQueryInfoFailed(const std::string& adKey)
{
    if (bidders.contains(adKey))
        bidders[adKey]->getServerBidTokenFailed();
}

void AdServerBidPreloader::addPointToArray(const std::string& platform, const AdServerBidder::Point& point)
{
    // A failed token arrives as an empty point. It adds nothing, but it still has to pass the
    // check below, as it may be the last one awaited.
    if (!point.empty())
        points[platform].push_back(point);
    // One request should carry the points of all bidders. This sees only bidders that have already
    // begun, so a token at hand must not be delivered from inside the loop of _generateBidToken,
    // or the request would leave too early.
    if (std::ranges::any_of(bidders, [](const auto& entry) { return entry.second->isRequestingToken(); }))
        return;
    _request();
    // Cleared only when the collection ends. If one bidder answers after 1 second and another
    // after 25, the tick at 20 seconds must not make the first add a second point.
    for (const auto& [key, bidder] : bidders)
        bidder->forgetToken();
}

// --- The request ------------------------------------------------------------------------------------------------------

void AdServerBidPreloader::_request()
{
    if (points.empty() || isRequesting || !TarvikPlatform::isNetworkAvailable())
        return;
    // The index is stored and goes on across runs, while requestsInRun starts from 0 in each.
    const int index = TarvikPlatform::getIntForKey(requestIndexKey, 0);
    Json::object request = _packagingKivServerRequestParams(index);
    addPoints(request);
    reports().onGoogbigRequest({ { "requet_index", index }, { "requet_session_idx", requestsInRun++ } });
    // Raised only after the request is packed, so the first one after an interstitial carries
    // timing_type 0 and the next 1.
    for (auto& [showType, count] : requestsSinceShow)
        ++count;
    TarvikPlatform::setIntForKey(requestIndexKey, index + 1);
    // Retries send this same text again, so the index, the counts and the digest stay as they were
    // at the first attempt.
    _postRequest(Json(request).dumpCompact(), firstRetryDelay);
}

Json::object AdServerBidPreloader::_packagingKivServerRequestParams(int index)
{
    const TarvikAppConfig& config = *TarvikAppConfig::getInstance();
    const std::string userId = TarvikUserData::getRandomUUID();
    // Read once, because the digest has to be made from the same time that the request states.
    const int64_t now = os::clock::wholeSeconds();
    Json::object request {
        { "api_version", bidApiVersion },
        { "project_id", config.getFirebaseProjectId() },
        { "user_id", userId },
        { "bundle", TarvikPlatform::getPackageName() },
        { "bundle_version", std::to_string(TarvikPlatform::getAppVersion()) },
        { "user_reg_timestamp", TarvikUserData::getFirstLaunchSec() },
        { "timestamp", now },
        { "validation", validation(config.getConfigStringValue("s2s_bidding", "validation"), userId, now) },
        { "request_index", index },
        { "timing_type", requestsSinceShow[AdShowType::Interstitial] },
        { "ua", TarvikPlatform::getHttpUserAgent() },
    };
    const std::pair<AdShowType, std::string> prefixes[]
        = { { AdShowType::Interstitial, "inter" }, { AdShowType::Video, "rv" }, { AdShowType::Banner, "banner" } };
    for (const auto& [showType, prefix] : prefixes) {
        const AdPreloader* preloader = AdPreloader::shared(showType);
        // Without a preloader for the type, the default price and platform are sent, so the keys,
        // such as inter_price and inter_platform, are present in any case.
        const AdAuction::BestPrice best = preloader ? preloader->getNowMaxPriceAd() : AdAuction::BestPrice();
        request[prefix + "_price"] = best.price;
        request[prefix + "_platform"] = best.platform;
    }
    return request;
}

// The pattern comes from a file, so it is never used as a format.
std::string AdServerBidPreloader::validation(std::string pattern, const std::string& userId, int64_t timestamp)
{
    // The time goes in before the user's id, so a "%d" inside the id is left alone. The pattern
    // "k%s-%d" with id "u1" and time 50 becomes "ku1-50", which is then digested.
    if (const size_t place = pattern.find("%d"); place != std::string::npos)
        pattern.replace(place, 2, std::to_string(timestamp));
    if (const size_t place = pattern.find("%s"); place != std::string::npos)
        pattern.replace(place, 2, userId);
    return pattern.empty() ? pattern : vestra::md5Hex(pattern);
}

void AdServerBidPreloader::addPoints(Json::object& request)
{
    // The exchange empties the collection while handing it over, so the next round starts without
    // points that were already sent.
    for (const auto& [network, list] : std::exchange(points, {})) {
        if (network == "admob") {
            request["google_bid_points"] = list;
        } else if (network == "amazon") {
            request["amazon_bid_points"] = list;
        } else if (network == "facebook") {
            request["meta_placements"] = Json::object {
                { "app_id", AdConfig::getInstance()->_facebookAppId },
                { "ifa", tarvik::services().attribution->getIDFAForUnity() },
                { "coppa", 0 },
                { "dnt", 0 },
                { "buyer_uid", metaBuyerId },
                { "placement_info", list },
            };
        }
    }
}

// Only one request is under way at a time, so an answer always belongs to the latest.
void AdServerBidPreloader::_postRequest(const std::string& body, float retryDelay)
{
    const TarvikAppConfig& config = *TarvikAppConfig::getInstance();
    SDK_ASSERT(!config.getAdmobBidHost().empty(), "S2S Host为空!");
    isRequesting = true;
    tick.cancel();
    const auto onCompleted = [this, body, retryDelay, sentAt = os::clock::wholeSeconds()](const PostResult& result) {
        // Any status but 200 is retried, including 0 for no answer. The waits are 2, 4, 8, 16 and
        // 32 seconds; the sixth failure arrives with retryDelay at 64, above the limit, and ends
        // the request. The elapsed time covers the last attempt alone, since sentAt is taken anew
        // for each.
        if (result.status == httpOk)
            _biddingResponseSuccess(os::clock::wholeSeconds() - sentAt, result.body);
        else if (retryDelay > lastRetryDelay)
            finishRequest();
        else
            retry.after(retryDelay, [this, body, retryDelay] { _postRequest(body, 2 * retryDelay); });
    };
    // asyncPost calls back on a worker, while the handler changes timers and bidders, hence the
    // guard for the engine thread.
    asyncPost(config.getAdmobBidHost(), config.getAdmobBidPath() + '/' + config.getFirebaseProjectId(), body,
        lifetime.guardOnEngineThread(onCompleted));
}

void AdServerBidPreloader::finishRequest()
{
    isRequesting = false;
    // _postRequest cancelled the tick, so without this no further round would start by itself.
    _resetRequestScheduler();
}

// --- The answer -------------------------------------------------------------------------------------------------------

void AdServerBidPreloader::_biddingResponseSuccess(int64_t elapsed, const std::string& body)
{
    // Comes before the parsing, so the cycle goes on whatever the answer holds. With no results
    // array the list is empty and no auction runs.
    finishRequest();
    const Json results = kivcore::parseJson(body)["results"];
    reports().onGoogbigResponse(
        { { "code", httpOk }, { "elapsed", elapsed }, { "results_count", results.array_items().size() } });
    for (const AdShowType showType : _parseKivServerResponse(results.array_items())) {
        if (AdAuction* auction = AdAuction::shared(showType))
            auction->doAuction();
    }
}

// Gives the show types whose auction should run. A type with a new price is left out while one of the winning bidders is
// showing a full-screen ad of that type.
std::set<AdShowType> AdServerBidPreloader::_parseKivServerResponse(const Json::array& results)
{
    std::set<AdShowType> won, onScreen;
    for (const Json& result : results) {
        const auto found = bidders.find(result["placement_id"].string_value());
        if (found == bidders.end())
            continue;
        AdServerBidder& bidder = *found->second;
        // The state is tested first so that a bidder which is loading or holding an ad keeps the
        // price that ad was won with.
        if (bidder._state == AdBidderState::PRELOADING_AD || bidder._state == AdBidderState::AD_READY
            || !bidder.onGotResponseResult(result))
            continue;
        const bool coversGame
            = bidder._adapter.getState() == AdAdapterState::Showing && bidder.getAdShowType() != AdShowType::Banner;
        (coversGame ? onScreen : won).insert(bidder.getAdShowType());
    }
    // If two interstitial bidders win and the adapter of one is showing, the type is in both sets
    // and gets no auction now. Both bidders still keep their new prices.
    std::erase_if(won, [&](AdShowType showType) { return onScreen.contains(showType); });
    return won;
}

}
