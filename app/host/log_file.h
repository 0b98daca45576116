// Takes the platform's log off the terminal and keeps it in "log.txt". When that is full it becomes "log.old.txt".
#pragma once

#include <filesystem>
#include <fstream>
#include <mutex>
#include <string>

class LogFile {
public:
    static constexpr size_t defaultLimit = 512 * 1024; // bytes in each of the two files

    // For the rest of the process. With `shown`, the lines go to standard error too.
    static void install(const std::filesystem::path& folder, bool shown);

    explicit LogFile(const std::filesystem::path& folder, size_t limit = defaultLimit);
    void write(const std::string& line); // from any thread

private:
    const std::filesystem::path path, oldPath;
    const size_t limit;
    std::mutex mutex;
    std::ofstream file;
};
