// How units and bidders tell of their loads and shows. The argument is the unit that the event is about.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <string>

namespace ad {

// A declaration is enough, since only pointers are passed; ad_adapter.h need not be included here.
class AdAdapter;

// Watchable is a virtual base because AdBidder implements all four listener classes and must
// contain it just once. The empty bodies let a listener override only the events it needs.
class AdPreloadListener : public virtual vestra::Watchable {
public:
    virtual ~AdPreloadListener() = default;
    virtual void onLoadSuccess(AdAdapter*) { }
    virtual void onLoadDelay(AdAdapter*) { }
    virtual void onLoadTimeout(AdAdapter*) { }
    virtual void onLoadFail(AdAdapter*) { }
    virtual void onExpired(AdAdapter*) { }
    // Comes from a bidder and not from a unit, after success, failure or timeout alike. It carries
    // no result, so the receiver has to look at the bidder's state.
    virtual void onAdBidderPreloadFinish() { }
};

class AdIntersitialShowListener : public virtual vestra::Watchable {
public:
    virtual ~AdIntersitialShowListener() = default;
    virtual void onIntersitialAdShown(AdAdapter*) { }
    // Passes the reason in place of the unit, unlike the other show events.
    virtual void onIntersitialAdShowFailed(const std::string& /*reason*/) { }
    virtual void onIntersitialAdClosed(AdAdapter*) { }
    virtual void onIntersitialAdClicked(AdAdapter*) { }
};

class AdVideoShowListener : public virtual vestra::Watchable {
public:
    virtual ~AdVideoShowListener() = default;
    virtual void onVideoAdShown(AdAdapter*) { }
    virtual void onVideoAdRewardGot(AdAdapter*) { }
    virtual void onVideoAdRewardCanceled(AdAdapter*) { }
    virtual void onVideoAdClosed(AdAdapter*) { }
    virtual void onVideoAdClicked(AdAdapter*) { }
};

class AdBannerShowListener : public virtual vestra::Watchable {
public:
    virtual ~AdBannerShowListener() = default;
    virtual void onBannerAdShown(AdAdapter*) { }
};

}
