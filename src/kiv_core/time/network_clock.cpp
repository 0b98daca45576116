/*
 * Holds the record of the last sync and a timer started with it; read() adds the two, then
 * compares the sum with the device clock. A worker thread sleeps until requestCalibration() leaves
 * an errand, then runs the owner's calibration, which comes back through syncWithServer(). One
 * mutex guards the record, the timer and the request.
 */
#include "src/kiv_core/time/network_clock.h"

#include "platform/base/clock.h"
#include "src/kiv_core/time/ntp.h"

#include <cstdlib>
#include <utility>

namespace kivcore {

void updateTimeInfo(TimeInfo& info, int64_t candidate)
{
    constexpr int64_t tolerance = 3; // seconds
    const int64_t device = os::clock::wholeSeconds();
    info.deviceClockOff = std::abs(candidate - device) > tolerance;
    // A small difference keeps the device's own value: with the device at 1000, a candidate of
    // 1003 gives 1000, but 1004 gives 1004.
    info.timestamp = info.deviceClockOff ? candidate : device;
    info.utc = os::clock::utcTime(info.timestamp);
    info.local = os::clock::localTime(info.timestamp);
}

NetworkClock::NetworkClock(Calibration calibration) : calibration(std::move(calibration))
{
    updateTimeInfo(syncRecord, os::clock::wholeSeconds());
    worker = std::jthread([this](std::stop_token stop) { work(stop); });
}

TimeInfo NetworkClock::read()
{
    std::lock_guard lock(mutex);
    TimeInfo info = syncRecord;
    updateTimeInfo(info, syncRecord.timestamp + sinceSync.seconds());
    return info;
}

bool NetworkClock::requestCalibration()
{
    os::Errand errand;
    std::lock_guard lock(mutex);
    if (calibrating)
        return false;
    // A request that has not begun yet is replaced, so two quick calls lead to one calibration.
    request = std::move(errand);
    wakeUp.notify_all();
    return true;
}

bool NetworkClock::syncWithServer(std::stop_token stop)
{
    int64_t time = 0;
    // Asked before the lock is taken, so that readers need not wait for the network.
    if (stop.stop_requested() || !queryNtpTime(time, stop))
        return false;
    std::lock_guard lock(mutex);
    sinceSync = {};
    updateTimeInfo(syncRecord, time);
    syncRecord.calibrated = true;
    return true;
}

void NetworkClock::work(std::stop_token stop)
{
    std::unique_lock lock(mutex);
    while (wakeUp.wait(lock, stop, [this] { return request.has_value(); })) {
        calibrating = true;
        os::Errand errand = *std::exchange(request, std::nullopt);
        // The calibration calls syncWithServer(), which locks the same mutex and would otherwise
        // block forever.
        lock.unlock();
        calibration(stop, errand);
        lock.lock();
        calibrating = false;
    }
}

}
