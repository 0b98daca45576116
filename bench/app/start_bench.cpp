// The start of the game, from the command until the home page has taken a tap, and the way out again. It stays below 0.8 s.

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

void startOfTheGame(benchmark::State& state)
{
    const std::string script = std::filesystem::temp_directory_path() / "start_bench.txt";
    std::ofstream(script) << "press 点主页\n";
    const std::string command = BUILD_FOLDER "/programs/play --level 5 --script " + script + " 2>/dev/null";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("the game does not start");
    }
    std::filesystem::remove(script);
}
BENCHMARK(startOfTheGame)->UseRealTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}
