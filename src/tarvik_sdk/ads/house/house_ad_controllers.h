// The owners of the house-ad lists. A list is asked for as soon as the device's id is known.
#pragma once

#include "src/tarvik_sdk/ads/house/tarvik_ad.h"

// The lists for interstitials, by position. Position "0" stands in for any that has none.
class TarvikAdController {
public:
    static TarvikAdController* getInstance();

    void init(const std::map<std::string, std::string>& placementsByPosition);
    void addAdInit(const std::string& position, const std::string& placementId); // The first list of a position stays.
    void firstRequestAdMap(const std::string& deviceId);

    TarvikInterstitialAd* getTarvikInterstitialAd(const std::string& position) const;
    bool isHasAd(const std::string& position) const;
    void showAdForPosition(const std::string& position) const;
    void clickAdForPosition(const std::string& position) const;
    void closeAdForPosition(const std::string& position) const;

    static std::vector<std::string> getInstalledAdArray(); // Of all games that were ever promoted.

private:
    std::map<std::string, std::unique_ptr<TarvikInterstitialAd>> lists;
};

// Owns the list of a single placement, which init() names.
class HouseAdHolder {
public:
    void init(const std::string& placementId);
    void firstRequestAd(const std::string& deviceId);
    TarvikAd* getTarvikAd() const { return list.get(); }

protected:
    std::unique_ptr<TarvikAd> list;
    int index = -1;
};

class TarvikTableViewAdController : public HouseAdHolder {
public:
    static TarvikTableViewAdController* getInstance();
};

// For a single icon that shows one game of the list after another.
class TarvikIconAdController : public HouseAdHolder {
public:
    static TarvikIconAdController* getInstance();

    IconPloxPathData getNextIconPath();
    int getCurShowAdIndex() const { return index; }
    std::optional<HouseAdResources> getAdResData() const { return list ? list->getAdResData(index) : std::nullopt; }
    void showAd() const;
    void clickAd() const;
};
