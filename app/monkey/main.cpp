// Lets monkeys play the game, one after the other, and tells what they find.
//
//     monkey FOLDER FIRST_SEED [MONKEYS [TOUCHES]]
//
// The seed decides all: level, test group, date, language, screen and every step. Each launch is a process of its own.
// FOLDER/SEED/ keeps a monkey's steps, its memory and the game's data.

#include "app/host/heap.h"
#include "app/monkey/monkey.h"
#include "app/options.h"
#include "platform/base/clock.h"

#include <cstring>
#include <fstream>
#include <iostream>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;
using namespace monkey;

namespace {

constexpr int usualTouches = 2000;
constexpr int leastLaunches = 3; // The second is a year ahead, and the third shows what that has cost.
constexpr size_t stepsTold = 25;

template <typename T> T anyOf(std::mt19937& random, std::initializer_list<T> choices)
{
    return choices.begin()[random() % choices.size()];
}

Options optionsOfLaunch(const fs::path& folder, uint32_t seed, Memory& memory, std::mt19937& random)
{
    constexpr int64_t startOf2026 = 1'767'225'600, day = 86'400;
    constexpr int year = 365 * day;
    std::mt19937 ofPlayer(seed);
    Options options;
    options.read(0, nullptr);
    options.data = folder / "data";
    options.script = folder / "steps.txt"; // Nobody reads it; it makes the run a scripted one.
    options.start.group = ofPlayer() % 2 ? anyOf<uint32_t>(ofPlayer, { 90, 90, 69, 1 }) : 1 + ofPlayer() % 90;
    options.language = anyOf(ofPlayer, { "en", "en", "zh-cn", "ar" });
    options.screen = anyOf(ofPlayer, { "270x585", "270x585", "270x480", "384x512" });
    options.seed = random();
    options.offline = random() % 8 == 0;
    if (memory.launches == 0) {
        options.start.level = anyOf<uint32_t>(ofPlayer, { 1, 4, 9, 15, 24, 30, 39, 43, 46, 55, 70, 90, 140 });
        options.date = os::clock::utcTime(startOf2026 + ofPlayer() % (365 * day));
    } else {
        const bool hasFixedDate = memory.launches < leastLaunches;
        if (hasFixedDate)
            memory.lastPayout.clear(); // On another day, the player may rightly earn it again.
        // After a kill over a payout the game restarts at once. Later the player could rightly earn the same payout again.
        const bool isRestart = !memory.lastPayout.empty();
        const int64_t away = isRestart ? 2 : anyOf<int64_t>(random, { 5, 5, 60, 1500, 20'000, day, 3 * day });
        const int error = isRestart ? memory.phoneIsAhead
            : hasFixedDate          ? (memory.launches == 1 ? year : 0)
                                    : anyOf(random, phoneDateErrors);
        const int64_t now = static_cast<int64_t>(memory.clock) + away;
        options.date = os::clock::utcTime(now);
        options.phoneDate = os::clock::utcTime(now + error);
    }
    return options;
}

int playLaunch(const fs::path& folder, uint32_t seed, int touchesLeft)
{
    Diary diary(folder);
    std::seed_seq seeds { seed, static_cast<uint32_t>(diary.memory.launches) };
    std::mt19937 random(seeds);
    const Options options = optionsOfLaunch(folder, seed, diary.memory, random);
    char date[32];
    std::strftime(date, sizeof date, "%F %T", &*(options.phoneDate ? options.phoneDate : options.date));
    diary.note("LAUNCH " + std::to_string(++diary.memory.launches) + ": group " + std::to_string(*options.start.group) + ", "
        + date + ", " + options.language + ", " + options.screen + (options.offline ? ", offline" : ""));

    Ledger ledger(diary);
    return hostGame(options, [&](const ScriptedGame& game) {
        try {
            const int touches = std::min(touchesLeft, anyOf(random, { 5, 30, 60, 60, 100, 150, 200, 300, 500, 1500 }));
            Monkey(game, diary, ledger, random()).play(touches);
        } catch (const StepFailure& failure) {
            diary.fail(failure.what());
        }
        return std::nullopt;
    });
}

// Gives what went wrong, or nothing.
std::optional<std::string> launch(const fs::path& folder, uint32_t seed, int touchesLeft)
{
    SuddenDeath::restoreCopy(folder / "data/game");
    const int launches = Memory::read(folder).launches;
    const pid_t child = fork();
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        fs::current_path(folder); // The Java machine writes its crash report there.
        std::exit(playLaunch(folder, seed, touchesLeft));
    }
    int status = 0;
    waitpid(child, &status, 0);
    if (WIFEXITED(status) && WEXITSTATUS(status) == Diary::failed)
        return "it has found a fault";
    if (WIFEXITED(status))
        return status == 0 ? std::nullopt
                           : std::optional("the game has crashed or leaked, with status " + std::to_string(WEXITSTATUS(status)));
    if (WTERMSIG(status) == SIGKILL && Memory::read(folder).launches > launches)
        return {};
    return WTERMSIG(status) == SIGALRM ? "the game hangs" : std::string("the game has crashed: ") + strsignal(WTERMSIG(status));
}

void tellLastSteps(const fs::path& folder)
{
    std::ifstream file(folder / "steps.txt");
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);)
        lines.push_back(line);
    for (size_t i = lines.size() - std::min(lines.size(), stepsTold); i < lines.size(); ++i)
        std::cout << "    " << lines[i] << std::endl;
}

bool letPlay(const fs::path& folder, uint32_t seed, int touches)
{
    fs::remove_all(folder);
    fs::create_directories(folder);
    Memory memory;
    std::optional<std::string> failure;
    while ((memory.touches < touches || memory.launches < leastLaunches) && !failure) {
        failure = launch(folder, seed, touches - memory.touches);
        memory = Memory::read(folder);
    }
    std::cout << "monkey " << seed << ": " << memory.touches << " touches, " << memory.launches << " launches, "
              << memory.scenes.size() << " scenes; " << failure.value_or("no fault") << std::endl;
    if (failure)
        tellLastSteps(folder);
    return !failure;
}

}

int main(int count, char** words)
{
    if (count < 3 || count > 5) {
        std::cerr << "usage: monkey FOLDER FIRST_SEED [MONKEYS [TOUCHES]]\n";
        return 2;
    }
    const auto number = [&](int index, int otherwise) { return index < count ? std::atoi(words[index]) : otherwise; };
    prepareHeap();
    setenv("TZ", "UTC", 1);
    setenv("LP_NUM_THREADS", "0", 0); // So few frames are drawn that the software renderer needs no threads.
    bool isSound = true;
    for (int seed = number(2, 1); seed < number(2, 1) + number(3, 1); ++seed)
        isSound &= letPlay(fs::absolute(words[1]) / std::to_string(seed), seed, number(4, usualTouches));
    return isSound ? EXIT_SUCCESS : EXIT_FAILURE;
}
