/*
 * Connects the level system to the rest of the application: scene, tab and foreground changes
 * become calls on it, and other features reach it through the registered IGamePlayFeature. The
 * constructor links host and level system, setUp hands over the configuration, and setPosNodes the
 * nodes. The first entry into the home scene then decides whether a level opens at once. A tab of
 * none means that a level is shown, and this steers the banner and the saving in the background.
 */
#include "src/marbo_proj/game/game_adapter.h"

#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/marbo_proj/game/proj_recorder.h"
#include "src/marbo_proj/services/build_switches.h"
#include "src/marbo_proj/services/proj_groups.h"

#include <limits>

namespace z5 {

z5GameAdapter::z5GameAdapter(const std::string& playerName) : z5PlayerBase(playerName)
{
    // The host calls back through this plain pointer, so it is set before setUp hands the host out
    // as the delegate.
    host.levels = levels.get();
    FeatureLocator::getInstance()->addFeature<IGamePlayFeature>(this);
}

void z5GameAdapter::setUp()
{
    // An opening level at the top of the int range, out of reach for a player's level number.
    constexpr int never = std::numeric_limits<int>::max();
    levels->setUp({
        .isDebug = _debugPanelProj,
        .isOpen = true,
        .isTeachOpen = false,
        .boardType = z5GameBoardType::bottleSort,
        .gameDelegate = &host,
        .player = this,
        .groupID = z5ProjGroups::getInstance()->getGroupID(),
        .winStreakOpenLevel = never,
        .interAdOpenLevel = 6,
        .spareLevel = never,
        .beforeAdPage = adPageOf(z5GameADType::before),
        .afterAdPage = adPageOf(z5GameADType::after),
        .prelevelItemAdPage = adPageOf(z5GameADType::prelevelItem),
        .giftAdPage = adPageOf(z5GameADType::gift),
        .itemAdPage = adPageOf(z5GameADType::item),
        .reliveTimeAdPage = adPageOf(z5GameADType::reliveTime),
        .reliveRefreshAdPage = adPageOf(z5GameADType::reliveRefresh),
    });
}

void z5GameAdapter::setPosNodes(const z5PosNodes& nodes)
{
    startButtonNode = nodes.home.startButton;
    levels->setNodes({ .rootNode = nodes.root, .startButtonNode = startButtonNode, .outerPanelNode = nodes.navigator.popups });
}

void z5GameAdapter::onSceneChange(z5SceneType, z5SceneType to)
{
    // std::exchange returns the old flag while setting it, so later returns to the home scene do
    // nothing. The scene is tested first; a change to a level leaves the flag untouched.
    if (to == z5SceneType::home && !std::exchange(firstHomeEntryDone, true))
        enterAtLaunch();
}

void z5GameAdapter::enterAtLaunch()
{
    // The order matters: level 1, _playerProj or direct entry wins even if a level could be
    // recovered. With neither case, no level is entered here and the Before ad is requested, with
    // nothing to do after it.
    if (_playerProj || getMaxLevelID() == 1 || KivABTest::getInstance()->isEnterDirectly())
        levels->enterGameDirectly();
    else if (levels->isCanRecoverGame())
        levels->enterAndRecoverGame();
    else
        host.showInterAD(z5GameADType::before, {}, {});
}

void z5GameAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    z5TarvikTool* ads = z5TarvikTool::getInstance();
    // Tabs other than home and none, such as shop, leave the button and the banner as they were.
    if (to == z5NavTabType::home) {
        levels->showButton();
        ads->hideBannerAD();
    } else if (to == z5NavTabType::none) {
        levels->destoryButton();
        KivABTest::getInstance()->isBannerADEnabled() ? ads->showBannerAD(host.isNoADs()) : ads->hideBannerAD();
    }
}

void z5GameAdapter::applicationDidEnterForeground(z5NavTabType tab)
{
    if (tab == z5NavTabType::none)
        levels->gameDidEnterForeground();
}

void z5GameAdapter::applicationDidEnterBackground(z5NavTabType tab)
{
    if (tab != z5NavTabType::none)
        return;
    levels->gameDidEnterBackground();
    z5ProjRecorderTool::getInstance()->saveToLocal();
}

Task z5GameAdapter::createBeforeStartTask(bool withWinStreak)
{
    // The streak is asked when the task runs, not when it is created, so a change in between
    // counts. The task finishes once tryEnterGame returns and does not wait for the level's end.
    return instantTask("主页,游戏外开始前任务链", [this, withWinStreak] {
        if (withWinStreak && levels->isWinstreakActive())
            levels->tryEnterGame();
    });
}

void z5GameAdapter::addPropCount(z5GameAssetType asset, int count, z5GameEventPlacement placement)
{
    levels->addPropCount(asset, count, placement, false);
}

void z5GameAdapter::addPropSecond(z5GameAssetType asset, int seconds, z5GameEventPlacement placement)
{
    levels->addPropSecond(asset, seconds, placement, false);
}

vestra::Vec2 z5GameAdapter::getStartGameButtonWorldPos()
{
    // The weak reference is empty before setPosNodes and after the button is gone; the caller then
    // gets a default Vec2.
    if (!startButtonNode)
        return {};
    // The centre in the button's own coordinates: a size of 200 by 80 gives the point (100, 40),
    // which is then converted.
    const vestra::Size size = startButtonNode->getContentSize();
    return startButtonNode->convertToWorldSpace({ size.width / 2, size.height / 2 });
}

}
