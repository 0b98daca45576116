/*
 * Handles the start and the end of a level in a fixed order. passLevelOn() sends the event to the
 * analytics and the ads, then the highest and the current level are stored, then bookTime()
 * settles the timer, and for a sampled player sendReport() posts the figures. The report comes
 * last because it needs the duration from bookTime() and reads the counters as the earlier steps
 * left them. enterSecond links the calls: a start sets it, an end reads it and puts it back to -1.
 * Replays have their own post, which leaves all of that untouched.
 */
#include "src/tarvik_sdk/statistics/level_statistics.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/conversion/unity_event_manager.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

using json11::Json;
using tarvik::services;

namespace {

TarvikFile& counters() { return *TarvikFile::getInstance(); }

// Decides only whether something is posted to the server. The counters, the timer and the table of
// attempts are updated for players outside the sample too.
bool isLevelStatisticsUser() { return counters().getLevelStatisticsUserState() >= 1; }

void tellMediation(const TarvikLevelStatistics::Event& event, const char* name)
{
    // Only a start and a finish get here, so the flag has no effect on a fail, a quit or a replay.
    if (event.tellsMediation)
        TarvikPlatform::trackMaxEventIfApplovinUser(name, Json(Json::object { { "value", event.level } }).dumpCompact());
}

void passLevelOn(const TarvikLevelStatistics::Event& event)
{
    gtuser2::GTUser& report = *gtuser2::GTUser::getInstance();
    switch (event.state) {
    case LEVEL_STATE::Start:
        counters().aLSN();
        services().ads->clearAdShowing();
        report.addStartLevel(event.level);
        tellMediation(event, "level_start");
        services().valuation->requestFloorPrices(event.level);
        return services().ads->checkBannerAtLevelStart();
    case LEVEL_STATE::Finish:
        counters().aLFN();
        report.addWinLevel(event.level, event.counters[0], event.values);
        return tellMediation(event, "level_complete");
    case LEVEL_STATE::Fail: return report.addFailLevel(event.level, event.values);
    case LEVEL_STATE::Quit: return report.addQuitLevel(event.level, event.values);
    case LEVEL_STATE::Replay: return report.addReplayLevel(event.level, event.values);
    // Nothing is passed on for this state. Without a default the compiler can warn when a new
    // state has no case here.
    case LEVEL_STATE::Interrupted: return;
    }
}

// Local midnight of the day on which this was first asked.
int firstUploadDay()
{
    constexpr char key[] = "UploadReplayFirstTime";
    int day = TarvikPlatform::getLongForKey(key, 0);
    // 0 stands for not asked yet. The day is written once and then kept, so the level report and
    // the replay report carry the same one.
    if (day == 0)
        TarvikPlatform::setLongForKey(key, day = static_cast<int>(tarvik::localMidnight()));
    return day;
}

// Takes the report by value, so that the package name can be added before the fields are encoded.
void postLevelReport(NET_ACT act, const char* actField, Json::object report, TarvikNet::Callback callback)
{
    constexpr int resends = 1, delaySeconds = 5;
    report["p"] = TarvikPlatform::getPackageName();
    TarvikNet::getInstance()->post(act, actField + tarvik::urlEncodedData(report), std::move(callback), resends, delaySeconds);
}

}

TarvikLevelStatistics* TarvikLevelStatistics::getInstance() { return os::singleton<TarvikLevelStatistics>(); }

void TarvikLevelStatistics::levelStart_statistics(int levelType, int level, bool tellsMediation)
{
    // The state is left at its default, which is Start. Going through levelEvent() also opens the
    // attempt in the table.
    levelEvent({ .levelType = levelType, .level = level, .tellsMediation = tellsMediation });
}

void TarvikLevelStatistics::statistics_event_with_level(int levelType, int level)
{
    _levelInfoEvent({ .levelType = levelType, .level = level, .tellsMediation = true });
}

void TarvikLevelStatistics::levelEvent(const Event& event)
{
    // The early return for players outside the sample leaves only _levelInfoEvent(), so the table
    // still gets their attempts.
    _levelInfoEvent(event);
    LevelActionStatistics::getInstance()->levelActionHandle(event.levelType, event.level, event.state);
}

void TarvikLevelStatistics::statistics_uploadReplay(
    int levelType, int level, REPLAY_STATE state, const std::string& record, std::array<int, 8> numbers)
{
    // Returning before firstUploadDay() also means that no first day is stored for a player
    // outside the sample.
    if (!isLevelStatisticsUser())
        return;
    Json::array figures { firstUploadDay(), counters().getRandomUUID(), TarvikUserData::getAppVersion(), levelType, level,
        static_cast<int>(state) };
    // The array is the method's own copy, so the caller's numbers keep their order: 7, 3 is sent
    // as 3, 7.
    std::swap(numbers[0], numbers[1]); // The server expects the second number first.
    figures.insert(figures.end(), numbers.begin(), numbers.end());
    const std::string packed = record.empty() ? record : tarvik::packText(record);
    postLevelReport(NET_ACT::LevelReplay, "act=301", { { "p_i", figures }, { "r", packed } }, nullptr);
}

void TarvikLevelStatistics::setLevelGameSpareForIndex(int index, int value)
{
    // A value stays for the following reports until it is set again, since sending does not clear
    // it.
    if (index >= 0 && index < std::ssize(levelSpares))
        levelSpares[index] = value;
}

void TarvikLevelStatistics::setPlayerGameSpareForIndex(int index, int value)
{
    if (index >= 0 && index < std::ssize(playerSpares))
        playerSpares[index] = value;
}

void TarvikLevelStatistics::_levelInfoEvent(const Event& event)
{
    passLevelOn(event);
    const bool isWon = event.state == LEVEL_STATE::Finish;
    // A win opens the next level: winning level 7 gives 8, while failing it gives 7.
    const int reached = isWon ? event.level + 1 : event.level;
    // Compared before setMaxLevel() below, because afterwards the old maximum could no longer show
    // that this level is new.
    if (counters().getMaxLevel() < reached)
        gtuser2::GTUser::getInstance()->setMaxLv(reached);
    counters().setMaxLevel(reached);
    if (isWon)
        services().ads->preloadAllAdWithPageCheckFalse();
    counters().setCurLevel(event.level);

    // Called before the sampling check, since it also moves the timer and counts fails and quits
    // for everyone.
    const int duration = bookTime(event);
    if (!isLevelStatisticsUser())
        return;
    sendReport(event, duration);
    UnityEventManager::GetUnityEventManager()->scanUnityEventLogSend();
}

int TarvikLevelStatistics::bookTime(const Event& event)
{
    if (event.state == LEVEL_STATE::Start) {
        // A second start without an end between them replaces the time, so the duration runs from
        // the latest start.
        enterSecond = getTime();
        TarvikSdk::getInstance()->levelStart(event.level);
        services().ads->setLevelStartTime();
        return 0;
    }
    // A start at second 1000 and an end at 1090 give 90. An end without a start gives 0.
    const int duration = enterSecond == -1 ? 0 : getTime() - enterSecond;
    services().ads->countLevelStartTime();
    // Finish is 2 in LEVEL_STATE and is passed as 1, Fail as 2 and Quit as 3. A replay is not
    // passed to the core.
    if (event.state != LEVEL_STATE::Replay) // The core numbers a finish, a fail and a quit from 1.
        TarvikSdk::getInstance()->levelEnd(event.level, static_cast<int>(event.state) - 1);
    // Cleared only after the duration is taken, so that a repeated end yields 0 instead of
    // counting the same time twice.
    enterSecond = -1;
    services().valuation->updatetLastStartLevelTimeStampSeconds();
    if (event.state == LEVEL_STATE::Fail)
        counters().addLevelFailNum(event.level);
    if (event.state == LEVEL_STATE::Quit)
        counters().addLevelQuitNum(event.level);
    return duration;
}

// --- The level report -------------------------------------------------------------------------------------------------

void TarvikLevelStatistics::sendReport(const Event& event, int duration) const
{
    using Device = TarvikUserData;
    Json::object report { { "f", levelFigures(event, duration) }, { "g", playerFigures(event) }, { "rl", event.level } };
    // The device block goes along until a report is accepted, when the callback below sets this
    // flag.
    if (!counters().isDeviceInfoSendFinished_levelStatistics()) {
        report["h"] = Json::array { Device::getAndroidVersion(), Device::getDeviceName(), Device::getDeviceResolution(),
            Device::getCurrentLanguageCode(), Device::getCountryCode() };
    }
    if (!event.record.empty() && !counters().isSendScreenRecordFinished(event.level))
        report["r"] = tarvik::packText(event.record);

    // The callback copies the three values it needs, because the event may be gone when the answer
    // arrives.
    postLevelReport(NET_ACT::LevelEvents, "act=203", std::move(report),
        [type = event.levelType, level = event.level, state = event.state](const std::string& answer) {
            if (!tarvik::isAcceptedAnswer(answer))
                return;
            // These marks change only after an accepted answer, so a lost report leaves the first
            // state and the clicks for a later one.
            counters().setFirstLevelState(type, level, static_cast<int>(state));
            counters().setLevelAdClickSendFinished(level - 1);
            counters().setLevelAdClick(level - 1, 0);
            counters().setDeviceInfoSendFinish_levelStatistics(true);
        });
}

Json::array TarvikLevelStatistics::levelFigures(const Event& event, int duration) const
{
    TarvikFile& file = counters();
    // Fails, quits and ad clicks are those of the level before: a fail on level 5 shows in the
    // reports of level 6.
    const int state = static_cast<int>(event.state), previous = event.level - 1;
    const int isFirst = file.getFirstLevelState(event.levelType, event.level, state);
    const int clicks = file.getLevelAdClick(previous);
    // Held as an int so that it goes out as 0 or 1 and not as true or false. Three clicks not yet
    // reported give 1.
    const int hasNewClicks = clicks >= 1 && file.getLevelAdClickSend(previous) == 0;

    // The values carry no names, so their order is what tells them apart, and the fixed zeros
    // further down hold places.
    Json::array figures { event.level, TarvikUserData::getAppVersion(), event.levelType, state, isFirst, duration,
        tarvik::secondsSinceFirstLaunch() };
    figures.insert(figures.end(), event.counters.begin(), event.counters.end());
    // std::min turns a count into a yes or no: four fails are sent as 1.
    figures.insert(figures.end(),
        { std::min(file.getLevelFailNum(previous), 1), clicks, hasNewClicks, 0, std::min(file.getLevelQuitNum(previous), 1), 0, 0,
            0 });
    figures.insert(figures.end(), levelSpares.begin(), levelSpares.end());
    return figures;
}

Json::array TarvikLevelStatistics::playerFigures(const Event& event) const
{
    TarvikFile& file = counters();
    // The last of the game's five counters is repeated here, although levelFigures() already sends
    // all five.
    Json::array figures { file.getRandomUUID(), file.getMaxLevel(), file.getTotalAdShowNum(),
        file.getTotalInterstitialAdClickNum(), event.counters.back(), TarvikUserData::getAppVersion(),
        tarvik::secondsSinceFirstLaunch(), 0, file.getTotalBannerAdClickNum(), file.getTotalInterstitialAdValidClickNum(),
        file.getTotalInterstitialAdValidClickNum_admob(), file.getTotalInterstitialAdValidClickNum_facebook(),
        file.getTotalInterstitialAdClickNum_admob() };
    figures.insert(figures.end(), playerSpares.begin(), playerSpares.end());
    figures.insert(figures.end(),
        { firstUploadDay(), event.levelType, file.getFirstVersionCode(), file.getTotalInterstitialAdClickNum_facebook(), 0 });
    return figures;
}
