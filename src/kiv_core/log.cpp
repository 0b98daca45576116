#include "src/kiv_core/log.h"

#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

#include <map>
#include <mutex>
#include <spdlog/sinks/base_sink.h>
#include <spdlog/spdlog.h>

namespace {

constexpr char loggerName[] = "spdlog";

class PlatformSink final : public spdlog::sinks::base_sink<std::mutex> {
    void sink_it_(const spdlog::details::log_msg& line) override
    {
        os::log(os::LogVerbose + static_cast<int>(line.level), loggerName, { line.payload.data(), line.payload.size() });
    }
    void flush_() override { }
};

}

std::shared_ptr<spdlog::logger> get_android_logger()
{
    // Never destroyed: threads may log while the process ends.
    static auto* logger = new std::shared_ptr<spdlog::logger>([] {
        auto created = std::make_shared<spdlog::logger>(loggerName, std::make_shared<PlatformSink>());
        spdlog::register_logger(created);
        return created;
    }());
    return *logger;
}

namespace kivcore {

void imgui_log(const SourceLocation& where, LogLevel level, const std::string& line)
{
    auto send = [data = std::map<std::string, std::string> {
                     { "loc_filename", where.file },
                     { "loc_line", std::to_string(where.line) },
                     { "loc_funcname", where.function },
                     { "level_enum", std::to_string(static_cast<int>(level)) },
                     { "log_msg", line },
                 }]() mutable {
        vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent("K_Imgui_log_event_mapdata", &data);
    };
    if (vestra::Director::getInstance()->isEngineThread())
        send();
    else
        vestra::runOnEngineThread(std::move(send));
}

void writeLog(const SourceLocation& where, LogLevel level, const char* tag, fmt::string_view format, fmt::format_args arguments)
{
    if (!tag || !*tag)
        return;
    const std::string line = fmt::vformat(format, arguments);
    get_android_logger()->log(static_cast<spdlog::level::level_enum>(level), line);
    imgui_log(where, level, line);
}

}
