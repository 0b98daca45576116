#include "src/kiv_core/time/kiv_time.h"

#include "platform/base/clock.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/time/ntp.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace kivcore {

namespace {

constexpr char tag[] = "KivTime";
constexpr int64_t tolerance = 3; // seconds
constexpr int attemptsInARound = 3;
constexpr int leastLimit = 2;

int64_t deviceTime() { return os::clock::milliseconds() / 1000; }

}

void updateTimeInfo(TimeInfo& info, int64_t candidate)
{
    const int64_t device = deviceTime();
    info.deviceClockOff = std::abs(candidate - device) > tolerance;
    info.timestamp = info.deviceClockOff ? candidate : device;
    info.utc = os::clock::utcTime(info.timestamp);
    info.local = os::clock::localTime(info.timestamp);
}

KivTime* KivTime::getInstance()
{
    static KivTime instance;
    return &instance;
}

KivTime::KivTime() : syncSteadyTime(os::clock::steadySeconds())
{
    updateTimeInfo(syncRecord, deviceTime());
    worker = std::jthread([this](std::stop_token stop) { work(stop); });
}

TimeInfo KivTime::getTimeInfo()
{
    std::lock_guard lock(mutex);
    TimeInfo info = syncRecord;
    updateTimeInfo(info, syncRecord.timestamp + static_cast<int64_t>(os::clock::steadySeconds() - syncSteadyTime));
    info.timestamp += addedSeconds;
    return info;
}

int64_t KivTime::getClientTimestamp()
{
    std::lock_guard lock(mutex);
    return deviceTime() + addedSeconds;
}

bool KivTime::isCalibrated()
{
    std::lock_guard lock(mutex);
    return syncRecord.calibrated;
}

void KivTime::addTime(int seconds)
{
    std::lock_guard lock(mutex);
    addedSeconds += seconds;
}

void KivTime::resetTime()
{
    std::lock_guard lock(mutex);
    addedSeconds = 0;
}

void KivTime::calibrateTime()
{
    os::Errand errand;
    if (calibrating) {
        log(LogLevel::Info, tag, "[{}] 正在校准时间，请稍后再试");
        return;
    }
    std::lock_guard lock(mutex);
    request = std::move(errand);
    wakeUp.notify_all();
}

void KivTime::work(std::stop_token stop)
{
    std::unique_lock lock(mutex);
    while (wakeUp.wait(lock, stop, [this] { return request.has_value(); })) {
        calibrating = true;
        os::Errand errand = *std::exchange(request, std::nullopt);
        lock.unlock();
        calibrate(stop, errand);
        lock.lock();
        calibrating = false;
    }
}

void KivTime::calibrate(std::stop_token stop, os::Errand& errand)
{
    for (const int limit = std::max(leastLimit, round); !stop.stop_requested(); ++round) {
        for (int attempt = 0; attempt < attemptsInARound; ++attempt) {
            if (syncWithServer(stop))
                return;
        }
        if (round == limit) {
            ++round;
            log(LogLevel::Warn, tag, "[{}] 达到最大校准轮次，停止重试");
            return;
        }
        log(LogLevel::Warn, tag, "[{}] 本轮校准失败，将在 {} 秒后重试第 {} 轮",
            std::chrono::duration_cast<std::chrono::seconds>(pauseBetweenRounds).count(), round + 2);
        errand.end();
        std::unique_lock lock(mutex);
        wakeUp.wait_for(lock, stop, pauseBetweenRounds, [] { return false; });
    }
}

bool KivTime::syncWithServer(std::stop_token stop)
{
    int64_t time = 0;
    if (stop.stop_requested() || !queryNtpTime(time, stop)) {
        if (!stop.stop_requested())
            log(LogLevel::Error, tag, "[{}] 同步NTP时间失败");
        return false;
    }
    std::lock_guard lock(mutex);
    syncSteadyTime = os::clock::steadySeconds();
    updateTimeInfo(syncRecord, time);
    syncRecord.calibrated = true;
    return true;
}

}
