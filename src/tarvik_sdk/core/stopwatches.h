// Stopwatches by name. One that was never started, or was reset, reads 0. Engine thread only.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace tarvik {

class Stopwatches {
public:
    static Stopwatches* getInstance();

    void start(const std::string& name);
    int seconds(const std::string& name) const; // of the device clock
    void startProcessorTime(const std::string& name);
    int processorMilliseconds(const std::string& name) const;
    void reset(const std::string& name) { starts.erase(name); }

private:
    int sinceStart(const std::string& name, int64_t now) const;

    std::map<std::string, int64_t> starts;
};

}
