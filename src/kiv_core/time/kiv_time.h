// The game's clock, which a changed device clock does not move. A calibration tries again in rounds. Any thread may ask.
#pragma once

#include "src/kiv_core/time/network_clock.h"

#include <atomic>
#include <chrono>

namespace kivcore {

class KivTime {
public:
    static KivTime* getInstance();

    TimeInfo getTimeInfo();
    int64_t getClientTimestamp(); // the device clock
    bool isCalibrated() { return clock.read().calibrated; }
    void calibrateTime(); // in the background; refused while one is running

    // For trying things out: moves both timestamps above, but not the broken-down forms.
    void addTime(int seconds) { addedSeconds += seconds; }
    void resetTime() { addedSeconds = 0; }

    static inline std::chrono::milliseconds pauseBetweenRounds { 20'000 };

private:
    KivTime();
    void calibrate(std::stop_token stop, os::Errand& errand);

    std::atomic<int> addedSeconds = 0;
    int round = 0; // Never reset, so that later requests get a single round.
    NetworkClock clock; // last, so that its thread ends first
};

}
