#include "src/tarvik_sdk/conversion/admob_network.h"

#include "platform/base/singleton.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/conversion/campaign_countries.h"
#include "src/tarvik_sdk/report/http_call.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"

#include <fmt/core.h>

namespace {

// The servers that tell the time and the public address. The second is asked when the first fails.
constexpr struct {
    const char *host, *path, *ipKey, *timeKey;
} timeSources[] = {
    { "time_and_ip", "/api/ip", "client_ip", "unixtime" },
    { "ad_tracking", "/ad-tracking/getip.php", "ip", "time" },
};

constexpr char noTimeError[] = "[err 5]: ip time";

AdMobResponseEvent failedConversion(std::string message) { return { .errorMessage = std::move(message) }; }

std::vector<std::string> filledPieces(const std::string& text, const char* separator)
{
    std::vector<std::string> pieces = split1(text, separator);
    std::erase(pieces, "");
    return pieces;
}

// A structured campaign name has eight pieces between underscores, and the first one holds the country. The price is the
// number between the two "@" times the number between the two "&".
AdMobResponseEvent attributedTo(const std::string& campaign, int64_t customerId)
{
    AdMobResponseEvent result { .resultType = S2SRESULT_TYPE::Attributed, .channel = "GoogleS2S", .subchannel = campaign };
    const auto pieces = filledPieces(campaign, "_"), first = filledPieces(campaign, "@"), second = filledPieces(campaign, "&");
    if (pieces.size() == 8 && first.size() == 3 && second.size() == 3) {
        result.material = std::to_string(customerId);
        result.country = countryCodeOf(pieces[0].substr(1));
        result.price = string2Float(first[1]) * string2Float(second[1]);
    }
    return result;
}

}

std::string AdMobRequestEvent::GetEventName() const
{
    constexpr const char* names[] = { "", "first_open", "in_app_purchase", "view_item_list", "view_item", "add_to_cart",
        "session_start", "view_search_results", "ecommerce_purchase" };
    const auto index = static_cast<size_t>(type);
    return index < std::size(names) ? names[index] : customName;
}

AdMobResponseEvent AdMobResponseEvent::decode(int status, const std::string& body)
{
    if (status != tarvik::statusOk)
        return failedConversion("[err 4]:" + body);
    const json11::Json answer = kivcore::parseJson(body);
    const json11::Json& events = answer["ad_events"];
    if (answer.is_null())
        return failedConversion("[err 3]: no Response data");
    if (!events.is_array())
        return failedConversion("[err 7]:" + body);
    if (events.array_items().empty()) {
        if (answer["errors"].array_items().empty() && answer["attributed"] == json11::Json(false))
            return { .resultType = S2SRESULT_TYPE::NotAttributed };
        return failedConversion("[err 6]:" + body);
    }
    const json11::Json& event = events.array_items().front();
    if (!event.is_object())
        return failedConversion("[err 1]:" + body);
    if (event["campaign_name"].string_value().empty())
        return failedConversion("[err 2]:");
    return attributedTo(event["campaign_name"].string_value(), os::toInt<int64_t>(event["external_customer_id"].number_value()));
}

AdMobNetWork* AdMobNetWork::getInstance(Text devToken, Text linkId)
{
    return os::singleton<AdMobNetWork>([&] { return new AdMobNetWork(devToken, linkId); });
}

void AdMobNetWork::SendAdMobEvent(
    const AdMobRequestEvent& event, Text appVersion, Text osVersion, Text rdid, AdMobCallback callback)
{
    GetUnixTimeAndIP({ event, appVersion, osVersion, rdid, std::move(callback) }, 0);
}

void AdMobNetWork::GetUnixTimeAndIP(const Pending& pending, size_t source)
{
    if (source == std::size(timeSources))
        return pending.callback(failedConversion(noTimeError));
    const tarvik::HttpCall call { .url
        = TarvikAppConfig::getInstance()->getHost(timeSources[source].host) + timeSources[source].path };
    call.send(lifetime.guard([this, pending, source](int status, Text body) {
        if (status == tarvik::statusOk)
            PaseTimeSeverData(pending, source, body);
        else
            GetUnixTimeAndIP(pending, source + 1);
    }));
}

void AdMobNetWork::PaseTimeSeverData(const Pending& pending, size_t source, Text body)
{
    const json11::Json answer = kivcore::parseJson(body);
    if (answer.is_null())
        return pending.callback(failedConversion(noTimeError));
    const int time = answer[timeSources[source].timeKey].int_value();
    kivAnalytics::KivGoogleAnalytics::getInstance()->onGotIPAndServerTime(answer[timeSources[source].ipKey].string_value(), time);
    const tarvik::HttpCall call { .url = urlOf(pending, time), .body = "" };
    call.send(
        lifetime.guard([pending](int status, Text result) { pending.callback(AdMobResponseEvent::decode(status, result)); }));
}

std::string AdMobNetWork::urlOf(const Pending& pending, int serverTime) const
{
    constexpr auto encoded = UrlEncodeHelper::url_encode;
    const AdMobRequestEvent& event = pending.event;
    std::string url = TarvikAppConfig::getInstance()->getHost("conversion");
    url += fmt::format("/pagead/conversion/app/1.0?dev_token={}&link_id={}", encoded(devToken), encoded(linkId));
    url += event.type == S2SEVENT_TYPE::Custom ? "&&app_event_type=custom&app_event_name=" : "&app_event_type=";
    url += fmt::format(
        "{0}&rdid={1}&id_type=advertisingid&lat=0&app_version={2}&os_version={3}&sdk_version={2}&timestamp={4}.123456",
        encoded(event.GetEventName()), encoded(pending.rdid), encoded(pending.appVersion), encoded(pending.osVersion),
        serverTime);
    if (event.type == S2SEVENT_TYPE::InAppPurchase)
        url += fmt::format("&value={:.4f}&currency_code=USD", event.value);
    return url;
}
