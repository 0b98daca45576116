/*
 * Collects the user's figures into userData: uses, play time, levels, ad placements, gems and
 * payments. Events reach a day through changeToday(), which finds today's record, applies a small
 * change to it and then leaves it in memory, saves it or sends the report. Props and purchases
 * also become records of their own, which wait in two separate queues. setup() has to run first,
 * because _loadCurrentDayIndex() finds no day before it. From then on onPause() and onResume()
 * keep the time spent in the background out of the play time and the level's clock.
 */
#include "src/tarvik_sdk/daily_report/gt_user.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tarvik_sdk/daily_report/local_event_log.h"
#include "src/tarvik_sdk/report/device_id_utils.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>

namespace gtuser2 {

using kivAnalytics::KivGoogleAnalytics;

namespace {

constexpr char lastLevelKey[] = "user_data_gt_last_startLevel_201";
constexpr char lastLevelStateKey[] = "user_data_gt_last_startLevel_finishState_201";
// Compared with ">", so a break of 120 seconds still belongs to the same use and one of 121 begins
// a new one.
constexpr int longestBreakInUse = 120; // seconds

}

GTUser* GTUser::getInstance() { return os::singleton<GTUser>(); }

// --- Life cycle -------------------------------------------------------------------------------------------------------

void GTUser::setup(int userGroup)
{
    userData.init();
    userData.userGroup = userGroup;
    // Must be set before the calls below, which find no day without it.
    isSetUp = true;
    if (std::ranges::count(statisticsBlacklist, userData.deviceId) > 0) {
        inStatisticsBlacklist = true;
        TarvikFile::getInstance()->setGTStatisticsUser(false);
    }
    // A lastPauseTime of zero makes _checkOnResumeTimeCount() count this launch as a use; a
    // lastSendTime of zero lets the first report leave without waiting.
    lastSendTime = lastPauseTime = 0;
    // Read before the use is counted, because _addGameCount() copies lastLevel into
    // interruptedLevel. Level -1 means that no started level has been stored.
    lastLevel = { tarvik::userDefaults().getIntegerForKey(lastLevelKey, -1),
        tarvik::userDefaults().getIntegerForKey(lastLevelStateKey) };
    _getLevelSeconds(); // stops the level's clock
    _checkOnResumeTimeCount();
    _checkIsUpdatedOldUserSubmitCount();
    // Compares the stored day with todayIndex, so it has to follow the calls above that load it.
    _initTodaySendCount();
    _testSendCustomIntForGameCount();
    if (_isGTStatisticsUser()) {
        propQueue.sendLeftOver(userData.packageName);
        purchaseQueue.sendLeftOver(userData.packageName);
    }
}

void GTUser::onResume()
{
    // Moves lastCheckTime to now before the report credits play time; the other way round, the
    // seconds in the background would count as play.
    _checkOnResumeTimeCount();
    _sendDataToServer();
}

void GTUser::onPause()
{
    lastPauseTime = getTime();
    // A first login on a later day would give a negative day index, and nothing would be recorded.
    // Moved to now, it makes today day 0.
    if (TarvikTime::getInstance()->isStillToCome(userData.firstLoginTime))
        userData.firstLoginTime = lastPauseTime;
    // Notes only when the pause began; the next resume adds its length to pausedMs. The report
    // that follows credits the play time up to this moment.
    changeToday(Then::Keep, [this](GTDataDay&) { pauseStartMs = os::clock::milliseconds(); });
    _sendDataToServer();
}

// The change runs on the record itself, before any saving. With Then::Keep it stays in memory
// until something else saves userData, so such a change is lost if the process ends first. Even an
// empty change marks the day as active, and only active days enter the report.
bool GTUser::changeToday(Then then, const std::function<void(GTDataDay&)>& change)
{
    if (!_loadCurrentDayIndex())
        return false;
    GTDataDay& today = userData.editDay(todayIndex);
    today.active = true;
    change(today);
    if (then == Then::Save)
        userData.save();
    else if (then == Then::Send)
        _sendDataToServer();
    return true;
}

// Has to run before todayIndex is used, since the day can change while the app is open. The index
// counts local calendar days, not spans of 24 hours: a first login late on Monday makes Tuesday
// morning day 1. On false, todayIndex may lie outside the range and must not be used.
bool GTUser::_loadCurrentDayIndex()
{
    if (!isSetUp)
        return false;
    todayIndex = todayTo19000101() - localDayTo19000101(userData.firstLoginTime);
    if (todayIndex < 0 || todayIndex >= GTDataUser::dayCount)
        return false;
    userData.currentDayIndex = todayIndex;
    // The first call on a new day creates its record and starts the count of confirmed reports
    // again at 0.
    if (!userData.day(todayIndex)) {
        userData.editDay(todayIndex);
        setTodaySendCount(0);
    }
    return true;
}

void GTUser::_checkOnResumeTimeCount()
{
    // _addGameCount() saves but does not send. Sending would credit play time while lastCheckTime
    // still stands at the pause, and the break would be counted as play.
    if (lastPauseTime == 0 || getTime() - lastPauseTime > longestBreakInUse)
        _addGameCount();
    lastCheckTime = lastPauseTime = getTime();
    // The exchange empties pauseStartMs, so a second resume without a pause between them adds
    // nothing.
    if (pauseStartMs)
        pausedMs += os::clock::milliseconds() - *std::exchange(pauseStartMs, std::nullopt);
}

void GTUser::_addGameCount()
{
    const bool counted = changeToday(Then::Save, [this](GTDataDay& today) {
        ++today.useCount;
        ++userData.totalUseCount;
        // Keeps the finish state as well: 0 shows that the level was still open when this use
        // began.
        today.interruptedLevel.push_back(lastLevel);
    });
    if (counted)
        db::LocalEventLogDB::getInstance()->recordEventLog(db::LOG_EVENT_GT_LOGIN);
}

// A gap of a day or more is not play time: the clock was changed.
void GTUser::_checkUserTimeAndCount()
{
    // lastCheckTime moves on even when the gap is rejected, so one clock change spoils one
    // interval only. With a last check at 1000 and now 1090, 90 seconds go to today and to the
    // total. An interval that runs over midnight goes wholly to the new day.
    const int now = getTime(), seconds = now - std::exchange(lastCheckTime, now);
    if (seconds < 1 || seconds >= tarvik::secondsPerDay)
        return;
    changeToday(Then::Keep, [&](GTDataDay& today) {
        today.gameSeconds += seconds;
        // Holds seconds, in spite of its name; the reports divide it by 60.
        userData.totalMin += seconds;
    });
}

// --- Levels -----------------------------------------------------------------------------------------------------------

void GTUser::setMaxLv(int level) { userData.maxLevel = level; }

void GTUser::addStartLevel(int level)
{
    tarvik::services().valuation->logLevelStart(level);
    KivGoogleAnalytics::getInstance()->onLevelStart(level);
    changeToday(Then::Send, [&](GTDataDay& today) {
        ++today.startCount;
        today.levelList.push_back({ .level = level });
        setLastLevel(level, 0);
        // Clears the pauses and the start of the level before. It must come before the new start
        // is set, because it would erase that too.
        _getLevelSeconds();
        levelStartMs = os::clock::milliseconds();
    });
}

void GTUser::addWinLevel(int level, int moves, const Params& params)
{
    endLevel(level, EndType::LevelWon, &GTDataDay::winCount, moves, params);
}

void GTUser::addFailLevel(int level, const Params& params)
{
    endLevel(level, EndType::LevelFailed, &GTDataDay::failCount, 0, params);
}

void GTUser::addReplayLevel(int level, const Params& params)
{
    endLevel(level, EndType::LevelReplayed, &GTDataDay::replayCount, 0, params);
}

void GTUser::addQuitLevel(int level, const Params& params)
{
    endLevel(level, EndType::LevelQuit, &GTDataDay::quitCount, 0, params);
}

// Shared by the four ways a level can end; counter selects the day's total to raise. The clock is
// read first, so it stops and the analytics event gets its seconds even when there is no today.
void GTUser::endLevel(int level, EndType type, int GTDataDay::*counter, int moves, const Params& params)
{
    const int seconds = _getLevelSeconds();
    KivGoogleAnalytics::getInstance()->onLevelEnd(level, type, seconds, moves, params);
    changeToday(Then::Send, [&](GTDataDay& today) {
        ++(today.*counter);
        // An end that does not match the level started last raises the day's total but leaves the
        // level list alone.
        if (level != lastLevel.level)
            return;
        // The list is empty when the level was started on an earlier day. Its end is then kept in
        // lastLevel and in today's counter only.
        if (!today.levelList.empty()) {
            today.levelList.back().finishState = type;
            today.levelList.back().seconds = seconds;
        }
        setLastLevel(level, type);
    });
}

// Also stops the level's clock.
int GTUser::_getLevelSeconds()
{
    // Time since the start less the pauses, cut to whole seconds: started at 10,000 ms, now 75,500
    // ms and paused for 20,000 ms gives 45,500 ms, so 45. Without a running clock the result is 0,
    // as for a level that was begun before a restart.
    const int64_t milliseconds = levelStartMs ? os::clock::milliseconds() - *levelStartMs - pausedMs : 0;
    levelStartMs = pauseStartMs = std::nullopt;
    pausedMs = 0;
    return static_cast<int>(milliseconds / 1000);
}

// Stored at once in the user defaults, so that the next launch can tell which level was
// interrupted.
void GTUser::setLastLevel(int level, int finishState)
{
    lastLevel = { level, finishState };
    tarvik::userDefaults().setIntegerForKey(lastLevelKey, level);
    tarvik::userDefaults().setIntegerForKey(lastLevelStateKey, finishState);
}

// --- Ad placements ----------------------------------------------------------------------------------------------------

void GTUser::shouldDisplayPlacement(Text name)
{
    TarvikFile::getInstance()->aASSN();
    // Asked once, so that the counter and the analytics event agree even if the network changes in
    // between.
    const bool isOnline = TarvikPlatform::isNetworkAvailable();
    const bool counted = changeToday(Then::Save, [&](GTDataDay& today) {
        ++today.placement(name).shouldDisplay;
        today.placement(name).netShouldDisplay += isOnline;
    });
    if (counted && isOnline)
        KivGoogleAnalytics::getInstance()->onInternetOKShouldShowAd(name);
}

void GTUser::cancelDisplayPlacement(Text name)
{
    if (!TarvikPlatform::isNetworkAvailable())
        return;
    changeToday(Then::Save, [&](GTDataDay& today) {
        int& count = today.placement(name).shouldDisplay;
        // A request made before midnight may be cancelled after it, when the new day's count is
        // still 0; the floor keeps it from going negative.
        count = std::max(count - 1, 0);
    });
}

void GTUser::hasDisplayPlacement(Text name, bool isHouseAd, Text)
{
    changeToday(Then::Save, [&](GTDataDay& today) {
        ++today.placement(name).displayed;
        today.placement(name).houseAdDisplayed += isHouseAd;
        ++userData.totalAdShow;
    });
}

void GTUser::clickPlacement(Text name)
{
    changeToday(Then::Save, [&](GTDataDay& today) { ++today.placement(name).clicked; });
}

void GTUser::tarvikDisplayPlacement(Text name)
{
    // Leaves displayed and totalAdShow alone, unlike hasDisplayPlacement().
    changeToday(Then::Save, [&](GTDataDay& today) { ++today.placement(name).houseAdDisplayed; });
}

// --- Gems, props and purchases ----------------------------------------------------------------------------------------

void GTUser::userAlterGem(int delta)
{
    if (delta > 0)
        userGotGem(delta);
    else if (delta < 0)
        userCostGem(-delta);
}

// Expects a positive amount. Gems ever received are worked out as gemCount plus totalCostGem, so
// both must move together: 100 received and 30 spent leaves 70 + 30 = 100. The balance has no
// floor.
void GTUser::userCostGem(int amount)
{
    changeToday(Then::Send, [&](GTDataDay& today) {
        userData.gemCount -= amount;
        userData.totalCostGem += amount;
        today.costGems += amount;
    });
}

void GTUser::userGotGem(int amount)
{
    changeToday(Then::Send, [&](GTDataDay&) { userData.gemCount += amount; });
}

// Props are added to userData directly and are saved by the changeToday() call further down. Each
// prop gets a record with its own number, and the purchase record lists those numbers under
// "gais", which ties them together. Users outside the statistics still have their totals updated;
// only the records are held back.
void GTUser::purchase(int placementId, int productId, float price, int level, const Counts& props, int custom1, int custom2)
{
    if (!_loadCurrentDayIndex())
        return;
    tarvik::services().valuation->updatePurchaseIncreaseValue(price);
    json11::Json::array propRecords, group;
    for (const auto& [propId, count] : props) {
        propRecords.push_back(propRecord(recordOf(placementId, level, custom1, custom2), propId, count, {}));
        group.push_back(propRecords.back()["ai"]);
        userData.props[propId] += count;
    }
    changeToday(Then::Send, [&](GTDataDay& today) {
        // Set by the first payment only; the highest level stands in when the current one is 0.
        if (userData.firstPayLv == 0)
            userData.firstPayLv
                = TarvikUserData::getCurLevel() != 0 ? TarvikUserData::getCurLevel() : TarvikUserData::getMaxLevel();
        userData.totalPay += price;
        ++userData.totalPayCount;
        today.paySum += price;
        ++today.payCount;
    });
    if (!_isGTStatisticsUser())
        return;

    Params record = recordOf(placementId, level, custom1, custom2);
    record.insert({ { "pid", productId }, { "pm", price }, { "gais", group }, { "ai", purchaseQueue._newAutoIndex() } });
    purchaseQueue.store({ record });
    propQueue.store(propRecords);
    propQueue.send(userData.packageName);
    purchaseQueue.send(userData.packageName);
}

void GTUser::updatePropNum(int placementId, int propId, int count, int level, const Counts& items, int custom1, int custom2)
{
    // The empty change loads todayIndex, which the records carry as "cdi", and marks today as
    // active.
    if (!changeToday(Then::Keep, [](GTDataDay&) {}))
        return;
    const Params common = recordOf(placementId, level, custom1, custom2);
    json11::Json::array records, group;
    for (const auto& [itemId, itemCount] : items) {
        records.push_back(propRecord(common, itemId, itemCount, {}));
        group.push_back(records.back()["ai"]);
    }
    // Comes last because it lists the numbers of the item records: if two items got 11 and 12,
    // this record holds [11, 12] and a number of its own.
    records.push_back(propRecord(common, propId, count, group));
    if (!_isGTStatisticsUser())
        return;
    propQueue.store(records);
    propQueue.send(userData.packageName);
    purchaseQueue.sendLeftOver(userData.packageName); // The player may never buy again.
}

// What the record of a prop and that of a purchase have in common.
GTUser::Params GTUser::recordOf(int placementId, int level, int custom1, int custom2) const
{
    return {
        { "pltid", placementId },
        { "ci1", custom1 },
        { "ci2", custom2 },
        { "flt", userData.firstLoginTime },
        { "lsl", level },
        { "cml", TarvikUserData::getMaxLevel() },
        { "cdi", todayIndex },
        { "ptm", userData.totalMin / 60 },
        { "lth", TarvikPlatform::getLocalTimeZoneHour() },
        { "pt", getTime() },
        { "deviceId", DeviceIdUtils::getDeviceId() },
        { "randomUUID", userData.randomUUID },
    };
}

// Takes the record by value, so the common part can serve several props. Each call uses up a
// number of the prop queue, even if the record is never stored.
json11::Json GTUser::propRecord(Params record, int propId, int count, const json11::Json::array& group)
{
    record.insert({ { "pid", propId }, { "pc", count }, { "gais", group }, { "ai", propQueue._newAutoIndex() } });
    return record;
}

// --- Figures ----------------------------------------------------------------------------------------------------------

int GTUser::getTodayIndex() { return _loadCurrentDayIndex() ? todayIndex : -1; }

// In seconds, and only as far as already credited: time since the last _sendDataToServer() or
// resume is not in it yet.
int GTUser::getTodayGameTime() { return getSomeDayGameTime(getTodayIndex()); }

int GTUser::getTotalGameTime() { return _loadCurrentDayIndex() ? userData.totalMin : 0; }

// Today counts as past here. The limit is the index loaded last, since a const method cannot
// refresh it.
const GTDataDay* GTUser::pastDay(int day) const { return day <= userData.currentDayIndex ? userData.day(day) : nullptr; }

int GTUser::getSomeDayGameTime(int day) const { return pastDay(day) ? pastDay(day)->gameSeconds : 0; }

int GTUser::getSomeDayUseCount(int day) const { return pastDay(day) ? pastDay(day)->useCount : 0; }

bool GTUser::isOneDayUserLoginAndPlay(int day) const
{
    const GTDataDay* record = pastDay(day);
    // One event is not enough: a level started and won gives 2 and passes, a single start does
    // not.
    return record && record->active
        && record->startCount + record->winCount + record->failCount + record->replayCount + record->quitCount > 1;
}

std::pair<int, int> GTUser::getInterShouldShowCount(const std::vector<std::string>& placements)
{
    std::pair<int, int> sums;
    // Outside the 730 days the index is -1, so the loop does not run and both sums stay 0.
    for (int day = getTodayIndex(); day >= 0; --day) {
        const GTDataDay* record = userData.day(day);
        for (const std::string& name : placements) {
            // Names are looked up as given, so they must have the form under which placement()
            // stores them.
            if (record && record->placementMap.contains(name)) {
                sums.first += record->placementMap.at(name).shouldDisplay;
                sums.second += record->placementMap.at(name).netShouldDisplay;
            }
        }
    }
    return sums;
}

}
