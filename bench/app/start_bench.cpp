// The start of the game, from the command until the first frame stands, and the way out again. It stays below a second.

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

void startOfTheGame(benchmark::State& state)
{
    const auto folder = std::filesystem::temp_directory_path() / "game_start_bench";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "script") << "quit\n"; // after the first frame
    const std::string command
        = BUILD_FOLDER "/programs/play --data " + folder.string() + " --script " + (folder / "script").string() + " 2>/dev/null";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("the game does not start");
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(startOfTheGame)->UseRealTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}
