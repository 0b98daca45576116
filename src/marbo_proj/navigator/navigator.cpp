#include "src/marbo_proj/navigator/navigator.h"

#include "src/audio/kiv_wise.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "src/marbo_proj/guild/guild_tab.h"
#include "src/marbo_proj/home/main_tab.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/shop/store_adapter.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

namespace z5 {

namespace {

constexpr float warmUpDelay = 0.5F;
constexpr float delayAfterLevel = 0.1F; // Not in the frame that builds the home page, but before its cover has gone.

void loadInBackground(std::initializer_list<const char*> sheets)
{
    for (const char* sheet : sheets)
        _LibTexture.loadTexture(sheet, true, [](vestra::Texture2D*) {}); // With a callback it loads on another thread.
}

// Loads what the tabs and the profile show. It is released when a level starts, so it is loaded again after every level.
void warmUpTabs(float)
{
    loadInBackground({ "cards.plist", "profile.plist", "guild_personal_icon.plist", "guild_icon.plist", "guild_team_ui.plist" });
}

// The start does not need these, but the first tap on the settings or a bottle would stall while they load.
void warmUp(float)
{
    KivWise::getInstance()->retainBank("Interface");
    loadInBackground({ "board.plist", "scenery.plist" });
}

// Runs in another frame than warmUp(), since loading two sound banks in one frame would be seen as a stall.
void warmUpBoardSounds(float) { KivWise::getInstance()->retainBank("Board"); }

}

z5Navigator::z5Navigator(vestra::Node* scene) : scene(scene) { }

z5Navigator::~z5Navigator() = default;

void z5Navigator::createSubSystems(bool replayMode)
{
    isReplay = replayMode;
    FeatureLocator::getInstance()->addFeature<INavigatorFeature>(this);
    mainTab = std::make_unique<z5MainTab>();
    storeTab = std::make_unique<z5StoreTab>();
    cardTab = std::make_unique<z5CardTab>();
    guildTab = std::make_unique<z5GuildTab>();
    runStep({ mainTab.get(), storeTab.get(), cardTab.get(), guildTab.get() }, &z5Module::createSubSystems, replayMode);

    // Connected last, so that the scene has changed when the tabs hear these events.
    listen<GamePlayEvent::GameEnter>([this](auto&) { _onGameEnter(); });
    listen<GamePlayEvent::GameQuit>([this](auto&) { _onGameQuit(); });
}

void z5Navigator::prepareData()
{
    runStep({ mainTab.get(), cardTab.get(), guildTab.get(), storeTab.get() }, &z5Module::prepareData);
}

void z5Navigator::setUp()
{
    z5PurchaseTool::getInstance()->setUp({ .purchasesEnabled = !isReplay });
    runStep({ mainTab.get(), cardTab.get(), guildTab.get(), storeTab.get() }, &z5Module::setUp);
    layout.onTabChange = [this](z5NavTabType from, z5NavTabType to) { changeTab(from, to); };
}

std::vector<std::string> z5Navigator::getPreloadRes()
{
    std::vector<std::string> sheets = z5NavigatorLayout::getPreloadRes();
    std::ranges::copy(preloadResOf({ mainTab.get(), cardTab.get(), guildTab.get(), storeTab.get() }), std::back_inserter(sheets));
    return sheets;
}

void z5Navigator::enterNavigatorScene()
{
    createNodes();
    runStep({ mainTab.get(), storeTab.get() }, &z5Module::preparePurchase);
    changeScene(z5SceneType::home); // A level may open inside this call.
    changeTab(z5NavTabType::none, z5NavTabType::home);
    isFirstEnterDone = true;
    EventBus::getInstance()->trigger(GameFlowEvent::NavigatorFirstEnterDone {});
    scene->scheduleOnce(warmUp, warmUpDelay, "warmUp");
    if (!isInGameScene())
        scene->scheduleOnce(warmUpTabs, warmUpDelay, "warmUpTabs");
    scene->scheduleOnce(warmUpBoardSounds, warmUpDelay / 2, "warmUpBoardSounds");
}

void z5Navigator::createNodes()
{
    layout.show(scene.get());
    z5PosNodes nodes { .navigator = layout.getPosNodes(), .root = vestra::Node::create() };
    scene->addChild(nodes.root);
    nodes.home = mainTab->createLayout(nodes.navigator.homePage);
    runStep({ mainTab.get(), cardTab.get(), guildTab.get(), storeTab.get() }, &z5Module::setPosNodes, nodes);
}

void z5Navigator::applicationDidEnterBackground()
{
    EventBus::getInstance()->trigger(GameFlowEvent::ApplicationDidEnterBackground { { isFirstEnterDone, sceneType, tab } });
}

void z5Navigator::applicationWillEnterForeground()
{
    EventBus::getInstance()->trigger(GameFlowEvent::ApplicationDidEnterForeground { { isFirstEnterDone, sceneType, tab } });
}

void z5Navigator::changeScene(z5SceneType newType) { mainTab->onSceneChange(std::exchange(sceneType, newType), newType); }

void z5Navigator::changeTab(z5NavTabType from, z5NavTabType to)
{
    const z5NavTabType shown = sceneType == z5SceneType::home ? to : z5NavTabType::none;
    tab = shown;
    runStep({ mainTab.get(), cardTab.get(), guildTab.get(), storeTab.get() }, &z5Module::onTabChange, from, shown);
}

void z5Navigator::_onGameEnter()
{
    scene->unschedule("warmUpTabs");
    layout.hideAllNodes();
    setTabsVisible(false);
    mainTab->hideAllNodes();
    changeScene(z5SceneType::level);
    changeTab(layout.getNowTabType(), z5NavTabType::none);
}

void z5Navigator::_onGameQuit()
{
    if (isInGameScene()) { // Only then has _onGameEnter() hidden the nodes that are shown again here.
        layout.showAllNodes();
        setTabsVisible(true);
        mainTab->showAllNodes();
    }
    changeScene(z5SceneType::home);
    changeTab(z5NavTabType::none, layout.getNowTabType());
    scene->scheduleOnce(warmUpTabs, delayAfterLevel, "warmUpTabs");
}

}
