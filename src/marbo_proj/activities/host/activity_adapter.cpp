/*
 * Connects the activities to the rest of the application and settles finished levels. Setup fills
 * the platform hooks and hands this object to ActivityManager as its delegate. From then on scene,
 * tab and level events flow to the manager, while the feature calls of other modules are passed
 * through or translated first. A finished level goes through onGameOver, which tells the manager
 * and the daily tasks, books the coins and saves last.
 */
#include "src/marbo_proj/activities/host/activity_adapter.h"

#include "src/activity_lib/daily_task/daily_task_message.h"
#include "src/activity_lib/framework/clock_verdict.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace z5 {

// Gives the data center the manager's data interface, with this object as its delegate, and
// registers the adapter as the IActvityFeature.
void z5ActvityAdapter::prepareData()
{
    z5DataCenter::getInstance()->activityData = manager().getDataInterface(this);
    FeatureLocator::getInstance()->addFeature<IActvityFeature>(this);
}

void z5ActvityAdapter::setUp()
{
    // The hooks are filled before manager().setUp() below, so anything that runs during the setup
    // can already ask about network and date.
    actlib::ActivityPlatform& platform = actlib::ActivityPlatform::get();
    platform.isNetworkAvailable = TarvikPlatform::isNetworkAvailable;
    platform.isDateConfirmed = [] { return TarvikTime::getInstance()->isDateConfirmed(); };
    // Refuted is more than unconfirmed: the time must have been calibrated and the date still not
    // be confirmed. Before a calibration the answer is false.
    platform.isDateRefuted = [] {
        TarvikTime& time = *TarvikTime::getInstance();
        return time.getTimeInfo().isCalibrated && !time.isDateConfirmed();
    };
    platform.firstVersionCode = [] { return TarvikFile::getInstance()->getFirstVersionCode(); };
    // The clock is looked at on both sides of a stay in the background, since time passes there
    // unobserved.
    listen<GameFlowEvent::ApplicationDidEnterForeground>([](auto&) { actlib::ClockVerdict::look(); });
    listen<GameFlowEvent::ApplicationDidEnterBackground>([](auto&) { actlib::ClockVerdict::look(); });
    manager().setUp({ .delegate = this }, KivABTest::getInstance()->getTemplateType() == 0);
}

void z5ActvityAdapter::setPosNodes(const z5PosNodes& nodes)
{
    // These three are kept for ActivityHost, which uses them as parent of purchase windows and as
    // targets of reward flights.
    popupNode = nodes.navigator.popups;
    propFlightEnd = nodes.home.propFlightEnd;
    lifeBar = nodes.home.lifeBar;
    manager().setNodes({
        .popups = nodes.navigator.popups,
        .activityScenes = nodes.navigator.activityScenes,
        .propFlightLayer = nodes.home.propFlightLayer,
        .goldSheetProgress = nodes.home.goldSheetProgress,
        .testPage = nodes.navigator.testPage,
        .leftColumn = { nodes.home.leftEntries.begin(), nodes.home.leftEntries.end() },
        .rightColumn = { nodes.home.rightEntries.begin(), nodes.home.rightEntries.end() },
    });
}

void z5ActvityAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    if (to == z5NavTabType::none) {
        mainSceneEntered = false;
        manager().onExitMainScene();
        // The frame that builds the board has no time for this.
        return vestra::runOnEngineThread([] { z5ResTool::getInstance()->releaseRes(z5ResPlace::all); });
    }
    // The scene is entered once for a whole stay. Going none, home, another tab, home calls
    // onEnterMainScene a single time, but onEnterMainTab twice with one onExitMainTab between.
    if (!std::exchange(mainSceneEntered, true))
        manager().onEnterMainScene();
    // A scene that opens on another tab than home gets onExitMainTab without an onEnterMainTab
    // before it.
    to == z5NavTabType::home ? manager().onEnterMainTab() : manager().onExitMainTab();
}

void z5ActvityAdapter::onGameFailOrBreak(const z5GamePlayData& playData)
{
    if (playData.isFail || playData.isBreak)
        onGameOver(playData);
}

void z5ActvityAdapter::onGameSucceed(const z5GamePlayData& playData)
{
    if (playData.isSucceed)
        onGameOver(playData);
}

void z5ActvityAdapter::showNoADWindow(Done closed)
{
    // The purchase is checked when the page closes, and the banner goes before `closed` runs, so
    // the caller continues with the banner already hidden.
    manager().showNoADsPurchasePage(feature<IGamePlayFeature>().getIngameWindowParent(), [closed = std::move(closed)] {
        if (manager().isNoAdsPurchasedOK())
            z5TarvikTool::getInstance()->hideBannerAD();
        callIfSet(closed);
    });
}

void z5ActvityAdapter::addDoubleCollectTime(int seconds, z5GameEventPlacement placement)
{
    constexpr z5GameEventItem doubleCollectItem { 14 };
    manager().addDoubleCollectedTime(seconds);
    // The time is added in either case; `unreported` only skips the analytics, which count one
    // item however many seconds were given.
    if (placement != z5GameEventPlacement::unreported)
        z5TarvikTool::getInstance()->sendPropItemInfo(placement, doubleCollectItem, 1, getMaxLevelID(), {});
}

bool z5ActvityAdapter::addAEntryRetained(int id, bool leftColumn, int order, const std::string& name)
{
    return manager().addAEntryRetained(id, leftColumn, order, name);
}

void z5ActvityAdapter::sendEventForDailyTask(z5GameTaskEventID event, int value)
{
    DailyTaskMessage(DailyTaskMessage::addProgress, static_cast<int>(event), value).send();
}

void z5ActvityAdapter::sendActivityCoin(z5GameAssetType asset, int count)
{
    // Each coin belongs to one activity. Any other asset is ignored.
    switch (asset) {
    case z5GameAssetType::dogCoin: return manager().sendActivityCoin(ActivityType::ruziFortune, count);
    case z5GameAssetType::magicCoin: return manager().sendActivityCoin(ActivityType::magicCauldron, count);
    case z5GameAssetType::templeCoin: return manager().sendActivityCoin(ActivityType::hiddenTemple, count);
    default: return;
    }
}

ActivitySettleParam z5ActvityAdapter::resultOf(const z5GamePlayData& playData)
{
    // Everything comes from the level's data but isDoubleCollect, which is the state at the moment
    // of this call.
    return {
        .levelId = playData.levelID,
        .won = playData.isSucceed,
        .hardType = playData.hardType,
        .goldSheets = playData.collected(StashElemType::goldSheet),
        .winStreak = playData.winStreakCount,
        .stars = playData.collected(StashElemType::star),
        .isDoubleCollect = getDoubleCollectInfo().isActive,
    };
}

void z5ActvityAdapter::onGameOver(const z5GamePlayData& playData)
{
    manager().onLevelFinished(resultOf(playData));
    // The streak is sent after a loss too, the other two events only after a win.
    sendEventForDailyTask(z5GameTaskEventID::winStreak, playData.winStreakCount);
    if (playData.isSucceed) {
        sendEventForDailyTask(z5GameTaskEventID::levelWon, 1);
        sendEventForDailyTask(z5GameTaskEventID::starsCollected, playData.collected(StashElemType::star));
    }
    feature<ICoinFeature>().addCoin(playData.settleCoins, playData.coinPlacement(), false);
    z5DataCenter::getInstance()->saveDataNoDelay(); // What the player has taken survives a kill in this very frame.
}

}
