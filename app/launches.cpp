/*
 * Turns the launches of a script into games. hostLaunch() lays the dates of one launch over its
 * own copy of the options and plays it in this process, and hostLaunches() does this in one child
 * after another until a status is not 0.
 */
#include "app/launches.h"

#include "app/host/child_process.h"
#include "app/host/data_folder.h"
#include "app/host/phone_settings.h"

#include <cstdlib>

int hostLaunch(Options options, const Script::Launch& launch, const LaunchPlay& play)
{
    // A launch without a date keeps that of the options, but its phoneDate replaces theirs even
    // when empty.
    options.date = launch.date ? launch.date : options.date;
    options.phoneDate = launch.phoneDate;
    return hostGame(options, [&](const ScriptedGame& game) { return play(launch, game.player); });
}

int hostLaunches(Options options, const std::vector<Script::Launch>& launches, const LaunchPlay& play)
{
    DataFolder thrownAway;
    if (options.data.empty()) {
        if (const auto problem = thrownAway.open({}))
            return stop(cannotStart, *problem);
        // The parent holds the lock on the temporary folder itself, so the children need a folder
        // below it that each can lock in turn.
        options.data = thrownAway.path() / "player";
    }
    for (const Script::Launch& launch : launches) {
        if (const int status = runInChildProcess([&] { return hostLaunch(options, launch, play); }))
            return status;
        options.start.level.reset();
        // Without a seed in the options, the launches get 1, 2, 3 and so on.
        options.seed = options.seed.value_or(scriptedSeed) + 1; // Otherwise the wheel would give the same prize every day.
    }
    return EXIT_SUCCESS;
}
