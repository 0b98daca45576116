// The daily user report. It counts uses, play time, levels, ads and payments for each local day, stores every change, and
// sends the days that the server has not settled yet. Engine thread only.
//
// Before setup(), and outside the installation's first 730 days, nothing is recorded.
#pragma once

#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/core/timer.h"
#include "src/tarvik_sdk/daily_report/record_queue.h"
#include "src/tarvik_sdk/daily_report/user_record.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

#include <optional>

namespace gtuser2 {

class GTUser {
public:
    using Text = const std::string&;
    using Counts = std::map<int, int>;
    using Params = kivAnalytics::Properties;

    static GTUser* getInstance();

    // --- Life cycle -----------------------------------------------------------------------------------------------
    void addStatisticsBlacklist(Text deviceId) { statisticsBlacklist.push_back(deviceId); } // before setup()
    bool isInStatisticsBlacklist() const { return inStatisticsBlacklist; }
    void setup(int userGroup);
    void onResume();
    void onPause();

    // --- Levels. The parameters go on to the analytics event ------------------------------------------------------
    void setMaxLv(int level);
    void addStartLevel(int level);
    void addWinLevel(int level, int moves, const Params& params);
    void addFailLevel(int level, const Params& params);
    void addReplayLevel(int level, const Params& params);
    void addQuitLevel(int level, const Params& params);

    // --- Ad placements. These store but do not send ---------------------------------------------------------------
    void shouldDisplayPlacement(Text name);
    void cancelDisplayPlacement(Text name);
    void hasDisplayPlacement(Text name, bool isHouseAd, Text unusedAdapterName = {});
    void clickPlacement(Text name);
    void tarvikDisplayPlacement(Text name);

    // --- Gems, props and purchases --------------------------------------------------------------------------------
    void userAlterGem(int delta);
    void userCostGem(int amount);
    void userGotGem(int amount);
    void purchase(int placementId, int productId, float price, int level, const Counts& props, int custom1, int custom2);
    void updatePropNum(int placementId, int propId, int count, int level, const Counts& items, int custom1, int custom2);

    // --- Custom numbers: slots 1 to 75, of which 20 to 40 are the SDK's own; a dictionary; a debug text ----------------
    void customInt(int index, int value);
    void setCustomInt(int index, int value); // the game's, from slot 3
    void setInternalCustomInt(int index, int value); // the SDK's
    void setCustomIntAndNoAtOnceSendToServer(int index, int value);
    int getCustomInt(int index) const; // index 0 gives the number of ads shown
    void customInt3add(int amount) { addToSlot(3, amount); }
    void customInt4add(int amount) { addToSlot(4, amount); }
    void customInt5add(int amount) { addToSlot(5, amount); }
    void setCustomInt3(int value) { setSlotAndSendSoon(3, value); }
    void setCustomInt4(int value) { setSlotAndSendSoon(4, value); }
    void setCustomInt5(int value) { customInt(5, value); }
    int getCustomIntDic(int key, int fallback);
    void updateCustomIntDic(int key, int value, bool sendNow);
    void updateCustomIntDic(const Counts& values); // zeros are skipped
    void dbgInfo(Text text);
    void appendDbgInfo(Text text);

    // --- Figures --------------------------------------------------------------------------------------------------
    int getUserGroup() const { return userData.userGroup; }
    int getTodayIndex(); // -1 outside the 730 days
    int getTodayGameTime();
    int getTotalGameTime();
    int getSomeDayGameTime(int day) const;
    int getSomeDayUseCount(int day) const;
    bool isOneDayUserLoginAndPlay(int day) const;
    std::pair<int, int> getInterShouldShowCount(const std::vector<std::string>& placements); // all; those with a network
    int getUserTotalUseCount() const { return userData.totalUseCount; }
    int getUserTotalUseDays() const { return userData.activeDays(); }
    float getUserTotalPaySum() const { return userData.totalPay; }
    int getUserTotalPayCount() const { return userData.totalPayCount; }
    int getUserTotalCostGems() const { return userData.totalCostGem; }
    int getUserTotalGotGems() const { return userData.gemCount + userData.totalCostGem; }

    static void neworkIsOk(std::function<void(const std::string& answer)> callback);

private:
    using EndType = kivAnalytics::KivGoogleAnalytics::ANA_LEVEL_END_TYPE;
    enum class Then { Keep, Save, Send }; // sending saves too
    using Report = std::vector<std::string>; // one text in pieces, of which the longest ones change once a day

    // Applies the change to today's record, which becomes active. False, and no change, when there is no today.
    bool changeToday(Then then, const std::function<void(GTDataDay&)>& change);
    bool _loadCurrentDayIndex();
    const GTDataDay* pastDay(int day) const;
    void _checkOnResumeTimeCount();
    void _addGameCount();
    void _checkUserTimeAndCount();
    void endLevel(int level, EndType type, int GTDataDay::*counter, int moves, const Params& params);
    int _getLevelSeconds();
    void setLastLevel(int level, int finishState);

    void addToSlot(int index, int amount);
    void setSlot(int index, int value, Then then);
    void setSlotAndSendSoon(int index, int value);
    void _testSendCustomIntForGameCount();

    void _sendDataToServer();
    void mirrorTotals() const;
    std::vector<int> _takeSendDayIndex() const;
    Report makeReport(const std::vector<int>& days);
    void onReportAnswered(int dayIndex, const std::vector<int>& days, const std::string& answer);
    void _addSubmitCount(int dayIndex, const std::vector<int>& days);
    void _checkIsUpdatedOldUserSubmitCount();
    void _initTodaySendCount();
    void setTodaySendCount(int count);
    static bool _isGTStatisticsUser();

    Params recordOf(int placementId, int level, int custom1, int custom2) const;
    json11::Json propRecord(Params record, int propId, int count, const json11::Json::array& group);

    GTDataUser userData;
    bool isSetUp = false;
    int todayIndex = 0;
    std::vector<std::string> statisticsBlacklist;
    bool inStatisticsBlacklist = false;

    int lastPauseTime = 0; // of the last pause or resume
    int lastCheckTime = 0; // play time has been credited up to here
    GTDataDay::Level lastLevel;
    std::optional<int64_t> levelStartMs, pauseStartMs;
    int64_t pausedMs = 0;

    Report pendingPayload, lastSentPayload;
    tarvik::GzipInPieces packer;
    int lastSendTime = 0;
    int todaySendCount = 0;
    RecordQueue propQueue { NET_ACT::Props, "user_data_gt_unsendList_prop_202", "user_data_gt_autIndex_prop_202" };
    RecordQueue purchaseQueue { NET_ACT::Purchases, "user_data_gt_unsendList_purchase_203",
        "user_data_gt_autIndex_purchase_202" };

    tarvik::Timer sendingSoon { "packToServer" }, useCountReport { "use count" };
    vestra::Lifetime lifetime;
};

}
