// One answer to the question where the installation came from.
#pragma once

#include "platform/base/json.h"

#include <string>

namespace adsource {

enum class AdSourceFromType {
    FacebookApi = 0,
    S2S = 1,
    Broadcast = 2, // only a priority to compare with: a broadcast is recorded as GoogleReferrer
    GoogleReferrer = 3,
    GoogleS2S = 4,
    Adjust = 5,
    FacebookContentProvider = 6,
    None = 99,
};

enum class ChannelPlatform {
    Facebook,
    Google,
    Push,
    Unity,
    IronSource,
    Chartboost,
    Vungle,
    Tapjoy,
    Applovin,
    Mintegral,
    AppleSearch,
    Tiktok,
    Other,
    Unknown,
};

std::string labelOf(ChannelPlatform platform); // as the ad configuration names it

struct AdSource {
    static AdSource fromJson(const json11::Json& json); // of type None unless it is an object with "ft"
    json11::Json toJson() const;

    static int getPriorityByFromType(AdSourceFromType type);
    int getPriority() const; // the higher, the more it is believed
    ChannelPlatform getChannelPlatform() const;
    std::string getProcessedFbDeeplink() const; // shortened to at most 100 characters

    bool operator==(const AdSource&) const = default;

    AdSourceFromType fromType = AdSourceFromType::None;
    std::string channel;
    std::string subChannelFrom;
    std::string subChannelCreative;
    std::string country;
    float price = 0;
    std::string campaignId;
    std::string deeplink;
};

}
