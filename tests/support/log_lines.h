// What is logged while it lives, without tags.
#pragma once

#include "platform/base/log.h"

#include <algorithm>
#include <mutex>
#include <string>
#include <vector>

struct LogLines : std::vector<std::string> {
    LogLines()
    {
        os::setLogSink([this](int, const std::string&, const std::string& text) {
            const std::lock_guard lock(writing); // Other threads log too.
            push_back(text);
        });
    }
    ~LogLines() { os::setLogSink({}); }
    bool has(const std::string& line) const { return std::find(begin(), end(), line) != end(); }

private:
    std::mutex writing;
};
