// What the services keep from run to run, together in one file.
#pragma once

#include <atomic>
#include <filesystem>
#include <functional>
#include <map>
#include <string>

namespace backend {

class StateFile {
public:
    explicit StateFile(std::filesystem::path file); // a damaged file is set aside, with a line in the log

    // Hands a service what it stored, if anything; `load` answers false for damaged bytes. `save` is asked at each writing.
    void keep(const std::string& service, const std::function<bool(const std::string&)>& load, std::function<std::string()> save);
    void markChanged() { changed = true; } // from any thread

    void step(); // writes a change within a second
    void flush();

private:
    void setAside() const;

    const std::filesystem::path file;
    std::map<std::string, std::string> stored; // also of services that do not run now
    std::map<std::string, std::function<std::string()>> savers;
    std::atomic<bool> changed = false;
    double nextWriting = 0; // on the steady clock
};

}
