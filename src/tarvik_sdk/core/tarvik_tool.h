// The SDK's tools under one name, for hosts that know them by it. All of it only passes on to the headers that are named
// below; the SDK's own code calls those. Engine thread only.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace vestra {
class Node;
}

struct TarvikTimeInfo;

class TarvikTool {
public:
    static TarvikTool* getInstance();
    virtual ~TarvikTool() = default;

    static void SetLogMode(bool on);
    static bool IsLogMode();

    // --- Payloads: tools/payload_codec.h --------------------------------------------------------------------------
    virtual std::string decrypt(std::string text);
    virtual std::string encrypt(std::string text); // up to the first zero byte
    virtual std::string decompress(std::string text);
    virtual std::string compress(std::string text);

    // --- Random values: tools/random_values.h ---------------------------------------------------------------------
    int randomInt(int min, int max);
    int randomIntEx(int min, int max);
    float randomFloat(float min, float max);
    std::vector<int> randomIntVector(int min, int max, int count);
    std::string randomString(int length);

    // --- Test groups: store/test_groups.h -------------------------------------------------------------------------
    int getABTestForFirstLaunchRandom(const std::string& name, int min, int max);
    int getABTestForFirstLaunchRandom(const std::string& name, const std::set<int>& groups);
    int getABCTestForFirstLaunchRandom(const std::string& name, const int* groups, int count);
    int getABTestRandomValue(const std::string& name, const std::set<int>& groups);
    int getABTestRandomInt(const std::string& name, int start, int end);

    // --- Stopwatches: core/stopwatches.h --------------------------------------------------------------------------
    void setStartTime(const std::string& name);
    void resetStartTime(const std::string& name);
    int getIntervalTimeForStart(const std::string& name) const; // seconds of the device clock
    void setStartTimeMsec(const std::string& name);
    int getIntervalTimeMsecForStart(const std::string& name) const; // milliseconds of processor time

    // --- Clocks, in seconds since 1970: core/tarvik_time.h ----------------------------------------------------------
    static int64_t getCurTimeSec(); // the device clock
    static int64_t getClientTimestamp() { return getCurTimeSec(); }
    static TarvikTimeInfo getTimeInfo(); // the calibrated clock
    static int64_t getCalibrateTimestamp();

    // --- The age of the installation: store/installation_age.h -----------------------------------------------------
    static int getIntervalSecForFirstLaunch();
    static int getIntervalMinForFirstLaunch();
    static int getIntervalDayForFirstLaunch(); // blocks of 24 hours, from 1
    static int getIntervalDayForFirstLaunchUTC(int64_t timestamp = getCurTimeSec()); // UTC midnights passed
    static int getIntervalDayForFirstLaunchByRealDate(); // local midnights passed
    static int getIntervalDayForInstall(); // UTC midnights passed

    // --- Files: tools/file_names.h and tools/archives.h -------------------------------------------------------------
    static bool isPath(const std::string& text);
    static std::string getFileNameForPath(const std::string& path);
    static std::string getFileNameNoSuffix(const std::string& name);
    static std::string getSuffix(const std::string& name);
    static std::vector<std::string> getFilePathVector(const std::string& folder);
    static bool unCompress(const char* zipPath, const std::string& password = {});
    static bool loadZIP(const std::string& localPath, const std::string& resourceName, const std::string& password);
    static bool loadZIP(const std::string& name, const std::string& password); // to the writable folder

    // --- Other ----------------------------------------------------------------------------------------------------
    static std::string getMD5(const std::string& text); // "" for an empty text
    static std::string getCurrentLanguageCode();
    static bool isMemorySafe();
    static void swallowTouches(vestra::Node* node);
    static void smartScaleHeightNoContentSize(vestra::Node* node); // shrinks it on screens lower than the SDK's design
    static void openTarvikCpiUrl();
};
