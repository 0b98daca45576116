/*
 * Times writing and reading single values in a key-value store that is already filled. The fixture
 * opens a store in a temporary folder of its own and fills it before the timing, and both
 * benchmarks then go round its keys.
 */
#include "platform/store/store.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

namespace {

// Two hundred keys, as a played game has them.
class Stores : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override
    {
        store = kv::open("bench", folder);
        for (int i = 0; i < 200; i++)
            keys.push_back("some saved state " + std::to_string(i));
        for (const std::string& key : keys)
            store->set(key, key);
    }
    void TearDown(benchmark::State&) override
    {
        // The store is closed first, so that its folder isn't removed while it is open.
        store->close();
        std::filesystem::remove_all(folder);
    }

    const std::string folder = std::filesystem::temp_directory_path() / ("bench_stores_" + std::to_string(getpid()));
    kv::Store* store = nullptr;
    std::vector<std::string> keys;
};

BENCHMARK_F(Stores, set)(benchmark::State& state)
{
    int i = 0;
    for (auto _ : state) {
        // The remainder wraps the index back to the first key, so each write replaces an existing
        // value.
        store->set(keys[i % keys.size()], i);
        i++;
    }
}

BENCHMARK_F(Stores, get)(benchmark::State& state)
{
    std::string value;
    int i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(store->getString(keys[i++ % keys.size()], value));
}

}
