// The three networks that bid on the server: each has its own point, its own reading of a win, and its own notices.

#include "platform/base/clock.h"
#include "src/tarvik_sdk/ads/server_bids/request_identifier.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"

namespace ad {

using json11::Json;

namespace {

// Placeholders looked up as literal text in the notice addresses; _notifySendHttp swaps them for
// values.
constexpr char NOTIFY_AUCTION_PRICE_STR[] = "${AUCTION_PRICE}";
constexpr char NOTIFY_AUCTION_LOSS_STR[] = "${AUCTION_LOSS}";
constexpr char NOTIFY_AUCTION_MIN_TO_WIN_STR[] = "${AUCTION_MIN_TO_WIN}";
constexpr char NOTIFY_PHASE_STR[] = "${PHASE}";
constexpr char lostToHigherBid[] = "102";
constexpr char auctionPhase[] = "auction";

// One show type as the three networks spell it.
struct FormatNames {
    int google;
    const char* meta;
    const char* amazon;
};

FormatNames formatOf(AdShowType showType)
{
    switch (showType) {
    case AdShowType::Banner: return { 4, "banner", "320x50" };
    case AdShowType::Interstitial: return { 1, "interstitial", "Interstitial" };
    case AdShowType::Video: return { 3, "rewarded_video", "Unknown" };
    // Any other show type still yields a point, marked with these fallback values.
    default: return { 999, "Unknown", "Unknown" };
    }
}

class AdServerBidGoogle : public AdServerBidder {
    using AdServerBidder::AdServerBidder;

    // Has a side effect: the new identifier replaces the one remembered for this show type, so a
    // point must be built only when it is meant to be sent.
    Point _packagingPoint(const std::string& token) override
    {
        Json::object impression { { "tagid", _adapter._adKey } };
        if (getAdShowType() == AdShowType::Banner)
            impression["banner"] = Json::object { { "w", 320 }, { "h", 50 } };
        return {
            { "points_index", 0 },
            { "isReuseInPool", true },
            { "id", GBidRequestIdentifierGenerator::generateIdentifier(getAdShowType()) },
            { "ad_type", formatOf(getAdShowType()).google },
            { "ext", Json::object { { "gdem_signals", token } } },
            { "imp", Json::array { Json(impression) } },
            { "test", 0 },
            { "timestamp_gen", os::clock::wholeSeconds() },
            { "timing", static_cast<int>(_requestTiming) },
            { "repeated_request", isRepeatedRequest() },
        };
    }

    bool _handleServerAuctionWin(const Json& result) override
    {
        if (!takeMarkup(result))
            return false;
        // Logged only once the markup is accepted. After a false return the base class logs
        // PriceRequested itself, so logging earlier would record it twice.
        _adapter.logFlow(AdFlowLogState::PriceRequested);
        return true;
    }

    void sendWinNotice() override
    {
        _notifySendHttp(_bidNurl, { { NOTIFY_AUCTION_MIN_TO_WIN_STR, std::to_string(_auctionPrice) } });
    }

    void sendLossNotice() override
    {
        _notifySendHttp(_bidLurl,
            { { NOTIFY_AUCTION_LOSS_STR, lostToHigherBid }, { NOTIFY_AUCTION_PRICE_STR, std::to_string(_auctionPrice) } });
    }
};

class AdServerBidFacebook : public AdServerBidder {
    using AdServerBidder::AdServerBidder;

    // The first token serves all of this network's bidders. The delay lets the other bidders of a collection begin first.
    void requestToken() override
    {
        constexpr float delay = 0.1F;
        // The id is copied when the request starts, not when the delay ends, so bidders that begin
        // before the first token arrives each ask for their own. The token timeout is already
        // running during the delay, so this bidder counts as requesting and the collection waits
        // for it.
        tokenDelay.after(delay, [this, buyerId = AdServerBidPreloader::getInstance()->metaBuyerId] {
            if (buyerId.empty())
                AdServerBidder::requestToken();
            else
                gotServerBidToken(buyerId);
        });
    }

    Point _packagingPoint(const std::string& token) override
    {
        // The reference writes into the preloader, and only while its id is empty, so later tokens
        // do not replace the first. The point itself leaves the token out, because addPoints sends
        // the id once as buyer_uid.
        if (std::string& buyerId = AdServerBidPreloader::getInstance()->metaBuyerId; buyerId.empty())
            buyerId = token;
        return {
            { "placement_id", _adapter._adKey },
            { "ad_format", formatOf(getAdShowType()).meta },
            { "meta_bound_price", worth().getFacebookBoundPrice(_adapter._adType, getAdShowType(), _adapter._adKey) },
            { "repeated_request", isRepeatedRequest() },
        };
    }

    bool _handleServerAuctionWin(const Json& result) override
    {
        // Set anew from each result, so a missing ratio means 1 and does not leave the previous
        // bid's ratio in force.
        _priceRatio = result["price_ratio"].is_number() ? static_cast<float>(result["price_ratio"].number_value()) : 1;
        return takeMarkup(result);
    }

    // With a bid of 2 and a ratio of 1.5 this gives 3, while _price keeps the 2 that the server
    // sent.
    float getConvertedPrice() const override { return _price * _priceRatio; }

    void sendWinNotice() override
    {
        // Reports the bid as it was received, without the ratio.
        _notifySendHttp(_bidNurl, { { NOTIFY_AUCTION_PRICE_STR, std::to_string(_price) }, { NOTIFY_PHASE_STR, auctionPhase } });
    }

    void sendLossNotice() override
    {
        _notifySendHttp(_bidLurl,
            { { NOTIFY_AUCTION_LOSS_STR, lostToHigherBid }, { NOTIFY_AUCTION_PRICE_STR, std::to_string(_auctionPrice) },
                { NOTIFY_PHASE_STR, auctionPhase } });
    }

    float _priceRatio = 1;
    tarvik::Timer tokenDelay { "server_bid_got_token_finished" };
};

// This network keeps the markup itself, and hears of wins and losses through the application layer.
class AdServerBidAmazon : public AdServerBidder {
    using AdServerBidder::AdServerBidder;

    // Here the token is the encoded price points, so it travels inside the point.
    Point _packagingPoint(const std::string& token) override
    {
        return { { "placement_id", _adapter._adKey }, { "slot_size", formatOf(getAdShowType()).amazon },
            { "encoded_price_points", token } };
    }

    // A win needs no markup here, so the result is not read; the base class still takes the price
    // from bid_price.
    bool _handleServerAuctionWin(const Json&) override { return true; }
};

}

// A network added here also needs a branch in AdServerBidPreloader::addPoints, which drops points
// filed under a name it does not know.
std::unique_ptr<AdServerBidder> AdServerBidder::create(const std::string& network, AdAdapter& unit)
{
    if (network == "admob")
        return std::make_unique<AdServerBidGoogle>(unit);
    if (network == "facebook")
        return std::make_unique<AdServerBidFacebook>(unit);
    if (network == "amazon")
        return std::make_unique<AdServerBidAmazon>(unit);
    return nullptr;
}

}
