/*
 * Builds analytics events and sends them through a single path, the four-argument
 * addOtherEventInfoAndSend. That path drops what the blacklist or the filter forbids, numbers the
 * rest, trims and completes the properties by KivSdkEventConfig, and delivers the result. The
 * first getInstance call runs the start sequence: registration, session clock, user id, blacklist
 * check and app start event. User defaults hold what must survive a restart, such as the
 * registration flag and the last reported country. The session clock and the blacklist flag last
 * only as long as the process.
 */
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/analytics/sdk_event_config.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/cloud_log/cloud_log.h"
#include "src/tarvik_sdk/report/device_id_utils.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <set>

namespace kivAnalytics {

using tarvik::userDefaults;

namespace {

// Kept apart from the front, so that ids can be added without building the front and thereby
// triggering its start events.
struct AnalyticsBlacklist {
    std::set<std::string> deviceIds;
};

// Prefixes the caller's keys with "kivctm_". For the name "shop" and a key "size" the result holds
// "kivctm_event_name" = "ANA_kce_shop" and "kivctm_size", while the event itself still goes out as
// "shop".
Properties customProperties(const std::string& name, const Properties& given)
{
    Properties properties {
        { "kivctm_firstver", std::to_string(TarvikUserData::getFirstAppVersion()) },
        { "kivctm_event_name", "ANA_kce_" + name },
    };
    // Runs after the fixed entries are in place, so a given key "firstver" or "event_name"
    // replaces the fixed value.
    for (const auto& [key, value] : given)
        properties["kivctm_" + key] = value;
    return properties;
}

// Packs the item counts into one property that holds JSON text, which keeps the event's properties
// flat. The ids become text keys and sort as text: 12 comes before 7.
Properties withItems(Properties properties, const KivGoogleAnalytics::Items& items)
{
    Properties counts;
    for (const auto& [id, count] : items)
        counts[std::to_string(id)] = count;
    // Without items the property is left out altogether rather than sent as an empty object.
    if (!counts.empty())
        properties["items"] = json11::Json(counts).dump();
    return properties;
}

}

// --- Start ------------------------------------------------------------------------------------------------------------

// The start sends events, and whatever they reach may ask for the front again. It therefore follows the construction.
KivGoogleAnalytics* KivGoogleAnalytics::getInstance()
{
    auto* front = os::singleton<KivGoogleAnalytics>();
    // The flag turns true before _init runs, so a nested call finds it set and returns the front
    // instead of starting it a second time.
    if (!std::exchange(front->isStarted, true))
        front->_init();
    return front;
}

void KivGoogleAnalytics::_init()
{
    _registUser();
    sessionStartMs = os::clock::milliseconds();
    TarvikPlatform::SetGoogleAnalyticsUserID(TarvikUserData::getRandomUUID());
    // Has to come before onAppStart, so that a listed device does not report its start.
    isInAnalyticsBlacklist(DeviceIdUtils::getDeviceId());
    onAppStart();
}

// Runs its events once per stored flag. A first install sends ANA_kRegistUser and a value event of
// 0.01; an installation that was updated from an earlier version sends ANA_kUpdateUser alone.
void KivGoogleAnalytics::_registUser()
{
    constexpr char registeredKey[] = "ana20201231_k1reg";
    if (userDefaults().getBoolForKey(registeredKey))
        return;
    const bool isNew = TarvikUserData::getIsFirstInstallVersion();
    addOtherEventInfoAndSend(isNew ? ANA_kRegistUser : ANA_kUpdateUser,
        { { "first_ver", TarvikUserData::getFirstAppVersion() }, { "device_memory", TarvikPlatform::getTotalMemory() } });
    userDefaults().setBoolForKey(registeredKey, true);
    if (isNew)
        onKivAnalyticsEventPurchase(eventName(ANA_AdWorth001_kLoginDays_230601), 0.01F);
}

void KivGoogleAnalytics::onAppStart()
{
    Counter starts("kAppStartTimesKey", 0, Counter::Store::UserDefaults);
    // Counted before it is read, so the reported number includes the current start.
    starts.add();
    addOtherEventInfoAndSend(ANA_kAppStart, { { "app_start_time", starts.get() } });
}

// --- The send path ----------------------------------------------------------------------------------------------------

void KivGoogleAnalytics::addOtherEventInfoAndSend(Text name, ANA_LOG_EVENT_TYPE type, Properties properties, bool useFilter)
{
    const KivSdkEventConfig* config = KivSdkEventConfig::getInstance();
    // The filter goes by name, not by type. Events that pass useFilter as false skip only this
    // name check; the blacklist and the property lists below still apply to them.
    if (isBlacklisted || (useFilter && !config->isSendEvent(name)))
        return;
    // Comes after the checks, so a dropped event uses up no index.
    logIndex.add();
    // The check must precede the adding. With an empty base list it would otherwise strip the base
    // properties from an event that has its own property list.
    config->checkBaseEventProperties(name, properties);
    config->addBaseEventProperties(properties, logIndex.get());
    // While cloud logging is open, custom events skip the application layer's analytics and go to
    // the cloud log call alone. Other types go to both.
    if (!kivlog::isLoggingOpen() || type != ANA_kCustomEvent)
        TarvikPlatform::SendGoogleAnalyticsEventLog(name, json11::Json(properties).dump());
    kivlog::sendFirebaseEvent(name, type, properties);
}

void KivGoogleAnalytics::addOtherEventInfoAndSend(ANA_LOG_EVENT_TYPE type, Properties properties)
{
    addOtherEventInfoAndSend(eventName(type), type, std::move(properties), true);
}

void KivGoogleAnalytics::addAnalyticsBlacklist(Text deviceId) { os::singleton<AnalyticsBlacklist>()->deviceIds.insert(deviceId); }

void KivGoogleAnalytics::isInAnalyticsBlacklist(Text deviceId)
{
    // An empty id never matches, even if one was added to the list. The flag is only ever set
    // here, so a later call with another id does not lift the silence.
    if (!deviceId.empty() && os::singleton<AnalyticsBlacklist>()->deviceIds.contains(deviceId))
        isBlacklisted = true;
}

// --- Events that the caller names -------------------------------------------------------------------------------------

void KivGoogleAnalytics::onKivANACustomEvent(Text name, const Properties& properties)
{
    // The configuration is asked about the bare name, but it sees the properties with their
    // prefix. A property list for a custom event must therefore contain keys such as
    // "kivctm_size".
    addOtherEventInfoAndSend(name, ANA_kCustomEvent, customProperties(name, properties), false);
}

void KivGoogleAnalytics::onKivANACustomEvent(Text name, const TextProperties& properties)
{
    // The explicit conversion selects the other overload. Passing the text map on as it is would
    // make this function call itself without end.
    onKivANACustomEvent(name, Properties(properties.begin(), properties.end()));
}

void KivGoogleAnalytics::_onKivANACustomEvent(Text name, const Properties& properties)
{
    addOtherEventInfoAndSend(name, ANA_kCustomEvent, customProperties(name, properties), true);
}

void KivGoogleAnalytics::_onKivANACustomEvent(Text name, const TextProperties& properties)
{
    _onKivANACustomEvent(name, Properties(properties.begin(), properties.end()));
}

void KivGoogleAnalytics::onKivAnalyticsEventNoParam(Text name)
{
    // The event goes out under the caller's name, so its type number, 94, travels as a property.
    Properties properties { { "event_type_int", static_cast<int>(ANA_kAdWorthEvent) } };
    // Only this event also carries the ad show figures from the valuation service. One of them
    // would replace "event_type_int" if it had the same key.
    if (name == eventName(ANA_kKivGeneralEvent_5Mins_Ad_Shows)) {
        for (const auto& [key, text] : tarvik::services().valuation->getAdShowInfoInMins())
            properties[key] = text;
    }
    addOtherEventInfoAndSend(name, ANA_kAdWorthEvent, std::move(properties), false);
}

// Sends the same amount under two keys. The currency is fixed, so callers must pass US dollars.
void KivGoogleAnalytics::onKivAnalyticsEventPurchase(Text name, float value)
{
    addOtherEventInfoAndSend(
        name, ANA_kAdWorthEvent, { { "kiv_ad_purchase", value }, { "currency", "USD" }, { "value", value } }, false);
}

void KivGoogleAnalytics::sendVOvEvent(Text name, Properties properties)
{
    addOtherEventInfoAndSend(name, ANA_kGameEvent, std::move(properties), false);
}

// --- Session, levels and the shop -------------------------------------------------------------------------------------

void KivGoogleAnalytics::onAppResume()
{
    sessionStartMs = os::clock::milliseconds();
    addOtherEventInfoAndSend(ANA_kAppOnResume, {});
}

void KivGoogleAnalytics::onAppPause()
{
    const int64_t now = os::clock::milliseconds();
    // Whole seconds, rounded down: a session from 10000 to 75500 ms gives 65. Moving the start to
    // now means that a second pause without a resume between them counts only the time since the
    // first.
    addOtherEventInfoAndSend(ANA_kAppOnPause, { { "session_time", (now - std::exchange(sessionStartMs, now)) / 1000 } });
}

void KivGoogleAnalytics::onLevelStart(int level) { addOtherEventInfoAndSend(ANA_kLevelStart, { { "level_id", level } }); }

void KivGoogleAnalytics::onLevelEnd(int level, ANA_LEVEL_END_TYPE type, int seconds, int moves, const Properties& extra)
{
    Properties properties { { "level_id", level }, { "end_type", static_cast<int>(type) }, { "level_time", seconds } };
    // The moves are reported for a won level only; for other endings the argument is ignored.
    if (type == LevelWon)
        properties["moves"] = moves;
    for (const auto& [key, value] : extra) {
        // The second member is false when the key was already there, which trips the assertion. By
        // then the extra value has replaced the standard one.
        const bool isNew = properties.insert_or_assign(key, value).second;
        SDK_ASSERT(isNew, "错误： 存在重复的key");
    }
    addOtherEventInfoAndSend(ANA_kLevelEnd, std::move(properties));
}

void KivGoogleAnalytics::getReward(int timing, int level, const Items& items)
{
    addOtherEventInfoAndSend(ANA_GetRvReward, withItems({ { "timing", timing }, { "level_id", level } }, items));
}

void KivGoogleAnalytics::initPurchase(int sku, int timing, int level)
{
    addOtherEventInfoAndSend(ANA_InitPurchase, { { "sku", sku }, { "timing", timing }, { "level_id", level } });
}

void KivGoogleAnalytics::inAppPurchased(int sku, int level, int timing, const Items& items)
{
    addOtherEventInfoAndSend(
        ANA_InAppPurchase, withItems({ { "sku", sku }, { "level_id", level }, { "timing", timing } }, items));
}

void KivGoogleAnalytics::consume(int sku, int count, int level, const Items& items)
{
    addOtherEventInfoAndSend(ANA_Consume, withItems({ { "sku", sku }, { "count", count }, { "level_id", level } }, items));
}

void KivGoogleAnalytics::PaymentAction(int shopId, int timing, int action, int error)
{
    addOtherEventInfoAndSend(
        ANA_PaymentAction, { { "shop_id", shopId }, { "timing", timing }, { "action", action }, { "error", error } });
}

// --- The player -------------------------------------------------------------------------------------------------------

void KivGoogleAnalytics::onAdWorthCountryGot(Text country)
{
    sendWhenChanged(ANA_kUpdateCountry, "country", country, "ana20201231_k2cou");
}

void KivGoogleAnalytics::onGotIPAndServerTime(Text ip, int)
{
    sendWhenChanged(ANA_kGotIP, "ip", ip, "onGotIPAndServerTime_KivANAEventLog");
}

void KivGoogleAnalytics::onGotUserIDFA(Text advertisingId)
{
    sendWhenChanged(ANA_kGotUserIDFA, "user_idfa", advertisingId, "kivAnalytics_saveUserIdfa");
}

// An empty country is reported every time.
void KivGoogleAnalytics::sendWhenChanged(ANA_LOG_EVENT_TYPE type, Text property, Text value, Text storedKey)
{
    // An unchanged value ends here, apart from the empty country.
    if (userDefaults().getStringForKey(storedKey) == value && !(type == ANA_kUpdateCountry && value.empty()))
        return;
    // Stored whether or not the send path lets the event through. A value whose event was filtered
    // out is therefore not sent again until it changes.
    userDefaults().setStringForKey(storedKey, value);
    addOtherEventInfoAndSend(type, { { property, value } });
}

void KivGoogleAnalytics::onAdSourceGot(
    Text api, Text channel, Text from, Text creative, Text country, float price, Text campaignId, Text deeplink)
{
    constexpr size_t longestSubChannel = 98;
    // The sub-channel is cut to 98 bytes, and a shorter one passes whole. The price goes through
    // tarvik::thousandths instead of being sent as the raw float.
    addOtherEventInfoAndSend(ANA_kAdSourceGot,
        { { "api", api }, { "channel", channel }, { "sub_channel_from", from.substr(0, longestSubChannel) },
            { "sub_channel_creative", creative }, { "country", country }, { "price", tarvik::thousandths(price) },
            { "campaign_Id", campaignId }, { "fb_deeplink", deeplink } });
}

}
