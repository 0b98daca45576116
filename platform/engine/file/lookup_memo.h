// While a memo lives, its thread searches for each packaged file only once. Building a screen asks for the same sheets and
// fonts hundreds of times, and every search tries each search path on the disk.
//
// Changed search paths and files written through FileUtils are noticed at once; other new files when the memo has ended.
#pragma once

#include <string>
#include <unordered_map>

namespace vestra {

class LookupMemo {
public:
    LookupMemo();
    ~LookupMemo();
    LookupMemo(const LookupMemo&) = delete;

    static const std::string* find(const std::string& name); // Null when it is unknown, or this thread has no memo.
    static void remember(const std::string& name, const std::string& fullPath);
    static void forgetAll();
    static bool isActive(); // Whether this thread has a memo.
    // For a full path in the package, which never changes: `isThere` is asked once.
    static bool isPackaged(const std::string& fullPath, bool (*isThere)(const std::string&));

private:
    LookupMemo* const outer;
    std::unordered_map<std::string, std::string> fullPaths;
    std::unordered_map<std::string, bool> packaged;
};

}
