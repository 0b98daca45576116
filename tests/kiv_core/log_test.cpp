/*
 * Follows a log line along its two ways: to the platform's log sink, from Info on, and to
 * listeners of an engine event, Debug included. The sink, the event dispatcher and the queue of
 * waiting functions are shared by the process, so the tests empty or reset them.
 */
#include "src/kiv_core/log.h"

#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

#include <gmock/gmock.h>
#include <map>
#include <thread>

using kivcore::LogLevel;
using testing::ElementsAre;

namespace {

TEST(Log, passesLinesFromInfoOnWithThePlatformsPriority)
{
    std::vector<std::pair<int, std::string>> lines;
    os::setLogSink(
        [&](int priority, const std::string& tag, const std::string& text) { lines.emplace_back(priority, tag + "|" + text); });
    const std::string longText(2000, 'x');
    kivcore::log(LogLevel::Debug, "A", "[{}] quiet");
    // The first placeholder takes the tag, and the arguments fill the others. The long text shows
    // that a line of 2000 characters arrives in one piece.
    kivcore::log(LogLevel::Info, "A", "[{}] {} {}", 5, longText);
    kivcore::log(LogLevel::Error, "B", "[{}] 失败");
    kivcore::log(LogLevel::Error, "", "[{}] no tag");
    // A line whose tag is empty or null does not reach the sink.
    kivcore::log(LogLevel::Error, nullptr, "[{}] no tag");
    os::setLogSink({});
    EXPECT_THAT(lines,
        ElementsAre(
            std::pair(int { os::LogInfo }, "spdlog|[A] 5 " + longText), std::pair(int { os::LogError }, "spdlog|[B] 失败")));
}

TEST(Log, sendsEveryLineAsAnEventOnTheEngineThread)
{
    vestra::runQueuedFunctions(); // Lines of earlier tests may still be waiting.
    std::vector<std::string> lines;
    vestra::Director::getInstance()->getEventDispatcher()->addCustomEventListener(
        "K_Imgui_log_event_mapdata", [&](vestra::CustomEvent* event) {
            auto& data = *static_cast<std::map<std::string, std::string>*>(event->getUserData());
            lines.push_back(data["level_enum"] + data["log_msg"] + data["loc_line"]);
            EXPECT_NE(data["loc_filename"].find("log_test.cpp"), std::string::npos);
            EXPECT_EQ(data.size(), 5);
        });
    kivcore::log(LogLevel::Debug, "A", "[{}] quiet");
    // This must stay directly below the log call, as it works out that call's line number.
    std::string line = std::to_string(__LINE__ - 1);
    // The join makes sure that the line is waiting before the check. It reaches the listener when
    // the queue runs, not on the other thread.
    std::thread([] { kivcore::log(LogLevel::Info, "B", "[{}] other thread"); }).join();
    EXPECT_THAT(lines, ElementsAre("1[A] quiet" + line));
    vestra::runQueuedFunctions();
    EXPECT_EQ(lines.size(), 2);
    // The listener refers to the local lines, so it must not outlive this test.
    vestra::Director::getInstance()->reset();
}

}
