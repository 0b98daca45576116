// The SDK's small tools. Engine thread only.
#pragma once

#include <cstdint>
#include <map>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace vestra {
class Node;
}

struct TarvikTimeInfo;

class TarvikTool {
public:
    static constexpr std::string_view lettersAndDigits = "abcdefghijklmnopqrstuvwxyz0123456789";

    static TarvikTool* getInstance();
    TarvikTool();
    virtual ~TarvikTool() = default;

    static void SetLogMode(bool on) { logMode = on; }
    static bool IsLogMode() { return logMode; }

    // --- Payloads: packed, and safe in an address. What does not decode gives "" ----------------------------------
    virtual std::string decrypt(std::string text);
    virtual std::string encrypt(std::string text); // up to the first zero byte; see report/payload_codec.h
    virtual std::string decompress(std::string text);
    virtual std::string compress(std::string text);

    // --- Random values. Both ends are included, and a range that ends before it begins gives `min` -----------------
    int randomInt(int min, int max);
    int randomIntEx(int min, int max); // from a generator that nobody else draws from
    float randomFloat(float min, float max);
    std::vector<int> randomIntVector(int min, int max, int count); // all different
    std::string randomString(int length);

    // --- Test groups, stored under their name ---------------------------------------------------------------------
    // These three draw anew at every call of the first run, and give the stored group in later runs.
    int getABTestForFirstLaunchRandom(const std::string& name, int min, int max);
    int getABTestForFirstLaunchRandom(const std::string& name, const std::set<int>& groups);
    int getABCTestForFirstLaunchRandom(const std::string& name, const int* groups, int count);
    // These two keep the stored group while it is among those given, which must not include 0.
    int getABTestRandomValue(const std::string& name, const std::set<int>& groups);
    int getABTestRandomInt(const std::string& name, int start, int end);

    // --- Timers by name. One that was never started, or was reset, reads 0 ----------------------------------------
    void setStartTime(const std::string& name);
    void resetStartTime(const std::string& name) { timers.erase(name); }
    int getIntervalTimeForStart(const std::string& name) const; // seconds of the device clock
    void setStartTimeMsec(const std::string& name);
    int getIntervalTimeMsecForStart(const std::string& name) const; // milliseconds of processor time

    // --- Clocks, in seconds since 1970, and the age of the installation -------------------------------------------
    static int64_t getCurTimeSec(); // the device clock
    static int64_t getClientTimestamp() { return getCurTimeSec(); }
    static TarvikTimeInfo getTimeInfo(); // the calibrated clock
    static int64_t getCalibrateTimestamp();
    static int getIntervalSecForFirstLaunch();
    static int getIntervalMinForFirstLaunch();
    static int getIntervalDayForFirstLaunch(); // blocks of 24 hours, from 1
    static int getIntervalDayForFirstLaunchUTC(int64_t timestamp = getCurTimeSec()); // UTC midnights passed
    static int getIntervalDayForFirstLaunchByRealDate(); // local midnights passed
    static int getIntervalDayForInstall(); // UTC midnights passed

    // --- Files ----------------------------------------------------------------------------------------------------
    static bool isPath(const std::string& text);
    static std::string getFileNameForPath(const std::string& path);
    static std::string getFileNameNoSuffix(const std::string& name);
    static std::string getSuffix(const std::string& name); // the whole name when it has no dot
    static std::vector<std::string> getFilePathVector(const std::string& folder); // the names of its regular files

    // Unpacks the archive into its own folder and deletes it. False when an entry fails or leads out of the folder.
    static bool unCompress(const char* zipPath, const std::string& password = {});
    // The same for a packaged archive, which is copied to the local path first.
    static bool loadZIP(const std::string& localPath, const std::string& resourceName, const std::string& password);
    static bool loadZIP(const std::string& name, const std::string& password);

    // --- Other ----------------------------------------------------------------------------------------------------
    static std::string getMD5(const std::string& text); // "" for an empty text
    static std::string getCurrentLanguageCode();
    static bool isMemorySafe();
    static void swallowTouches(vestra::Node* node);
    static void smartScaleHeightNoContentSize(vestra::Node* node); // shrinks it on screens lower than the SDK's design
    static void openTarvikCpiUrl();

private:
    int sinceStart(const std::string& name, int64_t now) const;

    static inline bool logMode = false;
    std::minstd_rand generator;
    std::map<std::string, int64_t> timers;
};
