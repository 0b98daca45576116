/*
 * Describes every ad type in one table and answers questions about names, networks and show types
 * from it. Most functions go through rowOf, which gives the unknown row for a number not listed,
 * so callers get an answer for any value. The maps are built from the same rows at program start.
 * Show types are not in the table: they follow from the hundreds of the type's number, and
 * findAdType uses them together with the kind and the configured name to turn a configuration
 * entry into a type.
 */
#include "src/tarvik_sdk/ads/ad_types.h"

#include <algorithm>
#include <string_view>

namespace ad {

namespace {

using enum NetworkKind;

// One ad type. Several rows may share a network and its number, and differ in kind or in the
// configured name.
struct AdTypeRow {
    AdType type;
    std::string_view name;
    // Empty for the Mintegral types, which therefore have no entry in kAdTypePlatformNameMap.
    std::string_view network;
    int networkNumber;
    // Tells apart rows with the same configured name, such as the two "pangle" rows of each show
    // type.
    NetworkKind kind;
    std::string_view configuredAs; // Empty for a type that no configuration can name.
};

// Fills the first two fields from one word, so that the name is always spelled like the
// enumerator.
#define NAMED(type) type, #type
// AdType_Unknown has to stay last, because rowOf uses that position for whatever it does not find.
// A new type needs a row here, or it is treated as unknown everywhere below.
constexpr AdTypeRow adTypeRows[] = {
    { NAMED(AdType_Interstitial_Admob), "admob", 0, Pool, "admob" },
    { NAMED(AdType_Interstitial_Chartboost_Bid), "chartboost", 2, Bidder, "chartboost" },
    { NAMED(AdType_Interstitial_Applovin), "applovin", 999, Pool, "" },
    { NAMED(AdType_Interstitial_Vungle), "vungle", 999, Pool, "" },
    { NAMED(AdType_Interstitial_Unity), "unity", 5, Pool, "unity" },
    { NAMED(AdType_Interstitial_IronSource), "ironsource", 7, Pool, "ironsource" },
    { NAMED(AdType_Interstitial_Facebook_Bid), "facebook", 9, Bidder, "facebook" },
    { NAMED(AdType_Interstitial_Pangle), "pangle", 12, Pool, "pangle" },
    { NAMED(AdType_Interstitial_Pangle_Bid), "pangle", 12, Bidder, "pangle" },
    { NAMED(AdType_Interstitial_Amazon_Bid), "amazon", 13, Bidder, "amazon" },
    { NAMED(AdType_Interstitial_Admob_Bid), "admob", 0, Bidder, "admob" },
    { NAMED(AdType_Interstitial_Inmobi_Bid), "inmobi", 15, Bidder, "inmobi" },
    { NAMED(AdType_Interstitial_Fyber), "fyber", 16, Pool, "fyber" },
    { NAMED(AdType_Interstitial_Verve), "verve", 17, Pool, "verve" },
    { NAMED(AdType_Interstitial_Bigo_Bid), "bigo", 18, Bidder, "bigo" },
    { NAMED(AdType_Interstitial_Admob_bidding_bind), "admob", 0, Pool, "admob_bidding_bind" },
    { NAMED(AdType_Interstitial_Applovin_MAX), "applovin", 20, Bidder, "applovin" },
    { NAMED(AdType_Interstitial_Applovin_MAX_Pool), "applovin", 20, Pool, "applovin_pool" },
    { NAMED(AdType_Interstitial_Mintegral_Bid), "", 22, Bidder, "mintegral" },
    { NAMED(AdType_Native_Tarvik), "tarvik", 999, Pool, "tarvik" },
    { NAMED(AdType_Video_Admob), "admob", 0, Pool, "admob" },
    { NAMED(AdType_Video_Chartboost_Bid), "chartboost", 2, Bidder, "chartboost" },
    { NAMED(AdType_Video_Vungle), "vungle", 999, Pool, "" },
    { NAMED(AdType_Video_Unity), "unity", 5, Pool, "unity" },
    { NAMED(AdType_Video_IronSource), "ironsource", 7, Pool, "ironsource" },
    { NAMED(AdType_Video_Facebook_Bid), "facebook", 9, Bidder, "facebook" },
    { NAMED(AdType_Video_Pangle), "pangle", 12, Pool, "pangle" },
    { NAMED(AdType_Video_Pangle_Bid), "pangle", 12, Bidder, "pangle" },
    { NAMED(AdType_Video_Admob_Bid), "admob", 0, Bidder, "admob" },
    { NAMED(AdType_Video_Inmobi_Bid), "inmobi", 15, Bidder, "inmobi" },
    { NAMED(AdType_Video_Fyber), "fyber", 16, Pool, "fyber" },
    { NAMED(AdType_Video_Verve), "verve", 17, Pool, "verve" },
    { NAMED(AdType_Video_Bigo_Bid), "bigo", 18, Bidder, "bigo" },
    { NAMED(AdType_Video_Admob_bidding_bind), "admob", 0, Pool, "admob_bidding_bind" },
    { NAMED(AdType_Video_Applovin_MAX), "applovin", 20, Bidder, "applovin" },
    { NAMED(AdType_Video_Applovin_MAX_Pool), "applovin", 20, Pool, "applovin_pool" },
    { NAMED(AdType_Video_Mintegral_Bid), "", 22, Bidder, "mintegral" },
    { NAMED(AdType_Banner_Admob), "admob", 0, Pool, "admob" },
    { NAMED(AdType_Banner_Chartboost_Bid), "chartboost", 2, Bidder, "chartboost" },
    { NAMED(AdType_Banner_Facebook_Bid), "facebook", 9, Bidder, "facebook" },
    { NAMED(AdType_Banner_Smaato), "smaato", 11, Pool, "smaato" },
    { NAMED(AdType_Banner_Pangle), "pangle", 12, Pool, "pangle" },
    { NAMED(AdType_Banner_Pangle_Bid), "pangle", 12, Bidder, "pangle" },
    { NAMED(AdType_Banner_Amazon_Bid), "amazon", 13, Bidder, "amazon" },
    { NAMED(AdType_Banner_Admob_Bid), "admob", 0, Bidder, "admob" },
    { NAMED(AdType_Banner_Inmobi_Bid), "inmobi", 15, Bidder, "inmobi" },
    { NAMED(AdType_Banner_Fyber), "fyber", 16, Pool, "fyber" },
    { NAMED(AdType_Banner_Verve), "verve", 17, Pool, "verve" },
    { NAMED(AdType_Banner_Bigo_Bid), "bigo", 18, Bidder, "bigo" },
    { NAMED(AdType_Banner_Admob_bidding_bind), "admob", 0, Pool, "admob_bidding_bind" },
    { NAMED(AdType_Banner_Applovin_MAX), "applovin", 20, Bidder, "applovin" },
    { NAMED(AdType_Banner_Applovin_MAX_Pool), "applovin", 20, Pool, "applovin_pool" },
    { NAMED(AdType_Banner_Mintegral_Bid), "", 22, Bidder, "mintegral" },
    { NAMED(AdType_AppOpenAds_Admob), "admob", 0, Pool, "admob_open" },
    { NAMED(AdType_Unknown), "unknown", 999, Pool, "" },
};
#undef NAMED

// A number that is no ad type gets the last row.
const AdTypeRow& rowOf(AdType type)
{
    // The search ends before the last row. When nothing matches, the returned end is therefore the
    // unknown row itself and may be dereferenced.
    return *std::ranges::find(std::begin(adTypeRows), std::end(adTypeRows) - 1, type, &AdTypeRow::type);
}

}

// Keys are the full enumerator names, such as "AdType_Video_Unity", and not the names used in
// configurations. The app open type and "AdType_Unknown" are included. The table is constexpr, so
// it is ready before this map is built.
const std::map<std::string, AdType> kStringAdTypeMap = [] {
    std::map<std::string, AdType> types;
    for (const AdTypeRow& row : adTypeRows)
        types.emplace(row.name, row.type);
    return types;
}();

const std::map<AdType, std::string> kAdTypePlatformNameMap = [] {
    std::map<AdType, std::string> networks;
    for (const AdTypeRow& row : adTypeRows) {
        if (!row.network.empty())
            networks.emplace(row.type, row.network);
    }
    return networks;
}();

// These spellings differ from the short lower-case ones of getAdshowTypeString: an interstitial is
// "INTERSTITIAL" here and "inter" there.
const std::map<AdShowType, std::string> kAdShowTypeStringMap = {
    { AdShowType::Banner, "BANNER" },
    { AdShowType::Interstitial, "INTERSTITIAL" },
    { AdShowType::Video, "VIDEO" },
    { AdShowType::Unknown, "Unknown" },
};

// Built from the map above, which must stay defined before it: objects in one source file are
// initialised in the order of their definitions. Lookups are case-sensitive.
const std::map<std::string, AdShowType> kStringAdShowTypeMap = [] {
    std::map<std::string, AdShowType> types;
    for (const auto& [type, name] : kAdShowTypeStringMap)
        types.emplace(name, type);
    return types;
}();

AdShowType getAdShowTypeByAdType(AdType type)
{
    // Compares the row's type and not the argument, so that numbers missing from the table end
    // here too and are not judged by their hundreds.
    if (rowOf(type).type == AdType_Unknown)
        return AdShowType::Unknown;
    // A listed type numbered 412 would give 4 and so a banner. Listed types outside the 300s and
    // 400s all count as interstitials.
    const int hundreds = type / 100;
    return hundreds == 3 ? AdShowType::Video : hundreds == 4 ? AdShowType::Banner : AdShowType::Interstitial;
}

std::string getAdshowTypeString(AdShowType type)
{
    switch (type) {
    case AdShowType::Banner: return "banner";
    case AdShowType::Interstitial: return "inter";
    case AdShowType::Video: return "video";
    default: return "unknown";
    }
}

std::string getAdshowTypeString(AdType type) { return getAdshowTypeString(getAdShowTypeByAdType(type)); }
// A number that is not listed gives 999, which some listed types have as well, so 999 does not
// prove a type unknown.
int getAdPlatform(AdType type) { return rowOf(type).networkNumber; }

std::string getAdTypeName(AdType type)
{
    const AdTypeRow& row = rowOf(type);
    // An unlisted number gets the unknown row, whose type differs from it, and so an empty name.
    // AdType_Unknown itself does match and gives "AdType_Unknown". The app open type is left
    // nameless on purpose by the second test.
    return row.type == type && type != AdType_AppOpenAds_Admob ? std::string(row.name) : "";
}

// Video, Bidder and "pangle" give AdType_Video_Pangle_Bid; with Pool they give
// AdType_Video_Pangle. Interstitial, Pool and "applovin" give AdType_Unknown, since the pool type
// is configured as "applovin_pool".
AdType findAdType(AdShowType showType, NetworkKind kind, const std::string& name)
{
    for (const AdTypeRow& row : adTypeRows) {
        // An empty name must be refused first, or it would match the rows that no configuration
        // can name, such as the Vungle ones.
        if (!name.empty() && row.configuredAs == name && row.kind == kind && getAdShowTypeByAdType(row.type) == showType)
            return row.type;
    }
    return AdType_Unknown;
}

// For an unlisted number this test and the two after it are all false, so a type that is neither
// banner nor video need not be an interstitial.
bool isAdTypeBannerAd(AdType type) { return getAdShowTypeByAdType(type) == AdShowType::Banner; }
bool isAdTypeVideoAd(AdType type) { return getAdShowTypeByAdType(type) == AdShowType::Video; }
bool isAdTypeIntersitialAd(AdType type) { return getAdShowTypeByAdType(type) == AdShowType::Interstitial; }
bool isAdTypeFacebookAd(AdType type) { return rowOf(type).network == "facebook"; }
// Goes by network, so it covers pool, bidding, bind and app open types alike.
bool isAdTypeAdmobAd(AdType type) { return rowOf(type).network == "admob"; }
bool isAdTypePangleAd(AdType type) { return rowOf(type).network == "pangle"; }
// Unknown types count as Pool and give false.
bool isAdBidder(AdType type) { return rowOf(type).kind == Bidder; }

}
