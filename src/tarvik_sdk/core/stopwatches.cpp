/*
 * A stopwatch is a start value under a name, and reading it subtracts that from the present value
 * of the same clock. Both clocks share one map, so a name started with startProcessorTime() must
 * be read with processorMilliseconds(), and one from start() with seconds().
 */
#include "src/tarvik_sdk/core/stopwatches.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"

namespace tarvik {

namespace {

int64_t processorTime() { return os::clock::processorMicroseconds() / 1000; }

}

Stopwatches* Stopwatches::getInstance() { return os::singleton<Stopwatches>(); }

void Stopwatches::start(const std::string& name) { starts[name] = os::clock::wholeSeconds(); }

int Stopwatches::seconds(const std::string& name) const { return sinceStart(name, os::clock::wholeSeconds()); }

void Stopwatches::startProcessorTime(const std::string& name) { starts[name] = processorTime(); }

int Stopwatches::processorMilliseconds(const std::string& name) const { return sinceStart(name, processorTime()); }

int Stopwatches::sinceStart(const std::string& name, int64_t now) const
{
    const auto start = starts.find(name);
    return start == starts.end() ? 0 : static_cast<int>(now - start->second);
}

}
