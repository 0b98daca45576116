// The ranking of a race. The player stands above every bot with the same score.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"

#include <span>

namespace actlib {

struct Racer {
    std::string name {};
    int pictureId = 0;
    int score = 0;
    bool isMe = false;
};

int rankAmong(std::span<const ALBotData> bots, int score); // From 1.
std::vector<Racer> standings(std::span<const ALBotData> bots, const Racer& me); // The best first; equal bots keep their order.

// The racers of an activity, with the scores that the bots had when they were last synchronised.
std::span<const ALBotData> botsOf(const ALBaseRuntime& runtime);
Racer playerOf(const ALBaseRuntime& runtime);
int rankOfPlayer(const ALBaseRuntime& runtime);

}
