// "received.log": what the game has sent in this run, one request a line, for whoever wants to see what leaves a phone.
#pragma once

#include <filesystem>
#include <fstream>
#include <mutex>
#include <string_view>

namespace backend {

class ReceivedLog {
public:
    explicit ReceivedLog(const std::filesystem::path& path) : file(path) { }
    void add(std::string_view request); // from any thread; control characters are written as \xNN

private:
    std::mutex mutex;
    std::ofstream file;
};

}
