/*
 * Tracks the day of use, today's launches and logins, and the time of the last pause. The
 * constructor restores them and counts the launch through comeBack, which resuming uses too; the
 * next return is measured against the time that onPause stored. Both comeBack and a timer go
 * through _updateLastDayIndex, so a new day resets the counts in one place.
 */
#include "src/tarvik_sdk/value_events/counters/today_login.h"

#include "platform/base/clock.h"
#include "platform/store/batch.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad::event {

namespace {

constexpr char lastDayIndexKey[] = "awedb_tl_2313_lastDayIndex";
constexpr char loginCountKey[] = "awedb_tl_2313_todayLoginCount";
constexpr char launchCountKey[] = "awedb_tl_2313_todayLaunchCount";
constexpr char lastPauseTimeKey[] = "awedb_tl_2313_lastPauseTime";
// Marks a day or pause time that was not stored yet.
constexpr int never = -1;
constexpr int secondsAwayForALogin = 1200;

}

AWEDB_TodayLogin::AWEDB_TodayLogin()
    : _lastDayIndex(userDefaults().getIntegerForKey(lastDayIndexKey, never))
    , _todayLoginCount(userDefaults().getIntegerForKey(loginCountKey))
    , _todayLaunchCount(userDefaults().getIntegerForKey(launchCountKey))
    , _lastPauseTime(userDefaults().getIntegerForKey(lastPauseTimeKey, never))
{
    comeBack(true);
    // An app that stays open past the end of a day starts the new one within about a minute. It
    // saves only on such a change, not at each check.
    dayCheck.every(60, [this] {
        if (_updateLastDayIndex())
            _saveData();
    });
}

void AWEDB_TodayLogin::onPause()
{
    _lastPauseTime = static_cast<int>(os::clock::wholeSeconds());
    _saveData();
}

void AWEDB_TodayLogin::comeBack(bool isLaunch)
{
    // A new day has already set both counts to 1, so this return must not be added again.
    if (!_updateLastDayIndex()) {
        if (isLaunch)
            ++_todayLaunchCount;
        // Without a recorded pause there is no absence to measure. Otherwise 1199 seconds away add
        // nothing, and 1200 add a login, for launches and resumes alike.
        if (_lastPauseTime == never)
            _todayLoginCount = 1;
        else if (os::clock::wholeSeconds() - _lastPauseTime >= secondsAwayForALogin)
            ++_todayLoginCount;
    }
    _saveData();
}

bool AWEDB_TodayLogin::_updateLastDayIndex()
{
    const int today = tarvik::dayOfUse() - 1;
    // Any other index starts a new day, even a smaller one.
    if (today == _lastDayIndex)
        return false;
    _lastDayIndex = today;
    _todayLoginCount = _todayLaunchCount = 1;
    return true;
}

void AWEDB_TodayLogin::_saveData() const
{
    // The batch lives until the function returns and so spans all four writes. A new day index
    // stored beside old counts would make yesterday's counts pass for today's.
    const kv::Batch allOrNothing;
    userDefaults().setIntegerForKey(loginCountKey, _todayLoginCount);
    userDefaults().setIntegerForKey(launchCountKey, _todayLaunchCount);
    userDefaults().setIntegerForKey(lastDayIndexKey, _lastDayIndex);
    userDefaults().setIntegerForKey(lastPauseTimeKey, _lastPauseTime);
}

}
