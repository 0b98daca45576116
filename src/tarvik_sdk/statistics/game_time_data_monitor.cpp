/*
 * Counts play time with a timer and sessions by the length of the breaks between them. Each tick
 * adds to two histories, local and universal, while sessions go into two further lists when the
 * app starts or returns and when a new day is noticed. All of it is kept in the user defaults: the
 * lists as JSON arrays, and today's seconds also as a single number that the next start merges in.
 * The time under lastGameTimeKey links both halves, since tick() and onApplicationPause() write it
 * and countSession() measures the break from it.
 */
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

#include <algorithm>
#include <numeric>
#include <utility>

using tarvik::secondsPerDay;
using tarvik::userDefaults;

namespace {

constexpr char lastLoginKey[] = "GDTM_LastLoginSec";
constexpr char lastGameTimeKey[] = "GDTM_LastGameTime";
constexpr char sessionStartKey[] = "GDTM_CurrentSessionStartTime";
constexpr int tickSeconds = 5;
constexpr int activeDaySeconds = 600;
constexpr int longestBreakInSession = 3600;

// One is taken off to get an index from 0. The floor matters when the clock is set back:
// DayList::at() resizes to day + 1 and cannot take a negative day.
int localDayNow() { return std::max(tarvik::dayOfUse() - 1, 0); }
int utcDayNow() { return std::max(tarvik::utcDaysSinceFirstLaunch(), 0); }
int realDateNow() { return std::max(tarvik::localDaysSinceFirstLaunch(), 0); }

// Both ends are included.
int countAtLeast(const std::vector<int>& values, int first, int last, int least)
{
    // The loop also stops at the end of the list, so INT32_MAX as the last day means the whole
    // history. A last day before the first gives 0.
    int count = 0;
    for (int day = first; day <= last && day < std::ssize(values); ++day)
        count += values[day] >= least;
    return count;
}

}

// --- The lists --------------------------------------------------------------------------------------------------------

GameTimeDataMonitor::DayList::DayList(std::string storedKey) : key(std::move(storedKey))
{
    // json11 gives an empty array for a value of another type and 0 for an entry that is not a
    // number, so odd content does not stop the start.
    const json11::Json stored = kivcore::parseJson(userDefaults().getStringForKey(key));
    for (const json11::Json& value : stored.array_items())
        values.push_back(value.int_value());
}

// Written by hand: all four lists are stored at every start and end of a level, and the JSON writer is slow with numbers.
void GameTimeDataMonitor::DayList::save() const
{
    // Must stay valid JSON for the constructor: 300, 0 and 45 become "[300, 0, 45]", an empty list
    // "[]".
    std::string text;
    for (const int value : values)
        text.append(text.empty() ? "" : ", ").append(std::to_string(value));
    userDefaults().setStringForKey(key, "[" + text + "]");
}

// Skipped days are filled with 0: in a list of two values, at(4) adds days 2 to 4. The reference
// holds only until the list grows again.
int& GameTimeDataMonitor::DayList::at(int day)
{
    if (!has(day))
        values.resize(day + 1);
    return values[day];
}

// The list has to reach day - 1, because a day outside it ends the search at once.
int GameTimeDataMonitor::DayList::lastBefore(int day) const
{
    for (int earlier = day - 1; has(earlier); --earlier) {
        if (values[earlier] > 0)
            return earlier;
    }
    return day;
}

int GameTimeDataMonitor::DayList::sum() const { return std::accumulate(values.begin(), values.end(), 0); }

GameTimeDataMonitor::PlayTime::PlayTime(std::string listKey, std::string keyOfBackup, int day)
    : seconds(std::move(listKey))
    , backupKey(std::move(keyOfBackup))
    , today(day)
{
    // Has to come first: lastBefore() needs the list up to yesterday, and lastPlayedDay() may
    // index today.
    seconds.at(today);
    // Older versions stored the backup without its day.
    const int backupDay = userDefaults().getIntegerForKey(backupKey + "_Day", seconds.lastBefore(today));
    // The backup is the day's running total, not an addition, so the larger number wins: 300 in
    // the list and 420 in the backup give 420, not 720.
    if (seconds.has(backupDay))
        seconds.at(backupDay) = std::max(seconds.at(backupDay), userDefaults().getIntegerForKey(backupKey));
    save();
}

void GameTimeDataMonitor::PlayTime::addSeconds(int amount)
{
    // The sum's result goes straight into the backup: 595 and 5 more store 600.
    userDefaults().setIntegerForKey(backupKey, seconds.at(today) += amount);
}

void GameTimeDataMonitor::PlayTime::moveTo(int day)
{
    // Sets the new day and compares the old one in one step, so a call within the same day stores
    // nothing.
    if (std::exchange(today, day) == day)
        return;
    seconds.at(today);
    save();
}

void GameTimeDataMonitor::PlayTime::save() const
{
    // The list goes first. If the backup were cleared before it, a stop in between could lose the
    // seconds since the last save.
    seconds.save();
    userDefaults().setIntegerForKey(backupKey, 0);
    userDefaults().setIntegerForKey(backupKey + "_Day", today);
}

GameTimeDataMonitor::DayAndSeconds GameTimeDataMonitor::PlayTime::lastPlayedDay() const
{
    const int day = seconds.lastBefore(today);
    return { day, seconds.values[day] };
}

// --- Counting ---------------------------------------------------------------------------------------------------------

GameTimeDataMonitor* GameTimeDataMonitor::getInstance() { return os::singleton<GameTimeDataMonitor>(); }

GameTimeDataMonitor::GameTimeDataMonitor()
    : local("GameLoginAndPlayTimeVector", "GameDataTimeMonitorTodayPlayTime", localDayNow())
    , universal("GameLoginAndPlayTimeVector_UTC", "GameDataTimeMonitorTodayPlayTime_UTC", utcDayNow())
    , lastLoginSec(userDefaults().getIntegerForKey(lastLoginKey))
{
    // All lists are loaded by the member initializers before this body runs, so checkSessions()
    // already finds the earlier sessions.
    ticks.every(tickSeconds, [this] { tick(); });
    checkSessions();
}

void GameTimeDataMonitor::onApplicationPause()
{
    save();
    // Meant for the next run. The member lastLoginSec keeps the value read at the start, which
    // getLastLoginDay() needs.
    userDefaults().setIntegerForKey(lastLoginKey, getTime());
    userDefaults().setIntegerForKey(lastGameTimeKey, getTime());
}

void GameTimeDataMonitor::tick()
{
    // Added before the move to a new day, so a tick that spans midnight counts for the old day.
    local.addSeconds(tickSeconds);
    universal.addSeconds(tickSeconds);
    userDefaults().setIntegerForKey(lastGameTimeKey, getTime());
    // Must be compared before moveTo() changes local.today. The game time was stored just above,
    // so the new session comes from the day's empty entry and not from a break.
    if (localDayNow() > local.today)
        _updateSessionLevelCount();
    local.moveTo(localDayNow());
    universal.moveTo(utcDayNow());
}

void GameTimeDataMonitor::checkSessions()
{
    _updateSessionLevelCount();
    countSession(sessionsByDate, realDateNow());
}

void GameTimeDataMonitor::_updateSessionLevelCount()
{
    if (countSession(sessions, localDayNow()))
        userDefaults().setIntegerForKey(sessionStartKey, getTime());
    // When the session goes on after a restart, this brings back its original start.
    sessionStartTime = userDefaults().getIntegerForKey(sessionStartKey);
}

// False when the last session goes on.
bool GameTimeDataMonitor::countSession(DayList& list, int day)
{
    const int lastGameTime = userDefaults().getIntegerForKey(lastGameTimeKey);
    lastForegroundSeconds = lastGameTime > 0 ? getTime() - lastGameTime : 0;
    // On a day that has a session, 3600 seconds away continue it and 3601 begin another. A day
    // without one begins one after any break.
    if (list.at(day) != 0 && getTime() - lastGameTime <= longestBreakInSession)
        return false;
    ++list.at(day);
    list.save();
    return true;
}

// The sessions are stored as they are counted.
void GameTimeDataMonitor::save() const
{
    local.save();
    universal.save();
}

// --- Play time --------------------------------------------------------------------------------------------------------

int GameTimeDataMonitor::getTotalLoginDays(bool utc) const
{
    // Today is left out of the count and added as 1, so it counts even before the first tick: 120,
    // 0, 30 and today's 0 give 3.
    return 1 + countAtLeast(playTime(utc).seconds.values, 0, playTime(utc).today - 1, 1);
}

int GameTimeDataMonitor::getActiveLoginDays(bool utc) const
{
    return countAtLeast(playTime(utc).seconds.values, 0, INT32_MAX, activeDaySeconds);
}

int GameTimeDataMonitor::getDaysOverMinutes(int minutes, bool utc) const
{
    // One second more than the minutes: for 10 minutes, 600 seconds are not enough, while
    // getActiveLoginDays() accepts them.
    return countAtLeast(playTime(utc).seconds.values, 0, INT32_MAX, minutes * 60 + 1);
}

int GameTimeDataMonitor::getPlayTimeInDaySec(int day, bool utc) const
{
    const DayList& seconds = playTime(utc).seconds;
    return seconds.has(day) ? seconds.values[day] : -1;
}

bool GameTimeDataMonitor::isLoginDay(int day) const
{
    SDK_ASSERT(local.seconds.has(day), "Day index is wrong");
    return getPlayTimeInDaySec(day, false) > 0;
}

double GameTimeDataMonitor::getRankPercentForLastDay(bool utc) const
{
    const int yesterday = playTime(utc).today - 1, seconds = getPlayTimeInDaySec(yesterday, utc);
    if (seconds < activeDaySeconds)
        return 100;
    const std::vector<int>& all = playTime(utc).seconds.values;
    const int otherActiveDays = countAtLeast(all, 0, yesterday - 1, activeDaySeconds);
    // The share of days that beat yesterday; ties do not count against it. With 700, 900 and 1200
    // before a yesterday of 1000, one of three is higher, which gives 33.3.
    return otherActiveDays == 0 ? 0 : 100.0 * countAtLeast(all, 0, yesterday, seconds + 1) / otherActiveDays;
}

int GameTimeDataMonitor::getLastLoginDay(bool utc) const
{
    const int64_t first = TarvikFile::getInstance()->getFirstLaunchSec();
    // UTC compares day numbers, local the time elapsed. From 23:00 UTC to 01:00 the next morning
    // is 1 day in UTC but 0 in local days.
    return static_cast<int>(utc ? lastLoginSec / secondsPerDay - first / secondsPerDay : (lastLoginSec - first) / secondsPerDay);
}

int GameTimeDataMonitor::longestRun(int first, int last, int leastSeconds) const
{
    if (first < 0 || last >= std::ssize(local.seconds.values))
        return -1;
    int longest = 0;
    for (int day = first, run = 0; day <= last; ++day) {
        // A day below the limit resets the run: 600, 0, 700, 800 with a limit of 600 give 2.
        run = local.seconds.values[day] >= leastSeconds ? run + 1 : 0;
        longest = std::max(longest, run);
    }
    return longest;
}

int GameTimeDataMonitor::loginDaysBetween(int first, int last, bool utc) const
{
    const std::vector<int>& all = playTime(utc).seconds.values;
    // Checked here because countAtLeast() would silently stop at the end of the list.
    return first < 0 || last >= std::ssize(all) ? -1 : countAtLeast(all, first, last, 1);
}

// --- Sessions ---------------------------------------------------------------------------------------------------------

int GameTimeDataMonitor::getTodaySessionCount()
{
    if (!sessions.has(local.today))
        _updateSessionLevelCount();
    return sessions.at(local.today);
}

int GameTimeDataMonitor::getTodaySessionCountByRealDate()
{
    const int date = tarvik::localDaysSinceFirstLaunch();
    if (date < 0)
        return 0;
    // tick() does not count real dates, so a date that began while the app was running gets its
    // first session here.
    if (!sessionsByDate.has(date))
        countSession(sessionsByDate, date);
    return sessionsByDate.at(date);
}

int GameTimeDataMonitor::getIntervalDayForLastSession() const
{
    // The current session is itself in today's count, so an earlier one today needs at least 2.
    const bool hadOneToday = sessions.has(local.today) && sessions.values[local.today] > 1;
    return hadOneToday ? 0 : local.today - sessions.lastBefore(local.today);
}

std::string GameTimeDataMonitor::getCurrentSessionId()
{
    // The third session of day 12 is "12_3".
    return std::to_string(local.today) + "_" + std::to_string(getTodaySessionCount());
}
