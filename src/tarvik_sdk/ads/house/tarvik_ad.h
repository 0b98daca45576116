// The house ads of one placement: our other games, as the house-ad server lists them. The list is stored, the bundles are
// downloaded, and impressions and clicks are reported. An index outside the list does nothing and gives nothing.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/ads/house/bundle_folder.h"

#include <set>

class TarvikAd : public vestra::Watchable {
public:
    explicit TarvikAd(std::string placementId);
    virtual ~TarvikAd() = default;

    void requestAdArray(const std::string& deviceId);

    int getAdMaxNum() const { return static_cast<int>(entries.size()); }
    const std::string& getAdPlacementId() const { return placementId; }
    std::string getAdPlacementIdByMapIndex(int index) const { return has(index) ? entries[index].adId : "0"; }
    std::string getAdPlacementIdSavedAll() const; // ",a,a,b", or "0".

    std::optional<HouseAdResources> getAdResData(int index);
    IconPloxPathData getIconPloxPath(int index);
    std::vector<IconPloxPathData> getIconPloxPathArray(); // One for each game.

    void showAd(int index) const;
    void clickAd(int index) const; // Also opens the game's store page.
    virtual void closeAd() { }

protected:
    int indexAfter(int index) const { return index + 1 < getAdMaxNum() ? index + 1 : 0; }

private:
    struct Entry {
        std::string package, adId;
        std::string bundle; // The archive's address, until it is unpacked; then the folder's name.
    };

    bool has(int index) const { return index >= 0 && index < getAdMaxNum(); }
    void takeAnswer(const std::string& body);
    void takeList(const json11::Json& games);
    void save() const;
    std::optional<BundleFolder> unpackedBundle(int index);
    void startDownloadTask();
    void download(const Entry& entry, const BundleFolder& bundle);
    std::string payload(json11::Json::object members) const;

    const std::string placementId;
    std::string deviceId;
    std::vector<Entry> entries;
    std::set<std::string> checkedBundles;
    vestra::Lifetime lifetime;
};

// Remembers which of its ads is next.
class TarvikInterstitialAd : public TarvikAd {
public:
    using TarvikAd::TarvikAd;

    std::optional<HouseAdResources> getValidAdResData(); // Moves on past ads whose bundle is not complete.
    int getCurShowAdIndex() const { return showIndex; }
    void closeAd() override { showIndex = indexAfter(showIndex); }

private:
    int showIndex = 0;
};
