// Turns one section of the ad configuration ("banners", "interstitials" or "videos") into pools, bidders and pages.
// What is faulty is reported and left out; the rest is read.
#pragma once

#include "src/tarvik_sdk/ads/loading/ad_page.h"

#include <limits>

namespace ad {

struct AdSection {
    std::vector<AdPoolItem> poolItems; // The highest position first; equal ones in the order of the pools' names.
    AdPools pools;
    AdBidders bidders;
    std::map<std::string, AdPage> pages;
    int minPageLevel = std::numeric_limits<int>::max();
};

class AdUtilsReader {
public:
    static void indexUnits(const json11::Json& configuration); // tells the valuation of the units of all sections
    static AdSection read(AdShowType showType, const json11::Json& section);

private:
    explicit AdUtilsReader(AdShowType showType);

    bool isLeftOut(const std::string& network) const { return isOtherMusicPlaying && network == "ironsource"; }
    void readPool(const std::string& name, const json11::Json& entry);
    void readBidders(const std::string& network, const json11::Json& priorities);
    void readPage(const std::string& name, const json11::Json& entry);

    const AdShowType showType;
    const bool isOtherMusicPlaying;
    AdSection result;
};

}
