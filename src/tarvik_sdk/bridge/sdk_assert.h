// The SDK's assertions.
#pragma once

#include <string>

enum class AssertLevel { Silent = 0, Dialog = 1 };

// For a programmer's mistake: a line in the log of a debug build, and nothing in a release build.
void SDK_ASSERT(bool condition, const std::string& message);

// For a faulty configuration: a dialog whose only button ends the application. The caller goes on until it is pressed.
void SDK_ASSERT(bool condition, const std::string& message, AssertLevel level);
