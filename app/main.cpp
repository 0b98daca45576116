// The desktop host: reads the command line, and lets a person or a script play.

#include "app/host/heap.h"
#include "app/hosted_game.h"
#include "app/script/script.h"

int main(int count, char** words)
{
    prepareHeap();
    Options options;
    if (const auto problem = options.read(count, words))
        return stop(cannotStart, *problem);
    Script script;
    if (const auto problem = options.script.empty() ? std::nullopt : script.load(options.script))
        return stop(cannotStart, *problem);
    return hostGame(options, [&](const ScriptedGame& game) { return script.play(game.player); });
}
