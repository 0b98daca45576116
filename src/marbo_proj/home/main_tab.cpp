/*
 * Builds the adapters of the home tab and drives them through the steps of the application.
 * createSubSystems must come first, since each later step uses the adapters that it makes. Most
 * steps run through the adapters in one fixed order, while events of the application, the levels
 * and the player's data are routed to the adapters concerned. Rewards given without an animation
 * end here as well and are sorted by asset to the owner of each kind.
 */
#include "src/marbo_proj/home/main_tab.h"
#include "src/marbo_proj/game/unsettled_win.h"

#include "src/marbo_proj/activities/host/activity_adapter.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/coins/coin_adapter.h"
#include "src/marbo_proj/game/proj_player.h"
#include "src/marbo_proj/lives/life_adapter.h"
#include "src/marbo_proj/rewards/comps_adapter.h"
#include "src/marbo_proj/settings/setting_adapter.h"

namespace z5 {

z5MainTab::z5MainTab() = default;

z5MainTab::~z5MainTab() = default;

void z5MainTab::createSubSystems(bool replayMode)
{
    // Registered before the adapters are built, so that they can already find the feature.
    FeatureLocator::getInstance()->addFeature<IMainTabFeature>(this);
    settings = std::make_unique<z5SettingAdapter>();
    coins = std::make_unique<z5CoinAdapter>();
    activities = std::make_unique<z5ActvityAdapter>();
    lives = std::make_unique<z5LifeAdapter>();
    rewards = std::make_unique<z5KivCompsAdapter>();
    // A replay swaps in z5ProjPlayer, which is held as a z5GameAdapter. The rest of this class
    // need not know which of the two runs.
    game = replayMode ? std::make_unique<z5ProjPlayer>() : std::make_unique<z5GameAdapter>();
    // Comes last, because the handlers use the adapters made above without checking for null.
    _connectEvents();
}

void z5MainTab::prepareData()
{
    // The same order serves setUp, getPreloadRes and setPosNodes. A new adapter has to be added to
    // each of these lists, or it misses that step.
    runStep({ settings.get(), coins.get(), game.get(), activities.get(), lives.get(), rewards.get() }, &z5Module::prepareData);
}

void z5MainTab::setUp()
{
    runStep({ settings.get(), coins.get(), game.get(), activities.get(), lives.get(), rewards.get() }, &z5Module::setUp);
}

std::vector<std::string> z5MainTab::getPreloadRes()
{
    return preloadResOf({ settings.get(), coins.get(), game.get(), activities.get(), lives.get(), rewards.get() });
}

void z5MainTab::setPosNodes(const z5PosNodes& nodes)
{
    // Kept for the rating popup, which is opened long after this call.
    popupNode = nodes.navigator.popups;
    z5TarvikTool::getInstance()->setNodes(nodes.root);
    runStep(
        { settings.get(), coins.get(), game.get(), activities.get(), lives.get(), rewards.get() }, &z5Module::setPosNodes, nodes);
}

void z5MainTab::preparePurchase() { activities->preparePurchase(); }

// Only the game adapter hears of scene changes.
void z5MainTab::onSceneChange(z5SceneType from, z5SceneType to) { game->onSceneChange(from, to); }

void z5MainTab::onTabChange(z5NavTabType from, z5NavTabType to)
{
    // This list differs from the others: the layout goes first, coins come before settings, and
    // the rewards adapter is left out.
    runStep(
        { &layout, coins.get(), settings.get(), game.get(), activities.get(), lives.get() }, &z5Module::onTabChange, from, to);
}

// The level reached goes into the decision whether the popup is due. done is moved along, so it is
// the popup's to call.
void z5MainTab::showRatedStarLayer(Done done) { rating.showIfDue(popupNode.get(), game->getMaxLevelID(), std::move(done)); }

void z5MainTab::flyCoin(z5RC_GiveCoinAnamteParam flight) { rewards->flyCoins(flight); }

void z5MainTab::flyProps(z5RC_GivePropsAnamteParam flight) { rewards->flyProps(flight); }

void z5MainTab::showRewardCollectAni_Complex(
    z5GameEventPlacement placement, vestra::Node* parent, std::vector<z5CollectRewardParams> entries, CollectCallbacks callbacks)
{
    rewards->showRewardCollectAni_Complex(placement, parent, entries, callbacks);
}

void z5MainTab::showRewardCollectAni_Default(
    z5GameEventPlacement placement, vestra::Node* parent, std::map<std::string, int> counts, CollectCallbacks callbacks)
{
    rewards->showRewardCollectAni_Default(placement, parent, counts, callbacks);
}

void z5MainTab::_connectEvents()
{
    listen<GameFlowEvent::NavigatorFirstEnterDone>([this](auto&) {
        feature<ICoinFeature>().applicationDidLaunch();
        // Pays a win that the last run left unsettled. It comes before the launch tasks, so that
        // they start with the coins and the level rewards in place.
        unsettledWin::settle();
        tasks.onNavigatorFirstEnterDone();
    });
    listen<GameFlowEvent::ApplicationDidEnterForeground>([this](auto& event) {
        // Before the first entry is done, the handler of NavigatorFirstEnterDone takes care of the
        // launch tasks, and running both would overlap.
        if (!event.isFirstEnterDone)
            return;
        tasks.onApplicationDidEnterForeground(event);
        game->applicationDidEnterForeground(event.tab);
    });
    listen<GameFlowEvent::ApplicationDidEnterBackground>([this](auto& event) {
        if (event.isFirstEnterDone)
            game->applicationDidEnterBackground(event.tab);
    });
    // Comes for wins too, though the name of the activities' method speaks only of failing and
    // breaking off. What a win earns follows with SucceedModuleSettled.
    listen<GamePlayEvent::GameOver>([this](auto& event) {
        activities->onGameFailOrBreak(event.playData);
        feature<ILifeFeature>().onGameOver(event.playData.isFail, event.playData.isBreak);
    });
    listen<GamePlayEvent::GameQuit>([this](auto& event) { tasks.onGameQuit(event.playData); });
    // Raised when the win is settled, be it by the settling at launch or by another sender, so the
    // activities collect at that moment and not when the level ends.
    listen<GamePlayEvent::SucceedModuleSettled>([this](auto& event) { activities->onGameSucceed(event.playData); });
    // Each coin display is told to update itself, since the event's handler uses none of its data.
    listen<UserDataEvent::CoinChange>([this](auto&) {
        game->updateInGameCoinUI();
        feature<ICoinFeature>().updateCoinUI();
        feature<ILifeFeature>().updateCoins();
    });
    listen<UserDataEvent::RewardGotSliently>([this](auto& reward) { _onRewardGotSliently(reward); });
}

void z5MainTab::_onRewardGotSliently(const UserDataEvent::RewardGotSliently& reward)
{
    // Unpacked by position, so the order of the fields in RewardGotSliently matters here.
    const auto& [asset, count, placement, popup] = reward;
    switch (asset) {
        using enum z5GameAssetType;
    // The case labels need no prefix thanks to the using enum above. The returns hand back void
    // and merely end the switch.
    case coin: return feature<ICoinFeature>().addCoin(count, placement, false);
    case timeFreeze:
    case refresh:
    case magicWand:
    case hammer:
    case preHammer:
    case preAddTime:
    // For these boosters the count is a number of pieces.
    case preDoubleStar: return game->addPropCount(asset, count, placement);
    case timedDoubleStar:
    case timedAddTime:
    // For the timed ones the count is in seconds: 15 minutes from the guild arrive here as 900.
    case timedHammer: return game->addPropSecond(asset, count, placement);
    case life: return feature<ILifeFeature>().addLifeCount(count, placement);
    case timedLife: return feature<ILifeFeature>().addLifeSecond(count, placement);
    case timedDoubleReward: return activities->addDoubleCollectTime(count, placement);
    case dogCoin:
    case magicCoin:
    // Activity coins go on without their placement, because the call has no room for it.
    case templeCoin: return activities->sendActivityCoin(asset, count);
    default: return; // Card packs are the card tab's.
    }
}

}
