// The desktop host: gives the game a window, input, files and the Java application layer, and drives its frames.

#include "app/java_machine.h"
#include "app/options.h"
#include "app/scene_viewer.h"
#include "app/script_player.h"
#include "platform/base/clock.h"
#include "platform/base/device.h"
#include "platform/base/random.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/application.h"

#include <cstdio>
#include <cstdlib>

namespace {

constexpr int wrongUse = 2;
constexpr double scriptedMoment = 1'750'000'000; // the date at which every scripted run begins
constexpr uint32_t scriptedSeed = 1;

int refuse(const std::string& problem)
{
    std::fprintf(stderr, "play: %s\n", problem.c_str());
    return wrongUse;
}

bool hasDisplay() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

void makeRepeatable(uint32_t seed)
{
    os::clock::freeze(scriptedMoment);
    os::seedRandom(seed);
    std::srand(seed);
}

}

int main(int count, char** words)
{
    Options options;
    if (auto problem = options.read(count, words))
        return refuse(*problem);
    ScriptPlayer script;
    if (!options.script.empty()) {
        if (std::string problem = script.load(options.script); !problem.empty())
            return refuse(problem);
        makeRepeatable(options.seed.value_or(scriptedSeed));
    } else if (options.seed) {
        os::seedRandom(*options.seed);
    }
    if (!std::getenv("SDL_VIDEODRIVER") && !hasDisplay()) {
        std::fprintf(stderr, "play: there is no display, so the game runs offscreen\n");
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
    }
    if (!options.script.empty())
        setenv("SDL_AUDIODRIVER", "dummy", 0); // nobody can listen at a script's speed

    os::setAssetFolder(options.package.string());
    // The game takes over every file that lies in its folder, so it gets one of its own.
    const std::filesystem::path gameFolder = options.data / "game";
    std::filesystem::create_directories(gameFolder);
    vestra::FileUtils::getInstance()->setPlatformWritablePath(gameFolder.string());
    JavaMachine java(options.data);
    gameStart = options.start;
    vestraStart();
    if (!options.start.scene.empty() && !hasSceneToLookAt(options.start.scene))
        return refuse("--scene: no such scene: " + options.start.scene);
    vestra::Application* game = vestra::Application::getInstance();
    if (!game->launch())
        return EXIT_FAILURE;
    if (options.script.empty())
        game->run([] {});
    else if (!script.play())
        return EXIT_FAILURE;
    return EXIT_SUCCESS;
}
