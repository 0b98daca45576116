// Breadcrumbs: which steps of the game were reached, as lines in the log.
#pragma once

#include <cstdint>
#include <map>
#include <string>

class LibBugly {
public:
    void setEnable(bool on) { enable = on; }
    void setTimeEnable(bool on) { timeEnable = on; }

    void setPart(int part, const std::string& name); // every line begins with the parts in their order
    void logStr(const std::string& text);

    // The milliseconds between the two, summed up by name.
    void logTimeStart(const std::string& name);
    void logTimeEnd(const std::string& name);
    static int64_t getMs();

private:
    void writeLine(const std::string& line); // A line that repeats the previous one is dropped.

    bool timeEnable = false;
    bool enable = false;
    std::map<int, std::string> parts;
    std::map<std::string, int64_t> startTimes, totals;
    std::string path, lastLine;
};

extern LibBugly _LibBugly;
