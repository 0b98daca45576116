// How often each call of the guild client was made, how it ended and how long it took. Any thread may use it.
#pragma once

#include <map>
#include <mutex>
#include <string>

namespace GuildSDK::Helper {

// Times are whole milliseconds.
struct CallStatDetail {
    int count = 0;
    double avg = 0;
    double min = 0;
    double max = 0;
};

struct MethodStat {
    void addResult(const std::string& result, double latencyMs);

    std::map<std::string, CallStatDetail> results; // by "OK" or the error message
    int callCount = 0;
};

class CallStatistics {
public:
    static CallStatistics& getInstance();

    void logCall(const std::string& callName);
    void logResult(const std::string& callName, const std::string& result, double latencyMs);

    // For each call name "result_count_avg_min_max", with "___" between two results.
    std::map<std::string, std::string> getStatisticsAndClear();
    std::string printStatistics();

private:
    std::map<std::string, MethodStat> methods;
    std::mutex mutex;
};

}
