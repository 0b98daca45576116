// The SDK's persistent counters, flags and identifiers. What each one means is its callers' business. Engine thread only.
#pragma once

#include "src/tarvik_sdk/store/stored_counter.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>

class TarvikFile {
public:
    static constexpr int undecided = -1; // the sampling states below are this, 0 or 1

    static TarvikFile* getInstance();

    // --- The installation. Each mark is made by its first reader --------------------------------------------------
    bool isFirstLaunchGame(); // true for the whole first run
    int getFirstLaunchSec();
    int getFirstLaunchMin();
    int getFirstVersionCode();
    void saveCurTimeToFirstLaunchSec();
    void saveCurTimeToFirstLaunchMin();
    void saveFirstVersionCode();
    void setFirstLaunchSec(int seconds) { firstLaunchSec.set(seconds); }
    void setFirstLaunchMin(int minutes) { firstLaunchMin.set(minutes); }
    int64_t getFirstInstallTime();
    std::string getRandomUUID(); // the user id: 50 letters and digits
    std::string getDeviceId();
    void setDeviceId(const std::string& id);
    std::string getIpCountryCode(); // written by the application layer
    int getIsEUCountryState() { return euCountryState.get(); }
    void setIsEUCountryState(int state) { euCountryState.set(state); }

    // --- Launches and play time -----------------------------------------------------------------------------------
    int getLoginGameNum() { return launches.get(); }
    void addLoginGameNum() { launches.add(); }
    int getIs2DayLoginUser() { return secondDayLogin.get(); }
    void setIs2DayLoginUser(int state) { secondDayLogin.set(state); }
    int getGameTotalTimeSec() { return gameSeconds.get(); }
    void addGameTotalTimeSec(int seconds) { gameSeconds.add(seconds); }
    int getLevelTotalTimeSec() { return levelSeconds.get(); }
    void addLevelTotalTimeSec(int seconds) { levelSeconds.add(seconds); }
    int getCrashTimes();
    void addCrashRecord();

    // --- Levels ---------------------------------------------------------------------------------------------------
    int getCurLevel() { return currentLevel.get(); }
    void setCurLevel(int level) { currentLevel.set(level); }
    int getMaxLevel() { return maxLevel.get(); }
    void setMaxLevel(int level) { maxLevel.raise(level); }
    int gLSN() { return levelsStarted.get(); }
    void aLSN() { levelsStarted.add(); }
    int gLFN() { return levelsFinished.get(); }
    void aLFN() { levelsFinished.add(); }
    int getPlayNumForLevel(int level) { return playsOf(level).get(); }
    void addPlayNumForLevel(int level) { playsOf(level).add(); }
    int getLevelFailNum(int level) { return ofLevel(level, "levelFailNum").get(); }
    void addLevelFailNum(int level) { ofLevel(level, "levelFailNum").add(); }
    int getLevelQuitNum(int level) { return ofLevel(level, "levelQuitNum").get(); }
    void addLevelQuitNum(int level) { ofLevel(level, "levelQuitNum").add(); }

    // --- Ads shown and clicked ------------------------------------------------------------------------------------
    int gASSN() { return adPlacementChecks.get(); }
    void aASSN() { adPlacementChecks.add(); }
    int getTotalAdShowNum() { return adsShown.get(); }
    void addTotalAdShowNum() { adsShown.add(); }
    int getAdShowForDay(int day) { return adsShownOn(day).get(); }
    void setAdShowForDay(int day, int count) { adsShownOn(day).set(count); }
    int getLevelAdClick(int level) { return ofLevel(level, "LevelAdClick").get(); }
    void setLevelAdClick(int level, int count) { ofLevel(level, "LevelAdClick").set(count); }
    int getTotalBannerAdClickNum() { return bannerClicks.get(); }
    void addTotalBannerAdClickNum() { bannerClicks.add(); }
    int getTotalInterstitialAdClickNum() { return clicks.all.get(); }
    void addTotalInterstitialAdClickNum() { clicks.all.add(); }
    int getTotalInterstitialAdClickNum_admob() { return clicks.admob.get(); }
    void addTotalInterstitialAdClickNum_admob() { clicks.admob.add(); }
    int getTotalInterstitialAdClickNum_facebook() { return clicks.facebook.get(); }
    void addTotalInterstitialAdClickNum_facebook() { clicks.facebook.add(); }
    int getTotalInterstitialAdValidClickNum() { return validClicks.all.get(); }
    void addTotalInterstitialAdValidClickNum() { validClicks.all.add(); }
    int getTotalInterstitialAdValidClickNum_admob() { return validClicks.admob.get(); }
    void addTotalInterstitialAdValidClickNum_admob() { validClicks.admob.add(); }
    int getTotalInterstitialAdValidClickNum_facebook() { return validClicks.facebook.get(); }
    void addTotalInterstitialAdValidClickNum_facebook() { validClicks.facebook.add(); }

    // --- House ads, stored encoded. What does not decode reads as "" ----------------------------------------------
    std::string getAdPackageSet(); // a JSON array of package names
    void setAdPackageSet(const std::string& json);
    void addAdPackage(const std::string& name);
    std::string getAdDataArrayString(const std::string& kind);
    void setAdDataArrayString(const std::string& kind, const std::string& text);

    // --- The server's configuration, and who is sampled for which report ------------------------------------------
    std::string getServerConfig(); // a new version of the application starts without one
    void setServerConfig(const std::string& text);
    int getServerConfigAdVersion() { return serverConfigAdVersion.get(); }
    void setServerConfigAdVersion(int version) { serverConfigAdVersion.set(version); }
    int getLevelStatisticsUserState() { return levelStatisticsUser.get(); }
    void setLevelStatisticsUser(bool sampled) { levelStatisticsUser.set(sampled); }
    int getGTStatisticsUserState() { return dailyReportUser.get(); }
    void setGTStatisticsUser(bool sampled) { dailyReportUser.set(sampled); }
    int getGT2StatisticsUserState() { return secondDailyReportUser.get(); }
    void setGT2StatisticsUser(bool sampled) { secondDailyReportUser.set(sampled); }

    // --- What has been reported -----------------------------------------------------------------------------------
    bool getFirstLevelState(int a, int b, int c); // true until it has been set
    void setFirstLevelState(int a, int b, int c);
    int getLastSendAdShowDay() { return lastAdShowDay.get(); }
    void setLastSendAdShowDay(int day) { lastAdShowDay.set(day); }
    int getLevelAdClickSend(int level) { return ofLevel(level, "IsLevelAdClickSend").get(); }
    void setLevelAdClickSendFinished(int level) { ofLevel(level, "IsLevelAdClickSend").set(1); }
    bool getAdVipUserSend();
    void setAdVipUserSend();
    bool isSendScreenRecordFinished(int level);
    void setSendScreenRecordFinished(int level);
    bool isDeviceInfoSendFinished_levelStatistics() { return levelDeviceInfoSent.get() != 0; }
    void setDeviceInfoSendFinish_levelStatistics(bool sent) { levelDeviceInfoSent.set(sent); }
    bool isDeviceInfoSendFinished() { return behaviourDeviceInfoSent.get() == 1; }
    void setDeviceInfoSendFinish(bool sent) { behaviourDeviceInfoSent.set(sent); }

    // --- Any other key of the application layer's store -----------------------------------------------------------
    static int getPlatformIntForKey(const std::string& key, int fallback = 0);
    static void setPlatformIntForKey(const std::string& key, int value);
    static std::string getPlatformStringForKey(const std::string& key);
    static void setPlatformStringForKey(const std::string& key, const std::string& value);
    static bool getPlatformBoolForKey(const std::string& key);
    static void setPlatformBoolForKey(const std::string& key, bool value);

private:
    using Counter = tarvik::StoredCounter;

    struct ClicksByNetwork {
        explicit ClicksByNetwork(const std::string& key) : all(key), admob(key + "0"), facebook(key + "1") { }
        Counter all, admob, facebook;
    };

    static Counter ofLevel(int level, const char* name) { return Counter(std::to_string(level) + name); }
    static Counter adsShownOn(int day) { return Counter("AdDayShowNum" + std::to_string(day)); }
    Counter& playsOf(int level);

    std::optional<bool> firstRun;
    std::string randomUuid;
    std::string deviceId;
    std::map<int, Counter> plays;

    Counter firstLaunchSec { "TarvikFirstLaunchSec" };
    Counter firstLaunchMin { "TarvikFirstLaunchMin" };
    Counter firstVersionCode { "StatisticsFirstVersionCode" };
    Counter euCountryState { "IsEUCountryState", undecided };
    Counter launches { "TarvikLoginGameNum" };
    Counter secondDayLogin { "Is2DayLoginUser", -2 };
    Counter gameSeconds { "TarvikGameTotalTimeSec" };
    Counter levelSeconds { "TarvikLevelTotalTimeSec" };
    Counter currentLevel { "TarvikCurrentLevel" };
    Counter maxLevel { "CurMaxLevel" };
    Counter levelsStarted { "mLSN" };
    Counter levelsFinished { "mLFN" };
    Counter adPlacementChecks { "mASSN" };
    Counter adsShown { "TotalAdShowNum" };
    Counter bannerClicks { "TotalBannerAdClickNum" };
    ClicksByNetwork clicks { "TotalInterstitialAdClickNum" };
    ClicksByNetwork validClicks { "TotalInterstitialAdValidClickNum" };
    Counter serverConfigAdVersion { "TarvikServerConfigAdVersion" };
    Counter levelStatisticsUser { "isLevelStatisticsUserState", undecided };
    Counter dailyReportUser { "IsGTStatisticsUserState", undecided };
    Counter secondDailyReportUser { "IsGT2StatisticsUserState", undecided };
    Counter lastAdShowDay { "LastAdShowDay" };
    Counter levelDeviceInfoSent { "isSendDeviceInfoFinished" };
    Counter behaviourDeviceInfoSent { "UserBehaviorIsDeviceInfoSendFinished" };
};
