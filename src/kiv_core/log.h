// The log statement. Each line goes to the platform's log and, as an event, to an in-game log view.
//
//     kivcore::log(LogLevel::Info, "KivTime", "[{}] 成功获取 NTP 时间: {}", seconds);
//
// The tag is the first argument of the format; an empty one silences the line.
#pragma once

#include <fmt/core.h>
#include <memory>
#include <source_location>
#include <string>
#include <type_traits>

namespace spdlog {
class logger;
}

// The logger behind the platform half: lines below "info" are dropped.
std::shared_ptr<spdlog::logger> get_android_logger();

namespace kivcore {

enum class LogLevel { Trace, Debug, Info, Warn, Error, Critical };

struct SourceLocation {
    const char* file;
    int line;
    const char* function;
};

// A format, checked against its arguments when built, together with the place it was written at.
template <typename... Args> struct LogFormat {
    template <typename Text> consteval LogFormat(const Text& text, std::source_location here = std::source_location::current())
        : format(text)
        , where { here.file_name(), static_cast<int>(here.line()), here.function_name() }
    {
    }

    fmt::format_string<Args...> format;
    SourceLocation where;
};

// Only sends the event "K_Imgui_log_event_mapdata", with a std::map<std::string, std::string> as user data.
void imgui_log(const SourceLocation& where, LogLevel level, const std::string& line);

// Writes to the platform's log and sends the event, for a source location that the caller gives.
void writeLog(const SourceLocation& where, LogLevel level, const char* tag, fmt::string_view format, fmt::format_args arguments);

template <typename... Args>
void log(LogLevel level, const char* tag, LogFormat<const char*&, std::type_identity_t<Args>&...> text, const Args&... args)
{
    writeLog(text.where, level, tag, text.format, fmt::make_format_args(tag, args...));
}

}
