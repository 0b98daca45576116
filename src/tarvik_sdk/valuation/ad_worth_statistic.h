// The index of all configured ad units, and what groups of them have shown and earned. Engine thread only.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"

#include <optional>

namespace ad {

// A third of the units of a show type, by their priority.
enum class AdWorthLevel { Low, Middle, High };

class AdWorthStatistic {
public:
    using Text = const std::string&;

    // What is left out stands for all.
    struct Filter {
        std::optional<AdShowType> showType;
        std::optional<std::string> platform;
        bool withHouseAds = true;
    };

    static AdWorthStatistic* getInstance();

    void clear() { index.clear(); }
    void insertValueToMap(const AdIdInfo& unit) { index[unit.adKey] = unit; }
    const AdIdInfo* getAdIdInfo(Text adKey) const; // Null for an unknown key.
    int getPriority(Text adKey) const; // -1 for an unknown key.
    AdType getAdTypeByAdKey(Text adKey) const;

    int adShow(const Filter& filter) const { return _sumAdShowFromMap(_filte(filter)); }
    float adWorth(const Filter& filter) const;
    int adShow_Max(const Filter& filter) const; // These two tell of the one unit of the highest priority.
    float adWorth_Max(const Filter& filter) const;
    int adShowExceptTarvik(AdShowType showType) const { return adShow({ .showType = showType, .withHouseAds = false }); }

    int adInterstitialShowNum(AdWorthLevel level) const { return _sumAdShowFromMap(interstitialsOf(level)); }
    AdWorthLevel adInterstitialAdWorthLevel(Text adKey) const;

    std::map<int, int> statisticMap() const; // Displays and worth of each unit, under the codes of the daily user report.

private:
    using Units = std::vector<const AdIdInfo*>;

    Units _filte(const Filter& filter) const;
    Units interstitialsOf(AdWorthLevel level) const;
    std::string _maxPrioritySdkId(const Filter& filter) const;
    static int _sumAdShowFromMap(const Units& units);

    std::map<std::string, AdIdInfo> index;
};

}
