/*
 * Owns the house-ad lists and passes show, click and close calls on to the entry that is current
 * in the chosen list. A list loads its stored entries when it is made, and asks the server at once
 * if a device id is already stored. Otherwise the request waits for firstRequestAdMap() or
 * firstRequestAd(), which bring the id. For interstitials the list itself remembers the current
 * entry, while the icon controller keeps its own index.
 */
#include "src/tarvik_sdk/ads/house/house_ad_controllers.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace {

constexpr char defaultPosition[] = "0";

void requestIfDeviceIsKnown(TarvikAd& list)
{
    if (const std::string deviceId = TarvikFile::getInstance()->getDeviceId(); !deviceId.empty())
        list.requestAdArray(deviceId);
}

}

TarvikAdController* TarvikAdController::getInstance() { return os::singleton<TarvikAdController>(); }

void TarvikAdController::init(const std::map<std::string, std::string>& placementsByPosition)
{
    SDK_ASSERT(placementsByPosition.contains(defaultPosition), "缺少0位置默认字段", AssertLevel::Dialog);
    for (const auto& [position, placementId] : placementsByPosition)
        addAdInit(position, placementId);
}

void TarvikAdController::addAdInit(const std::string& position, const std::string& placementId)
{
    // A second list for the same position would destroy the first one, together with its show
    // index and the pointers handed out to it.
    if (!lists.contains(position))
        requestIfDeviceIsKnown(*(lists[position] = std::make_unique<TarvikInterstitialAd>(placementId)));
}

void TarvikAdController::firstRequestAdMap(const std::string& deviceId)
{
    if (deviceId.empty())
        return;
    // Stored before the requests, so that a list made later finds the id by itself in
    // requestIfDeviceIsKnown().
    TarvikFile::getInstance()->setDeviceId(deviceId);
    for (const auto& [position, list] : lists)
        list->requestAdArray(deviceId);
}

TarvikInterstitialAd* TarvikAdController::getTarvikInterstitialAd(const std::string& position) const
{
    // An unknown position falls back to "0". If that has no list either, the result is null, which
    // the callers below check for.
    const auto found = lists.find(lists.contains(position) ? position : defaultPosition);
    return found == lists.end() ? nullptr : found->second.get();
}

bool TarvikAdController::isHasAd(const std::string& position) const
{
    TarvikInterstitialAd* list = getTarvikInterstitialAd(position);
    // This can move the list's show index on to an ad with a complete bundle, so asking here first
    // makes showAdForPosition() report that ad.
    return list && list->getValidAdResData();
}

void TarvikAdController::showAdForPosition(const std::string& position) const
{
    if (const TarvikInterstitialAd* list = getTarvikInterstitialAd(position))
        list->showAd(list->getCurShowAdIndex());
}

void TarvikAdController::clickAdForPosition(const std::string& position) const
{
    if (const TarvikInterstitialAd* list = getTarvikInterstitialAd(position))
        list->clickAd(list->getCurShowAdIndex());
}

void TarvikAdController::closeAdForPosition(const std::string& position) const
{
    // Moves the show index on, so the show and click calls for an ad must come before its close.
    if (TarvikInterstitialAd* list = getTarvikInterstitialAd(position))
        list->closeAd();
}

std::vector<std::string> TarvikAdController::getInstalledAdArray()
{
    const json11::Json promoted = kivcore::parseJson(TarvikFile::getInstance()->getAdPackageSet());
    std::vector<std::string> installed;
    for (const json11::Json& package : promoted.array_items()) {
        if (TarvikPlatform::isInstalledApp(package.string_value()))
            installed.push_back(package.string_value());
    }
    return installed;
}

void HouseAdHolder::init(const std::string& placementId)
{
    // Before the first entry: getNextIconPath() then starts at 0, and a show or click before that
    // is ignored as outside the list.
    index = -1;
    list = std::make_unique<TarvikAd>(placementId);
    requestIfDeviceIsKnown(*list);
}

void HouseAdHolder::firstRequestAd(const std::string& deviceId)
{
    if (!list || deviceId.empty())
        return;
    TarvikFile::getInstance()->setDeviceId(deviceId);
    list->requestAdArray(deviceId);
}

TarvikTableViewAdController* TarvikTableViewAdController::getInstance() { return os::singleton<TarvikTableViewAdController>(); }

TarvikIconAdController* TarvikIconAdController::getInstance() { return os::singleton<TarvikIconAdController>(); }

IconPloxPathData TarvikIconAdController::getNextIconPath()
{
    IconPloxPathData icon;
    // One round at most, so a list without usable icons ends the loop. With no entries the body
    // never runs, which also keeps the modulo from dividing by zero. With 4 entries, index 3 is
    // followed by 0.
    for (int tries = 0; list && icon.adIndex < 0 && tries < list->getAdMaxNum(); ++tries) {
        index = (index + 1) % list->getAdMaxNum();
        icon = list->getIconPloxPath(index);
    }
    return icon;
}

void TarvikIconAdController::showAd() const
{
    if (list)
        list->showAd(index);
}

void TarvikIconAdController::clickAd() const
{
    if (list)
        list->clickAd(index);
}
