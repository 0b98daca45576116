// The SDK's named loggers, as "log.json" describes them. Each writes to the platform's log with its name as the tag.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace spdlog {
class logger;
namespace sinks {
class sink;
}
}

namespace tarvik {

enum LoggerLevel { LevelTrace, LevelDebug, LevelInfo, LevelWarn, LevelError, LevelFatal, LevelOff };

LoggerLevel _str2Level(const std::string& name); // an unknown name is off

inline bool logMode = false; // What the host asked for. The loggers have levels of their own.

class LogManager {
public:
    static LogManager* getInstance();
    LogManager();

    std::shared_ptr<spdlog::logger> getLogger(const std::string& name); // made on demand; any thread may ask

    void setAllLogMode(int level, const std::string& unusedName = {}); // "off" also holds for loggers that are made later
    void setLogMode(int level, const std::string& name);
    void setAllLogPattern(const std::string& pattern);
    void setLogPattern(const std::string& name, const std::string& pattern);

    std::shared_ptr<spdlog::sinks::sink> _createSharedFileSink(); // a rotating file, for callers to add to their loggers

private:
    std::mutex mutex;
    bool allOff = false;
    std::unordered_map<std::string, std::shared_ptr<spdlog::logger>> loggers;
    std::shared_ptr<spdlog::sinks::sink> sharedFileSink;
};

}
