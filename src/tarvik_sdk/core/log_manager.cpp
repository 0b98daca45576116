/*
 * Builds loggers from the configuration when the manager is made, and others in getLogger() when a
 * new name is asked for. Each has a TaggedSink of its own, which formats a message and passes it
 * to os::log(). The mutex guards the map of loggers and the allOff flag in the public methods that
 * use them.
 */
#include "src/tarvik_sdk/core/log_manager.h"

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>
#include <array>
#include <spdlog/logger.h>
#include <spdlog/sinks/base_sink.h>
#include <spdlog/sinks/rotating_file_sink.h>

namespace tarvik {

namespace {

// The position of a name is its number in LoggerLevel and also in spdlog's own levels, so the
// order must not change.
constexpr std::array<std::string_view, LevelOff + 1> kStr2Level { "trace", "debug", "info", "warn", "error", "fatal", "off" };
constexpr size_t largestLogFile = 2 * 1024 * 1024;
// These are kept beside the current file, so the log takes up to three files, about 6 MiB.
constexpr size_t keptLogFiles = 2;

// base_sink holds the mutex around sink_it_(), so the template argument decides whether several
// threads may write.
template <typename Mutex> class TaggedSink final : public spdlog::sinks::base_sink<Mutex> {
    void sink_it_(const spdlog::details::log_msg& message) override
    {
        spdlog::memory_buf_t formatted;
        this->formatter_->format(message, formatted);
        std::string_view line(formatted.data(), formatted.size());
        // spdlog's formatter ends each message with a line break, which is not part of the text to
        // log.
        if (line.ends_with('\n'))
            line.remove_suffix(1);
        // This counts on the platform's levels rising in the same steps as spdlog's: a warning,
        // number 3, becomes LogVerbose + 3.
        os::log(
            os::LogVerbose + static_cast<int>(message.level), { message.logger_name.data(), message.logger_name.size() }, line);
    }
    void flush_() override { }
};

// The loggers stay out of the library's registry, which throws at a name that somebody else has taken.
template <typename Mutex> std::shared_ptr<spdlog::logger> makeLogger(const std::string& name)
{
    return std::make_shared<spdlog::logger>(name, std::make_shared<TaggedSink<Mutex>>());
}

void setLevel(spdlog::logger& logger, int level) { logger.set_level(static_cast<spdlog::level::level_enum>(level)); }

std::shared_ptr<spdlog::logger> configuredLogger(const json11::Json& entry)
{
    const std::string& name = entry["name"].string_value();
    const std::string& format = entry["format"].string_value();
    // Without "multi-thread" the sink takes no real lock, so such a logger must stay on one
    // thread.
    auto logger
        = entry["multi-thread"].bool_value() ? makeLogger<std::mutex>(name) : makeLogger<spdlog::details::null_mutex>(name);
    logger->set_pattern(format.empty() ? "%v" : format);
    setLevel(*logger, _str2Level(entry["level"].string_value()));
    return logger;
}

}

LoggerLevel _str2Level(const std::string& name)
{
    const auto found = std::ranges::find(kStr2Level, name);
    // A configured logger whose level is missing or misspelt is therefore silent.
    return found == kStr2Level.end() ? LevelOff : static_cast<LoggerLevel>(found - kStr2Level.begin());
}

LogManager* LogManager::getInstance() { return os::singleton<LogManager>(); }

LogManager::LogManager()
{
    const json11::Json file = kivcore::readJsonFile("log.json");
    // If a name occurs twice, the first entry wins.
    for (const json11::Json& entry : file["loggers"].array_items())
        loggers.try_emplace(entry["name"].string_value(), configuredLogger(entry));
}

std::shared_ptr<spdlog::logger> LogManager::getLogger(const std::string& name)
{
    const std::lock_guard lock(mutex);
    // The lookup inserts an empty pointer for a new name. It is filled under the same lock, so the
    // loops over all loggers don't meet it.
    std::shared_ptr<spdlog::logger>& logger = loggers[name];
    if (!logger) {
        logger = makeLogger<std::mutex>(name);
        setLevel(*logger, allOff ? LevelOff : LevelDebug);
    }
    return logger;
}

void LogManager::setAllLogMode(int level, const std::string&)
{
    const std::lock_guard lock(mutex);
    allOff = level == LevelOff;
    for (const auto& [name, logger] : loggers)
        setLevel(*logger, level);
}

void LogManager::setLogMode(int level, const std::string& name)
{
    const std::lock_guard lock(mutex);
    // Asking first matters, because the index operator would add an empty pointer for an unknown
    // name.
    if (loggers.contains(name))
        setLevel(*loggers[name], level);
}

void LogManager::setAllLogPattern(const std::string& pattern)
{
    const std::lock_guard lock(mutex);
    for (const auto& [name, logger] : loggers)
        logger->set_pattern(pattern);
}

void LogManager::setLogPattern(const std::string& name, const std::string& pattern)
{
    const std::lock_guard lock(mutex);
    if (loggers.contains(name))
        loggers[name]->set_pattern(pattern);
}

std::shared_ptr<spdlog::sinks::sink> LogManager::_createSharedFileSink()
{
    // One sink is shared by all callers, so that several loggers don't rotate the same file
    // separately.
    if (!sharedFileSink) {
        const std::string path = vestra::FileUtils::getInstance()->getWritablePath() + "logs/logfile.txt";
        sharedFileSink = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(path, largestLogFile, keptLogFiles);
    }
    return sharedFileSink;
}

}
