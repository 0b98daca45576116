// The desktop host: reads the command line, and lets a person or a script play.

#include "app/host/heap.h"
#include "app/launches.h"
#include "app/script/picture_album.h"

// Checks the options, the script and the picture folder in turn, and gives cannotStart at the
// first problem, before any game is set up. The heap is prepared first, while there is no other
// thread and little has been allocated.
int main(int count, char** words)
{
    prepareHeap();
    Options options;
    if (const auto problem = options.read(count, words))
        return stop(cannotStart, *problem);
    Script script;
    if (const auto problem = options.script.empty() ? std::nullopt : script.load(options.script))
        return stop(cannotStart, *problem);
    if (!options.pictures.empty() && !PictureAlbum::begin(options.pictures))
        return stop(cannotStart, "cannot write to the folder " + options.pictures.string());
    const std::vector<Script::Launch>& launches = script.getLaunches();
    const auto play = [&](const Script::Launch& launch, ScriptedPlayer& player) { return launch.play(player, options.pictures); };
    // A single launch needs no child process. An empty list would start nothing and give success.
    return launches.size() == 1 ? hostLaunch(options, launches.front(), play) : hostLaunches(options, launches, play);
}
