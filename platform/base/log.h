// The platform's log: one line of text with a priority and a tag, from any thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace os {

enum LogPriority { LogVerbose = 2, LogDebug = 3, LogInfo = 4, LogWarning = 5, LogError = 6, LogFatal = 7 };

void log(int priority, std::string_view tag, std::string_view text);

// For tests. Lines go to the sink instead of standard error, until an empty function is set.
using LogSink = std::function<void(int priority, const std::string& tag, const std::string& text)>;
void setLogSink(LogSink sink);

}
