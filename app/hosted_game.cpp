/*
 * Sets up everything around the game in a fixed order, launches it, and lets a script or a person
 * play it to the end. The data folder comes first, because the log, the game's own files and the
 * Java side are kept in it. Servers, files and Java must then be ready before the application is
 * launched. After that, playScript() or the game's own loop drives the frames and steps the
 * servers along. A problem found before the play begins ends in stop() with cannotStart.
 */
#include "app/hosted_game.h"

#include "app/backend/backend.h"
#include "app/host/backend_services.h"
#include "app/host/data_folder.h"
#include "app/host/heap.h"
#include "app/host/java_machine.h"
#include "app/host/log_file.h"
#include "app/host/phone_settings.h"
#include "app/phone/phone_screen.h"
#include "app/scene_viewer.h"
#include "platform/base/device.h"
#include "platform/base/errand.h"
#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/text/vector_font.h"
#include "src/debug/lib_debug.h"
#include "src/guild/network/server_connection.h"
#include "src/guild_sdk/notification_manager.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/services/build_switches.h"

#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {

std::filesystem::path backendFolder(const Options& options, const DataFolder& data)
{
    // Offline wins over a backend folder that the options name.
    if (options.offline)
        return {};
    return options.backend.empty() ? data.path() / "backend" : options.backend;
}

void setUpFiles(const Options& options, const DataFolder& data, const backend::Backend& servers)
{
    os::setAssetFolder(options.package.string());
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    files->setPlatformWritablePath(data.gameFiles().string());
    if (servers.isOnline())
        files->addSearchPath(servers.keys().clientFolder().string());
}

// Before each frame, the player waits for all requests and background work that earlier frames have started. So a script gives
// the same result on a slow machine as on a fast one.
int playScript(const ScriptedPlay& play, vestra::Application& game, backend::Backend& servers, backend::GuildServer* guilds)
{
    // From here on the notifications move only when the player's callback steps them.
    GuildSDK::NotificationManager::setDriven(true);
    // The second wait covers errands that the servers' step or the Java step may have started.
    // When the first wait or the servers fail, the callback gives false at once and Java is not
    // stepped.
    ScriptedPlayer player([&] {
        GuildSDK::NotificationManager::stepAll();
        if (!os::Errand::awaitAll() || !servers.stepToRest())
            return false;
        vestra::jni::callStatic<void>("standin/Later", "step");
        return os::Errand::awaitAll();
    });
    const auto failure = play({ player, servers, guilds });
    game.close();
    // An errand still under way could otherwise reach objects that hostGame() destroys when it
    // returns.
    os::Errand::awaitAll();
    return failure ? stop(EXIT_FAILURE, *failure) : EXIT_SUCCESS;
}

}

int stop(int status, const std::string& problem)
{
    std::fprintf(stderr, "play: %s\n", problem.c_str());
    return status;
}

int hostGame(const Options& options, const ScriptedPlay& play)
{
    const bool isScripted = !options.script.empty();
    // Declared before the servers and the Java machine, so it is destroyed after them: the folder
    // stays locked, and a temporary one stays on the disk, until they are gone.
    DataFolder data;
    if (const auto problem = data.open(options.data))
        return stop(cannotStart, *problem);

    LogFile::install(data.path(), options.verbose);
    setUpClockAndChance(options);
    setUpScreen(options);
    backend::GuildServer* guilds = nullptr;
    // The callback fills guilds while the servers are being built, so the pointer has to exist
    // before them.
    backend::Backend servers(backendFolder(options, data), [&](auto& backend) { guilds = &addAllServices(backend); });
    servers.installRoute();
    setUpFiles(options, data, servers);

    // JavaMachine sets LC_ALL to C.UTF-8 for the whole process. Asked after that,
    // machineLanguage() would cut this to "C" and answer "en" for every player.
    const std::string language = options.language.empty() ? machineLanguage() : options.language;
    const JavaMachine java(data.path());
    setUpApplicationLayer(language, servers.isOnline());
    PhoneScreen phoneScreen;
    if (isScripted)
        vestra::jni::callStatic<void>("standin/Later", "drive");

    z5::_debugPanelProj = options.debug;
    vestra::Application& game = createApplication(options.start);
    // Tested before the launch, so that the game does not play on without the player's data.
    if (DataSave::getInstance()->SyncSpace()->isLost()) {
        const std::string log = data.path() / "log.txt";
        return stop(cannotStart, "the player's data can be neither opened nor restored; " + log + " tells why");
    }
    if (!options.start.scene.empty() && !hasSceneToLookAt(options.start))
        return stop(cannotStart, "--scene: no such scene or sample: " + options.start.scene);
    if (!launchApplication(game, options.start)) {
        // A GL view shows that the window was opened and that something after it failed.
        const bool hasWindow = vestra::Director::getInstance()->getGLView();
        return stop(cannotStart, hasWindow ? "the game cannot start; --verbose tells why" : "the display cannot be opened");
    }
    // Damage in the Java store is only logged, and the game goes on.
    if (const auto damage = vestra::jni::callStatic<std::string>("standin/Store", "getDamage"); !damage.empty())
        os::log(os::LogError, "java", damage);
    // The list is read beside the first frames. The jthread joins when it is destroyed, so this
    // function cannot return before the reading is done.
    const std::jthread fontReader(vestra::VectorFont::readListOfSystemFonts);
    const vestra::Connection levelBegins = z5::EventBus::getInstance()->connect<z5::GamePlayEvent::GameEnter>([&game](auto&) {
        constexpr float releaseLasts = 0.1F; // In these frames the level frees the home page's pictures, behind its cover.
        // Trimming at once would find the pictures still in use and give little back.
        vestra::Director::getInstance()->getScheduler()->schedule(
            [](float) { returnFreedMemory(); }, &game, 0, 0, releaseLasts, false, "returnFreedMemory");
    });
    if (options.debug)
        zaroz::LibDebug::getInstance()->setEnable(true);
    int status = EXIT_SUCCESS;
    // A script steps the servers through the player's callback, a person's game through the one
    // given to run(). Offline, the script gets null whatever guilds holds.
    if (isScripted)
        status = playScript(play, game, servers, servers.isOnline() ? guilds : nullptr);
    else
        game.run([&] { servers.step(); });
    // The client goes while the servers and the Java machine still exist, as both are destroyed on
    // return.
    guild::destroyClient();
    return status;
}
