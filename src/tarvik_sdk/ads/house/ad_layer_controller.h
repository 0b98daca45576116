// Opens a house ad over the game: loads its bundle, builds its layer, and reports what the player does with it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/tarvik_sdk/ads/house/tarvik_ad.h"
#include "src/tarvik_sdk/core/timer.h"

namespace ad {
class AdAdapterTarvik;
}

class KivAdLayerController {
public:
    static KivAdLayerController* getInstance();

    // Without a unit, the game itself is told that an ad opens and closes.
    void openInterstitialAdLayer(TarvikAd* list, int index, ad::AdAdapterTarvik* unit);
    void openCallbackAdLayer(const std::string& position);
    void openIconAdLayer();
    void openTableViewAdLayer(int iconNumber);
    void changeInterstitialAdIndexLayer(int index); // Also while another ad of the list is open.

    bool isOpenOrOpening() const { return layer || opening.isPending(); }
    TarvikAd* getTarvikAd() const { return list; }
    int getCurAdIndex() const { return index; }

    void clickInterstitial();
    void closeInterstitial();

private:
    void open();
    void showInterstitial();
    void giveUp();
    void removeLayer();
    void cacheAdRes() const;
    void removeAdRes();

    vestra::Watched<TarvikAd> list;
    int index = 0;
    ad::AdAdapterTarvik* unit = nullptr;
    std::optional<HouseAdResources> resources; // While they are loaded.
    vestra::Weak<vestra::Node> layer;
    tarvik::Timer opening { "openInterstitialAdLayer" };
};
