/*
 * Passes calls between the life system and the other features, and reports changes in the lives to
 * the analytics. Changes that come from the game go to the life system first and are reported
 * here; those that the life system makes by itself arrive through the notify methods and only need
 * the report. Gifted lives have two sources, the guild and the life system's own count, and both
 * reading and taking them choose one of the two. setPosNodes() has to come before the home tab is
 * entered, because the life bar is shown on the anchor it stores.
 */
#include "src/marbo_proj/lives/life_adapter.h"

#include "platform/store/batch.h"
#include "src/kivutils/qcore_layer.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/services/saved_together.h"

#include <cstdlib>

namespace z5 {

namespace {

constexpr z5GameEventPlacement livesRecovered { 14 };
constexpr z5GameEventPlacement giftedLivesTaken { 17 };

void reportLives(z5GameEventPlacement placement, int count) { reportItemChange(placement, z5GameAssetType::life, count); }

int livesFromGuild() { return feature<IGuildFeature>().getDonateLifeCounts(); }

}

void z5LifeAdapter::prepareData() { z5DataCenter::getInstance()->lifeData = lives().getDataInterface(this); }

void z5LifeAdapter::setPosNodes(const z5PosNodes& nodes)
{
    popupNode = nodes.navigator.popups;
    barAnchor = nodes.home.lifeBar;
}

void z5LifeAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    if (to == z5NavTabType::home)
        lives().showLifeBar(barAnchor.get());
    else if (to == z5NavTabType::none)
        lives().destoryLifeBar();
}

LifeInfo z5LifeAdapter::getLifeInfo()
{
    LifeInfo info = lives().getLifeInfo();
    // Replaces the life system's own number, so that callers see the guild's gifts too.
    info.donatedLives = friendGiftLifeCounts();
    return info;
}

void z5LifeAdapter::addLifeCount(int count, z5GameEventPlacement placement)
{
    lives().addLifeCounts(count);
    reportLives(placement, count);
}

void z5LifeAdapter::addFullLifeCount(z5GameEventPlacement placement)
{
    lives().addFullLifeCount();
    // The report carries the maximum, however many lives were missing.
    reportLives(placement, lives().getMaxLifeCounts());
}

void z5LifeAdapter::addLifeSecond(int seconds, z5GameEventPlacement placement)
{
    lives().addLifeTime(seconds);
    // Counts one item of timed life, whatever its length in seconds.
    reportItemChange(placement, z5GameAssetType::timedLife, 1);
}

void z5LifeAdapter::onGameOver(bool isFail, bool isBreak)
{
    // A level that was won costs nothing. When both flags are set, one life is lost and the
    // failure is what gets reported.
    if (isFail || isBreak)
        addLifeCount(-1, isFail ? z5GameEventPlacement::levelFailed : z5GameEventPlacement::levelQuit);
}

void z5LifeAdapter::showFullScreenWarningBanner(const std::string& timeline)
{
    // The layer is created only if there is a node to hold it, and it removes itself when the
    // timeline has played.
    kivutils::QCoreLayer* notice = popupNode ? kivutils::QCoreLayer::Layer("Z5P_体力模块_游戏通知条.quendo") : nullptr;
    if (!notice)
        return;
    popupNode->addChild(notice);
    notice->playAnimAndRemoveSelf(timeline);
}

void z5LifeAdapter::addGameCoins(int count)
{
    const bool isInLevel = feature<INavigatorFeature>().isInGameScene();
    feature<ICoinFeature>().addCoin(count, isInLevel ? z5GameEventPlacement::levelPanel : z5GameEventPlacement::homePanel, false);
}

void z5LifeAdapter::showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>& offers)
{
    feature<IAPStoreFeature>().showPurchaseBanner(parent, offers, 0);
}

// The guild goes first and the two numbers are not added up: 3 lives from the guild and 2 of the
// player's own give 3.
int z5LifeAdapter::friendGiftLifeCounts() { return livesFromGuild() > 0 ? livesFromGuild() : lives().getDonateLifeCount(); }

// The guild stores at once which lives are taken. It hears of that only when the player's own record, to which they have been
// added, is stored too, so that a kill in between cannot lose them.
void z5LifeAdapter::getFriendGiftLifeCounts(int count)
{
    // The sign does not matter: 2 and -2 both take two lives.
    const int taken = std::abs(count);
    if (taken == 0)
        return;
    // The guild is charged only if it covers the whole number; otherwise the life system's own
    // gifts are reduced.
    if (livesFromGuild() < taken)
        lives().addDonateLifeCounts(-taken);
    else
        saveTogether([taken] { kv::Batch::whenStored([taken] { feature<IGuildFeature>().receiveHelpCounts(taken); }); });
    reportLives(giftedLivesTaken, taken);
}

void z5LifeAdapter::lifeRecoveryNotify(int count) { reportLives(livesRecovered, count); }

void z5LifeAdapter::lifeDonateNotify(int count) { reportLives(z5GameEventPlacement::firstLaunchGift, count); }

void z5LifeAdapter::lifePurchaseNotify(int count) { reportLives(z5GameEventPlacement::levelPanel, count); }

}
