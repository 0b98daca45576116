/*
 * Describes where an install came from: it converts the source to and from JSON, ranks it, maps
 * its channel to a platform and shortens its deep link for an event. The ranking depends on the
 * source type, with one exception for Facebook referrers. The platform comes from a table whose
 * row positions double as ChannelPlatform values, so table and enum must change together.
 */
#include "src/tarvik_sdk/attribution/ad_source.h"

#include "src/tarvik_sdk/report/referrer.h"
#include "src/tarvik_sdk/report/report_utils.h"

#include <algorithm>

namespace adsource {

using json11::Json;

namespace {

struct PlatformRow {
    const char* label;
    std::initializer_list<std::string_view> channels;
};

// In the order of ChannelPlatform.
const PlatformRow platformRows[] = {
    { "facebook", { "facebook", "(not%20set)", "apps.social.invalid", "apps.photos.invalid" } },
    { "google", { "GoogleS2S", "google-play", "gclid", "google", "adsplayload", "youtubeads", "Google Ads ACI" } },
    { "push", { "push" } },
    { "unity", { "unityads" } },
    { "ironsource", { "ironsource" } },
    { "chartboost", { "chartboost" } },
    { "vungle", { "vungle" } },
    { "tapjoy", { "tapjoy" } },
    { "applovin", { "applovin", "Applovin" } },
    { "mintegral", { "mintegral" } },
    { "apple_search", { "Apple Search Ads" } },
    { "tiktok", { "Tik Tok For Business" } },
    { "other", {} },
    { "unknown", { "" } },
};

}

// Does no range check, so the value must be one that has a row in the table.
std::string labelOf(ChannelPlatform platform) { return platformRows[static_cast<size_t>(platform)].label; }

AdSource AdSource::fromJson(const Json& json)
{
    // The key "ft" marks a stored source. Without it the other keys are ignored and a default
    // source is returned.
    if (!json.object_items().contains("ft"))
        return {};
    return {
        .fromType = static_cast<AdSourceFromType>(json["ft"].int_value()),
        .channel = json["ch"].string_value(),
        .subChannelFrom = json["scf"].string_value(),
        .subChannelCreative = json["scc"].string_value(),
        .country = json["c"].string_value(),
        .price = static_cast<float>(json["p"].number_value()),
        .campaignId = json["cmpid"].string_value(),
        .deeplink = json["fbdl"].string_value(),
    };
}

Json AdSource::toJson() const
{
    return Json::object { { "ft", static_cast<int>(fromType) }, { "ch", channel }, { "scf", subChannelFrom },
        { "scc", subChannelCreative }, { "c", country }, { "p", price }, { "cmpid", campaignId }, { "fbdl", deeplink } };
}

int AdSource::getPriorityByFromType(AdSourceFromType type)
{
    constexpr int priorities[] = { 4, 2, 1, 1, 6, 3, 5 }; // in the order of AdSourceFromType
    const auto index = static_cast<size_t>(type);
    // fromJson accepts any number as a type, so one beyond the table can arrive here and gets 0,
    // below every listed priority. Index 4 gives 6, the highest.
    return index < std::size(priorities) ? priorities[index] : 0;
}

int AdSource::getPriority() const
{
    // A referrer whose channel is exactly "facebook" ranks like a source from the Facebook API,
    // whichever of the two ways it arrived.
    const bool isReferrer = fromType == AdSourceFromType::Broadcast || fromType == AdSourceFromType::GoogleReferrer;
    return getPriorityByFromType(isReferrer && channel == "facebook" ? AdSourceFromType::FacebookApi : fromType);
}

ChannelPlatform AdSource::getChannelPlatform() const
{
    for (const PlatformRow& row : platformRows) {
        // Compares whole names with case, and the first matching row wins. The row's distance from
        // the start of the table is the enum value: "gclid" stands in the second row and gives 1.
        if (std::ranges::count(row.channels, channel) > 0)
            return static_cast<ChannelPlatform>(&row - platformRows);
    }
    return ChannelPlatform::Other;
}

// What the event carries in other properties is removed first.
std::string AdSource::getProcessedFbDeeplink() const
{
    constexpr size_t longest = 100;
    // The key has to match the one the link uses, or the creative part would not be found in it.
    const std::string creativeKey = deeplink.find("creative_name") != std::string::npos ? "&creative_name=" : "&video=";
    std::string link = deeplink;
    for (const std::string& part : { std::string(adDeepLinkPrefix), creativeKey + subChannelCreative, "pid=" + subChannelFrom }) {
        // Tested before each removal, so a link stops losing parts as soon as it fits, and one of
        // up to 100 characters stays untouched.
        if (link.size() > longest)
            link = deleteSubString(link, part);
    }
    // A link still 120 long is cut to 99, while one of exactly 100 passes whole.
    return link.size() > longest ? link.substr(0, longest - 1) : link;
}

}
