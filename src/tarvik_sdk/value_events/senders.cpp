/*
 * Turns a platform record into callables, one for each service key that the record holds and whose
 * reader accepts it. readSenders walks a fixed table that pairs keys with readers; a reader takes
 * its settings out of the record at once and captures them by value, so a sender does not depend
 * on the record afterwards. The worth and the filled-in names are asked of the AWESendPlatform
 * only when the sender runs, so they belong to the moment of sending. The three conversion senders
 * ask the platform for nothing: their type, name or amount is fixed when the record is read.
 */
#include "src/tarvik_sdk/value_events/senders.h"

#include "platform/base/device.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/conversion/conversion_events.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "src/tarvik_sdk/value_events/event_data.h"
#include "src/tarvik_sdk/value_events/event_utils.h"

namespace ad::event {

namespace {

using Sender = AWESendPlatform::Sender;
using Text = const std::string&;
using enum Parameters::Need;

// The spellings that a record may use under "send". They are part of the configuration format, so
// a renamed key would no longer match existing records.
const std::map<std::string, AWEWorthSendType> sendTypeNames {
    { "noSend", AWEWorthSendType::noSend },
    { "interval", AWEWorthSendType::interval },
    { "normal", AWEWorthSendType::normal },
    { "x100", AWEWorthSendType::x100 },
    { "sumPortion", AWEWorthSendType::sumPortion },
    { "multiple", AWEWorthSendType::multiple },
    { "fixed", AWEWorthSendType::fixed },
};

const std::map<std::string, S2SEVENT_TYPE> conversionTypeNames {
    { "FIRST_OPEN_TYPE", S2SEVENT_TYPE::FirstOpen },
    { "IN_APP_PURCHASE", S2SEVENT_TYPE::InAppPurchase },
    { "VIEW_ITEM_LIST", S2SEVENT_TYPE::ViewItemList },
    { "VIEW_ITEM", S2SEVENT_TYPE::ViewItem },
    { "ADD_TO_CART", S2SEVENT_TYPE::AddToCart },
    { "SESSION_START", S2SEVENT_TYPE::SessionStart },
    { "VIEW_SEARCH_RESULTS", S2SEVENT_TYPE::ViewSearchResults },
    { "ECOMMERCE_PURCHASE", S2SEVENT_TYPE::EcommercePurchase },
    { "CUSTOME_TYPE", S2SEVENT_TYPE::Custom },
};

// How a platform's value is worked out.
struct SentValue {
    // For services that take fractions. The fallback for a missing value is 1 here but -1 in
    // whole().
    static SentValue fractional(const Parameters& record)
    {
        return { _initSendType(record), record.number("value", 1, Optional) };
    }
    static SentValue whole(const Parameters& record)
    {
        // Parentheses instead of braces, because brace initialisation refuses the narrowing from
        // an integer to the float member.
        return SentValue(_initSendType(record), record.integer("value", -1, Optional));
    }
    static AWEWorthSendType _initSendType(const Parameters& record)
    {
        // A record without a usable "send" counts as noSend, so a worth is sent only where the
        // record names a way to work it out.
        return record.choice("send", sendTypeNames, "【AWE】字段拼写有误！", Optional).value_or(AWEWorthSendType::noSend);
    }

    // Hands both settings to the platform, which does the calculation. An empty result means that
    // there is nothing to send, and each caller decides what that becomes: 0 for Facebook, a plain
    // event for Firebase, no event at all for googleARO.
    std::optional<float> of(const AWESendPlatform& platform) const { return platform.worthFor(type, configured); }

    AWEWorthSendType type;
    // Kept as a float for both kinds, so whole numbers from whole() are converted too.
    float configured;
};

// --- The app conversion service -----------------------------------------------------------------------------------------

std::string developerToken() { return TarvikAppConfig::getInstance()->getGoogleS2SDeviceToken(); }

std::string linkId() { return TarvikAppConfig::getInstance()->getGoogleS2SLinkId(); }

// Without a type from the table the result is an empty Sender, which readSenders drops. The token
// and the link id are read at each send, not when the record is read.
Sender conversionByType(const Parameters& platforms, Text key)
{
    const std::optional<S2SEVENT_TYPE> type = platforms.choice(key, conversionTypeNames, "【AWE】GoogleS2S拼写错误！");
    return type ? [=](const AWESendPlatform&) { SendGoogleEvent(developerToken(), linkId(), {}, *type); } : Sender();
}

Sender conversionByName(const Parameters& platforms, Text key)
{
    const std::string name = platforms.text(key);
    return name.empty() ? Sender() : [=](const AWESendPlatform&) { SendCustomEvent(developerToken(), linkId(), name, {}); };
}

Sender conversionOfPurchase(const Parameters& platforms, Text key)
{
    // The amount stands directly under the key, not in an inner record. Only a positive one makes
    // a sender, so 0 and the fallback of -1 both switch it off.
    const float value = platforms.number(key, -1);
    return value > 0 ? [=](const AWESendPlatform&) { SendGoogleEventInAppPurchase(developerToken(), linkId(), {}, value); }
                     : Sender();
}

// --- Services that take a name and a value ------------------------------------------------------------------------------

using Delivery = void (*)(Text name, float value);

void queueForFacebook(Text name, float value) { engine().facebookQueue().setFacebookCustomEventIdxAndValue(name, value); }

void sendAdJustEvent(Text name, float value)
{
    // Adjust is addressed by token instead of by name. A name for which the engine has no token
    // sends nothing.
    if (const std::string token = engine().getAdjustEventTokenWithName(name); !token.empty())
        TarvikPlatform::sendAdjustPriceEvent(token, value);
}

// The delivery function is a template argument, so each instance is a plain function that fits the
// senderReaders table. Placeholders in the name are filled at each send, and an event without a
// worth still goes out, with 0.
template <Delivery deliver> Sender namedEvent(const Parameters& platforms, Text key)
{
    const Parameters record = platforms.inner(key);
    return [name = record.text("name"), value = SentValue::whole(record)](const AWESendPlatform& platform) {
        deliver(platform.withPlaceholdersFilled(name), value.of(platform).value_or(0));
    };
}

// Sends one event for each threshold that the bid is above when the sender runs, not only for the
// highest. All of them are given a worth worked out from the same settings, or 0 when there is
// none.
template <Delivery deliver> Sender eventsByThreshold(const Parameters& platforms, Text key)
{
    const Parameters record = platforms.inner(key);
    return [names = DynamicEventNames(record), value = SentValue::whole(record)](const AWESendPlatform& platform) {
        for (const std::string& name : names.passed())
            deliver(platform.withPlaceholdersFilled(name), value.of(platform).value_or(0));
    };
}

// --- The others ---------------------------------------------------------------------------------------------------------

// Lets the daily user report show how much was reported as purchases, and for which kind of campaign.
void sendFacebookPurchaseDebugEvent(float value)
{
    constexpr const char* totalKey = "facebook_purchase_debug";
    constexpr int campaignSlot = 23, totalSlot = 25;
    constexpr const char* campaignKinds[] = { "RIG", "MIG", "NMG", "POG" };

    // The total is kept in the user defaults, so it goes on growing across starts of the game.
    const float total = userDefaults().getFloatForKey(totalKey) + value;
    userDefaults().setFloatForKey(totalKey, total);
    gtuser2::GTUser* report = gtuser2::GTUser::getInstance();
    // The slot holds an integer, so the total is scaled to keep three decimals: 1.25 is stored as
    // 1250.
    report->setInternalCustomInt(totalSlot, os::toInt(total * 1000));
    const std::string campaign = adsource::AdSourceUtils::getInstance()->getCurrentSubChannelFrom();
    // The first kind found in the campaign name wins and is stored counting from 1, so "MIG" gives
    // 2. When none is found, the slot keeps its earlier value.
    for (int kind = 0; kind < std::ssize(campaignKinds); ++kind) {
        if (campaign.find(campaignKinds[kind]) != campaign.npos)
            return report->setInternalCustomInt(campaignSlot, kind + 1);
    }
}

Sender _initFacebook(const Parameters& platforms, Text key)
{
    const Parameters record = platforms.inner(key);
    const int index = record.integer("idx", -1);
    // A record with "rep" skips the check of its index against the known events. The check comes
    // before the early return, so a missing or negative index passes through it too.
    if (!record.has("rep"))
        _checkKeyisExist(record.named.facebookEvents, index);
    if (index < 0)
        return {};
    return [=, value = SentValue::fractional(record)](const AWESendPlatform& platform) {
        // The worth is worked out once, so that the queue and the debug total get the same number.
        const float worth = value.of(platform).value_or(0);
        engine().facebookQueue().setFacebookEventIdxAndValue(index, worth);
        if (index == facebookPurchaseEvent)
            sendFacebookPurchaseDebugEvent(worth);
    };
}

// Like _initFacebook, but the event is known by its name, and an empty name makes no sender.
Sender _initFirebase(const Parameters& platforms, Text key)
{
    const Parameters record = platforms.inner(key);
    const std::string name = record.text("name");
    if (!record.has("rep"))
        _checkKeyisExist(record.named.firebaseEvents, name);
    if (name.empty())
        return {};
    return [=, value = SentValue::fractional(record)](const AWESendPlatform& platform) {
        auto* analytics = kivAnalytics::KivGoogleAnalytics::getInstance();
        // The two cases differ for the service: with a worth the event is sent as a purchase,
        // without one as an event that has no parameter. Replacing the missing worth by 0 would
        // turn the second into the first.
        if (const std::optional<float> worth = value.of(platform))
            analytics->onKivAnalyticsEventPurchase(platform.withPlaceholdersFilled(name), *worth);
        else
            analytics->onKivAnalyticsEventNoParam(platform.withPlaceholdersFilled(name));
    };
}

Sender _initGoogleARO(const Parameters& platforms, Text key)
{
    return [value = SentValue::fractional(platforms.inner(key))](const AWESendPlatform& platform) {
        // Needs a positive worth, and sends it multiplied by 1000: 0.02 goes out as 20.
        if (const float worth = value.of(platform).value_or(0); worth > 0)
            TarvikPlatform::sendFirebaseOnAdShowEvent("admob", "banner", "level_end", worth * 1000);
    };
}

Sender _initCustomInt(const Parameters& platforms, Text key)
{
    const int slot = platforms.inner(key).integer("pos", -1);
    // Held as a double, so that the addition at sending time is done in floating point and cannot
    // overflow an int before os::toInt converts the sum.
    const double amount = platforms.inner(key).integer("value", -1);
    // Both settings fall back to -1, so a record that lacks either of them makes no sender. An
    // amount of 0 is accepted.
    if (slot < 0 || amount < 0)
        return {};
    return [=](const AWESendPlatform&) {
        gtuser2::GTUser* report = gtuser2::GTUser::getInstance();
        // Adds to what the slot holds at that moment, so repeated sends accumulate: 3 sends of 5
        // raise it by 15.
        report->setInternalCustomInt(slot, os::toInt(report->getCustomInt(slot) + amount));
    };
}

// The order of the rows is the order in which the senders run, whatever the order in the record. A
// new service needs a row here and a reader that returns an empty Sender for settings it cannot
// use.
constexpr std::pair<const char*, Sender (*)(const Parameters&, Text)> senderReaders[] = {
    { "googles2s", conversionByType },
    { "googleCustom", conversionByName },
    { "googlePurchase", conversionOfPurchase },
    { "facebookCustom", namedEvent<queueForFacebook> },
    { "dynamicFacebookCustom", eventsByThreshold<queueForFacebook> },
    { "facebook", _initFacebook },
    { "firebase", _initFirebase },
    { "googleARO", _initGoogleARO },
    { "tiktok", namedEvent<TarvikPlatform::sendTiktokEvent> },
    { "adJust", namedEvent<sendAdJustEvent> },
    { "dynamicAdjustCustom", eventsByThreshold<sendAdJustEvent> },
    { "customInt", _initCustomInt },
};

}

// A record without "ecpmField" follows the bids; any other field name makes ecpm() return 0. The
// full names are put together here, so baseName must be set before the loop runs.
DynamicEventNames::DynamicEventNames(const Parameters& record)
    : baseName(record.text("baseName"))
    , followsBids(record.text("ecpmField", "maxAdRequestEcpm") == "maxAdRequestEcpm")
{
    for (const json11::Json& threshold : record.list("threshold", Optional)) {
        // Entries that are not objects are skipped. A missing "min" reads as 0 and a missing
        // "suffix" as empty text, so such an entry uses the bare base name.
        if (threshold.is_object())
            thresholds.emplace_back(threshold["min"].number_value(), baseName + threshold["suffix"].string_value());
    }
}

std::vector<std::string> DynamicEventNames::passed() const
{
    std::vector<std::string> names;
    for (const auto& [least, name] : thresholds) {
        // Strictly above, unlike lastReached(): with thresholds 10, 20 and 50 and a bid of 20,
        // only the name for 10 is returned here, while lastReached() gives the one for 20.
        if (ecpm() > least)
            names.push_back(name);
    }
    return names;
}

std::string DynamicEventNames::lastReached() const
{
    std::string last = baseName;
    // Goes by the order of the list, not by size. The thresholds have to be listed in ascending
    // order for the result to belong to the highest one reached.
    for (const auto& [least, name] : thresholds) {
        if (ecpm() >= least)
            last = name;
    }
    return last;
}

double DynamicEventNames::ecpm() const { return followsBids ? data().getMaxAdRequestEcpm(AdShowType::Interstitial) : 0; }

std::vector<Sender> readSenders(const Parameters& platformRecord)
{
    std::vector<Sender> senders;
    for (const auto& [key, read] : senderReaders) {
        // A key that is absent and a reader that refuses its record both leave an empty Sender.
        // Storing one would throw std::bad_function_call when it is called.
        if (Sender sender = platformRecord.has(key) ? read(platformRecord, key) : nullptr)
            senders.push_back(std::move(sender));
    }
    return senders;
}

}
