// Everything about the player, this run and the device that reports and ad rules ask for, in one place. Engine thread only.
#pragma once

#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

#include <map>
#include <string>

class TarvikUserData {
public:
    static TarvikUserData* getInstance();

    // --- The player -----------------------------------------------------------------------------------------------
    static std::string getRandomUUID() { return file().getRandomUUID(); }
    static int getLoginGameNum() { return file().getLoginGameNum(); }
    static int getFirstLaunchSec() { return file().getFirstLaunchSec(); }
    static int getFirstAppVersion() { return file().getFirstVersionCode(); }
    static bool getIsFirstInstallVersion() { return getAppVersion() == getFirstAppVersion(); }
    static int getGameTotalTimeSec() { return file().getGameTotalTimeSec(); }
    static int getLevelTotalTimeSec() { return file().getLevelTotalTimeSec(); }
    static int getMaxLevel() { return file().getMaxLevel(); }
    static int getCurLevel() { return file().getCurLevel(); }
    static void setCurLevel(int level) { file().setCurLevel(level); }
    static void setCurLevelLeave() { }
    static int getPlayNumForLevel(int level) { return file().getPlayNumForLevel(level); }
    static int getCurEnterLevelTimeSec();
    static int getAdShowForDay(int day) { return file().getAdShowForDay(day); }

    // --- The device -----------------------------------------------------------------------------------------------
    static std::string getCurrentLanguageCode();
    static std::string getDeviceName() { return TarvikPlatform::getDeviceName(); }
    static std::string getDeviceResolution() { return TarvikPlatform::getDeviceResolution(); }
    static int getAndroidAPIVersion() { return TarvikPlatform::getAndroidAPIVersion(); }
    static std::string getAndroidVersion() { return TarvikPlatform::getAndroidVersion(); }
    static std::string getCountryCode() { return TarvikPlatform::getCountryCode(); }
    static int getAppVersion() { return TarvikPlatform::getAppVersion(); }
    static std::string getInstallReferrer() { return TarvikPlatform::getInstallReferrer(); }
    static int getReferrerMaxLevel() { return TarvikPlatform::getReferrerMaxLevel(); }

    // --- This run -------------------------------------------------------------------------------------------------
    int getCurLoginGameTimeSec() const { return curLoginGameTimeSec; } // when it started; -1 before the SDK has
    void setCurLoginGameTimeSec(int seconds) { curLoginGameTimeSec = seconds; }
    int getCurPlayGameTimeSec() const { return curPlayGameTimeSec; }
    void addCurPlayGameTimeSec(int seconds) { curPlayGameTimeSec += seconds; }

    // --- Ads, by show type ----------------------------------------------------------------------------------------
    int getLaunchAdRequestCount(int type) const; // these four count in this run only
    void incrementLaunchAdRequestCount(int type) { ++launchAdRequestCounts[type]; }
    int getLaunchAdShowCount(int type) const;
    void incrementLaunchAdShowCount(int type) { ++launchAdShowCounts[type]; }

    static int getLastAdRequestStatus(int type); // 1 after a success, 0 after a failure, -1 before the first request
    static void setLastAdRequestStatus(int type, bool succeeded);
    static float getLastAdPreloadSuccessEcpm(int type);
    static void setLastAdPreloadSuccessEcpm(int type, float ecpm);

private:
    static TarvikFile& file() { return *TarvikFile::getInstance(); }

    int curLoginGameTimeSec = -1;
    int curPlayGameTimeSec = 0;
    std::map<int, int> launchAdRequestCounts;
    std::map<int, int> launchAdShowCounts;
};
