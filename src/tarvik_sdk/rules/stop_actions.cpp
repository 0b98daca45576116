/*
 * Reads the settings of the two actions that hold ads back, and answers whether a show type is
 * paused now. The fixed pause is measured from the time stamps in AdGlobalData, so it needs no
 * timer and ends by itself.
 */
#include "src/tarvik_sdk/rules/stop_actions.h"

#include "platform/base/clock.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/rules/rule_reader.h"

namespace ad {

std::optional<int64_t> millisecondsSinceLastShow(AdShowType showType)
{
    const AdGlobalData* times = AdGlobalData::getInstance();
    // Every show type other than Video gets the time of the last interstitial.
    const int64_t last = showType == AdShowType::Video ? times->_lastVideoShowTimeMs : times->_lastInterstitialShowTimeMs;
    return last > 0 ? std::optional(os::clock::milliseconds() - last) : std::nullopt;
}

AdStopPreloadAction::AdStopPreloadAction(const json11::Json& settings)
{
    for (const json11::Json& adId : settings["adId"].array_items())
        adIds.insert(adId.string_value());
    adTypes
        = RuleReader(settings, "AdBanFixAdTypeMethod").lookUpAll(kStringAdTypeMap, settings["adType"].array_items(), "ad type");
    showTypes = RuleReader(settings, "AdBanFixAdShowTypeMethod")
                    .lookUpAll(kStringAdShowTypeMap, settings["adShowType"].array_items(), "ad show type");
}

AdPauseShowAction::AdPauseShowAction(const json11::Json& settings)
{
    const auto readShowTypes = [&](const RuleReader& method, const char* owner) {
        // Two owners appear in the reports: `method` complains about a missing list, this reader
        // about unknown names. It only looks names up, so it needs no object.
        showTypes = RuleReader({}, owner).lookUpAll(kStringAdShowTypeMap, method.list("showTypes"), "ad show type");
    };
    // If both forms are present, the fixed time wins and the other is not read.
    if (const json11::Json& fixed = settings["pause_show_type_fix_time"]; fixed.is_object()) {
        const RuleReader reader(fixed, "AdPauseFixPageMethod");
        readShowTypes(reader, "AdPauseFixShowTypeMethod");
        // Multiplied in 64 bits, as 3,000,000 seconds would already overflow an int.
        fixedMilliseconds = int64_t { 1000 } * reader.number("duration_seconds", "duration").int_value();
    } else if (const json11::Json& normal = settings["pause_show_type_normal"]; normal.is_object()) {
        readShowTypes(RuleReader(normal, "AdPauseNormalPageMethod"), "AdPauseNormalShowTypeMethod");
    }
}

bool AdPauseShowAction::isShowPaused(AdShowType showType) const
{
    if (!showTypes.contains(showType))
        return false;
    // No fixed time means the normal form, which pauses its types without a limit.
    if (!fixedMilliseconds)
        return true;
    const std::optional<int64_t> sinceLast = millisecondsSinceLastShow(AdShowType::Interstitial);
    // With 30 seconds, a gap of 29,999 ms is paused and one of 30,000 ms is not.
    return showType == AdShowType::Interstitial && sinceLast && *sinceLast < *fixedMilliseconds;
}

}
