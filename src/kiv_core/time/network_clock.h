// A clock that a changed device clock does not move: the last known good time plus what has passed since. It is calibrated
// against a time server on a thread of its own; its owner says when, and how often to try. Any thread may ask.
#pragma once

#include "platform/base/errand.h"
#include "src/kiv_core/time/elapsed_time.h"

#include <condition_variable>
#include <cstdint>
#include <ctime>
#include <functional>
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

class NetworkClock {
public:
    // Runs on the clock's thread and calls syncWithServer(). It ends the errand before it sleeps.
    using Calibration = std::function<void(std::stop_token, os::Errand&)>;

    explicit NetworkClock(Calibration calibration);

    TimeInfo read();
    bool requestCalibration(); // false while one is running
    bool syncWithServer(std::stop_token stop); // one query; a failure changes nothing

private:
    void work(std::stop_token stop);

    const Calibration calibration;
    std::mutex mutex;
    std::condition_variable_any wakeUp;
    ElapsedTime sinceSync;
    TimeInfo syncRecord;
    std::optional<os::Errand> request; // for a calibration that has not begun yet
    bool calibrating = false;
    std::jthread worker; // last, so that it ends first
};

}
