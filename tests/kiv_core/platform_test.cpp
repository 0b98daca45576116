/*
 * Checks that platform calls answer empty, false or 0 when no Java side is there, and that the
 * failure is logged.
 */
#include "src/kiv_core/platform.h"

#include "platform/base/log.h"
#include "src/kiv_core/time/net_time.h"

#include <gtest/gtest.h>

namespace {

TEST(Platform, answersEmptyWithoutTheApplicationLayer)
{
    std::string lines;
    // The sink collects the lines of the whole test, since the checked message is one among
    // several possible ones.
    os::setLogSink([&](int, const std::string& tag, const std::string& text) { lines += tag + ": " + text + "\n"; });
    EXPECT_EQ(kivutils::Platform::getInstance()->readFromSharedPreferences("key"), "");
    EXPECT_FALSE(kivutils::Platform::getInstance()->saveToSharedPreferences("key", "value"));
    EXPECT_FALSE(kivcore::CorePlatform::isNetworkAvailable());
    EXPECT_EQ(kivutils::NetTime().getCurrentTime(), 0);
    os::setLogSink({});
    EXPECT_NE(lines.find("RUPlatform: Failed to find Java method readFromSharedPreferences\n"), std::string::npos) << lines;
}

}
