/*
 * Reports failed conditions: the two-argument form through the log alone, the three-argument form
 * through the log and a dialog of TarvikPlatform.
 */
#include "src/tarvik_sdk/bridge/sdk_assert.h"

#include "platform/base/log.h"
#include "platform/engine/scene/director.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

namespace {

constexpr char kDialogTitle[] = "Assertion failed!";
constexpr char assertionTag[] = "SDK_ASSERT";

}

void SDK_ASSERT([[maybe_unused]] bool condition, [[maybe_unused]] const std::string& message)
{
#ifndef NDEBUG
    if (!condition)
        os::log(os::LogWarning, assertionTag, message);
#endif
}

void SDK_ASSERT(bool condition, const std::string& message, AssertLevel level)
{
    // A failed Silent assertion leaves no trace, not even in the log of a debug build.
    if (condition || level != AssertLevel::Dialog)
        return;
    os::log(os::LogError, assertionTag, message);
    // The message is captured by value, as the button is pressed after this function has returned.
    TarvikPlatform::getInstance()->showDialog(kDialogTitle, message, { "退出" }, [message](int button) {
        if (button == 0)
            vestra::Director::getInstance()->end(message);
    });
}
