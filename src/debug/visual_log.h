// All texts that were logged to the overlay in this run, and the reports and files made of them.
#pragma once

#include "src/debug/lib_debug.h"

namespace zaroz::libdebug {

class VisualLog {
public:
    const std::string& add(const std::string& text); // gives it back wrapped for the screen
    std::string report(LibDebug::ReportType type) const;
    void setLogPath(const std::string& folder); // takes the first free file number; a missing folder changes nothing

private:
    std::string fileOf(const char* nameFormat) const;
    void saveLogToLocal() const;
    void reportLogToLocal() const;

    std::vector<std::string> allLog;
    std::string logFilePath;
    int logFileID = 0;
};

std::string shortTextureSummary(const std::string& description); // each picture's name and memory, sorted
std::string getLastCompo(std::string path);

}
