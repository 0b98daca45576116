// The player whom the fortnight leaves wins the levels 41 to 300 in one process. It stays below 300 MB of resident memory, and
// nothing grows after level 50. One frame in a hundred is really drawn, so the software renderer holds what it would in play.
#include "app/script/board_steps.h"
#include "bench/app/fortnight.h"
#include "bench/app/graphics_card.h"
#include "platform/base/file.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/texture/texture_cache.h"

#include <benchmark/benchmark.h>
#include <cstdio>
#include <fstream>
#include <malloc.h>
#include <sstream>

namespace fs = std::filesystem;

namespace {

constexpr int firstLevel = 41;
constexpr int lastLevel = 300;
// Samples fall on the multiples, 50 to 300, and the one at 50 is the base for the growth.
constexpr int levelsBetweenSamples = 50;
constexpr int framesBetweenDrawings = 100;

// Sizes are in MB. The four after `resident` are parts of it.
struct Sample {
    // Zero means that no sample has been taken yet.
    int level = 0;
    double peak = 0, resident = 0;
    double heap = 0; // with the textures, which the software renderer keeps there, and with what Java takes from malloc
    double javaFiles = 0, rendererFiles = 0; // their libraries, and Java's classes
    double mapped = 0; // Java's objects and compiled code, the renderer's buffers, and the stacks
    double heapInUse = 0, textureSize = 0;
    int textures = 0, nodes = 0, threads = 0, descriptors = 0;
};

// Holds plain numbers only, since it lies in memory shared with the child process.
struct Samples {
    Sample first, last;
};

bool hasAny(const std::string& text, std::initializer_list<const char*> words)
{
    return std::ranges::any_of(words, [&](const char* word) { return text.find(word) != std::string::npos; });
}

// Picks the sum that a mapping belongs to. The order matters: the files of Java and the renderer
// have a "/" in their paths too, so they must be tried before the last line. Null stands for other
// files, which count in `resident` alone.
double* shareOf(const std::string& mapping, Sample& sample)
{
    if (hasAny(mapping, { "[heap]" }))
        return &sample.heap;
    if (hasAny(mapping, { "/jvm/" }))
        return &sample.javaFiles;
    if (hasAny(mapping, { "_dri.so", "LLVM", "libz3", "mesa", "libglapi" }))
        return &sample.rendererFiles;
    return hasAny(mapping, { "/" }) ? nullptr : &sample.mapped;
}

void readMemory(Sample& sample)
{
    double kilobytes = 0;
    double* share = nullptr;
    std::ifstream maps("/proc/self/smaps");
    for (std::string line; std::getline(maps, line);) {
        // The first line of a mapping begins with its address in lower-case hex, and the lines
        // about it with a capital. So this line chooses the share, and the "Rss:" line below it
        // adds to that share: 2048 kB add 2 MB.
        if (!std::isupper(line[0])) {
            share = shareOf(line, sample);
        } else if (std::sscanf(line.c_str(), "Rss: %lf", &kilobytes) == 1) {
            sample.resident += kilobytes / 1024;
            if (share)
                *share += kilobytes / 1024;
        }
    }
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        // The kernel's own record of the highest resident size, so it also covers peaks between
        // samples.
        if (std::sscanf(line.c_str(), "VmHWM: %lf", &kilobytes) == 1)
            sample.peak = kilobytes / 1024;
    }
    sample.heapInUse = static_cast<double>(mallinfo2().uordblks) / (1 << 20);
}

void readTextures(Sample& sample)
{
    std::istringstream lines(vestra::Director::getInstance()->getTextureCache()->getDescription());
    // Each texture has a line that begins with a quote, and the first other line ends the list.
    // The size follows the last "=> " in kilobytes, so 4096 there counts as 4 MB.
    for (std::string line; std::getline(lines, line) && line.starts_with('"'); ++sample.textures)
        sample.textureSize += std::stod(line.substr(line.rfind("=> ") + 3)) / 1024;
}

int nodesUnder(const vestra::Node* node)
{
    // Counts the node itself, then everything below it.
    int count = 1;
    for (const vestra::Node* child : node->getChildren())
        count += nodesUnder(child);
    return count;
}

int entriesIn(const fs::path& folder) { return static_cast<int>(std::distance(fs::directory_iterator(folder), {})); }

Sample takeSample(int level)
{
    Sample sample { .level = level };
    // Memory is read first, before the texture description and the folder listings take some of
    // their own.
    readMemory(sample);
    readTextures(sample);
    sample.nodes = nodesUnder(vestra::Director::getInstance()->getRunningScene());
    sample.threads = entriesIn("/proc/self/task");
    // Listing this folder opens a descriptor, which is counted too. It is there in each sample, so
    // comparisons hold.
    sample.descriptors = entriesIn("/proc/self/fd");
    return sample;
}

void print(const Sample& sample)
{
    std::printf("Level %3d: %.0f MB = heap %.0f (%.1f in use) + Java's files %.0f + renderer's files %.0f + mapped %.0f + other "
                "files; %d textures of %.0f MB, %d nodes, %d threads, %d descriptors\n",
        sample.level, sample.resident, sample.heap, sample.heapInUse, sample.javaFiles, sample.rendererFiles, sample.mapped,
        sample.textures, sample.textureSize, sample.nodes, sample.threads, sample.descriptors);
    // Shows the line at once, even when the output is a pipe or a file.
    std::fflush(stdout);
}

// The fortnight's habits stand before its first launch. A sample is taken at each "count", when a level has just begun.
std::string longEvening()
{
    std::stringstream fortnight;
    fortnight << std::ifstream(fortnightScript).rdbuf();
    // Keeps what stands before the first launch, and the whole text if there is none.
    std::string text = fortnight.str().substr(0, fortnight.str().find("\nlaunch ")) + "\npace 0\n";
    // Each win leads to the level of the loop: the first is won on 41 and leads to 42. The count
    // for 50 thus comes after nine wins, with level 50 entered, and the last one on 300.
    for (int level = firstLevel + 1; level <= lastLevel; ++level)
        text += level % levelsBetweenSamples == 0 ? "win a level\nenter the level\ncount\n" : "win a level\n";
    return text;
}

void memoryOverManyLevels(benchmark::State& state)
{
    std::optional<Options> options = afterTheFortnight();
    if (!options)
        return state.SkipWithError("the fortnight has failed");
    options->start.level = firstLevel;
    // Lies in the player's folder, which the next fresh copy clears away.
    options->script = options->data / "evening.txt";
    Script script;
    if (!os::replaceFile(options->script, longEvening()) || script.load(options->script))
        return state.SkipWithError("the script cannot be made");

    Samples& samples = sharedWithChildren<Samples>();
    // Called with each step's words; only a "count" takes a sample.
    const auto onStep = [&](const std::string& step) {
        if (!step.ends_with(": count"))
            return;
        print(samples.last = takeSample(levelOnScreen()));
        // Set once: the sample at 50 fills both, and the one at 100 only `last`.
        samples.first = samples.first.level ? samples.first : samples.last;
    };
    const auto play = [&](const Script::Launch& launch, ScriptedPlayer& player) {
        // The counter lives in the function and starts anew with each launch, so frames 0, 100,
        // 200 and so on are drawn.
        player.wantsNextFrame = [frame = 0]() mutable { return frame++ % framesBetweenDrawings == 0; };
        player.onFrameDrawn = graphics_card::finish;
        return launch.play(player, {}, onStep);
    };
    for (auto _ : state) {
        // A run that ends well but stops short of the last level is refused too, as its growth
        // would cover fewer levels.
        if (hostLaunches(*options, script.getLaunches(), play) != EXIT_SUCCESS || samples.last.level != lastLevel)
            return state.SkipWithError("the last level is not reached");
    }
    state.counters["peak (MB)"] = samples.last.peak;
    // Compares level 300 with level 50, so what the game loads before the first sample is not
    // taken for growth.
    state.counters["growth (MB)"] = samples.last.resident - samples.first.resident;
}
BENCHMARK(memoryOverManyLevels)->UseRealTime()->Iterations(1)->Unit(benchmark::kSecond);

}
