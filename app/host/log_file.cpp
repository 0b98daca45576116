/*
 * Sends the platform's log to a file that is changed for a new one when it is full. install()
 * hands a LogFile to the log sink, which makes each message one dated line and passes it to
 * write(). The mutex there keeps lines from several threads apart.
 */
#include "app/host/log_file.h"

#include "platform/base/clock.h"
#include "platform/base/log.h"

#include <algorithm>
#include <cstdio>
#include <memory>

namespace {

std::string logLine(int priority, const std::string& tag, const std::string& text)
{
    constexpr const char* priorities[] = { "verbose", "debug", "info", "warning", "error", "fatal" };
    const std::tm now = os::clock::localTime(os::clock::wholeSeconds());
    char time[32];
    std::strftime(time, sizeof time, "%F %T ", &now);
    // A priority outside the known range takes the nearest name, as it would otherwise read past
    // the table.
    const int known = std::clamp<int>(priority, os::LogVerbose, os::LogFatal);
    return time + std::string(priorities[known - os::LogVerbose]) + " " + tag + ": " + text;
}

}

void LogFile::install(const std::filesystem::path& folder, bool shown)
{
    // A LogFile cannot be copied because of its mutex, but the lambda with a shared pointer to it
    // can.
    os::setLogSink([log = std::make_shared<LogFile>(folder), shown](int priority, const auto& tag, const auto& text) {
        const std::string line = logLine(priority, tag, text);
        log->write(line);
        if (shown)
            std::fprintf(stderr, "%s\n", line.c_str());
    });
}

LogFile::LogFile(const std::filesystem::path& folder, size_t limit)
    : path(folder / "log.txt")
    , oldPath(folder / "log.old.txt")
    , limit(limit)
    , file(path, std::ios::app | std::ios::ate)
{
}

void LogFile::write(const std::string& line)
{
    const std::string_view kept = std::string_view(line).substr(0, limit - 1);
    std::lock_guard lock(mutex);
    // The line break counts too. With a limit of 100, a file of 60 bytes still takes a line of 39,
    // while one of 40 starts a new file.
    if (file && static_cast<size_t>(file.tellp()) + kept.size() >= limit) {
        std::error_code ignored;
        std::filesystem::rename(path, oldPath, ignored);
        // If the rename failed, this empties the log, so the limit holds all the same.
        file = std::ofstream(path);
    }
    file << kept << std::endl; // flushed, so that the last line before a crash is there
}
