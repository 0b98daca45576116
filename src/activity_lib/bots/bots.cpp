/*
 * Simulates competitors by writing down in advance when each bot's score will rise. Saved bots are
 * loaded first, and only when there are none are new ones named, given pictures and, if the
 * configuration sets a collection rate, given tracks drawn from chances of pausing. A race to a
 * target fills the tracks in another way, step by step on a common clock. Later updates merely
 * look up the elapsed time in each track, so they draw nothing at random.
 */
#include "src/activity_lib/bots/bots.h"

#include "src/activity_lib/framework/base_runtime.h"
#include "src/kiv_core/picks.h"

#include <algorithm>
#include <random>

using kivutils::randomInt;

namespace actlib {

namespace {

struct ChanceRange {
    int low, high;

    int draw() const { return randomInt(low, high); }
};

// Bots of one group pause equally often. The chances are percentages, one for each stretch of the round.
struct BotGroup {
    int size;
    std::vector<int> pauseChances;
};

constexpr int longRoundFrom = 2 * secondsPerHour;
constexpr int stretchOfShortRound = 10 * secondsPerMinute, stretchOfLongRound = secondsPerHour;

// Repeats a pattern of 24 hours twice, which gives 48 chances. Hours at 100 stay as they are, and
// the others are lowered by a fresh draw: 10 to 30 turns 99 into 69 to 89. A negative draw raises
// the chance instead, and from 101 on makeTrack() always pauses.
std::vector<int> pausesOfTwoDays(ChanceRange eagerness)
{
    constexpr int day[] { 99, 99, 99, 99, 99, 100, 100, 99, 100, 100, 100, 100, 100, 100, 100, 99, 100, 100, 99, 99, 99, 99, 99,
        99 };
    std::vector<int> chances;
    for (size_t hour = 0; hour < 2 * std::size(day); hour++) {
        const int usual = day[hour % std::size(day)];
        chances.push_back(usual >= 100 ? 100 : usual - eagerness.draw());
    }
    return chances;
}

// The strongest first. With very few bots the sizes may add up to more than there are.
std::vector<BotGroup> drawGroups(int count, bool isLongRound)
{
    // For ten bots and a top of 2, the bottom gets 3 and the middle 5. A long round splits that
    // middle into 1 and 4. For a single bot the middle becomes negative, and makeTracks() passes
    // over such a group.
    const int top = randomInt(0, 100) >= 50 ? 2 : 1;
    const int bottom = static_cast<int>(count * 0.3);
    const int middle = count - bottom - top;
    if (!isLongRound) {
        return { { top, { 10, 30, 40, 40, 30, 30 } }, { middle, { 50, 60, 80, 80, 80, 50 } },
            { bottom, { 50, 80, 80, 90, 90, 90 } } };
    }
    const int upperMiddle = std::max(1, static_cast<int>(middle * 0.3));
    return { { top, pausesOfTwoDays({ 10, 30 }) }, { upperMiddle, pausesOfTwoDays({ 5, 15 }) },
        { middle - upperMiddle, pausesOfTwoDays({ -5, 5 }) }, { bottom, pausesOfTwoDays({ -10, 0 }) } };
}

struct Temper {
    int progress, rest;
};

Temper drawTemper(int stage)
{
    constexpr std::pair<ChanceRange, ChanceRange> stages[] { { { 20, 70 }, { 20, 50 } }, { { 40, 80 }, { 15, 30 } },
        { { 60, 90 }, { 10, 20 } } };
    // Stages 1 and 2 have their own ranges; any other number, 0 included, takes the third.
    const auto& [progress, rest] = stages[stage == 1 || stage == 2 ? stage - 1 : 2];
    return { progress.draw(), rest.draw() };
}

}

ALCtlBots* ALCtlBots::create(ALBaseRuntime* runtime, int count)
{
    ALCtlBots* bots = vestra::keepForFrame(vestra::makeRef<ALCtlBots>());
    bots->init(runtime, count);
    return bots;
}

void ALCtlBots::init(ALBaseRuntime* owner, int count)
{
    // Must be set before the calls below, since creating and saving both go through it.
    runtime = owner;
    runtime->userData->getBotsData(bots);
    if (bots.empty())
        createBots(count);
    saveBots(); // Also in place of a text that was partly unreadable.
}

// Replaces the bots without saving them; init() saves afterwards.
void ALCtlBots::createBots(int count)
{
    std::vector<std::string> names;
    BotNamePool& pool = *BotNamePool::getInstance();
    // Asking for more names than the pool holds would yield none at all, so a large count gives
    // fewer bots instead.
    pool.getBotName(std::min(count, pool.size()), names);
    std::vector<int> pictures;
    if (runtime->delegate)
        runtime->delegate->fetchPictureIds(pictures);

    bots.clear();
    for (const std::string& name : names)
        bots.push_back({ name, pictures.empty() ? 0 : pictures[randomInt(0, static_cast<int>(pictures.size()) - 1)] });
    // Without either rate the tracks stay empty, and updateBotsData() leaves the scores of such
    // bots alone.
    if (runtime->conf->getResCollectedByLv() != 0 || runtime->conf->getResCollectedByMins() != 0)
        makeTracks();
}

void ALCtlBots::initBots4SpaceLike(int, int target, int stage)
{
    // Drawn once for each bot, so a quick bot stays quick through the whole race.
    std::vector<Temper> tempers(bots.size());
    std::ranges::generate(tempers, [stage] { return drawTemper(stage); });
    // With fewer than three bots all must arrive, and with none the loop ends before its first
    // pass.
    const auto winners = std::min<ptrdiff_t>(3, std::ssize(bots));
    for (int clock = 0; std::ranges::count(bots, true, &ALBotData::reached) < winners;) {
        // All bots share this clock, so steps made in the same pass carry the same time.
        clock += randomInt(60, 200);
        for (size_t i = 0; i < bots.size(); i++) {
            ALBotData& bot = bots[i];
            // A bot must pass both draws to move. With a rest of 30 and a progress of 50 that
            // takes a first draw of 31 or more and a second below 50, about one pass in three.
            if (bot.reached || randomInt(0, 100) <= tempers[i].rest || randomInt(0, 100) >= tempers[i].progress)
                continue;
            const int steps = (bot.track.empty() ? 0 : bot.track.back().second) + 1;
            bot.track.emplace_back(clock, steps);
            bot.reached = steps >= target;
        }
    }
    saveBots();
}

void ALCtlBots::updateBotsData(int elapsedSeconds)
{
    if (elapsedSeconds < 1)
        return;
    for (ALBotData& bot : bots) {
        if (bot.track.empty())
            continue;
        // The last point that is not in the future holds the score. With points at 120 for 3 and
        // at 300 for 6, second 119 gives 0, second 200 gives 3 and second 300 gives 6. This relies
        // on times that never decrease within a track.
        const auto ahead = std::ranges::find_if(bot.track, [=](const auto& point) { return point.first > elapsedSeconds; });
        bot.score = ahead == bot.track.begin() ? 0 : std::prev(ahead)->second;
    }
    saveBots();
}

void ALCtlBots::saveBots()
{
    // An empty list is not written, so it cannot replace what is stored.
    if (!bots.empty())
        runtime->userData->saveBotsData(bots);
}

void ALCtlBots::makeTracks()
{
    const bool isLongRound = runtime->conf->getDurOfRound() >= longRoundFrom;
    std::mt19937 shuffler(static_cast<uint32_t>(ActivityUtils::getUTC()));
    auto bot = bots.begin();
    for (auto& [size, chances] : drawGroups(static_cast<int>(bots.size()), isLongRound)) {
        // The first stretch keeps its chance and the rest change places. This happens once for a
        // group, so its bots share the order of chances but still draw tracks of their own.
        std::shuffle(chances.begin() + 1, chances.end(), shuffler);
        // The iterator runs on from group to group, which makes the first bots the strongest. Its
        // end is checked because the sizes can exceed the number of bots.
        for (int i = 0; i < size && bot != bots.end(); i++, ++bot)
            bot->track = makeTrack(chances, isLongRound ? stretchOfLongRound : stretchOfShortRound);
    }
}

// The bot plays levels of one to three minutes, with pauses. Beyond its last chance it only pauses.
ALBotData::Track ALCtlBots::makeTrack(const std::vector<int>& pauseChances, int secondsPerChance) const
{
    const int roundLength = runtime->conf->getDurOfRound();
    const int perLevel = runtime->conf->getResCollectedByLv(), perMinute = runtime->conf->getResCollectedByMins();
    // Keeps the index into the chances in range: six stretches of ten minutes cover 3600 seconds,
    // and a longer round gets no starts after that.
    const int lastStart = std::min(roundLength, static_cast<int>(pauseChances.size()) * secondsPerChance);
    ALBotData::Track track;
    for (int time = 0, total = 0; time < lastStart;) {
        if (randomInt(0, 100) < pauseChances[time / secondsPerChance]) {
            time += randomInt(100, 300);
            continue;
        }
        const int length = randomInt(60, 180);
        time += length;
        // A level that would end after the round is dropped whole and earns nothing.
        if (time > roundLength)
            break;
        // A rate by minutes takes precedence over one by levels, and its yield is rounded down to
        // a multiple of three: 100 seconds at 5 a minute give 8, which counts as 6.
        total += perMinute >= 1 ? length * perMinute / secondsPerMinute / 3 * 3 : perLevel;
        track.emplace_back(time, total);
    }
    return track;
}

}
