#include "src/tarvik_sdk/start/report_services.h"

#include "platform/engine/action/scheduler.h"
#include "src/tarvik_sdk/analytics/ad_flow_log.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/cloud_log/cloud_log.h"
#include "src/tarvik_sdk/conversion/idfa_tool.h"
#include "src/tarvik_sdk/conversion/unity_event_manager.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/statistics/level_statistics.h"
#include "src/tarvik_sdk/statistics/tarvik_retained.h"
#include "src/tarvik_sdk/statistics/user_behavior_data.h"

namespace tarvik {

namespace {

class Analytics final : public AnalyticsService {
    void enableAdFlowLogs() override
    {
        ad::AdFlowLogHandle::setAdRequestLogMode(true);
        ad::AdFlowLogHandle::setFlowLogMode(true);
    }
    void start() override { kivAnalytics::KivGoogleAnalytics::getInstance(); }
    void onAppPause() override { kivAnalytics::KivGoogleAnalytics::getInstance()->onAppPause(); }
    void onAppResume() override { kivAnalytics::KivGoogleAnalytics::getInstance()->onAppResume(); }
    void confirmLoggingState() override { kivlog::confirmLoggingState(); }
    void pauseCloudLog() override { kivlog::onPause(); }
    void resumeCloudLog() override { kivlog::onResume(); }
};

class Attribution final : public AttributionService {
    using Text = const std::string&;

    static adsource::AdSourceUtils& sources() { return *adsource::AdSourceUtils::getInstance(); }
    static UnityEventManager& conversions() { return *UnityEventManager::GetUnityEventManager(); }

    void requestAllSource() override { sources().requestAllSource(); }
    void callS2SApi() override { sources().callS2SApi(); }
    void sendLogs() override { sources().sendLogs(); }
    void platformCallback_onGoogleReferrerApiGot(Text referrer) override
    {
        sources().platformCallback_onGoogleReferrerApiGot(referrer);
    }
    void platformCallback_onGoogleReferrerBroadcastGot(Text referrer) override
    {
        sources().platformCallback_onGoogleReferrerBroadcastGot(referrer);
    }
    void platformCallback_onFacebookApiGot(Text referrer) override { sources().platformCallback_onFacebookApiGot(referrer); }
    void platformCallback_onFacebookContentProvider(Text campaignId, Text from) override
    {
        sources().platformCallback_onFacebookContentProvider(campaignId, from);
    }
    void platformCallback_adJustCallBack(Text channel, Text from, Text creative, float price) override
    {
        vestra::runOnEngineThread([=] { sources().platformCallback_adJustCallBack(channel, from, creative, price); });
    }

    std::string getCurrentChannel() override { return sources().getCurrentChannel(); }
    std::string getIDFAForUnity() override { return IDFATool::getIDFAForUnity(); }
    void sendSessionEvent(const SessionEvent_st& event) override { conversions().recordAndSendSession(event); }
    void UnityS2SSendLog(Text step) override { UnityEventManager::UnityS2SSendLog(step); }
    void scanUnityEventRevenue() override { conversions().scanUnityEventRevenue(); }
    void scanUnityEventLogSend() override { conversions().scanUnityEventLogSend(); }
};

class Statistics final : public StatisticsService {
    static GameTimeDataMonitor& playTime() { return *GameTimeDataMonitor::getInstance(); }
    static TarvikRetained& retention() { return *TarvikRetained::getInstance(); }
    static UserBehaviorData& behaviour() { return *UserBehaviorData::getInstance(); }

    static void sendUserAndGameOut(bool atStartUp)
    {
        behaviour().sendUserInfo();
        behaviour().sendGameOutInfo(atStartUp);
    }

    void startTimeMonitor() override { playTime(); }
    void setUp(int userGroup) override
    {
        retention().init();
        gtuser2::GTUser::getInstance()->setup(userGroup);
    }
    void setRetentionGroup(int userGroup) override { retention().setGroup1_10(userGroup); }
    void reportFirstLaunch(int levelType) override
    {
        TarvikLevelStatistics::getInstance()->levelStart_statistics(levelType, 0, false);
    }
    void sendLaunchReports() override { sendUserAndGameOut(true); }

    void pauseDailyReport() override { gtuser2::GTUser::getInstance()->onPause(); }
    void onPause() override
    {
        playTime().onApplicationPause();
        LevelActionStatistics::getInstance()->onPause();
        sendUserAndGameOut(false);
        behaviour().sendPlayLevelInfo();
        retention().applicationOnPause();
    }
    void onResume() override
    {
        playTime().onApplicationResume();
        gtuser2::GTUser::getInstance()->onResume();
    }
    void resumeRetention() override { retention().applicationOnResume(); }

    int getCurEnterLevelTimeSec() override { return TarvikLevelStatistics::getInstance()->getCurEnterLevelTimeSec(); }
    void onLevelStart() override
    {
        playTime().onLeverStartOrEnd();
        behaviour().beginLevel();
        behaviour().sendPlayLevelInfo();
    }
    void onLevelEnd(int seconds, int result) override
    {
        behaviour().playLevelTimeSec = seconds;
        behaviour().gameState = result;
        behaviour().sendPlayLevelInfo();
    }
    void onLevelTimeBooked() override
    {
        sendUserAndGameOut(false);
        playTime().onLeverStartOrEnd();
    }
    void onShotStart(int levelSeconds) override
    {
        behaviour().beginShot(levelSeconds);
        playTime().onLeverStartOrEnd();
    }
    Shot currentShot() override { return behaviour().shot; }
    void onShotEnd(int level, int plays, const std::string& record) override
    {
        behaviour().addLevelInfoForShootStep(level, plays, record);
        playTime().onLeverStartOrEnd();
        behaviour().resetCurAreaVer2();
    }

    void setLevelType(int type) override { retention().setLevelType(type); }
    void setIntSpare(int index, int value) override { retention().setIntSpare(index, value); }
    void resetSendDay() override { retention().resetSendDay(); }
    void handSendRequest() override { retention().handSendRequest(); }
};

}

void attachReportServices(Services& services)
{
    services.analytics = std::make_unique<Analytics>();
    services.attribution = std::make_unique<Attribution>();
    services.statistics = std::make_unique<Statistics>();
}

}
