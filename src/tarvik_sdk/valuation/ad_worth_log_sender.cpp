/*
 * Builds small JSON objects from what happens and keeps them in a queue in memory. The methods for
 * the single cases pass their fields to _addOneLog, which adds the kind and cuts the queue to its
 * limit. What must survive a restart, namely the registration flag, the last country and the
 * running index, is kept in the user defaults.
 */
#include "src/tarvik_sdk/valuation/ad_worth_log_sender.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/attribution/ad_source.h"
#include "src/tarvik_sdk/report/http_call.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad {

namespace {

constexpr char registrationLoggedKey[] = "adwls_w10";
constexpr char logIndexKey[] = "adwls_w11";
constexpr char loggedCountryKey[] = "adwls_w12";

}

AdWorthLogSender* AdWorthLogSender::getInstance() { return os::singleton<AdWorthLogSender>(); }

void AdWorthLogSender::_registUser()
{
    constexpr int sdkVersion = 4;
    if (userDefaults().getBoolForKey(registrationLoggedKey))
        return;
    _addOneLog(Kind::Registration,
        { { "first_ver", TarvikUserData::getFirstAppVersion() }, { "first_login_time", TarvikUserData::getFirstLaunchSec() },
            { "sdk_ver", sdkVersion } });
    userDefaults().setBoolForKey(registrationLoggedKey, true);
}

void AdWorthLogSender::onAdWorthCountryGot(Text country)
{
    // An empty country skips the comparison, so it is recorded at each call; a known one is
    // recorded only when it changes.
    if (!country.empty() && country == userDefaults().getStringForKey(loggedCountryKey))
        return;
    _addOneLog(Kind::Country, { { "country", country } });
    userDefaults().setStringForKey(loggedCountryKey, country);
}

void AdWorthLogSender::onAdSourceGot(Text api, const adsource::AdSource& source)
{
    _addOneLog(Kind::Source,
        { { "api", api }, { "channel", source.channel }, { "sub_channel_from", source.subChannelFrom },
            { "sub_channel_creative", source.subChannelCreative }, { "country", source.country }, { "price", source.price },
            { "info", "" } });
}

void AdWorthLogSender::onAdLoadFailed(Text adId, bool flag, Text message)
{
    _addOneLog(Kind::LoadResult, { { "ad_id", adId }, { "result", flag ? 2 : 3 }, { "err_msg", message } });
}

int AdWorthLogSender::_logIndex()
{
    // The index starts again at 0 after this value, so adding one cannot overflow an int:
    // 2147483644 gives 2147483645, and the call after that gives 0.
    constexpr int lastIndex = 2147483645;
    const int previous = userDefaults().getIntegerForKey(logIndexKey);
    const int index = previous < lastIndex ? previous + 1 : 0;
    userDefaults().setIntegerForKey(logIndexKey, index);
    return index;
}

void AdWorthLogSender::_postDataToServer(Text url, Text body, std::function<void(bool)> done)
{
    // A good status is not enough: the body must be exactly "ok" for the data to count as
    // accepted.
    tarvik::HttpCall { url, body }.send([done](int status, Text answer) { done(status == tarvik::statusOk && answer == "ok"); });
}

void AdWorthLogSender::_addOneLog(Kind kind, json11::Json::object record)
{
    record["id"] = static_cast<int>(kind);
    queue.emplace_back(std::move(record));
    if (queue.size() > keptRecords)
        queue.pop_front();
}

}
