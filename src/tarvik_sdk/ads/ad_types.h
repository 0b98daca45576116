// The vocabulary of the ad system: how an ad is shown, and which network it comes from. Any thread may ask.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace ad {

enum class AdShowType { Banner = 0, Interstitial = 1, Video = 2, Unknown = 999 };

// One value for each show type and network, as a waterfall unit or as a bidder. Configuration files use these names.
enum AdType : int {
    AdType_Interstitial_Admob = 100,
    AdType_Interstitial_Chartboost_Bid = 102,
    AdType_Interstitial_Applovin = 103,
    AdType_Interstitial_Vungle = 104,
    AdType_Interstitial_Unity = 105,
    AdType_Interstitial_IronSource = 107,
    AdType_Interstitial_Facebook_Bid = 109,
    AdType_Interstitial_Pangle = 111,
    AdType_Interstitial_Pangle_Bid = 112,
    AdType_Interstitial_Amazon_Bid = 113,
    AdType_Interstitial_Admob_Bid = 114,
    AdType_Interstitial_Inmobi_Bid = 115,
    AdType_Interstitial_Fyber = 116,
    AdType_Interstitial_Verve = 117,
    AdType_Interstitial_Bigo_Bid = 118,
    AdType_Interstitial_Admob_bidding_bind = 119,
    AdType_Interstitial_Applovin_MAX = 120,
    AdType_Interstitial_Applovin_MAX_Pool = 121,
    AdType_Interstitial_Mintegral_Bid = 122,
    AdType_Native_Tarvik = 206,
    AdType_Video_Admob = 300,
    AdType_Video_Chartboost_Bid = 302,
    AdType_Video_Vungle = 304,
    AdType_Video_Unity = 305,
    AdType_Video_IronSource = 307,
    AdType_Video_Facebook_Bid = 309,
    AdType_Video_Pangle = 310,
    AdType_Video_Pangle_Bid = 311,
    AdType_Video_Admob_Bid = 314,
    AdType_Video_Inmobi_Bid = 315,
    AdType_Video_Fyber = 316,
    AdType_Video_Verve = 317,
    AdType_Video_Bigo_Bid = 318,
    AdType_Video_Admob_bidding_bind = 319,
    AdType_Video_Applovin_MAX = 320,
    AdType_Video_Applovin_MAX_Pool = 321,
    AdType_Video_Mintegral_Bid = 322,
    AdType_Banner_Admob = 400,
    AdType_Banner_Chartboost_Bid = 402,
    AdType_Banner_Facebook_Bid = 403,
    AdType_Banner_Smaato = 405,
    AdType_Banner_Pangle = 407,
    AdType_Banner_Pangle_Bid = 408,
    AdType_Banner_Amazon_Bid = 413,
    AdType_Banner_Admob_Bid = 414,
    AdType_Banner_Inmobi_Bid = 415,
    AdType_Banner_Fyber = 416,
    AdType_Banner_Verve = 417,
    AdType_Banner_Bigo_Bid = 418,
    AdType_Banner_Admob_bidding_bind = 419,
    AdType_Banner_Applovin_MAX = 420,
    AdType_Banner_Applovin_MAX_Pool = 421,
    AdType_Banner_Mintegral_Bid = 422,
    AdType_AppOpenAds_Admob = 500,
    AdType_Unknown = 999,
};

// How the ad configuration names a network: under "pools", or under "bidders".
enum class NetworkKind { Pool, Bidder };

// One configured unit.
struct AdIdInfo {
    std::string adKey;
    AdShowType showType = AdShowType::Unknown;
    AdType adType = AdType_Unknown;
    std::string platform; // The name of the pool or of the bidder network.
    int priority = 0; // The position in the pool, or the bidder's configured number.
};

struct AdPoolItem {
    std::string adKey;
    std::string poolName;
    int position = 0;
};

extern const std::map<std::string, AdType> kStringAdTypeMap;
extern const std::map<AdType, std::string> kAdTypePlatformNameMap; // The network's name in revenue reports; some have none.
extern const std::map<AdShowType, std::string> kAdShowTypeStringMap; // "BANNER", "INTERSTITIAL", "VIDEO", "Unknown"
extern const std::map<std::string, AdShowType> kStringAdShowTypeMap;

AdShowType getAdShowTypeByAdType(AdType type);
std::string getAdshowTypeString(AdShowType type); // "banner", "inter", "video", "unknown"
std::string getAdshowTypeString(AdType type);
std::string getAdTypeName(AdType type); // For analytics: "AdType_Video_Admob"; they know none for app-open ads.
int getAdPlatform(AdType type); // The network's number, or 999.
AdType findAdType(AdShowType showType, NetworkKind kind, const std::string& name);

bool isAdTypeBannerAd(AdType type);
bool isAdTypeVideoAd(AdType type);
bool isAdTypeIntersitialAd(AdType type);
bool isAdTypeFacebookAd(AdType type);
bool isAdTypeAdmobAd(AdType type);
bool isAdTypePangleAd(AdType type);
bool isAdBidder(AdType type);

}
