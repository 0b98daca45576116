/*
 * Gathers, for each call name, the number of calls and, for each result, its count and latencies,
 * and turns them into text in two forms. Calls and results are logged separately, so a call may be
 * listed before it has a result. The methods of CallStatistics that touch the map hold its mutex;
 * MethodStat::addResult takes no lock and relies on its caller's.
 */
#include "src/guild_sdk/call_statistics.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace GuildSDK::Helper {

void MethodStat::addResult(const std::string& result, double latencyMs)
{
    CallStatDetail& detail = results[result];
    ++detail.count;
    // A latency of zero or less is counted as a result but leaves the times as they are.
    if (latencyMs <= 0)
        return;
    const bool isFirst = detail.count == 1;
    // The count already includes this result. Latencies of 10, 15 and 20 give 10, then 25 / 2 cut
    // to 12, then (12 * 2 + 20) / 3 cut to 14.
    detail.avg = std::trunc((detail.avg * (detail.count - 1) + latencyMs) / detail.count);
    // The first latency is taken as it is, since the initial min of 0 would otherwise win over it.
    detail.min = std::trunc(isFirst ? latencyMs : std::min(detail.min, latencyMs));
    detail.max = std::trunc(isFirst ? latencyMs : std::max(detail.max, latencyMs));
}

// Never destroyed: a client's thread may write to it at any time.
CallStatistics& CallStatistics::getInstance()
{
    static auto* instance = new CallStatistics;
    return *instance;
}

void CallStatistics::logCall(const std::string& callName)
{
    const std::lock_guard lock(mutex);
    ++methods[callName].callCount;
}

void CallStatistics::logResult(const std::string& callName, const std::string& result, double latencyMs)
{
    const std::lock_guard lock(mutex);
    methods[callName].addResult(result, latencyMs);
}

std::map<std::string, std::string> CallStatistics::getStatisticsAndClear()
{
    const std::lock_guard lock(mutex);
    std::map<std::string, std::string> texts;
    for (const auto& [callName, method] : methods) {
        std::ostringstream text;
        const char* separator = "";
        for (const auto& [result, detail] : method.results) {
            // Latencies of 10 and 15 for "OK" give "OK_2_12_10_15". A call without a result gets
            // an empty text.
            text << separator << result << '_' << detail.count << '_' << detail.avg << '_' << detail.min << '_' << detail.max;
            separator = "___";
        }
        texts[callName] = text.str();
    }
    // Cleared under the same lock as the reading, so no result logged in between is lost.
    methods.clear();
    return texts;
}

// Leaves the numbers in place, so it may be called repeatedly.
std::string CallStatistics::printStatistics()
{
    const std::lock_guard lock(mutex);
    std::ostringstream text;
    text << "--- gRPC Call Statistics: --- \n";
    for (const auto& [callName, method] : methods) {
        text << callName << ":\n";
        for (const auto& [result, detail] : method.results) {
            text << "    " << result << ": " << detail.count << " times, avg: " << detail.avg << "ms, min: " << detail.min
                 << "ms, max: " << detail.max << "ms\n";
        }
    }
    return text.str();
}

}
