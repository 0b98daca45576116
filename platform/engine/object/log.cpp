/*
 * Formats printf-like arguments into a string of just the needed length, then logs or returns it.
 */
#include "platform/engine/object/log.h"

#include "platform/base/log.h"

#include <cstdarg>
#include <cstdio>

namespace vestra {

namespace {

std::string formatList(const char* format, va_list arguments)
{
    va_list again;
    // The measuring pass uses up the list, so the writing pass needs its own copy.
    va_copy(again, arguments);
    std::string text;
    // Only measures: "%d" with 42 gives 2. An error is negative and leaves the text empty.
    if (int length = std::vsnprintf(nullptr, 0, format, arguments); length > 0) {
        text.resize(length);
        std::vsnprintf(text.data(), length + 1, format, again);
    }
    va_end(again);
    return text;
}

}

void log(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    os::log(os::LogDebug, "engine", formatList(format, arguments));
    va_end(arguments);
}

std::string format(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::string text = formatList(format, arguments);
    va_end(arguments);
    return text;
}

}
