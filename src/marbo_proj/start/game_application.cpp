/*
 * Boots the process and passes the engine's lifecycle hooks on to the audio, launcher and SDK
 * services. vestraStart() installs saving before it creates the application. onLaunch() then
 * prepares search paths, texts and the window, starts the launcher, and last starts a thread that
 * reports the region after a delay. Pause and resume reach the same three receivers in the same
 * order, and onTerminate() ends the thread before it tells the services.
 */
#include "src/marbo_proj/start/game_application.h"
#include "src/tarvik_sdk/services.h"

#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/device/audio_engine.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "src/audio/kiv_wise.h"
#include "src/engine_ext/atlas/tex_batch_service.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/kiv_core/platform.h"
#include "src/kiv_core/storage/big_file.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/marbo_proj/start/launcher.h"

#include <condition_variable>

void vestraStart()
{
    os::log(os::LogDebug, "main", "The game starts.");
    DataSave::install();
    new z5::z5Application; // It lives as long as the process.
}

namespace z5 {

namespace {

// Asks late, so that the start does not have to wait for the answer.
void checkRegion(std::stop_token stop)
{
    // The mutex guards no data; the wait merely needs a lock. Since the predicate is always false,
    // a spurious wake-up does not end the wait: only the 100 seconds or a stop request do.
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, std::chrono::seconds(100), [] { return false; });
    // The wait returns false in both cases, so the token has to tell a timeout from a stop.
    if (stop.stop_requested())
        return;
    const int isChina = kivcore::CorePlatform::isChinaArea();
    vestra::log("中国区判断：%d", isChina);
    // The answer is captured by value because this function has returned by the time the engine
    // thread may run the report.
    vestra::runOnEngineThread([isChina] { feature<IStatisticsService>().customInt(CustomInt::chinaRegion, isChina); });
}

}

DesignResolution DesignResolution::forScreen(vestra::Size pixels, vestra::Vec2 safe)
{
    constexpr float width = 1080, height = 2080;
    // Compares the safe area's shape with 2080 / 1080, about 1.93. A 1080 x 2400 screen with
    // shares 1 and 0.9 gives 2160 / 1080 = 2.0, so the width is fixed. A 1536 x 2048 screen with
    // shares 1 and 1 gives 1.33, so the height is fixed. Dividing by the share enlarges the
    // design: a width share of 0.9 gives 1200 points, of which 1080 are safe. Both shares must be
    // above zero.
    if (safe.y * pixels.height / (safe.x * pixels.width) > height / width)
        return { { width / safe.x, height }, vestra::ResolutionPolicy::WidthFixed };
    return { { width, height / safe.y }, vestra::ResolutionPolicy::HeightFixed };
}

z5Application::~z5Application() { vestra::AudioEngine::end(); }

void z5Application::onGLContext() { vestra::GLView::setContextAttributes({}); }

bool z5Application::onLaunch()
{
    if (!setUpEngine())
        return false;
    z5Launcher::getInstance()->startGame();
    regionCheck = std::jthread(checkRegion);
    return true;
}

bool z5Application::setUpEngine()
{
    for (const char* folder : { "bin", "bin/res_sound" })
        vestra::FileUtils::getInstance()->addSearchPath(folder, true);
    BigFile::getInstance();
    installLocalizedTexts();
    mtp::TexBatchService::getInstance();

    vestra::Director* director = vestra::Director::getInstance();
    // A view that is already set is kept; one is created only when there is none.
    if (!director->getGLView())
        director->setGLView(vestra::GLView::create("Bottles"));
    vestra::GLView* view = director->getGLView();
    if (!view)
        return false;
    director->setFrameInterval(1 / 60.F);
    const auto [size, policy] = DesignResolution::forScreen(view->getFrameSize(), view->getSafeAreaShares());
    view->setDesignResolutionSize(size.width, size.height, policy);
    vestra::log("StartGame is on");
    return true;
}

// The engine stops its frames after this hook and starts them again before the next one.
void z5Application::onBackground()
{
    vestra::AudioEngine::pauseAll();
    KivWise::getInstance()->applicationDidEnterBackground();
    z5Launcher::getInstance()->applicationDidEnterBackground();
}

void z5Application::onForeground()
{
    vestra::AudioEngine::resumeAll();
    KivWise::getInstance()->applicationWillEnterForeground();
    z5Launcher::getInstance()->applicationWillEnterForeground();
}

void z5Application::onTerminate()
{
    // The stop request also wakes the long wait, so quitting does not sit out the rest of it.
    // After this line the thread can post no report to services that are ending.
    regionCheck = {}; // Stops the thread and waits for it.
    tarvik::services().hotUpdate->onTerminate();
    KivWise::getInstance()->applicationWillTerminate();
}

}
