// The engine's printf-like fronts. For a priority and a tag see platform/base/log.h.
#pragma once

#include <string>

namespace vestra {

[[gnu::format(printf, 1, 2)]] void log(const char* format, ...); // one line, of any length, from any thread
[[gnu::format(printf, 1, 2)]] std::string format(const char* format, ...);

}
