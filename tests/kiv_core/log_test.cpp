#include "src/kiv_core/log.h"

#include "platform/base/log.h"

#include <gmock/gmock.h>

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
    kivcore::log(LogLevel::Info, "A", "[{}] {} {}", 5, longText);
    kivcore::log(LogLevel::Error, "B", "[{}] 失败");
    kivcore::log(LogLevel::Error, "", "[{}] no tag");
    kivcore::log(LogLevel::Error, nullptr, "[{}] no tag");
    os::setLogSink({});
    EXPECT_THAT(lines,
        ElementsAre(
            std::pair(int { os::LogInfo }, "spdlog|[A] 5 " + longText), std::pair(int { os::LogError }, "spdlog|[B] 失败")));
}

}
