// The SDK's clock. It asks a time server now and then, so a changed device clock does not move it.
#pragma once

#include "src/kiv_core/time/network_clock.h"

#include <cstdint>
#include <ctime>

struct TarvikTimeInfo {
    int64_t timestamp = 0; // seconds since 1970
    std::tm utc {};
    std::tm local {};
    int64_t clientTimestamp = 0; // the device clock
    bool isCalibrated = false; // by the time server, at least once
    bool differsFromClient = false; // by more than 3 seconds; otherwise `timestamp` is the device clock
    int64_t calibratedTimestamp = 0; // the same as `timestamp`
};

void updateTimeInfo(TarvikTimeInfo& info, int64_t candidate); // all but `isCalibrated`

class TarvikTime {
public:
    static TarvikTime* getInstance();
    TarvikTime();
    ~TarvikTime();

    TarvikTimeInfo getTimeInfo(); // never waits for the network
    int64_t getClientTimestamp() const;
    bool isDateConfirmed(); // A time server has answered, and the device clock is less than a day away from it.
    bool isStillToCome(int64_t moment); // With a confirmed date, a stored moment that is still to come must be wrong.
    void calibrateTime() { clock.requestCalibration(); }

    // What the debug controls have asked for. No reading of this clock includes it.
    void addTime(int seconds) { debugOffset += seconds; }
    void resetTime() { debugOffset = 0; }
    int getDebugOffset() const { return debugOffset; }

private:
    void checkCalibration();

    kivcore::NetworkClock clock;
    int checksSinceRequest = 0;
    int debugOffset = 0;
};
