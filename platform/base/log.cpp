/*
 * Sends a line to the installed sink or, without one, to standard error, with one mutex guarding
 * the sink and keeping the printed lines apart.
 */
#include "platform/base/log.h"

#include <cstdio>
#include <mutex>

namespace os {

namespace {

struct Output {
    std::mutex mutex;
    LogSink sink;
};

// Never destroyed: threads may log while the process ends.
Output& output()
{
    static auto* instance = new Output;
    return *instance;
}

char letterOf(int priority)
{
    constexpr std::string_view letters = "??VDIWEF";
    return priority >= 0 && priority < static_cast<int>(letters.size()) ? letters[priority] : '?';
}

}

void log(int priority, std::string_view tag, std::string_view text)
{
    std::unique_lock lock(output().mutex);
    // The copy keeps the function alive after the unlock, even if setLogSink() replaces it
    // meanwhile; a last call may thus still reach the old sink.
    if (LogSink sink = output().sink) {
        lock.unlock(); // a sink may log itself
        sink(priority, std::string(tag), std::string(text));
        return;
    }
    std::fprintf(stderr, "%c %.*s: %.*s\n", letterOf(priority), static_cast<int>(tag.size()), tag.data(),
        static_cast<int>(text.size()), text.data());
}

void setLogSink(LogSink sink)
{
    std::lock_guard lock(output().mutex);
    output().sink = std::move(sink);
}

}
