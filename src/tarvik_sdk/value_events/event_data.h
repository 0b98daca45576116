// The player's figures that the value events read and change. Engine thread only.
#pragma once

#include "src/tarvik_sdk/store/stored_counter.h"
#include "src/tarvik_sdk/value_events/counters/reporting_window.h"
#include "src/tarvik_sdk/value_events/counters/today_login.h"
#include "src/tarvik_sdk/value_events/counters/worth_counters.h"

namespace ad::event {

class AdWorthEventDataUtils {
public:
    // As of the last tick, so that all events of a pass see the same.
    struct CommonValues {
        int totalPlaySeconds = 0;
        int interShowCount = 0; // Without house ads.
        int videoShowCount = 0;
        int bannerShowCount = 0;
    };

    static AdWorthEventDataUtils* getInstance();
    AdWorthEventDataUtils() { updateCommonValue(); }

    void updateCommonValue();
    const CommonValues& common() const { return commonValues; }
    void onPause();
    void onResume() { _todayLogin.onResume(); }

    // --- Worth ----------------------------------------------------------------------------------------------------
    void addUserOldTotalAdWorthNum(float price);
    void bookPurchase(float usd);
    static void clearPurchaseIncreaseAfterEventSend();
    WorthCounters& worth() { return worthCounters; }
    ReportingWindow& window() { return reportingWindow; }
    static float getCountryWorth(const std::string& country); // What a player costs there in US dollars; 0 when unknown.

    // --- Time counters hold the total play time of the moment at which an event last moved them -----------------------
    static int getLastTimeStampSec(int counter);
    static void updateTimeStampSec(int counter, int seconds);

    // --- Interstitials --------------------------------------------------------------------------------------------
    void interShouldShow();
    void interShow() { _interShowCount.add(); }
    float getUserNetworkingRate(); // 0 before the first request.
    float getInterShowRate(); // -1 before the first request.
    static float getPreTwentyInterAvgEcpm();

    // The 19th interstitial decides the level, from 1 to 3, by how many of them came from dear units. Until then it is 0.
    void countAdshowNumForEvent();
    int getUserWorthLevel();

    static float getMaxAdRequestEcpm(AdShowType showType);
    static void setMaxAdRequestEcpm(AdShowType showType, float ecpm); // Only raises it.

    // --- Levels ---------------------------------------------------------------------------------------------------
    void updatetLastStartLevelTimeStampSeconds();
    // Whether this run has started a level at least so many hours after the first launch.
    bool checkUserRetuenAfterHours(int hours) const { return _lastStartLevelSeconds >= hours * 3600LL; }

    // --- Today ----------------------------------------------------------------------------------------------------
    int getTodayLoginCount() const { return _todayLogin.loginCount(); }
    int getTodayLaunchCount() const { return _todayLogin.launchCount(); }

    // --- Tables of the value-event file ---------------------------------------------------------------------------
    std::vector<float> _worthLevels; // In US cents.
    std::map<std::string, std::map<int, int>> _specificDayMinPlayMinutesConfigs;
    std::map<std::string, std::map<int, float>> _playTimeRatioOfDay1Configs;

private:
    using Counter = tarvik::StoredCounter;
    static Counter stored(const char* key) { return Counter(key, 0, Counter::Store::UserDefaults); }

    AWEDB_TodayLogin _todayLogin;
    CommonValues commonValues;
    WorthCounters worthCounters;
    ReportingWindow reportingWindow;
    int _lastStartLevelSeconds = 0; // Since the first launch.

    Counter _interShouldShowCount = stored("adwedu_inter_ad_should_show_count");
    Counter _interNetShouldShowCount = stored("adwedu_inter_ad_net_should_show_count");
    Counter _interShowCount = stored("adwedu_inter_ad_show_count");
    Counter _userWorthLevel1 = stored("ud_key_adShowInter_total5");
    Counter _userWorthLevel2 = stored("ud_key_adShowInter_totalx3");
    Counter _userWorthLevel3 = stored("ud_key_adShowInter_totalx8");
};

inline AdWorthEventDataUtils& data() { return *AdWorthEventDataUtils::getInstance(); }

int totalPlaySeconds(); // Up to this moment.

// Whether on any of these UTC days the player has played at least that day's share of the given time.
bool reachesShareOfPlayTime(const std::map<int, float>& shareByDay, int seconds);

}
