/*
 * Turns the course of a level into events on the bus and answers the level's questions from the
 * other features. onGameStart clears the shared playData and opens a recording. A win, a failure
 * or a break fills playData through outcomeOf, and endLevel announces it and closes the recording.
 * A win has a second step, onSucceedModuleSettled, which rebuilds the data with the coins paid;
 * until then the win may be kept as unsettled. onGameQuit sends playData as it stands.
 */
#include "src/marbo_proj/game/level_host.h"

#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/control/game_system.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/game/proj_recorder.h"
#include "src/marbo_proj/game/unsettled_win.h"
#include "src/marbo_proj/services/build_switches.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tullo/config/game_config_loader.h"

namespace z5 {

namespace {

// The activities count their four kinds of gold sheets from 1. The kinds 5 to 7 are not collected on the board.
std::vector<z5GameCollectType> collectTypesOf(const std::set<int>& activityKinds)
{
    std::vector<z5GameCollectType> types;
    for (int kind : activityKinds) {
        // Kinds 1 to 4 become the enum value one lower, and a kind beyond 1 to 7 counts as a plain
        // goldSheet. The set { 2, 6, 9 } gives the value 1 and then goldSheet. Two kinds such as 8
        // and 9 add goldSheet twice.
        if (kind < 5 || kind > 7)
            types.push_back(kind >= 1 && kind <= 4 ? z5GameCollectType { kind - 1 } : z5GameCollectType::goldSheet);
    }
    return types;
}

// The caller names the flag to set as a member pointer, so one function serves success, failure
// and break, and the other two flags keep their defaults.
z5GamePlayData outcomeOf(const z5GameOverParams& over, bool z5GamePlayData::*outcome)
{
    z5GamePlayData data { .protocolNode = over.popupNode,
        .levelID = over.levelID,
        .winStreakCount = over.winStreakCount,
        .hardType = static_cast<int>(over.hardType),
        .collectElems = over.collectedElements,
        .rewardFactor = over.rewardFactor };
    data.*outcome = true;
    // Must follow the line that sets the outcome, because it reads isBreak: a level broken off
    // gets no doubling even while the double collection is active.
    data.isDoubleCollect = !data.isBreak && feature<IActvityFeature>().getDoubleCollectInfo().isActive;
    return data;
}

}

// --- The course of a level --------------------------------------------------------------------------------------------

z5GameStartInfo LevelHost::onGameStart()
{
    playData = {}; // A level that is left without an end must not be settled as the one before it.
    // Set anew at the start of a level, so that a payment made since the last one is seen.
    tullo::GameConfigLoader::getInstance().hasPaid = z5DataCenter::getInstance()->getTotalPay() > 0;
    EventBus::getInstance()->trigger(GamePlayEvent::GameEnter {});
    activities().sendEventForDailyTask(z5GameTaskEventID::levelStarted, 1);
    startRecording();
    return { .backgroundIndex = 0,
        .spareValue = 0,
        .cardScore = feature<ICardFeature>().getCardScore(),
        .removeAdsLevel = activities().getRemoveADsLevelID(),
        .collectTypes = collectTypesOf(activities().getToCollectTypes()) };
}

void LevelHost::startRecording()
{
    z5ProjRecorderTool* recorder = z5ProjRecorderTool::getInstance();
    // The level's recorders are added before the timeline starts. The asset count comes after the
    // start, as the state from which z5ProjPlayer restores the player.
    for (z5RecorderBase* part : levels->getRecorders())
        recorder->addBatchRecorder(part);
    recorder->setBatchEnable(_recorderProj);
    recorder->startBatchTimeline();
    recorder->playAssetCount(RecordedAssets::current());
}

void LevelHost::onGameSucceed(const z5GameOverParams& over)
{
    playData = outcomeOf(over, &z5GamePlayData::isSucceed);
    // Needs the finished playData, and runs before endLevel so that the level already knows about
    // a reward when GameOver is sent.
    levels->setHasReward(activities().checkReward(playData));
    // With a tutorial number of 5, a win at level 4 is not remembered and one at level 5 is. It is
    // noted before endLevel, so the note exists while GameOver is handled.
    if (over.levelID >= KivABTest::getInstance()->getTutorialLevelNum()) // Earlier wins have no page and pay nothing.
        unsettledWin::remember(playData);
    endLevel();
}

void LevelHost::onSucceedModuleSettled(const z5GameOverParams& over)
{
    playData = outcomeOf(over, &z5GamePlayData::isSucceed);
    playData.settleCoins = over.rewardCoins;
    playData.isCoinsDoubled = over.isDoubleReward;
    // The note is dropped before the event goes out, so listeners do not find the win still open
    // while they handle its settlement.
    unsettledWin::forget();
    EventBus::getInstance()->trigger(GamePlayEvent::SucceedModuleSettled { playData });
}

void LevelHost::onGameFail(const z5GameOverParams& over)
{
    playData = outcomeOf(over, &z5GamePlayData::isFail);
    endLevel();
}

void LevelHost::onGameBreak(const z5GameOverParams& over)
{
    playData = outcomeOf(over, &z5GamePlayData::isBreak);
    endLevel();
}

void LevelHost::endLevel()
{
    // Sent before the recording is saved and stopped, so that what listeners record during this
    // call still belongs to the level.
    EventBus::getInstance()->trigger(GamePlayEvent::GameOver { playData });
    z5ProjRecorderTool::getInstance()->saveToLocal();
    z5ProjRecorderTool::getInstance()->stopBatchTimeline();
}

// After a settled win this is the data of the settlement; for a level left without an end it is
// the empty data from onGameStart.
void LevelHost::onGameQuit() { EventBus::getInstance()->trigger(GamePlayEvent::GameQuit { playData }); }

void LevelHost::saveNow() { z5DataCenter::getInstance()->saveDataNoDelay(); }

// --- What lives outside the level -------------------------------------------------------------------------------------

GamePropLifeInfo LevelHost::getLifeInfo()
{
    const LifeInfo info = lives().getLifeInfo();
    // canPlay also holds without lives while unlimited time runs: 0 lives and 60 seconds can play,
    // 0 and 0 cannot.
    return { .lifeCount = info.lives,
        .missingLives = info.missingLives,
        .unlimitedSeconds = info.unlimitedSeconds,
        .donatedLives = info.donatedLives,
        .isUnlimited = info.unlimitedSeconds > 0,
        .isFull = info.isFull,
        .canPlay = info.lives > 0 || info.unlimitedSeconds > 0,
        .nextLifeText = info.nextLifeText,
        .unlimitedText = info.unlimitedText };
}

void LevelHost::addToMaxLife()
{
    const bool isInLevel = feature<INavigatorFeature>().isInGameScene();
    lives().addFullLifeCount(isInLevel ? z5GameEventPlacement::levelPanel : z5GameEventPlacement::homePanel);
}

int LevelHost::getCoinCount() { return z5DataCenter::getInstance()->getCoin(); }

// Cut off, not rounded: a total of 4.99 gives 4. A total of 0.99 gives 0 here, although
// onGameStart already sets hasPaid for it.
int LevelHost::getTotolDollarPay() { return static_cast<int>(z5DataCenter::getInstance()->getTotalPay()); }

void LevelHost::showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>& offers, float value)
{
    feature<IAPStoreFeature>().showPurchaseBanner(parent, offers, value);
}

void LevelHost::showAddBottleWnd(Done onBought) { levels->showAddBottleWnd(std::move(onBought)); }

std::vector<std::string> LevelHost::getHolidayCollectPics()
{
    switch (activities().getNowHolidayType()) {
    case HolidayType::halloween: return { "QuobVelt_连胜任务_收集物_金南瓜.png" };
    case HolidayType::thanksgiving: return { "QuobVelt_连胜任务_收集物_金烧鸡.png", "QuobVelt_连胜任务_收集物_老虎机代币.png" };
    case HolidayType::christmas: return { "QuobVelt_连胜任务_收集物_金圣诞树.png" };
    default: return { "QuobVelt_连胜任务_收集物_金片.png" };
    }
}

void LevelHost::showRewardCollectAni(z5GameEventPlacement placement, vestra::Node* parent,
    const std::vector<z5CollectRewardParams>& rewards, std::function<void(bool)> claimed, Done finished, Done staged)
{
    // The note is tied to the claim, not to the end of the animation, and is written before the
    // level's own callback runs. Other placements go straight to claimed, which may be empty.
    const auto noteClaim = [placement, claimed](bool doubled) {
        if (placement == z5GameEventPlacement::successChest)
            unsettledWin::noteChestTaken();
        if (claimed)
            claimed(doubled);
    };
    feature<IMainTabFeature>().showRewardCollectAni_Complex(placement, parent, rewards, { noteClaim, finished, staged });
}

void LevelHost::shiftClock(int seconds) { TarvikTime::getInstance()->addTime(seconds); }

std::string LevelHost::getOuterLeakLog()
{
    return feature<INavigatorFeature>().getNodeLeak() + feature<IMainTabFeature>().getNodeLeakLog();
}

}
