// A clock that a changed device clock does not move: the last known good time plus monotonic time. It can be calibrated
// against a time server. Any thread may ask.
#pragma once

#include "platform/base/errand.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <ctime>
#include <mutex>
#include <optional>
#include <thread>

namespace kivcore {

struct TimeInfo {
    bool deviceClockOff = false; // the device clock is more than 3 seconds away, so `timestamp` is the estimate
    int64_t timestamp = 0; // seconds since 1970
    std::tm utc {};
    std::tm local {};
    bool calibrated = false; // by a time server, at least once
};

void updateTimeInfo(TimeInfo& info, int64_t candidate); // all but `calibrated`

class KivTime {
public:
    static KivTime* getInstance();

    TimeInfo getTimeInfo();
    int64_t getClientTimestamp(); // the device clock
    bool isCalibrated();
    void calibrateTime(); // in the background; refused while one is running

    // For trying things out: moves both timestamps above, but not the broken-down forms.
    void addTime(int seconds);
    void resetTime();

    static inline std::chrono::milliseconds pauseBetweenRounds { 20'000 };

private:
    KivTime();
    void work(std::stop_token stop);
    void calibrate(std::stop_token stop, os::Errand& errand);
    bool syncWithServer(std::stop_token stop);

    std::mutex mutex;
    std::condition_variable_any wakeUp;
    double syncSteadyTime;
    TimeInfo syncRecord;
    int addedSeconds = 0;
    std::optional<os::Errand> request; // for a calibration that has not begun yet
    std::atomic<bool> calibrating { false };
    int round = 0; // never set back: later requests get a single round
    std::jthread worker; // last, so that it ends first
};

}
