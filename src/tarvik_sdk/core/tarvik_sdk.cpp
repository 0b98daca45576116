/*
 * Leads the SDK through the launch, the change between background and foreground, and the course
 * of levels and shots, mostly by calling the services in a set order. init() sets up the base
 * components and then runs _initGDPRAndRemaining(), either directly or once the consent tip is
 * finished. Play time is measured by one stopwatch that is booked at the end of a level and on
 * entering the background, and is started anew afterwards. The configuration from the server
 * arrives later, in takeServerConfig().
 */
#include "src/tarvik_sdk/core/tarvik_sdk.h"

#include "platform/base/clock.h"
#include "platform/base/device.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/country_utils.h"
#include "src/tarvik_sdk/config/remote_config.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/config/tarvik_language.h"
#include "src/tarvik_sdk/config/tarvik_server_config.h"
#include "src/tarvik_sdk/core/kiv_music.h"
#include "src/tarvik_sdk/core/log_manager.h"
#include "src/tarvik_sdk/core/stopwatches.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tarvik_sdk/core/upgrade_request.h"
#include "src/tarvik_sdk/report/server_send_controller.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/store/test_groups.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <algorithm>
#include <fmt/core.h>

using json11::Json;
using tarvik::services;
using tarvik::Stopwatches;

namespace {

constexpr char gameTimer[] = "GameTotalTime"; // since the play time was last booked
constexpr char launchTimer[] = "LaunchTime";
constexpr char levelTimer[] = "LevelTotalTime";
constexpr char shotTimer[] = "CurShootTime";
constexpr int longestBooking = 36000; // seconds

// Never negative, although the player may have set the device clock back.
int secondsOn(const char* timer) { return std::max(Stopwatches::getInstance()->seconds(timer), 0); }

// The stopwatch runs on, so the caller has to see that it is started again before the next
// booking, or the same seconds count twice. If a level ends after 90 seconds and the game goes to
// the background 30 seconds later, 90 and then 30 are booked.
void bookGameTime()
{
    // The limit of ten hours catches a clock that was set forward: a jump of one day, 86400
    // seconds, adds 36000.
    const int seconds = std::min(secondsOn(gameTimer), longestBooking);
    TarvikFile::getInstance()->addGameTotalTimeSec(seconds);
    TarvikUserData::getInstance()->addCurPlayGameTimeSec(seconds);
}

bool isAdOnScreen() { return services().ads->getAdShowing() || services().ads->getAdShowingVideo(); }

void recordLaunch()
{
    TarvikFile* file = TarvikFile::getInstance();
    file->getFirstLaunchMin(); // reading these three marks makes them in a new installation
    file->getFirstLaunchSec();
    file->getFirstVersionCode();
    file->addLoginGameNum();
    TarvikUserData::getInstance()->setCurLoginGameTimeSec(static_cast<int>(os::clock::wholeSeconds()));
}

// The phone's date may have been ahead at the first launch. Days are counted from there.
void mendFirstLaunch()
{
    TarvikFile* file = TarvikFile::getInstance();
    if (!TarvikTime::getInstance()->isStillToCome(file->getFirstLaunchSec()))
        return;
    file->saveCurTimeToFirstLaunchSec();
    file->saveCurTimeToFirstLaunchMin();
}

void prepareAds()
{
    services().analytics->enableAdFlowLogs();
    services().ads->setRefreshFacebook(TarvikAppConfig::getInstance()->isRefreshFacebookAd());
}

void reportSession()
{
    tarvik::AttributionService& attribution = *services().attribution;
    const std::string advertisingId = attribution.getIDFAForUnity();
    const int64_t now = os::clock::wholeSeconds();
    if (advertisingId.empty())
        return attribution.UnityS2SSendLog("SendSessionEvent_ParaIDFAError_");
    // The same fields as eventAt() fills in unity_event_manager.cpp; the install time is the one
    // that SaveActData() stores there.
    attribution.sendSessionEvent({
        .advertisingId = advertisingId,
        .trackingEnabled = 1,
        .platform = "android",
        .storeId = TarvikPlatform::getPackageName(),
        .ts = now,
        .installTs = vestra::UserDefaults::getInstance()->getIntegerForKey("UnityEventsSaveKey_InstallTime"),
        .wasConversionAttributed = 1,
    });
}

void takeServerConfig(const std::string& answer)
{
    std::string error;
    const Json data = Json::parse(answer, error)["data"];
    const Json config = Json::parse(tarvik::decodePayload(data["adJson"].string_value()), error);
    // If the decoded payload is no valid JSON, both the stored configuration and its version stay
    // as they are.
    if (!error.empty())
        return;
    // A configuration without an "ad" member does not replace the present one.
    if (config.object_items().contains("ad")) {
        const std::string text = config.dumpCompact();
        TarvikServerConfig::getInstance()->setServerConfig(text);
        TarvikServerConfig::getInstance()->updateJsonParameters(text);
    }
    // The stored number goes out as "adVersion" in the next request for the configuration.
    if (data.object_items().contains("adVersion"))
        TarvikFile::getInstance()->setServerConfigAdVersion(kivcore::leadingInt(data["adVersion"].string_value()));
}

std::string shotRecord(const tarvik::Shot& shot, int milliseconds)
{
    // Cuts off the last character, so "12,30," becomes "12,30". For an empty text the subtraction
    // wraps to the largest size, and substr() still returns an empty text.
    const std::string moveTimes = shot.moveTimes.substr(0, shot.moveTimes.size() - 1);
    // Records can be strung together as they are, because each but the first brings its own comma.
    // Shot 2 with 450 milliseconds and the move times "12,30" begins as ",2,450,12,30@", followed
    // by the area and the counts.
    return fmt::format("{}{},{},{}@{},{},{},{},{},{},{},{},{}", shot.number == 1 ? "" : ",", shot.number, milliseconds, moveTimes,
        os::toInt(shot.areaMin.x), os::toInt(shot.areaMin.y), os::toInt(shot.areaMax.x), os::toInt(shot.areaMax.y),
        shot.clickSwaps, shot.collisions, shot.explosions, shot.drops, shot.continuousShots);
}

}

TarvikSdk* TarvikSdk::getInstance() { return os::singleton<TarvikSdk>(); }

// --- Start ----------------------------------------------------------------------------------------------------------

void TarvikSdk::setLogMode(bool on)
{
    tarvik::logMode = on;
    TarvikPlatform::setLogMode(on);
    // Switching the mode on leaves the levels of the loggers alone, so it does not undo an earlier
    // switching off.
    if (!on)
        tarvik::LogManager::getInstance()->setAllLogMode(tarvik::LevelError);
}

bool TarvikSdk::isLogMode() const { return tarvik::logMode; }

void TarvikSdk::init(TarvikDelegate* newDelegate, int newLevelType, int newUserGroup)
{
    tarvik::RandomValues::getInstance(); // seeds rand(), which others draw from as well
    adGroup = tarvik::lastingGroup("SDK_AdTestGroup", TarvikAppConfig::getInstance()->getAdTestGroup());
    delegate = newDelegate;
    levelType = newLevelType;
    userGroup = newUserGroup;
    pausedForBackground = false;
    // This needs the groups set above: it passes adGroup to the server configuration and userGroup
    // to the ads and the statistics.
    _initBaseComponents();

    // The answer comes from TarvikServerConfig, which _initBaseComponents() has just initialised,
    // so the question can't be moved up.
    if (!_needsAppLovinMAXPreInit())
        return _initGDPRAndRemaining();

    // This mediation must be started before the player consents; everything else waits for the consent.
    prepareAds();
    services().ads->startBeforeConsent();
    // The rest of the start may run long after init() has returned, whenever the delegate reports
    // that the tip is done.
    const vestra::Once<void()> finish = lifetime.guard([this] { _initGDPRAndRemaining(); });
    // Without a delegate there is nobody to show the tip, so the start goes on at once.
    if (delegate)
        delegate->showGDPRAcceptTip(finish);
    else
        finish();
}

void TarvikSdk::_initBaseComponents()
{
    services().ads->addAdSearchPathByUserGroup(userGroup);
    _addOnAskUpgradeTrigger();
    TarvikTime::getInstance()->calibrateTime();
    kivgoogle::KivGoogleRemoteConfig::getInstance(); // starts its fetch
    services().ads->initAdConfig();
    TarvikServerConfig::getInstance()->init(adGroup);
    TarvikPlatform::setGameLaunchFinished();
    TarvikLanguage::getInstance(); // chooses the consent texts
    recordLaunch();
    services().statistics->startTimeMonitor();
    services().valuation->start();
    CountryUtils::getInstance()->init();
    services().statistics->setUp(userGroup);
    services().attribution->requestAllSource();
    services().statistics->setRetentionGroup(userGroup);
    TarvikPlatform::trackMaxEventIfApplovinUser("app_open");
}

void TarvikSdk::_addOnAskUpgradeTrigger()
{
    // The user group is read when the question comes up, not when the listener is added.
    services().hotUpdate->addAskForUpgradeListener(lifetime.guardOnEngineThread(
        [this](const std::string& url, bool isForce) { tarvik::askForUpgrade(url, isForce, userGroup); }));
}

bool TarvikSdk::_needsAppLovinMAXPreInit() const { return TarvikServerConfig::getInstance()->hasAppLovinBidder(); }

void TarvikSdk::_initGDPRAndRemaining()
{
    const TarvikAppConfig* config = TarvikAppConfig::getInstance();
    // With the early start of the mediation, init() has already done this before the consent.
    if (!_needsAppLovinMAXPreInit())
        prepareAds();
    if (config->isUseAdSdk())
        services().valuation->readEcpmFromServer();
    if (TarvikFile::getInstance()->isFirstLaunchGame())
        services().statistics->reportFirstLaunch(levelType);
    TarvikPlatform::setReturnLevelType(levelType);
    // Starting afresh here leaves out the time that the player spent on the consent tip just
    // before.
    Stopwatches::getInstance()->start(gameTimer);
    Stopwatches::getInstance()->start(launchTimer);
    services().statistics->sendLaunchReports();
    services().analytics->start();
    requestConfigDataFromServer();
    services().analytics->confirmLoggingState();
    services().statistics->resumeRetention();
    reportSession();
    services().attribution->scanUnityEventRevenue();
    services().valuation->sendTotalWorthForEventByGame();
    services().ads->initGDPR();
    services().ads->autoCheckPrivacyBanner(TarvikUserData::getCurLevel());
    if (config->isInitSDK("tiktok"))
        TarvikPlatform::initTiktokSDK(config->getTiktokAppId(), config->getTiktokTTAppId());
    tarvik::KivMusic::getInstance()->onGameLaunch();
}

void TarvikSdk::requestDeviceId()
{
    if (TarvikFile::getInstance()->getDeviceId().empty())
        TarvikPlatform::requestDeviceId();
}

void TarvikSdk::requestConfigDataFromServer()
{
    constexpr int resends = 1, delaySeconds = 5;
    // Written by hand, because the JSON writer would sort the members.
    const std::string body = fmt::format(R"({{"sdkVersion":"3","appVersion":"{}","adVersion":"{}","packname":"{}","uid":"{}"}})",
        TarvikPlatform::getAppVersion(), TarvikFile::getInstance()->getServerConfigAdVersion(), TarvikPlatform::getPackageName(),
        TarvikUserData::getRandomUUID());
    // The version in the body is the one that takeServerConfig() last stored, and the same
    // function receives the answer.
    TarvikNet::getInstance()->sendHttp(
        NET_ACT::SdkConfig, UrlEncodeHelper::url_encode(body), takeServerConfig, resends, delaySeconds);
}

TarvikDelegate* TarvikSdk::getTarvikDelegate() const
{
    // init() copes without a delegate, but callers of this method rely on one.
    SDK_ASSERT(delegate, "请设置代理");
    return delegate;
}

// --- The application's life -----------------------------------------------------------------------------------------

void TarvikSdk::applicationDidEnterBackground()
{
    mendFirstLaunch();
    ServerSendController::getInstance()->resetAllOnPause();
    services().ads->onPause();
    services().statistics->pauseDailyReport();
    services().valuation->onAppPause();
    services().ads->pauseTimeCount();
    // The stopwatch is not restarted here but on the return to the foreground, so the time in
    // between is not booked as play time.
    bookGameTime();
    services().statistics->onPause();
    // Leaving the game while an ad is on screen is not reported to the analytics as a pause.
    if (!isAdOnScreen())
        services().analytics->onAppPause();
    pausedForBackground = true;
    services().analytics->pauseCloudLog();
}

void TarvikSdk::applicationWillEnterForeground()
{
    // The flag keeps a foreground event that no background event preceded, such as one during the
    // launch, from being reported as a return.
    if (!isAdOnScreen() && pausedForBackground)
        services().analytics->onAppResume();
    pausedForBackground = false;
    services().ads->onResume();
    services().statistics->onResume();
    services().valuation->onAppResume();
    Stopwatches::getInstance()->start(gameTimer);
    services().ads->resumeTimeCount();
    services().statistics->resumeRetention();
    services().attribution->scanUnityEventLogSend();
    services().analytics->resumeCloudLog();
    services().hotUpdate->onResume();
}

void TarvikSdk::applicationDidBecomeActive() { tarvik::KivMusic::getInstance()->onAppBecomeActive(); }

// --- Levels ---------------------------------------------------------------------------------------------------------

void TarvikSdk::levelStart(int level)
{
    Stopwatches::getInstance()->start(levelTimer);
    TarvikFile::getInstance()->addPlayNumForLevel(level);
    services().statistics->onLevelStart();
}

void TarvikSdk::levelEnd(int level, int result)
{
    services().ads->autoCheckPrivacyBanner(level);
    // Unlike the play time, this includes stays in the background, because nothing restarts the
    // level's stopwatch on the return. A level with 60 seconds of play and 40 seconds away counts
    // 100.
    const int seconds = secondsOn(levelTimer);
    TarvikFile::getInstance()->addLevelTotalTimeSec(seconds);
    services().statistics->onLevelEnd(seconds, result);
    // Booking at each level's end means that a process killed later loses no more than the time
    // since then.
    bookGameTime();
    // Comes after the booking, so the totals already include this level.
    services().statistics->onLevelTimeBooked();
    // The seconds up to here are booked, so the next booking must count from now.
    Stopwatches::getInstance()->start(gameTimer);
}

void TarvikSdk::levelShootStart()
{
    // Processor time counts the work of the process rather than the time that passes, so it does
    // not follow changes of the device clock.
    Stopwatches::getInstance()->startProcessorTime(shotTimer);
    services().statistics->onShotStart(secondsOn(levelTimer));
}

void TarvikSdk::levelShootEnd()
{
    tarvik::StatisticsService& statistics = *services().statistics;
    // The stopwatch was started with processor time, so it has to be read in the same unit;
    // seconds() would subtract it from another clock.
    const std::string record = shotRecord(statistics.currentShot(), Stopwatches::getInstance()->processorMilliseconds(shotTimer));
    const int level = TarvikUserData::getCurLevel();
    statistics.onShotEnd(level, TarvikUserData::getPlayNumForLevel(level), record);
}

// --- Privacy --------------------------------------------------------------------------------------------------------

bool TarvikSdk::isPrivacySettingsButtonEnabled() const { return services().ads->shouldShowGDPR(); }

void TarvikSdk::showGDPRPrivacySettings() { services().ads->manualShowGDPRBanner(); }

void TarvikSdk::requestATTPermission() { TarvikPlatform::requestATTPermission(); }

int TarvikSdk::getATTAuthorizationStatus() const { return TarvikPlatform::getATTAuthorizationStatus(); }
