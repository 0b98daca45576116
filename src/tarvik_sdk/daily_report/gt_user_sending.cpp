// When the daily user report leaves, and what it holds. A past day is sent until three later days have each confirmed it.
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/report/device_id_utils.h"
#include "src/tarvik_sdk/report/game_tool_net.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/report/server_send_controller.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

#include <algorithm>

namespace gtuser2 {

using json11::Json;
using tarvik::userDefaults;

namespace {

constexpr char sendDayKey[] = "user_date_gt_today_index";
constexpr char sendCountKey[] = "user_date_gt_today_send_to_server_count";
constexpr int reportVersion = 203;
constexpr int settledCount = 3;
// Counts confirmed reports, not attempts. From the seventh on, a report holds today alone.
constexpr int sendsWithPastDays = 6; // a day
constexpr int leastSecondsBetweenSends = 120; // except on the first day

}

void GTUser::neworkIsOk(std::function<void(const std::string& answer)> callback)
{
    constexpr int resends = 3, delaySeconds = 5;
    GameToolNet::getInstance()->sendHttp(NET_ACT::NetworkCheck, "", std::move(callback), resends, delaySeconds);
}

// Every path that sends the report ends here. Play time is credited and everything saved before
// the first check that can stop the sending, so a report that does not leave loses no data.
// Crediting uses Then::Keep; with Then::Send it would call this method again without end.
void GTUser::_sendDataToServer()
{
    if (!isSetUp)
        return;
    _checkUserTimeAndCount();
    userData.save();
    if (!_loadCurrentDayIndex() || !ServerSendController::getInstance()->isSendCheckOk(ServerSendController::GT_USER))
        return;
    // Placed before the statistics check, so users who send no report have their totals mirrored
    // too.
    mirrorTotals();
    adsource::AdSourceUtils::getInstance()->requestAllSource();
    TarvikPlatform::handSendReturnRequest();
    if (!_isGTStatisticsUser())
        return;

    // An answer still on its way copies pendingPayload into lastSentPayload. When this call stops
    // early, the copy is empty, so the next report cannot be taken for one already sent.
    pendingPayload.clear();
    // Measured from the last accepted answer: accepted at 1000, the next report can leave at 1120.
    // Changes made in between are already saved and go with a later call.
    if (todayIndex >= 1 && getTime() - lastSendTime < leastSecondsBetweenSends)
        return;
    const std::vector<int> days = _takeSendDayIndex();
    Report report = makeReport(days);
    // The report contains the current second as "llt", so this only stops a repeat within the same
    // second.
    if (report == lastSentPayload)
        return;
    pendingPayload = std::move(report);
    const std::string payload
        = tarvik::encodePacked(packer.pack(pendingPayload), [] { return GameToolNet::randomString(1).front(); });
    // The day and the list of days are copied, because todayIndex may have moved on when the
    // answer comes. A failed report is not resent by the network layer; the next call builds a new
    // one.
    GameToolNet::getInstance()->sendHttp(NET_ACT::DayData, payload,
        lifetime.guard([this, day = todayIndex, days](Text answer) { onReportAnswered(day, days, answer); }), 0, 0);
}

// The application layer cannot read the stored report, so it finds its totals in the user defaults.
void GTUser::mirrorTotals() const
{
    userDefaults().setIntegerForKey("gtu_r_1", getUserTotalUseCount());
    userDefaults().setIntegerForKey("gtu_r_2", getUserTotalUseDays());
    userDefaults().setFloatForKey("gtu_r_3", static_cast<float>(tarvik::thousandths(getUserTotalPaySum()) / 1000.0));
    userDefaults().setIntegerForKey("gtu_r_4", getUserTotalPayCount());
    userDefaults().setIntegerForKey("gtu_r_5", getUserTotalCostGems());
    userDefaults().setIntegerForKey("gtu_r_6", getUserTotalGotGems());
}

std::vector<int> GTUser::_takeSendDayIndex() const
{
    if (todaySendCount >= sendsWithPastDays)
        return { todayIndex };
    std::vector<int> days;
    // Goes upwards because makeReport() searches the list by halving it. If today is 5 and the
    // counts of days 0 to 5 are 3, 3, 1, 0, 2, 0, the result is 2, 3, 4, 5.
    for (int day = 0; day <= todayIndex; ++day) {
        if (userData.submit[day] < settledCount)
            days.push_back(day);
    }
    return days;
}

GTUser::Report GTUser::makeReport(const std::vector<int>& days)
{
    // In the order of the names. Those of the other days stay the same all day, so the packer compresses them once.
    std::string daysBeforeToday, today, daysAfterToday;
    const std::string todaysName = std::to_string(todayIndex);
    const char* start = "\"";
    for (const auto& [name, day] : userData.packedDays()) {
        if (!day.record.active || !std::ranges::binary_search(days, string2Int(name)))
            continue;
        // The names are compared as text, not as numbers: when today is 10, day 1 goes before it
        // and days 2 to 9 go after it.
        std::string& joined = name == todaysName ? today : name < todaysName ? daysBeforeToday : daysAfterToday;
        // The first day gets no comma and each later one brings its own, so the three pieces join
        // without further care. That needs packedDays() to run in the order of the names.
        joined.append(std::exchange(start, ",\"")).append(name).append("\":").append(day.json);
    }
    const adsource::AdSourceUtils* source = adsource::AdSourceUtils::getInstance();
    Json::object report {
        { "v", reportVersion },
        { "di", DeviceIdUtils::getDeviceId() },
        { "ruid", userData.randomUUID },
        { "flt", userData.firstLoginTime },
        { "llt", getTime() },
        { "md", userData.currentDayIndex },
        { "up", userData.userGroup },
        { "lv", userData.maxLevel },
        { "lg", userData.languageCode },
        { "pck", userData.packageName },
        { "fst", userData.firstAppVersion },
        { "lst", userData.appVersion },
        { "device", userData.deviceName },
        { "screen", userData.deviceResolution },
        { "osVersion", userData.androidVersion },
        { "cnt", ad::worth().country() },
        { "channel", source->getCurrentChannel() },
        { "sc", source->getCurrentSubChannelFrom() },
        { "tm", userData.totalMin / 60.0 },
        { "tuc", userData.totalUseCount },
        { "tas", userData.totalAdShow },
        { "tp", userData.totalPay },
        { "tpc", userData.totalPayCount },
        { "fpl", userData.firstPayLv },
        { "gc", userData.gemCount },
        { "tcg", userData.totalCostGem },
        { "ci1", tarvik::thousandths(tarvik::services().valuation->getSumOfTheDailyValue()) },
        { "ci2", tarvik::thousandths(tarvik::services().valuation->getUserTotalAdWorth()) },
        { "pps", userData.getPropsString() },
        { "dcl", userData.getCustomIntsString() },
        { "dbg", userData.dbg },
        { "days", Json::object() },
    };
    for (int slot = 3; slot <= GTDataUser::lastCustomInt; ++slot)
        report["ci" + std::to_string(slot)] = userData.customInt[slot];
    // Finds where the days belong in the finished text. Quotes inside values are escaped in JSON,
    // so a debug text cannot match; the output must have no space after the colon.
    constexpr std::string_view startOfDays = R"("days":{)";
    const std::string text = Json(std::move(report)).dumpCompact();
    const size_t place = text.find(startOfDays) + startOfDays.size();
    // The last piece begins with the brace that closes the empty "days" object, so the five pieces
    // in a row form one valid JSON text.
    return { text.substr(0, place), daysBeforeToday, today, daysAfterToday, text.substr(place) };
}

void GTUser::onReportAnswered(int dayIndex, const std::vector<int>& days, const std::string& answer)
{
    // After a refusal neither the counts nor lastSendTime change, so the next call may try again
    // at once.
    if (!tarvik::isAcceptedAnswer(answer))
        return pendingPayload.clear();
    _addSubmitCount(dayIndex, days);
    lastSentPayload = pendingPayload;
    lastSendTime = getTime();
    userData.save();
    ServerSendController::getInstance()->onSendSuccess(ServerSendController::GT_USER);
}

// Only the first confirmed report of a day counts for the days before it.
void GTUser::_addSubmitCount(int dayIndex, const std::vector<int>& days)
{
    // An answer that arrives after the index has moved to another day counts for neither day.
    if (dayIndex != todayIndex)
        return;
    for (const int day : days) {
        // Day 2, confirmed by the first reports of days 3, 4 and 5, reaches 3 and is left out from
        // then on. Days without activity are in the list too and settle the same way, though the
        // report omits them.
        if (todaySendCount == 0 && day != todayIndex)
            ++userData.submit[day];
    }
    // Must follow the loop, which recognises the day's first confirmation by a count of 0.
    setTodaySendCount(todaySendCount + 1);
}

// Older versions settled a day with one confirmation.
void GTUser::_checkIsUpdatedOldUserSubmitCount()
{
    constexpr char doneKey[] = "user_date_gt_is_updated_hasSubmit";
    if (!_loadCurrentDayIndex() || userDefaults().getBoolForKey(doneKey))
        return;
    // Stops before today. The stored flag keeps this from running again, when a 1 would mean one
    // confirmation of the three and not a settled day.
    std::replace(userData.submit.begin(), userData.submit.begin() + todayIndex, 1, settledCount);
    userData.save();
    // Set after saving, so that an interruption between the two repeats the conversion instead of
    // losing it.
    userDefaults().setBoolForKey(doneKey, true);
}

void GTUser::_initTodaySendCount()
{
    // Keeps the count over a restart on the same day; starting again at 0 would let one day
    // confirm the past days twice.
    const bool isSameDay = userDefaults().getIntegerForKey(sendDayKey) == todayIndex;
    setTodaySendCount(isSameDay ? userDefaults().getIntegerForKey(sendCountKey) : 0);
}

void GTUser::setTodaySendCount(int count)
{
    todaySendCount = count;
    // The day is stored with the count, so that a later launch can tell whether the count is still
    // valid.
    userDefaults().setIntegerForKey(sendDayKey, todayIndex);
    userDefaults().setIntegerForKey(sendCountKey, count);
}

bool GTUser::_isGTStatisticsUser() { return TarvikFile::getInstance()->getGTStatisticsUserState() > 0; }

}
