/*
 * Plays the fortnight's script from an empty player folder, keeps the folder it leaves, and hands
 * out copies of it, so that no launch changes the kept one.
 */
#include "bench/app/fortnight.h"

#include "app/host/heap.h"

namespace fs = std::filesystem;

namespace {

const fs::path folder = BUILD_FOLDER "/fortnight";
const fs::path keptPlayer = folder / "kept";
const fs::path activePlayer = folder / "player";

// A global, so that the heap is prepared during static initialisation.
const bool hasHostsHeap = (prepareHeap(), true);

Options newPlayer()
{
    fs::remove_all(activePlayer);
    fs::create_directories(folder);
    Options options;
    options.package = BUILD_FOLDER "/../content";
    options.data = activePlayer;
    options.script = fortnightScript;
    options.language = "en";
    return options;
}

}

bool playFortnight(const LaunchPlay& play)
{
    Script script;
    // A script that loads well gives something that tests false.
    if (script.load(fortnightScript) || hostLaunches(newPlayer(), script.getLaunches(), play) != EXIT_SUCCESS)
        return false;
    // A folder cannot be renamed onto one that has files in it.
    fs::remove_all(keptPlayer);
    fs::rename(activePlayer, keptPlayer);
    return true;
}

std::optional<Options> afterTheFortnight()
{
    if (!fs::exists(keptPlayer) && !playFortnight([](auto& launch, auto& player) { return launch.play(player, {}); }))
        return {};
    // Clears the active folder, so the copy below meets no old files.
    Options options = newPlayer();
    fs::copy(keptPlayer, activePlayer, fs::copy_options::recursive);
    options.date = dateIn("2026-03-16 19:00");
    return options;
}
