/*
 * Keeps two stored lists, session times and revenues by time, and takes a record out when the
 * service has answered its request with statusOk. SaveActData() supplies the three ids without
 * which nothing goes out. Sessions are sent as they happen and again by scanUnityEventLogSend().
 * The worth of shown ads is first added up in the user defaults; a timer then turns the sum into a
 * record and sends the oldest one. Both kinds of event leave through send().
 */
#include "src/tarvik_sdk/conversion/unity_event_manager.h"

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/conversion/idfa_tool.h"
#include "src/tarvik_sdk/report/http_call.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"

#include <algorithm>
#include <fmt/core.h>

using tarvik::userDefaults;

namespace {

constexpr char campaignIdKey[] = "UnityEventsSaveKey_CampaignId";
constexpr char gamerIdKey[] = "UnityEventsSaveKey_GameRid";
constexpr char gameIdKey[] = "UnityEventsSaveKey_GameId";
// reportSession() in tarvik_sdk.cpp reads this key by its literal text, so the two must stay the
// same.
constexpr char installTimeKey[] = "UnityEventsSaveKey_InstallTime";
constexpr char sessionsKey[] = "UnityEventsSaveKey_SessionTsLog";
constexpr char revenuesKey[] = "UnityEventsSaveKey_AdRevenueTsLog";
constexpr char worthSumKey[] = "UnityEventsSaveKey_AdRevenueEcmpCount";
constexpr char lastRevenueTimeKey[] = "UnityEventsSaveKey_AdRevenueOldTime";

bool cameFromUnityAds() { return tarvik::services().attribution->getCurrentChannel() == "unityads"; }

// The fields that session events and revenue events have in common.
SessionEvent_st eventAt(int64_t time)
{
    // Just the time comes from the caller. An event that is sent again therefore carries the
    // advertising id and the install time known now, not those of its first attempt.
    return {
        .advertisingId = IDFATool::getIDFAForUnity(),
        .trackingEnabled = 1,
        .platform = "android",
        .storeId = TarvikPlatform::getPackageName(),
        .ts = time,
        .installTs = userDefaults().getIntegerForKey(installTimeKey),
        .wasConversionAttributed = 1,
    };
}

}

UnityEventManager* UnityEventManager::GetUnityEventManager() { return os::singleton<UnityEventManager>(); }

UnityEventManager::UnityEventManager()
    : campaignId(userDefaults().getStringForKey(campaignIdKey))
    , gamerId(userDefaults().getStringForKey(gamerIdKey))
    , gameId(userDefaults().getStringForKey(gameIdKey))
    , sessions(split1(userDefaults().getStringForKey(sessionsKey), "*"))
{
    // The stored text ends with the separator, as in "100*200*", so splitting it can leave an
    // empty piece that is no session.
    std::erase(sessions, "");
    const json11::Json stored = kivcore::parseJson(userDefaults().getStringForKey(revenuesKey));
    for (const json11::Json& record : stored.array_items())
        revenues[record[0].int_value()] = static_cast<float>(record[1].number_value());
}

void UnityEventManager::SaveActData(Text newCampaignId, Text newGamerId, Text newGameId, int installTime)
{
    // Each assignment inside a call sets the member as well as the store, so hasIds() can hold
    // from here on and also after a restart.
    userDefaults().setIntegerForKey(installTimeKey, installTime);
    userDefaults().setStringForKey(campaignIdKey, campaignId = newCampaignId);
    userDefaults().setStringForKey(gamerIdKey, gamerId = newGamerId);
    userDefaults().setStringForKey(gameIdKey, gameId = newGameId);
}

// --- Sessions ---------------------------------------------------------------------------------------------------------

void UnityEventManager::SendSessionEventByAuto()
{
    // Without an advertising id the session is dropped: it is not recorded for a later attempt
    // either.
    if (!IDFATool::getIDFAForUnity().empty())
        recordAndSendSession(eventAt(getTime()));
}

void UnityEventManager::recordAndSendSession(const SessionEvent_st& event)
{
    // The record is made before the sending, so a session whose request fails, or that has no ids
    // yet, is kept for the next scan. A session of another channel gets this one attempt.
    if (cameFromUnityAds()) {
        sessions.push_back(std::to_string(event.ts));
        saveUnityEventRecordSession();
    }
    SendSessionEvent(event);
}

void UnityEventManager::scanUnityEventLogSend()
{
    for (const std::string& time : sessions) {
        // A session that still waits for its answer is skipped, or the service would get it twice.
        if (!sessionsInFlight.contains(time) && !IDFATool::getIDFAForUnity().empty())
            SendSessionEvent(eventAt(string2Int(time)));
    }
}

void UnityEventManager::UnityS2SSendLog(Text step) { os::log(os::LogVerbose, "S2S", step); }

void UnityEventManager::SendSessionEvent(const SessionEvent_st& event)
{
    // Leaving before the time is marked as in flight keeps a recorded session open to later scans.
    if (!hasIds())
        return;
    const std::string time = std::to_string(event.ts);
    sessionsInFlight.insert(time);
    send(event, "event=session", [this, time](bool confirmed) {
        // There may be no record to remove, since sessions of other channels are sent without one.
        // An unconfirmed session stays in the list.
        if (const auto record = std::ranges::find(sessions, time); confirmed && record != sessions.end()) {
            sessions.erase(record);
            saveUnityEventRecordSession();
        }
        // extract() takes out one entry, where erase() by value would take out all equal ones. Two
        // sessions of the same second are thus in flight until both are answered.
        sessionsInFlight.extract(time);
    });
}

void UnityEventManager::saveUnityEventRecordSession() const
{
    std::string text;
    for (const std::string& time : sessions)
        text += time + "*";
    userDefaults().setStringForKey(sessionsKey, text);
}

// --- Ad revenue -------------------------------------------------------------------------------------------------------

void UnityEventManager::UnityPurchaseEventCountEcpm(float worth)
{
    // The sum lives in the user defaults, so worth that is not yet reported survives the end of
    // the process.
    userDefaults().setFloatForKey(worthSumKey, userDefaults().getFloatForKey(worthSumKey) + worth);
}

void UnityEventManager::scanUnityEventRevenue()
{
    // A record made by the first step can go out in the same tick. Each tick starts at most one
    // request.
    revenueTimer.every(3, [this] {
        recordRevenueIfDue();
        sendOldestRevenue();
    });
}

void UnityEventManager::recordRevenueIfDue()
{
    constexpr int leastSeconds = 300;
    const int now = getTime();
    const float sum = userDefaults().getFloatForKey(worthSumKey);
    const int last = userDefaults().getIntegerForKey(lastRevenueTimeKey); // It lies ahead if the phone's date was wrong then.
    // With a last time of 1000, nothing happens at 1299 and the sum is due at 1300. With a last
    // time of 5000 and a clock at 1300 it is due at once, instead of waiting for the clock to
    // catch up.
    if (sum <= 0 || (last <= now && now - last < leastSeconds))
        return;
    // Time and sum are reset for other channels too; their sum is dropped without a record.
    userDefaults().setIntegerForKey(lastRevenueTimeKey, now);
    userDefaults().setFloatForKey(worthSumKey, 0);
    if (cameFromUnityAds()) {
        // Two ads with worths of 12 and 8 make a sum of 20 and so a revenue of 0.02.
        revenues[now] = sum / 1000; // Each worth in the sum is an eCPM, the price of a thousand displays.
        saveUnityEventRecordAdRevenue();
    }
}

void UnityEventManager::sendOldestRevenue()
{
    if (isRevenueInFlight || revenues.empty() || !hasIds() || IDFATool::getIDFAForUnity().empty())
        return;
    // One request at a time. A failure clears the flag but keeps the record, so a later tick tries
    // the same one again while newer ones wait behind it.
    isRevenueInFlight = true;
    const int64_t time = revenues.begin()->first;
    // The format may yield an exponent, as "1e+06" for a million, and an unencoded plus sign in a
    // query can be read as a space.
    const std::string value = UrlEncodeHelper::url_encode(fmt::format("{:g}", revenues[time]));
    send(eventAt(time), "event=ad_revenue&value=" + value + "&currency=USD", [this, time](bool confirmed) {
        if (confirmed) {
            revenues.erase(time);
            saveUnityEventRecordAdRevenue();
        }
        isRevenueInFlight = false;
    });
}

void UnityEventManager::saveUnityEventRecordAdRevenue() const
{
    // The text has the form [[time,value],...], which the constructor reads back by position.
    json11::Json::array records;
    for (const auto& [time, value] : revenues)
        records.push_back(json11::Json::array { time, value });
    userDefaults().setStringForKey(revenuesKey, json11::Json(records).dump());
}

// --- Requests ---------------------------------------------------------------------------------------------------------

bool UnityEventManager::hasIds() const { return !campaignId.empty() && !gamerId.empty() && !gameId.empty(); }

// The event fields go into the address as they are, so the caller must have encoded the values in
// them.
void UnityEventManager::send(const SessionEvent_st& event, Text eventFields, std::function<void(bool confirmed)> done) const
{
    constexpr auto encoded = UrlEncodeHelper::url_encode;
    std::string url = TarvikAppConfig::getInstance()->getHost("secondary_conversion") + "/v1/events?";
    // recordAndSendSession() takes events from outside without checking their id, so an empty one
    // is possible here and its parameter is left out.
    if (!event.advertisingId.empty())
        url += (event.platform == "android" ? "aid=" : "ifa=") + encoded(event.advertisingId) + "&";
    url += fmt::format("tracking_enabled={}&campaign_id={}&game_id={}&platform={}&store_id={}&", event.trackingEnabled,
        encoded(campaignId), encoded(gameId), encoded(event.platform), encoded(event.storeId));
    url += fmt::format("{}&ts={}&install_ts={}&was_conversion_attributed={}&gamer_id={}", eventFields, event.ts, event.installTs,
        event.wasConversionAttributed, encoded(gamerId));
    // Any status but statusOk counts as unconfirmed.
    tarvik::HttpCall { .url = url }.send(lifetime.guard([done](int status, Text) { done(status == tarvik::statusOk); }));
}
