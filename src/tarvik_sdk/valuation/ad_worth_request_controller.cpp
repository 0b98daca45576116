/*
 * Asks the price server for ad prices and writes them into AdWorthUtils. A level start that passes
 * isCanRequest sends the request; takeAnswer decodes the base64 text, parses it and hands out the
 * prices, first those of the platform by show type, then the floor prices of single units. The
 * accepted prices are also collected in received, which is stored under one key.
 */
#include "src/tarvik_sdk/valuation/ad_worth_request_controller.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/encoding.h"
#include "platform/store/batch.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"

#include <algorithm>

namespace ad {

namespace {

constexpr char receivedPricesKey[] = "AdWorthRequestController_SaveKey_AdEcpmMap";
constexpr int levelsBetweenRequests = 4;
constexpr float noPrice = -999; // A unit with this price is not loaded.
constexpr AdShowType pricedShowTypes[] = { AdShowType::Banner, AdShowType::Interstitial, AdShowType::Video };

float servedPrice(const json11::Json& value) { return value.is_number() ? value.number_value() : noPrice; }

const std::vector<AdPoolItem>& poolItemsOf(AdShowType showType) { return AdUtils::shared()->getPart(showType)->getAllPoolMap(); }

void _setEcpmDataByID(const std::string& adKey, float ecpm)
{
    if (!adKey.empty())
        AdWorthUtils::getInstance()->setEcpmForAdKey(adKey, ecpm);
}

}

AdWorthRequestController* AdWorthRequestController::getInstance() { return os::singleton<AdWorthRequestController>(); }

AdWorthRequestController::AdWorthRequestController() : received(loadTable(receivedPricesKey)) { }

void AdWorthRequestController::onLevelStart(int level)
{
    if (!AdUtils::shared()->isInitialized() || !isCanRequest(level))
        return;
    // Both are noted when the request goes out, not when the answer comes, so a failed request
    // also has to wait for the next turn.
    lastRequestTime = os::clock::wholeSeconds();
    lastRequestLevel = level;
    sendRequestForEcpm("smaato");
}

bool AdWorthRequestController::isCanRequest(int level) const
{
    // Both limits are strict: after a request at second 1000 and level 10 the next one can go from
    // second 1181 and level 15 on. Before the first request the level does not matter.
    return !playerCountry().empty() && os::clock::wholeSeconds() - lastRequestTime > secondsBetweenRequests
        && (lastRequestLevel <= 0 || level - lastRequestLevel > levelsBetweenRequests);
}

void AdWorthRequestController::sendRequestForEcpm(Text platform)
{
    const std::string query
        = "?country=" + UrlEncodeHelper::url_encode(playerCountry()) + "&packagename=" + TarvikPlatform::getPackageName();
    // The lambda holds its own copy of the platform name, since the caller's string may be gone
    // when the answer arrives.
    AdWorthUtils::getInstance()->request(
        "ecpm", "/ecpm/getsmaatoecpm.php" + query, [platform](Text answer) { getInstance()->takeAnswer(platform, answer); });
}

void AdWorthRequestController::takeAnswer(Text platform, Text answer)
{
    const kv::Batch allOrNothing;
    const std::string text(vestra::base64Decode(answer).value_or(vestra::Data()).text());
    // An answer that cannot be decoded is treated like an empty one: the units of the two
    // platforms lose their price.
    if (text.empty())
        _checkPlatformAdIsExist();
    const json11::Json prices = kivcore::parseJson(text);
    if (!prices.is_object())
        return;
    _setDataFromServer(platform, prices);
    if (tarvik::hasKey(prices, "floor_prices"))
        _parseAdFloor(prices["floor_prices"]);
    saveTable(receivedPricesKey, received);
}

// The price of a platform goes to the first unit of its pool.
void AdWorthRequestController::_setDataFromServer(Text platform, const json11::Json& answer)
{
    for (const AdShowType showType : pricedShowTypes) {
        const std::string name = getAdshowTypeString(showType);
        // A name that the answer lacks gives a null value and so noPrice, which the next test
        // skips; a price of 0 is accepted.
        const float ecpm = servedPrice(answer[name]);
        if (ecpm < 0)
            continue;
        received[platform + "_" + name] = ecpm;
        const std::vector<AdPoolItem>& items = poolItemsOf(showType);
        if (const auto first = std::ranges::find(items, platform, &AdPoolItem::poolName); first != items.end())
            _setEcpmDataByID(first->adKey, ecpm);
    }
}

void AdWorthRequestController::_parseAdFloor(const json11::Json& floorPrices)
{
    // The reset must come before the loops: a unit of those platforms that is named below then
    // gets a price again, and one that is left out keeps noPrice.
    _checkPlatformAdIsExist();
    for (const char* section : { "banners", "inters", "videos" }) {
        for (const auto& [adKey, value] : floorPrices[section].object_items()) {
            if (const float ecpm = servedPrice(value); ecpm >= 0)
                _setEcpmDataByID(adKey, received[adKey] = ecpm);
        }
    }
}

// The units of these two platforms are used only while the server names a price for them.
void AdWorthRequestController::_checkPlatformAdIsExist()
{
    for (const AdShowType showType : pricedShowTypes) {
        for (const AdPoolItem& item : poolItemsOf(showType)) {
            if (item.poolName == "smaato" || item.poolName == "pangle")
                _setEcpmDataByID(item.adKey, noPrice);
        }
    }
    received.clear();
}

}
