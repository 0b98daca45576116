/*
 * Ranks the player against the bots in two ways that must agree: rankAmong() counts, and
 * standings() sorts. Both put the player above bots with an equal score, so the confirmed rank
 * matches the row in which the player appears.
 */
#include "src/activity_lib/race/ranking.h"

#include <algorithm>

namespace actlib {

int rankAmong(std::span<const ALBotData> bots, int score)
{
    // Only better bots count: against 9, 7 and 7, a score of 7 is rank 2.
    return 1 + static_cast<int>(std::ranges::count_if(bots, [score](const ALBotData& bot) { return bot.score > score; }));
}

std::vector<Racer> standings(std::span<const ALBotData> bots, const Racer& me)
{
    // The player goes in first, and the stable sort keeps that lead over equal scores.
    std::vector<Racer> racers { me };
    for (const ALBotData& bot : bots)
        racers.push_back({ bot.name, bot.pictureId, bot.score });
    std::ranges::stable_sort(racers, std::greater(), &Racer::score);
    return racers;
}

std::span<const ALBotData> botsOf(const ALBaseRuntime& runtime)
{
    return runtime.bots ? std::span<const ALBotData>(runtime.bots->getBotsData()) : std::span<const ALBotData>();
}

Racer playerOf(const ALBaseRuntime& runtime)
{
    return { .name = runtime.delegate->getUserName(),
        .pictureId = runtime.delegate->getUserPictureId(),
        .score = runtime.userData->getCntResourcesGot(),
        .isMe = true };
}

int rankOfPlayer(const ALBaseRuntime& runtime) { return rankAmong(botsOf(runtime), runtime.userData->getCntResourcesGot()); }

}
