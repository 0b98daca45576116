// The desktop host: reads the command line, and lets a person or a script play.

#include "app/host/child_process.h"
#include "app/host/data_folder.h"
#include "app/host/heap.h"
#include "app/host/phone_settings.h"
#include "app/hosted_game.h"
#include "app/script/album.h"
#include "app/script/script.h"

#include <cstdlib>

namespace {

int hostLaunch(Options options, const Script::Launch& launch)
{
    options.date = launch.date ? launch.date : options.date;
    return hostGame(options, [&](const ScriptedGame& game) { return launch.play(game.player, options.pictures); });
}

// The game can start only once in a process, so each launch gets a process of its own.
int hostLaunches(Options options, const std::vector<Script::Launch>& launches)
{
    DataFolder thrownAway;
    if (options.data.empty()) {
        if (const auto problem = thrownAway.open({}))
            return stop(cannotStart, *problem);
        options.data = thrownAway.path() / "player";
    }
    for (const Script::Launch& launch : launches) {
        if (const int status = runInChildProcess([&] { return hostLaunch(options, launch); }))
            return status;
        options.start.level.reset();
        options.seed = options.seed.value_or(scriptedSeed) + 1; // Otherwise the wheel would give the same prize every day.
    }
    return EXIT_SUCCESS;
}

}

int main(int count, char** words)
{
    prepareHeap();
    Options options;
    if (const auto problem = options.read(count, words))
        return stop(cannotStart, *problem);
    Script script;
    if (const auto problem = options.script.empty() ? std::nullopt : script.load(options.script))
        return stop(cannotStart, *problem);
    if (!options.pictures.empty() && !Album::begin(options.pictures))
        return stop(cannotStart, "cannot write to the folder " + options.pictures.string());
    const std::vector<Script::Launch>& launches = script.getLaunches();
    return launches.size() == 1 ? hostLaunch(options, launches.front()) : hostLaunches(options, launches);
}
