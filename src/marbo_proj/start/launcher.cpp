/*
 * Brings the game up in a fixed order and relays the app's changes of state. startGame() sets up
 * scripts, engine options and core tools, builds the navigator on a new scene, and reads the saved
 * data between the navigator's prepareData() and setUp(). The loading tool then gets the sheets
 * together with a callback that enters the navigator's scene. The navigator exists only from
 * startGame() on, so the hooks test for it.
 */
#include "src/marbo_proj/start/launcher.h"

#include "platform/base/singleton.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/debug/lib_debug.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/marbo_proj/game/proj_recorder.h"
#include "src/marbo_proj/navigator/navigator.h"
#include "src/marbo_proj/services/build_switches.h"
#include "src/marbo_proj/services/proj_groups.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/marbo_proj/services/unsaved_progress.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/zaroz/tools/lib_bugly.h"

#include <algorithm>

namespace z5 {

z5Launcher* z5Launcher::getInstance() { return os::singleton<z5Launcher>(); }

z5Launcher::z5Launcher() = default;

// Defined here because the header only declares z5Navigator, and unique_ptr needs the complete
// type to delete it.
z5Launcher::~z5Launcher() = default;

void z5Launcher::startGame()
{
    _initGameEnvironment();

    vestra::Scene* scene = vestra::Scene::create();
    navigator = std::make_unique<z5Navigator>(scene);
    navigator->createSubSystems(_playerProj);
    navigator->prepareData();
    z5DataCenter::getInstance()->readData();
    z5ProjGroups::getInstance()->allocGroupID();
    navigator->setUp();

    // These two names are always in the list, so loading never takes its shortcut for an empty
    // list and the loading view is shown even if the navigator adds nothing.
    std::vector<std::string> sheets { "通用资源_道具.plist", "模版_UI.plist" };
    std::ranges::copy(navigator->getPreloadRes(), std::back_inserter(sheets));
    loading.startLoading({ scene, sheets, [this, scene] {
                              navigator->enterNavigatorScene();
                              watchForUnsavedProgress(scene);
                          } });
    vestra::Director::getInstance()->runScene(scene);
}

void z5Launcher::applicationDidEnterBackground()
{
    TarvikSdk::getInstance()->applicationDidEnterBackground();
    // This does not depend on the navigator, so the data centre hears of the background even
    // before startGame() has made one.
    z5DataCenter::getInstance()->toBackground();
    if (navigator)
        navigator->applicationDidEnterBackground();
}

void z5Launcher::applicationWillEnterForeground()
{
    TarvikSdk::getInstance()->applicationWillEnterForeground();
    if (navigator)
        navigator->applicationWillEnterForeground();
}

void z5Launcher::_initGameEnvironment()
{
    _initTressil();
    _initVestra();
    _initCoreTools();
}

void z5Launcher::_initTressil()
{
    tressil::zappetBtLoader::addMetaToKivLader();
    BTManger::getInstance()->startGame();
}

void z5Launcher::_initVestra()
{
    using vestra::VestraConfig;
    VestraConfig::setQSBAudioEnable(true);
    VestraConfig::setOpacityQSBEnable(true);
    VestraConfig::setAutoAddSingleImage2Cache(true);
    VestraConfig::setQSBParticleUseEmitrate(true);
    VestraConfig::setParticleVisibleReset(true);
    VestraConfig::setDefaultEmptyPic("0.png");
    VestraConfig::setAndroidMp3ReplaceOgg(true);
}

void z5Launcher::_initCoreTools()
{
    z5ResTool::getInstance()->setUp("内存工具_资源列表.csv");
    z5ProjGroups::getInstance()->prepareData();
    // Read after prepareData() and kept, so that the crash reports and the SDK tool below are
    // given the same group.
    const int group = z5ProjGroups::getInstance()->getGroupID(); // The first start draws it here.

    _LibBugly.setEnable(true);
    _LibBugly.setPart(1, "bl");
    _LibBugly.setPart(2, std::to_string(group));

    // Ads are the inverse of _playerProj, which also goes to createSubSystems(). Analytics follow
    // isAndroid(), so they are off wherever that is false.
    z5TarvikTool::getInstance()->setUp({ .adsEnabled = !_playerProj,
        .debugLog = zaroz::LibDebug::isDebug(),
        .group = group,
        .analyticsOn = zaroz::LibDebug::isAndroid() });
    // The callback looks the statistics service up each time it runs and keeps no pointer to it.
    KivABTest::getInstance()->sendCustomInt13(
        [](int index, int value) { feature<IStatisticsService>().setCustomInt(index, value); });
    // The result is dropped: the call is made so that the recorder exists from the start.
    z5ProjRecorderTool::getInstance();
}

}
