/*
 * Finds out what an ad display is worth and reports each display. At the first getInstance the
 * country is read, then the prices: stored ones come before those of the valuation file, and the
 * server's answer replaces them later. A new country starts a new price request, and a country
 * found through the network can start the loading again. After a display, hasDisplayPlacement
 * looks up the price and passes it to the totals, the display table, the value events, the
 * analytics and the revenue reports.
 */
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/units/factories.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/report/http_call.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "src/tarvik_sdk/valuation/ad_worth_data_utils.h"
#include "src/tarvik_sdk/valuation/ad_worth_log_sender.h"
#include "src/tarvik_sdk/valuation/ad_worth_statistic.h"
#include "src/tarvik_sdk/value_events/event_data.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ad {

namespace {

using json11::Json;

constexpr char servedPricesKey[] = "awu_2oi2_sc2";
constexpr char ipCountryKey[] = "awu_2oi2_ci1";
// Listed by preference: a later key is read only while those before it gave nothing. The network
// look-up stores its answer under the first.
constexpr const char* storedCountryKeys[] = { ipCountryKey, "awu_2oi2_ci2", "awu_2oi2_ci3" };
constexpr char lastVersionKey[] = "AdWorthUtils_last_version";
constexpr AdType biddersAmongPools[]
    = { AdType_Banner_Facebook_Bid, AdType_Interstitial_Facebook_Bid, AdType_Video_Facebook_Bid };

bool hasDynamicPrices() { return AdConfig::getInstance()->_isDynamic; }

const AdBidder* bidderOf(const std::string& adKey) { return AdBidderFactory::getInstance()->getBidder(adKey); }

std::string addressOf(const char* host, const std::string& target)
{
    return TarvikAppConfig::getInstance()->getHost(host) + target;
}

bool isCountryCode(const std::string& text)
{
    // An error page or an empty body must not become the country, so only one to three letters
    // pass, as in US.
    return !text.empty() && text.size() <= 3 && std::ranges::all_of(text, [](unsigned char c) { return std::isalpha(c); });
}

Json readValuationFile()
{
    const std::string name = hasDynamicPrices() ? "dynamic_ad/ad_worth.json" : "ad_worth.json";
    SDK_ASSERT(vestra::FileUtils::getInstance()->isFileExist(name), "adworth::广告价值配置文件不存在", AssertLevel::Dialog);
    const std::optional<Json> file = tarvik::readConfigFile(name);
    if (file)
        AdConfig::checkAdConfigPackageName((*file)["package"].string_value(), name);
    return file.value_or(nullptr);
}

void _sendFacebookEncrptedCPMToKivServer(const std::string& encodedPrice)
{
    const Json body = Json::object { { "cpm", encodedPrice }, { "local_time", os::clock::wholeSeconds() },
        { "pkg", TarvikPlatform::getPackageName() }, { "uuid", TarvikUserData::getRandomUUID() } };
    tarvik::HttpCall { addressOf("price_log", "/favr.log"), body.dump(), { "Content-Type: application/json" } }.send({});
}

// That mediation tells the attribution of its revenue by itself.
bool reportsItsOwnRevenue(const std::string& typeName)
{
    return typeName.ends_with("_Applovin_MAX") || typeName.ends_with("_Applovin_MAX_Pool");
}

}

// The start asks services that ask back, so it begins only when the object can be found.
AdWorthUtils* AdWorthUtils::getInstance()
{
    AdWorthUtils* valuation = os::singleton<AdWorthUtils>();
    // The flag is raised before the start, so a call that comes back here meanwhile gets the same
    // object and does not start it again.
    if (!std::exchange(valuation->isStarted, true)) {
        valuation->amazonPrices = numbersOf(tarvik::readConfigFile("ad_amazon_worth.json").value_or(nullptr));
        valuation->_init();
    }
    return valuation;
}

void AdWorthUtils::_init()
{
    if (!TarvikAppConfig::getInstance()->isUseAdSdk())
        return;
    _readCountry();
    if (_country.empty() && !hasDynamicPrices())
        return;
    const Json file = readValuationFile();
    ecpms = loadTable(servedPricesKey);
    // merge adds only keys that are not there yet, so a stored price wins over the file: with 4 in
    // the store and 2 in the file, 4 stays.
    ecpms.merge(numbersOf(hasDynamicPrices() ? file["prices"] : file["countries"][_country]));
    if (!_country.empty())
        bidderDefaults = numbersOf(file["bidder_default"][_country]);
}

std::string AdWorthUtils::country()
{
    if (_country.empty())
        _readCountry();
    return _country;
}

void AdWorthUtils::getCountry(std::function<void(std::string)> known)
{
    if (!_country.empty())
        return known(_country);
    // Stored before the reading, because _readCountry may find the country and call back before it
    // returns.
    countryCallback = std::move(known);
    _readCountry();
}

void AdWorthUtils::_readCountry()
{
    const std::string found = countryOfSources();
    // Nothing found, or nothing new, leads to a look-up over the network, which may bring another
    // answer later.
    if (found.empty() || found == _country)
        _getCountryFromIp1();
    else
        _onCountryReallyChanged(found);
}

std::string AdWorthUtils::countryOfSources()
{
    std::string found = adsource::AdSourceUtils::getInstance()->getCountryCode();
    for (const char* key : storedCountryKeys) {
        if (found.empty())
            found = userDefaults().getStringForKey(key);
    }
    return found;
}

void AdWorthUtils::_onCountryReallyChanged(Text newCountry)
{
    _country = newCountry;
    adLog().onAdWorthCountryGot(_country);
    kivAnalytics::KivGoogleAnalytics::getInstance()->onAdWorthCountryGot(_country);
    readEcpmFromServer();
    countryCallback(_country);
}

void AdWorthUtils::_getCountryFromIp1()
{
    // Only one look-up runs at a time. The flag falls as soon as an answer comes, good or bad, so
    // a later call can try again.
    if (std::exchange(isLookingUpCountry, true))
        return;
    tarvik::HttpCall { addressOf("ad_account", "/ad-account/getCountry.php") }.send(lifetime.guard([this](int status, Text code) {
        isLookingUpCountry = false;
        if (status != tarvik::statusOk || !isCountryCode(code))
            return;
        // Stored before the sources are asked again, because countryOfSources reads the new code
        // from there; the country of the attribution still comes before it.
        userDefaults().setStringForKey(ipCountryKey, code);
        if (countryOfSources() != _country) // Otherwise the reload would only start the next look-up.
            _init();
    }));
}

void AdWorthUtils::request(const char* host, Text target, std::function<void(Text)> done)
{
    tarvik::HttpCall { addressOf(host, target) }.send(lifetime.guard([done](int status, Text body) {
        if (status == tarvik::statusOk)
            done(body);
    }));
}

void AdWorthUtils::readEcpmFromServer()
{
    if (_country.empty() && !hasDynamicPrices())
        return;
    const std::string asked = hasDynamicPrices() ? "ALL" : UrlEncodeHelper::url_encode(_country);
    request("ecpm", "/ecpm/getecpm.php?packagename=" + TarvikPlatform::getPackageName() + "&country=" + asked,
        [this](Text answer) { takeServedPrices(answer); });
}

void AdWorthUtils::takeServedPrices(Text answer)
{
    const Json sections = kivcore::parseJson(answer);
    if (sections.is_null())
        return;
    // The names of the sections play no part: their prices land in one table. A unit that the
    // answer leaves out keeps its earlier price.
    for (const auto& [unused, section] : sections.object_items()) {
        for (const auto& [adKey, ecpm] : numbersOf(section))
            ecpms[adKey] = ecpm;
    }
    if (!ecpms.empty())
        saveTable(servedPricesKey, ecpms);
}

// Gives true once after an update: the call stores the current version, so the next call in the
// same version gives false. With nothing stored the earlier version counts as -1, so a first call
// gives true for a version of 0 or more.
bool AdWorthUtils::_isAppVersonUpdate()
{
    const int before = userDefaults().getIntegerForKey(lastVersionKey, -1);
    const int now = TarvikPlatform::getAppVersion();
    userDefaults().setIntegerForKey(lastVersionKey, now);
    return before < now;
}

// Writes the whole table at each call. A negative price is kept as it is, which is how the request
// controller marks a unit that is not to be loaded.
void AdWorthUtils::setEcpmForAdKey(Text adKey, float ecpm)
{
    ecpms[adKey] = ecpm;
    saveTable(servedPricesKey, ecpms);
}

float AdWorthUtils::getEcpmForAdKey(Text adKey) const
{
    // The price of a bidder comes first, then one in realEcpms, then the configured one, and 0 if
    // there is none.
    if (const AdBidder* bidder = bidderOf(adKey))
        return bidder->_statisticPrice;
    return tarvik::valueOr(realEcpms, adKey, configuredEcpm(adKey).value_or(0));
}

// A unit without a price of its own has that of the name behind its first underscore.
std::optional<float> AdWorthUtils::configuredEcpm(Text adKey) const
{
    auto found = ecpms.find(adKey);
    // Only the first underscore counts: without an entry for a_b_c the name b_c is tried, but not
    // c.
    if (const size_t underscore = adKey.find('_'); found == ecpms.end() && underscore != adKey.npos)
        found = ecpms.find(adKey.substr(underscore + 1));
    return found == ecpms.end() ? std::nullopt : std::optional(found->second);
}

float AdWorthUtils::getBidderDefaultEcpm(Text adKey) const
{
    return bidderOf(adKey) ? tarvik::valueOr(bidderDefaults, adKey) : 0;
}

float AdWorthUtils::getFacebookBoundPrice(AdType adType, AdShowType showType, Text adKey) const
{
    return std::max(getBidderDefaultEcpm(adKey), rules().getBoundPrice(showType, adType, adKey));
}

float AdWorthUtils::getAmazonPrice(Text pricePoint) const
{
    SDK_ASSERT(amazonPrices.contains(pricePoint), "配置文件出错!");
    // The -1 tells an unlisted price point from one that is worth 0.
    return tarvik::valueOr(amazonPrices, pricePoint, -1);
}

std::string AdWorthUtils::getAdKeyPriceLessThanBidder(Text adKey) const
{
    const AdBidder* bidder = bidderOf(adKey);
    if (!bidder || !std::ranges::count(biddersAmongPools, bidder->_adapter._adType))
        return adKey;
    std::string nearest = adKey;
    float leastGap = std::numeric_limits<float>::max();
    for (const AdPoolItem& item : AdUtils::shared()->getPart(bidder->getAdShowType())->getAllPoolMap()) {
        // A unit without a price is given the bid itself, so its gap is 0 and it is passed over.
        // For a bid of 5 and units at 7, 4.2 and 3 the gaps are -2, 0.8 and 2, so the unit at 4.2
        // is chosen; if none is cheaper, the bidder's own key is returned.
        const float gap = bidder->_lastPrice - configuredEcpm(item.adKey).value_or(bidder->_lastPrice);
        if (gap > 0 && gap < leastGap) {
            leastGap = gap;
            nearest = item.adKey;
        }
    }
    return nearest;
}

void AdWorthUtils::hasDisplayPlacement(Text adKey, AdType adType, Text typeName)
{
    hasDisplayPlacementWithPrice(adKey, adType, typeName, getEcpmForAdKey(adKey));
}

void AdWorthUtils::hasDisplayPlacementWithPrice(Text adKey, AdType adType, Text typeName, float price)
{
    // A negative price would lower the totals, and a single NaN would spoil the running sums for
    // good.
    if (price < 0 || !std::isfinite(price)) // The server may have switched the unit off after it had loaded.
        price = 0;
    AdWorthDataUtils::getInstance()->addUserTotalAdWorthForAdType(adKey, price);

    const AdBidder* bidder = bidderOf(adKey);
    if (bidder && isAdTypeFacebookAd(bidder->_adapter._adType) && !bidder->_encryptCpm.empty())
        _sendFacebookEncrptedCPMToKivServer(bidder->_encryptCpm);
    displays().recordAdShow(adKey, bidder != nullptr, price);
    // Only a unit of the index has a show type to count under; the other reports go out without
    // it.
    if (const AdIdInfo* unit = AdWorthStatistic::getInstance()->getAdIdInfo(adKey))
        TarvikUserData::getInstance()->incrementLaunchAdShowCount(static_cast<int>(unit->showType));
    event::data().window().addAdShowInfoInMins(adType, price);

    const std::string page = getAdShowTimingString(adKey);
    auto* analytics = kivAnalytics::KivGoogleAnalytics::getInstance();
    analytics->onAdShow(adKey, price, adType, typeName, page, tarvik::valueOr(networkInfos, adKey));
    analytics->setPrice(price);
    const AdAdapter* adapter = AdAdapterFactory::getInstance()->getAdapter(adKey);
    TarvikPlatform::sendFirebaseOnAdShowEvent(adapter ? adapter->_platform : "", getAdshowTypeString(adType), page, price);
    if (!reportsItsOwnRevenue(typeName))
        TarvikPlatform::sendAdjustAdRevenue(price, tarvik::valueOr(kAdTypePlatformNameMap, adType, typeName), adKey, "");
}

std::string AdWorthUtils::getAdShowTimingString(Text adKey)
{
    const AdIdInfo* unit = AdWorthStatistic::getInstance()->getAdIdInfo(adKey);
    const AdBidder* bidder = bidderOf(adKey);
    // The index decides first and the bidder second, so a bidder that is not indexed still gets
    // its page.
    const AdShowType showType = unit ? unit->showType : bidder ? bidder->getAdShowType() : AdShowType::Unknown;
    switch (showType) {
    case AdShowType::Banner: return "banner";
    case AdShowType::Interstitial: return AdUtils::shared()->getInterstitialUtils()->getCurrentShowingPageName();
    case AdShowType::Video: return AdUtils::shared()->getVideoUtils()->getCurrentShowingPageName();
    default: return "Unknown";
    }
}

}
