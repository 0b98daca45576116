/*
 * Keeps the list of promoted games for a placement, fetches their bundles and reports what the
 * player does with them. The constructor restores the stored list, so ads can be shown before the
 * server answers. An answer to requestAdArray() replaces the list if its status is 1, and in
 * either case the list is saved and missing bundles are downloaded. Resources and icons are
 * reached through unpackedBundle(), which only lets a bundle through whose folder exists. Indices
 * refer to the current list and lose their meaning when a new one arrives.
 */
#include "src/tarvik_sdk/ads/house/tarvik_ad.h"

#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/ads/house/house_ad_controllers.h"
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/tools/file_names.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

#include <algorithm>
#include <fmt/core.h>

using json11::Json;

namespace {

constexpr int reportResends = 3, secondsToResend = 5;

void sendReport(NET_ACT act, const std::string& payload)
{
    TarvikNet::getInstance()->sendHttp(act, payload, {}, reportResends, secondsToResend);
}

}

TarvikAd::TarvikAd(std::string placement) : placementId(std::move(placement))
{
    // Each entry is an array of package, ad id and bundle, in the order in which save() writes
    // them. A missing part becomes an empty string.
    const Json stored = kivcore::parseJson(TarvikFile::getInstance()->getAdDataArrayString(placementId));
    for (const Json& entry : stored.array_items())
        entries.push_back({ entry[0].string_value(), entry[1].string_value(), entry[2].string_value() });
}

void TarvikAd::save() const
{
    Json::array stored;
    for (const Entry& entry : entries)
        stored.push_back(Json::array { entry.package, entry.adId, entry.bundle });
    TarvikFile::getInstance()->setAdDataArrayString(placementId, Json(stored).dump());
}

std::string TarvikAd::getAdPlacementIdSavedAll() const
{
    std::string ids;
    for (const Entry& entry : entries)
        ids += ',' + entry.adId;
    return entries.empty() ? "0" : ids;
}

// --- The list ---------------------------------------------------------------------------------------------------------

void TarvikAd::requestAdArray(const std::string& newDeviceId)
{
    constexpr int tooLittleMemory = 2700; // megabytes
    // Kept even if no request follows, since the reports for a stored list carry it too.
    deviceId = newDeviceId;
    // With 2700 or less the stored list stays in use, but it is neither renewed nor are its
    // missing bundles downloaded.
    if (TarvikPlatform::getTotalMemory() <= tooLittleMemory)
        return;
    const std::string request = payload({ { "screen", TarvikPlatform::getScreenOrientation() },
        { "adPList", TarvikAdController::getInstalledAdArray() }, { "sdkVersion", 2 } });
    TarvikNet::getInstance()->sendHttp(
        NET_ACT::HouseAdList, request, lifetime.guard([this](const std::string& body) { takeAnswer(body); }), 1, secondsToResend);
}

void TarvikAd::takeAnswer(const std::string& body)
{
    // Any other status leaves the old entries as they are. The data member is itself an encoded
    // string, so it is decoded and then parsed a second time.
    if (const Json answer = kivcore::parseJson(body); answer["status"] == 1)
        takeList(kivcore::parseJson(tarvik::decodePayload(answer["data"].string_value())));
    save();
    startDownloadTask();
}

void TarvikAd::takeList(const Json& games)
{
    constexpr int showsOfEachGame = 2;
    entries.clear();
    std::string adIds;
    for (const Json& game : games.array_items()) {
        const Entry entry { game["productId"].string_value(), game["adsId"].string_value(), game["Path"].string_value() };
        // Recorded before the installed games are skipped, because getInstalledAdArray() looks for
        // installed games in this very set.
        TarvikFile::getInstance()->addAdPackage(entry.package);
        if (TarvikPlatform::isInstalledApp(entry.package))
            continue;
        adIds += ',' + entry.adId;
        // Games a and b become a, a, b, b, so closing an ad leads to the same game once more
        // before the next one. The reported ids name each game once: ",a,b".
        entries.insert(entries.end(), showsOfEachGame, entry);
    }
    // An empty list from the server is reported with no ids, a null value not at all.
    if (!games.is_null())
        ad::reports().onGetInternalAdConfig(placementId, adIds);
}

// --- Bundles ----------------------------------------------------------------------------------------------------------

std::optional<BundleFolder> TarvikAd::unpackedBundle(int index)
{
    const auto bundle = has(index) ? BundleFolder::of(entries[index].bundle) : std::nullopt;
    // The check reads every file, so it is made once for each folder name in the life of this
    // list. It comes before exists() because it may remove the folder.
    if (bundle && checkedBundles.insert(bundle->name()).second)
        bundle->removeIfDamaged();
    if (!bundle || !bundle->exists())
        return {};
    // From here on the entry holds the folder's name instead of the archive's address. The list is
    // only written when that changes something.
    if (std::exchange(entries[index].bundle, bundle->name()) != bundle->name())
        save();
    return bundle;
}

void TarvikAd::startDownloadTask()
{
    for (int i = 0; i < getAdMaxNum(); ++i) {
        const auto bundle = BundleFolder::of(entries[i].bundle);
        // unpackedBundle() is called for its effect as well, as it turns the addresses of finished
        // bundles into names. An entry that holds a mere name has no address to download from.
        if (bundle && !unpackedBundle(i) && tarvik::isPath(entries[i].bundle))
            download(entries[i], *bundle);
    }
}

void TarvikAd::download(const Entry& entry, const BundleFolder& bundle)
{
    // The bundle and the ad id are captured by value, since a new list may replace the entries
    // before the download ends. The guard ties the callback, which uses this object, to the
    // object's lifetime.
    TarvikNet::getInstance()->downloadFile(
        entry.bundle, bundle.archivePath(), lifetime.guard([this, bundle, adId = entry.adId](const std::string& status) {
            // Both entries of a game can start a download. Whichever ends second finds the folder
            // in place, and neither unpacks nor reports again.
            if (status == "DOWNLOAD_SCUESS" && !bundle.exists() && bundle.unpack())
                ad::reports().onDownloadInternalAd(placementId, adId);
        }));
}

std::optional<HouseAdResources> TarvikAd::getAdResData(int index)
{
    const auto bundle = unpackedBundle(index);
    return bundle ? bundle->resources() : std::nullopt;
}

IconPloxPathData TarvikAd::getIconPloxPath(int index)
{
    const auto bundle = unpackedBundle(index);
    return bundle ? bundle->icon(index) : IconPloxPathData();
}

std::vector<IconPloxPathData> TarvikAd::getIconPloxPathArray()
{
    std::vector<IconPloxPathData> icons;
    for (int i = 0; i < getAdMaxNum(); ++i) {
        const IconPloxPathData icon = getIconPloxPath(i);
        // The entries of one game share a scene file, and the first index wins: a, a, b, b gives
        // icons with the indices 0 and 2.
        if (icon.adIndex >= 0 && std::ranges::count(icons, icon.sceneFile, &IconPloxPathData::sceneFile) == 0)
            icons.push_back(icon);
    }
    return icons;
}

std::optional<HouseAdResources> TarvikInterstitialAd::getValidAdResData()
{
    // The current ad is tried first, and the index only moves if that one fails. With 4 entries
    // and index 2 the order is 2, 3, 0, 1. An index beyond a list that has become shorter gives
    // nothing and goes on at 0.
    auto resources = getAdResData(showIndex);
    for (int tries = 1; !resources && tries < getAdMaxNum(); ++tries)
        resources = getAdResData(showIndex = indexAfter(showIndex));
    return resources;
}

// --- Reports ----------------------------------------------------------------------------------------------------------

std::string TarvikAd::payload(Json::object members) const
{
    // insert() does not replace a key that is present, so a member given by the caller would win
    // over a common one of the same name.
    members.insert({
        { "placementId", placementId },
        { "country", TarvikPlatform::getCountryCode() },
        { "lan", TarvikUserData::getCurrentLanguageCode() },
        { "DeviceID", deviceId },
        { "launchDay", tarvik::dayOfUse() },
        { "maxLevel", TarvikFile::getInstance()->getMaxLevel() },
    });
    return tarvik::encodeWithRandomFillers(Json(members).dump());
}

void TarvikAd::showAd(int index) const
{
    if (has(index))
        sendReport(NET_ACT::HouseAdShown, payload({ { "cmd", "Impressions" }, { "adsId", entries[index].adId } }));
}

void TarvikAd::clickAd(int index) const
{
    if (!has(index))
        return;
    const Entry& entry = entries[index];
    const auto escaped = UrlEncodeHelper::url_encode;
    sendReport(NET_ACT::HouseAdClicked, payload({ { "cmd", "Click" }, { "adsId", entry.adId } }));
    // This report is a query string instead of an encoded JSON payload, so the ids and the package
    // name are escaped to keep characters such as & from splitting it.
    sendReport(NET_ACT::HouseAdTracking,
        fmt::format("dd={}&placementId={}&adsId={}&pn={}&lan={}&country={}&launchDay={}&maxLevel={}",
            tarvik::encodeWithRandomFillers(deviceId), escaped(placementId), escaped(entry.adId), escaped(entry.package),
            TarvikUserData::getCurrentLanguageCode(), TarvikPlatform::getCountryCode(), tarvik::dayOfUse(),
            TarvikFile::getInstance()->getMaxLevel()));
    // Comes last because the store page can take the player out of the app, and the reports should
    // be handed over by then.
    TarvikPlatform::showMarketForTarvik(entry.package);
}
