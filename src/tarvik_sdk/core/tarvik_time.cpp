#include "src/tarvik_sdk/core/tarvik_time.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr float secondsBetweenChecks = 100;
constexpr int checksBetweenCalibrations = 5; // once the clock is calibrated; until then every check asks

TarvikTimeInfo toSdkTimeInfo(const kivcore::TimeInfo& time)
{
    return { .timestamp = time.timestamp,
        .utc = time.utc,
        .local = time.local,
        .clientTimestamp = os::clock::wholeSeconds(),
        .isCalibrated = time.calibrated,
        .differsFromClient = time.deviceClockOff,
        .calibratedTimestamp = time.timestamp };
}

}

void updateTimeInfo(TarvikTimeInfo& info, int64_t candidate)
{
    kivcore::TimeInfo time { .calibrated = info.isCalibrated };
    kivcore::updateTimeInfo(time, candidate);
    info = toSdkTimeInfo(time);
}

TarvikTime* TarvikTime::getInstance() { return os::singleton<TarvikTime>(); }

TarvikTime::TarvikTime() : clock([this](std::stop_token stop, os::Errand&) { clock.syncWithServer(stop); })
{
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this](float) { checkCalibration(); }, this, secondsBetweenChecks, false, "TarvikTimeCalibrateTime");
}

TarvikTime::~TarvikTime() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

TarvikTimeInfo TarvikTime::getTimeInfo() { return toSdkTimeInfo(clock.read()); }

int64_t TarvikTime::getClientTimestamp() const { return os::clock::wholeSeconds(); }

bool TarvikTime::isDateConfirmed()
{
    const TarvikTimeInfo time = getTimeInfo();
    return time.isCalibrated && std::abs(time.timestamp - time.clientTimestamp) < os::clock::secondsPerDay;
}

// The device clock may be some hours off, so both clocks must say so.
bool TarvikTime::isStillToCome(int64_t moment)
{
    const TarvikTimeInfo time = getTimeInfo();
    return isDateConfirmed() && moment > std::max(time.timestamp, time.clientTimestamp);
}

void TarvikTime::checkCalibration()
{
    if (clock.read().calibrated && checksSinceRequest < checksBetweenCalibrations) {
        ++checksSinceRequest;
        return;
    }
    calibrateTime();
    checksSinceRequest = 1;
}
