// A waterfall unit or a bidder, so that auctions and pages can rank both alike. It owns nothing, and may be empty.
#pragma once

#include "src/tarvik_sdk/ads/units/ad_bidder.h"

namespace ad {

class AdBiddable {
public:
    AdBiddable() = default;
    explicit AdBiddable(AdAdapter* unit) : _adapter(unit) { }
    explicit AdBiddable(AdBidder* bidder) : _adapter(&bidder->_adapter), _bidder(bidder) { }

    explicit operator bool() const { return _adapter; }
    bool isCanAuction() const { return _bidder ? _bidder->_state == AdBidderState::PRICE_READY : _adapter->isReady(); }
    bool isCanShow() const { return _bidder ? _bidder->isCanShow() : _adapter->isReady(); }

    float getAuctionPrice() const { return _bidder ? _bidder->getConvertedPrice() : configuredPrice(); }
    float getRealPrice() const { return _bidder ? _bidder->_price : configuredPrice(); }
    float getStatisticPrice() const { return _bidder ? _bidder->_statisticPrice : configuredPrice(); }
    float getLastPrice() const { return _bidder ? _bidder->_lastPrice : configuredPrice(); }
    float getBoundPrice() const { return rules().getBoundPrice(_adapter->getAdShowType(), _adapter->_adType, _adapter->_adKey); }

    AdAdapter* _adapter = nullptr;
    AdBidder* _bidder = nullptr; // Null for a waterfall unit.

private:
    float configuredPrice() const { return _adapter ? worth().getEcpmForAdKey(_adapter->_adKey) : 0; }
};

}
