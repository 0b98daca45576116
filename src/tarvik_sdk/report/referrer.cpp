/*
 * Finds the channel of an install by trying one sign after another: the utm_source, the beginning
 * of an ad's deep link, known markers anywhere in the text, and last a beginning of "gclid". A
 * deep link can also be taken apart into its campaign values. Both ways read parameters by a plain
 * search for "name=".
 */
#include "src/tarvik_sdk/report/referrer.h"

#include "src/tarvik_sdk/report/report_utils.h"

namespace adsource {

namespace {

struct ChannelMarker {
    const char* text;
    const char* channel;
};

// The first row that is found wins, so the order matters: "adsplayload=CAE&mat_click_id=1" gives
// "mat_click_id".
constexpr ChannelMarker channelMarkers[] = {
    { "mat_click_id", "mat_click_id" },
    { "adsplayload=CAE", "adsplayload" },
    { "campaigntype=a&network=", "campaigntype=a" },
    { "pcampaignid=inline|youtubeads", "youtubeads" },
};

}

std::string readUrlParam(const std::string& text, const std::string& name)
{
    const size_t key = text.find(name + '=');
    if (key == text.npos)
        return {};
    const size_t start = key + name.size() + 1;
    // For "pid" in "a=1&pid=7&x=2" the value starts at 8 and the "&" is at 9, which gives "7".
    // Without a further "&" the length computed from npos reaches past the end, and substr() stops
    // there.
    return text.substr(start, text.find('&', start) - start);
}

std::string parseGoogleReferrerBoradcast(const std::string& referrer)
{
    if (std::string source = readUrlParam(referrer, "utm_source"); !source.empty())
        return source;
    if (referrer.starts_with(adDeepLinkPrefix))
        return "facebook";
    for (const ChannelMarker& marker : channelMarkers) {
        if (referrer.find(marker.text) != referrer.npos)
            return marker.channel;
    }
    return referrer.starts_with("gclid") ? "gclid" : "";
}

std::string parseGoogleReferrerApi(const std::string& referrer) { return parseGoogleReferrerBoradcast(referrer); }

void parseFacebookApiReferrer(const std::string& referrer, std::string& subChannelFrom, std::string& subChannelCreative,
    std::string& country, float& price, std::string& campaignId, std::string& deeplink)
{
    if (!referrer.starts_with(adDeepLinkPrefix))
        return;
    // The two forms of the link name their values differently: "creative_name" goes with "ecpm",
    // "video" with "price". A text parameter that is missing empties its output.
    const bool namesCreative = referrer.find("creative_name") != referrer.npos;
    subChannelFrom = readUrlParam(referrer, "pid");
    subChannelCreative = readUrlParam(referrer, namesCreative ? "creative_name" : "video");
    country = readUrlParam(referrer, "country");
    price = string2Float(readUrlParam(referrer, namesCreative ? "ecpm" : "price"));
    campaignId = readUrlParam(referrer, "campaign_id");
    if (namesCreative)
        deeplink = referrer;
}

}
