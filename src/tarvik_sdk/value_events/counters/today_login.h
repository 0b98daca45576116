// Counts today's launches and logins. A login is the first start of a day, or a return after twenty minutes or more.
// Days are blocks of 24 hours since the first launch.
#pragma once

#include "src/tarvik_sdk/core/timer.h"

namespace ad::event {

class AWEDB_TodayLogin {
public:
    AWEDB_TodayLogin(); // Counts a launch.

    void onResume() { comeBack(false); }
    void onPause();

    int loginCount() const { return _todayLoginCount; }
    int launchCount() const { return _todayLaunchCount; }

private:
    void comeBack(bool isLaunch);
    bool _updateLastDayIndex(); // True when a new day has begun.
    void _saveData() const;

    int _lastDayIndex, _todayLoginCount, _todayLaunchCount, _lastPauseTime;
    tarvik::Timer dayCheck { "_scheduleCheck" };
};

}
