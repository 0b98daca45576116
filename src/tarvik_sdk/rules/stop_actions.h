// The two actions that hold ads back.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/ads/ad_types.h"

#include <optional>
#include <set>

namespace ad {

// Since the last interstitial or the last video. Nothing before the first one of this run.
std::optional<int64_t> millisecondsSinceLastShow(AdShowType showType);

// "StopPreload" forbids requests by ad key, by ad type or by show type.
class AdStopPreloadAction {
public:
    explicit AdStopPreloadAction(const json11::Json& settings);

    bool isStopPreload(AdShowType showType, AdType adType, const std::string& adId) const
    {
        return adIds.contains(adId) || adTypes.contains(adType) || showTypes.contains(showType);
    }

private:
    std::set<std::string> adIds;
    std::set<AdType> adTypes;
    std::set<AdShowType> showTypes;
};

// "PauseShow" pauses show types for as long as it is active, or interstitials for a fixed time after each one.
class AdPauseShowAction {
public:
    explicit AdPauseShowAction(const json11::Json& settings);

    bool isShowPaused(AdShowType showType) const;

private:
    std::set<AdShowType> showTypes;
    std::optional<int64_t> fixedMilliseconds;
};

}
