/*
 * Books the player's days and seconds of use and reports them in two requests, one with the whole
 * state and one with the counts of the last day played. init() has to run first, since it fills
 * the lists and the first day that the rest reads. A resume opens a session in enterGame() and a
 * pause closes it in exitGame(), and both also try the full report. sendRequest() needs the date
 * from the server and has saveTimeForServer() fetch it when none is stored. An accepted answer,
 * not the sending, marks a day as reported, so a failed request is tried again on a later
 * occasion.
 */
#include "src/tarvik_sdk/statistics/tarvik_retained.h"

#include "platform/base/singleton.h"
#include "platform/engine/input/event.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/daily_report/ad_figures.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/report/server_send_controller.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>
#include <span>

using json11::Json;
using Phone = TarvikPlatform;

namespace {

// In seconds, as sendEverydayRequest() adds whole days to it. 0 means that the server has not told
// it yet.
constexpr char serverDateKey[] = "ReturnServerLoginDate2";
constexpr char sendDayKey[] = "ReturnIntervalSendDay2";
// The UTC day whose counts are still to be reported. It moves on only when the server accepts
// them.
constexpr char lastLoginDayKey[] = "ReturnLastLoginDay";
constexpr char exitSecondKey[] = "ReturnExitGameSec";
// Counted from the first launch and capped at 320, unlike the two keys above, which hold UTC days.
constexpr char recordedDayKey[] = "ReturnIntervalLoginDay2";
constexpr char returnArrayKey[] = "KIVReturnArray";
constexpr char intSparesKey[] = "KIVIntSpare";
constexpr char stringSparesKey[] = "KIVStringSpare";
constexpr char deviceSentKey[] = "c01_sdi";
constexpr char googleIdSentKey[] = "c0_isgif";

int utcToday() { return getTime() / tarvik::secondsPerDay; }

// All are 0 unless the stored text has exactly that many numbers.
void loadNumbers(const char* key, std::span<int> numbers)
{
    std::vector<std::string> parts = split1(Phone::getStringForKey(key), ",");
    // Empty pieces go before the count is compared, so an empty text or a trailing comma does not
    // pass for a number.
    std::erase(parts, "");
    for (size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = parts.size() == numbers.size() ? string2Int(parts[i]) : 0;
}

void storeNumbers(const char* key, std::span<const int> numbers)
{
    std::string text;
    // The text is empty only before the first number, so 1, 0 and 5 become "1,0,5" with no comma
    // at either end.
    for (const int number : numbers)
        text += (text.empty() ? "" : ",") + std::to_string(number);
    Phone::setStringForKey(key, text);
}

Json retentionPayload(Json::array items) { return Json::object { { "i", std::move(items) }, { "p", Phone::getPackageName() } }; }

}

void TarvikRetained::DayCounts::load()
{
    // A stored text that parses to null leaves the counts as they are.
    if (const Json stored = kivcore::parseJson(Phone::getStringForKey(key)); !stored.is_null())
        counts = stored.object_items();
}

int TarvikRetained::DayCounts::of(int day) const
{
    const auto found = counts.find(std::to_string(day));
    return found == counts.end() ? 0 : found->second.int_value();
}

void TarvikRetained::DayCounts::add(int day, int amount)
{
    // JSON keys are text, so the day number is written in decimal, and of() has to build its key
    // in the same way.
    counts[std::to_string(day)] = of(day) + amount;
    store();
}

void TarvikRetained::DayCounts::store() const { Phone::setStringForKey(key, Json(counts).dumpCompact()); }

// --- Start ------------------------------------------------------------------------------------------------------------

TarvikRetained* TarvikRetained::getInstance() { return os::singleton<TarvikRetained>(); }

TarvikRetained::TarvikRetained() = default;

TarvikRetained::~TarvikRetained()
{
    // The listeners' actions hold a pointer to this object, so they must be gone from the
    // dispatcher before it is.
    for (const auto& listener : listeners)
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(listener.get());
}

void TarvikRetained::init()
{
    // Runs before the two loads, which then read back the counts that the import has stored.
    initRetainedFromPlatformDataAndroid();
    logins.load();
    useSeconds.load();
    loadNumbers(returnArrayKey, returnArray);
    // Written back at once, so that a missing text or one of the wrong length is replaced in the
    // store by ten zeros.
    storeNumbers(returnArrayKey, returnArray);
    loadNumbers(intSparesKey, intSpares);
    const Json texts = kivcore::parseJson(Phone::getStringForKey(stringSparesKey));
    // An index past the end of the stored array gives a null value, and so an empty text.
    for (size_t i = 0; i < stringSpares.size(); ++i)
        stringSpares[i] = texts[i].string_value();

    // A network that comes back sends only a short request, and only while today's full report is
    // still outstanding.
    listen("NetworkOnChange", [this](const std::string& isAvailable) {
        if (string2Int(isAvailable) == 1 && isIntervalSendDayFinished())
            sendRequest(false);
    });
    listen("resetSendDay", [this](const std::string&) { resetSendDay(); });
    listen("handSendRequest", [this](const std::string&) { handSendRequest(); });
    // The reset has to come first, otherwise handSendRequest() would find the day already reported
    // and send nothing.
    listen("resetSendDayAndhandSendRequest", [this](const std::string&) {
        resetSendDay();
        handSendRequest();
    });
}

// In older versions the application layer kept this report, with a key for each day.
void TarvikRetained::initRetainedFromPlatformDataAndroid()
{
    constexpr char importedKey[] = "c999_ifod";
    constexpr int importedDays = 400;
    const int oldVersion = Phone::getIntForKey("ReturnFirstVersionCode", 0);
    const bool isOld = oldVersion >= 1;
    // These two fields are not kept by the import, so they are set at each start, before the check
    // that ends a repeated one.
    firstVersionCode = isOld ? oldVersion : TarvikUserData::getFirstAppVersion();
    clientLoginDay
        = isOld ? Phone::getLongForKey("ReturnClientLoginDay2", 0) : TarvikUserData::getFirstLaunchSec() / tarvik::secondsPerDay;
    if (Phone::getBoolForKey(importedKey))
        return;
    for (int back = 0; isOld && back < importedDays; ++back) {
        const std::string day = std::to_string(utcToday() - back);
        // The count is assigned and not added, so a repeated import gives the same numbers.
        if (const int seconds = Phone::getIntForKey("ReturnUseTime_" + day, 0); seconds >= 1)
            useSeconds.counts[day] = seconds;
        if (const int count = Phone::getIntForKey("ReturnLoginDay_" + day, 0); count >= 1)
            logins.counts[day] = count;
    }
    if (isOld) {
        useSeconds.store();
        logins.store();
    }
    Phone::setBoolForKey(importedKey, true); // Last, so that a kill before it only repeats the import.
}

void TarvikRetained::listen(const std::string& eventName, std::function<void(const std::string& data)> action)
{
    // The reference is kept so that the destructor can remove the listener.
    listeners.emplace_back(vestra::Director::getInstance()->getEventDispatcher()->addCustomEventListener(
        eventName, [action = std::move(action)](vestra::CustomEvent* event) {
            const auto* data = static_cast<const std::string*>(event->getUserData());
            action(data ? *data : "");
        }));
}

// --- Use --------------------------------------------------------------------------------------------------------------

void TarvikRetained::applicationOnResume()
{
    handSendRequest();
    enterGame();
}

// Pauses and resumes have to alternate, because exitGame() counts from the second that the last
// enterGame() noted.
void TarvikRetained::applicationOnPause()
{
    exitGame();
    handSendRequest();
}

void TarvikRetained::enterGame()
{
    constexpr int longestBreak = 120;
    enterGameSec = getTime();
    const int lastLoginDay = Phone::getLongForKey(lastLoginDayKey, 0);
    // On the very first run there is no earlier day to report, so today is only noted. Later, a
    // change of day sends the counts of the noted one.
    if (lastLoginDay == 0)
        Phone::setLongForKey(lastLoginDayKey, utcToday());
    else if (lastLoginDay != utcToday())
        sendEverydayRequest(lastLoginDay);
    // A short break continues the same login: coming back after 120 seconds adds nothing, after
    // 121 it adds one. With no stored exit the first start counts as a login.
    if (enterGameSec - Phone::getLongForKey(exitSecondKey, 0) > longestBreak)
        logins.add(utcToday(), 1);
}

void TarvikRetained::exitGame()
{
    Phone::setLongForKey(exitSecondKey, getTime());
    // The whole session goes to the day on which it ends: from 23:50 to 00:20 UTC, all 1800
    // seconds belong to the new day. A clock set back, or a session of a day or more, adds
    // nothing.
    if (const int seconds = getTime() - enterGameSec; seconds >= 1 && seconds < tarvik::secondsPerDay)
        useSeconds.add(utcToday(), seconds);
}

// A clock that stands before the first day gives 0 and not a negative number.
int TarvikRetained::getCurIntervalLoginDay() const { return clientLoginDay == 0 ? 0 : std::max(utcToday() - clientLoginDay, 0); }

// All days after the last bit share that bit.
void TarvikRetained::createReturnArray()
{
    constexpr int wordBits = 32;
    const int day = std::min<int>(getCurIntervalLoginDay(), wordBits * returnArray.size());
    // The day of the first launch is 0 and has no bit. A day that is already recorded needs no
    // second write.
    if (day < 1 || day == Phone::getIntForKey(recordedDayKey, 0))
        return;
    // Day 32 is bit 31 of the first word and day 33 is bit 0 of the second. The shift is unsigned
    // because it reaches bit 31.
    returnArray[(day - 1) / wordBits] |= static_cast<int>(1U << ((day - 1) % wordBits));
    storeNumbers(returnArrayKey, returnArray);
    // Stored after the list, so that a kill between the two writes only sets the same bit again.
    Phone::setIntForKey(recordedDayKey, day);
}

// --- Spare values -----------------------------------------------------------------------------------------------------

void TarvikRetained::setIntSpare(int index, int value)
{
    if (index < 0 || index >= std::ssize(intSpares))
        return SDK_ASSERT(false, "setIntSpare (index) 不在数组范围内!!!");
    // Stores the new value and compares the old one in a single step. An equal value must not
    // reset the send day, or it would cause another report.
    if (std::exchange(intSpares[index], value) == value)
        return;
    storeNumbers(intSparesKey, intSpares);
    resetSendDay();
}

int TarvikRetained::getIntSpare(int index) const { return index >= 0 && index < std::ssize(intSpares) ? intSpares[index] : -1; }

void TarvikRetained::setStringSpare(int index, const std::string& text)
{
    if (index < 0 || index >= std::ssize(stringSpares))
        return SDK_ASSERT(false, "setStringSpare index 不在数组范围内!!!");
    if (std::exchange(stringSpares[index], text) == text)
        return;
    // Stored as JSON and not with storeNumbers()'s commas, since a text may itself contain a
    // comma.
    Phone::setStringForKey(stringSparesKey, Json(stringSpares).dumpCompact());
    resetSendDay();
}

void TarvikRetained::setLevelType(int type)
{
    constexpr char key[] = "return_levelType";
    // A missing key reads as 0, so setting type 0 for the first time changes nothing and resets
    // nothing.
    if (Phone::getIntForKey(key, 0) == type)
        return;
    Phone::setIntForKey(key, type);
    resetSendDay();
}

// --- Requests ---------------------------------------------------------------------------------------------------------

bool TarvikRetained::isIntervalSendDayFinished() const { return Phone::getLongForKey(sendDayKey, 0) != utcToday(); }

// 0 differs from the current UTC day, which opens the day again. Nothing is sent until the next
// request is made.
void TarvikRetained::resetSendDay() { Phone::setLongForKey(sendDayKey, 0); }

void TarvikRetained::handSendRequest()
{
    // True here means that today's full report has not been accepted yet.
    if (isIntervalSendDayFinished())
        sendRequest(true);
}

// sendRequest() asks for the date again while it is unknown. The flag is cleared only after that call, so that a failed
// request does not start the next one.
void TarvikRetained::saveTimeForServer()
{
    constexpr int resends = 1, delaySeconds = 3;
    if (std::exchange(isServerDatePending, true))
        return;
    const auto takeDate = [this](const std::string& answer) {
        // Stored before the call below, which reads it from there. An answer without a number
        // stores 0, so the date stays unknown.
        Phone::setLongForKey(serverDateKey, kivcore::parseJson(answer)["data"].int_value());
        // A short request that found no date is followed up by a full one here.
        sendRequest(true);
        isServerDatePending = false;
    };
    TarvikNet::getInstance()->sendHttp(NET_ACT::ServerDate, "", lifetime.guard(takeDate), resends, delaySeconds);
}

// Only a full report records that the player came back today, and only a full one counts as the report of the day.
void TarvikRetained::sendRequest(bool full)
{
    constexpr int resends = 3, delaySeconds = 5;
    if (!ServerSendController::getInstance()->isSendCheckOk(ServerSendController::RETAINED))
        return;
    const int serverLoginDate = Phone::getLongForKey(serverDateKey, 0);
    if (serverLoginDate == 0)
        return saveTimeForServer();
    // Done before the items are collected, so that the body already holds today's bit. The bit
    // stays even if the request fails.
    if (full)
        createReturnArray();

    const std::string googleId = Phone::getIntForKey(googleIdSentKey, 0) != 0 ? "" : TarvikFile::getInstance()->getDeviceId();
    // Notes whether this request carried the id. With an empty one the flag stays unset, and a
    // later request can still deliver it.
    const auto settle = [full, hasGoogleId = !googleId.empty()](const std::string& answer) {
        if (!tarvik::isAcceptedAnswer(answer))
            return;
        // From now on reportItems() sends empty texts in place of the device block.
        Phone::setIntForKey(deviceSentKey, 1);
        if (hasGoogleId)
            Phone::setIntForKey(googleIdSentKey, 1);
        if (full)
            Phone::setLongForKey(sendDayKey, utcToday());
        ServerSendController::getInstance()->onSendSuccess(ServerSendController::RETAINED);
    };
    const std::string body = "act=304" + tarvik::urlEncodedData(retentionPayload(reportItems(serverLoginDate, googleId)));
    TarvikNet::getInstance()->post(NET_ACT::Retention, body, settle, resends, delaySeconds);
}

// Builds a list without names, in which a value is known by its position alone. Parts left out
// therefore need placeholders of the same length.
Json::array TarvikRetained::reportItems(int serverLoginDate, const std::string& googleId) const
{
    constexpr size_t deviceItems = 5, reservedItems = 11;
    TarvikFile& file = *TarvikFile::getInstance();
    const adsource::AdSourceUtils& source = *adsource::AdSourceUtils::getInstance();
    const gtuser2::GTUser& user = *gtuser2::GTUser::getInstance();
    Json::array items { file.getRandomUUID(), serverLoginDate };
    const auto add = [&items](std::initializer_list<Json> more) { items.insert(items.end(), more); };

    items.insert(items.end(), returnArray.begin(), returnArray.end());
    add({ firstVersionCode, Phone::getAppVersion() });
    if (Phone::getIntForKey(deviceSentKey, 0) != 0) {
        // Five empty texts stand in for the five device values, so that the items after them keep
        // their places.
        items.insert(items.end(), deviceItems, "");
    } else {
        const std::string country = Phone::getCountryCode();
        add({ Phone::getDeviceName(), Phone::getDeviceResolution(), TarvikUserData::getCurrentLanguageCode(),
            country.empty() ? Phone::getDeviceCountryCode() : country, Phone::getAndroidVersion() });
    }
    add({ source.getCurrentChannel(), googleId, source.getCurrentSubChannelFrom(), source.getCurrentSubChannelCreative(),
        source.getCurrentCountry(), source.getCurrentPrice(), ad::worth().country() });
    items.insert(items.end(), reservedItems, Json(0));
    std::ranges::copy(tarvik::adFigures(), std::back_inserter(items));
    add({ user.getUserTotalUseCount(), user.getUserTotalUseDays(), tarvik::thousandths(user.getUserTotalPaySum()),
        user.getUserTotalPayCount(), user.getUserTotalCostGems(), user.getUserTotalGotGems() });
    add({ file.gLSN(), file.gLFN(), file.gASSN(), file.getTotalInterstitialAdClickNum(), Phone::getTotalMemory(),
        file.getGameTotalTimeSec(), file.getMaxLevel(), file.getTotalAdShowNum(), group });
    return items;
}

void TarvikRetained::sendEverydayRequest(int lastLoginDay)
{
    constexpr int resends = 1, delaySeconds = 5;
    const int64_t serverLoginDate = Phone::getLongForKey(serverDateKey, 0);
    // The noted day is left as it is, so the next enterGame() on another day tries again.
    if (serverLoginDate == 0)
        return;
    const int today = utcToday();
    // With a first launch on day 19000 and a last login on day 19003, this is the server's date
    // plus 3 days, or 259200 seconds.
    const int64_t dayOnServer = serverLoginDate + int64_t { lastLoginDay - clientLoginDay } * tarvik::secondsPerDay;
    const Json payload = retentionPayload({ today, dayOnServer, useSeconds.of(lastLoginDay), logins.of(lastLoginDay), group });
    // Today is taken when sending, so an answer that arrives after midnight still notes the day of
    // the request.
    const auto settle = [today](const std::string& answer) {
        if (tarvik::isAcceptedAnswer(answer))
            Phone::setLongForKey(lastLoginDayKey, today);
    };
    TarvikNet::getInstance()->sendHttp(
        NET_ACT::DailyRetention, payload.dumpCompact() + "]&test=1", settle, resends, delaySeconds);
}
