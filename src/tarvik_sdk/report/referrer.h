// Reads where a player came from out of an install referrer. Nothing is URL-decoded.
#pragma once

#include <string>

namespace adsource {

// How the deep link of an ad in the social network begins.
inline constexpr char adDeepLinkPrefix[] = "kivgame://social.invalid";

// The value after the first "name=", which may also be the end of a longer key; "" without one.
std::string readUrlParam(const std::string& text, const std::string& name);

// The channel of a store referrer; "" when it names none.
std::string parseGoogleReferrerBoradcast(const std::string& referrer);
std::string parseGoogleReferrerApi(const std::string& referrer);

// Changes nothing unless the referrer is an ad's deep link. Only the form with "creative_name" fills `deeplink`.
void parseFacebookApiReferrer(const std::string& referrer, std::string& subChannelFrom, std::string& subChannelCreative,
    std::string& country, float& price, std::string& campaignId, std::string& deeplink);

}
