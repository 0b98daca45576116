/*
 * Hands out the clock's time with some seconds added, and calibrates the clock against a server in
 * rounds of attempts, with a pause between failed rounds.
 */
#include "src/kiv_core/time/kiv_time.h"

#include "platform/base/clock.h"
#include "src/kiv_core/log.h"

#include <algorithm>

namespace kivcore {

namespace {

constexpr char tag[] = "KivTime";
constexpr int attemptsInARound = 3;
constexpr int leastLimit = 2;

void sleepUnlessStopped(std::chrono::milliseconds time, std::stop_token stop)
{
    // Nobody else uses this mutex, and the predicate is never true, so the wait ends only with the
    // time or a stop request.
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, time, [] { return false; });
}

}

KivTime* KivTime::getInstance()
{
    static KivTime instance;
    return &instance;
}

KivTime::KivTime() : clock([this](std::stop_token stop, os::Errand& errand) { calibrate(stop, errand); }) { }

TimeInfo KivTime::getTimeInfo()
{
    TimeInfo info = clock.read();
    info.timestamp += addedSeconds;
    return info;
}

int64_t KivTime::getClientTimestamp() { return os::clock::wholeSeconds() + addedSeconds; }

void KivTime::calibrateTime()
{
    if (!clock.requestCalibration())
        log(LogLevel::Info, tag, "[{}] 正在校准时间，请稍后再试");
}

void KivTime::calibrate(std::stop_token stop, os::Errand& errand)
{
    // The limit is taken once, before round grows. Starting at 0, rounds 0, 1 and 2 make 9
    // attempts and leave round at 3; a later call then has the limit 3 and gets a single round.
    for (const int limit = std::max(leastLimit, round); !stop.stop_requested(); ++round) {
        for (int attempt = 0; attempt < attemptsInARound; ++attempt) {
            if (clock.syncWithServer(stop) || stop.stop_requested())
                return;
            log(LogLevel::Error, tag, "[{}] 同步NTP时间失败");
        }
        if (round == limit) {
            ++round;
            log(LogLevel::Warn, tag, "[{}] 达到最大校准轮次，停止重试");
            return;
        }
        // round counts from 0 and the message names the next one, so after round 0 it says 2.
        log(LogLevel::Warn, tag, "[{}] 本轮校准失败，将在 {} 秒后重试第 {} 轮",
            std::chrono::duration_cast<std::chrono::seconds>(pauseBetweenRounds).count(), round + 2);
        errand.end();
        sleepUnlessStopped(pauseBetweenRounds, stop);
    }
}

}
