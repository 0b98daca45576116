// Seconds played and sessions started on each day since the first launch. Engine thread only.
//
// Days are counted from 0 in three ways: "local" days are periods of 24 hours since the first launch, UTC days end at
// midnight UTC, and "real dates" at the player's own midnight.
#pragma once

#include "src/tarvik_sdk/core/timer.h"

#include <cstdint>
#include <vector>

class GameTimeDataMonitor {
public:
    using DayAndSeconds = std::pair<int, int>;

    static GameTimeDataMonitor* getInstance();
    GameTimeDataMonitor();

    void onApplicationPause();
    void onApplicationResume() { checkSessions(); }
    void onLeverStartOrEnd() { save(); }

    // --- Play time ------------------------------------------------------------------------------------------------
    int getCurrentDayIndex() const { return local.today; }
    int getTotalLoginDays(bool utc) const; // today counts in any case
    int getActiveLoginDays(bool utc) const; // those with ten minutes or more
    int getDaysOverMinutes(int minutes, bool utc) const;
    int getPlayTimeInDaySec(int day, bool utc) const; // -1 outside the history
    int getTodayPlayTimeSecUTC() const { return getPlayTimeInDaySec(universal.today, true); }
    bool isLoginDay(int day) const;
    bool isLoginDayUTC(int day) const { return getPlayTimeInDaySec(day, true) > 0; }
    double getRankPercentForLastDay(bool utc) const; // yesterday among the active days: 0 is the best, 100 the worst
    int getLastLoginDay(bool utc) const; // on which the previous run last went to the background
    DayAndSeconds getTheDayAndTimeBeforeToday() const { return local.lastPlayedDay(); }
    DayAndSeconds getTheDayAndTimeBeforeTodayUTC() const { return universal.lastPlayedDay(); }

    // Both ends are included. A range that leaves the history gives -1.
    int continuousLoginDayBetween(int first, int last) const { return longestRun(first, last, 1); }
    int continuousLoginDayOverTimeBetween(int first, int last, int minutes) const
    {
        return longestRun(first, last, minutes * 60);
    }
    int loginDaysBetween(int first, int last, bool utc) const;

    // --- Sessions. One begins with each day, and after more than an hour away -----------------------------------------
    int getTodaySessionCount();
    int getTotalSessionCount() const { return sessions.sum(); }
    int getTodaySessionCountByRealDate();
    int getTotalSessionCountByRealDate() const { return sessionsByDate.sum(); }
    int getIntervalDayForLastSession() const;
    int getCurrentSessionStartTime() const { return sessionStartTime; }
    int getLastForegroundSeconds() const { return lastForegroundSeconds; } // how long the player was away
    std::string getCurrentSessionId();

private:
    // A stored number for each day.
    struct DayList {
        explicit DayList(std::string key);
        void save() const;
        int& at(int day); // the list grows to reach it
        bool has(int day) const { return day >= 0 && day < std::ssize(values); }
        int lastBefore(int day) const; // the latest earlier day with a value; without one, the day itself
        int sum() const;

        std::string key;
        std::vector<int> values;
    };

    // The list is stored only now and then. In between, a backup of today's seconds survives a kill.
    struct PlayTime {
        PlayTime(std::string listKey, std::string backupKey, int today);
        void addSeconds(int amount);
        void moveTo(int day);
        void save() const;
        DayAndSeconds lastPlayedDay() const;

        DayList seconds;
        std::string backupKey;
        int today;
    };

    const PlayTime& playTime(bool utc) const { return utc ? universal : local; }
    int longestRun(int first, int last, int leastSeconds) const;
    void tick();
    void checkSessions();
    void _updateSessionLevelCount();
    bool countSession(DayList& list, int day);
    void save() const;

    PlayTime local, universal;
    DayList sessions { "GameLoginAndSessionNum" }, sessionsByDate { "GameLoginAndSessionNumRealDate" };
    int64_t lastLoginSec;
    int sessionStartTime = 0;
    int lastForegroundSeconds = 0;
    tarvik::Timer ticks { "GameDataTimeMonitor_ScheduleCountUserLoginAndPlayTime" };
};
