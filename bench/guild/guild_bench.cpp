/*
 * Measures a request for guild information until its result is there, and the reading of the
 * newest page from a history of 100,000 messages. Both start with Member, a fixture that has
 * joined a guild. The request goes through centre() and its result comes back as an event, while
 * the history is written straight into the database and read through ChatTable.
 */
#include "platform/engine/action/scheduler.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/records/sqlite_helper.h"
#include "tests/support/guild/guild_fixture.h"

#include <benchmark/benchmark.h>

namespace {

struct Member : GuildTest {
    Member()
    {
        SetUp();
        joinGuild();
        stopWaitingForAnswers();
    }
    ~Member() override { TearDown(); }
    void TestBody() override { }

    using GuildTest::centre, GuildTest::data, GuildTest::listenTo;
};

// The processor time is the engine thread's, for the request and the result together. "frames" counts frames of 1/60 s.
void callAndResult(benchmark::State& state)
{
    Member member;
    // A reference, not a copy: the loop below sees a new result by the growth of this list.
    const auto& results = member.listenTo(guild::kEventForGetGuildInfo);
    double frames = 0;
    for (auto _ : state) {
        const size_t before = results.size();
        member.centre().getGuildInfo("cork-club");
        for (; results.size() == before; ++frames) {
            // Sleeping takes no processor time, so waiting adds to the frames but hardly to the
            // measured time.
            std::this_thread::sleep_for(std::chrono::microseconds(16'667));
            vestra::runQueuedFunctions();
        }
    }
    // The sum is divided by the iterations: 300 frames in 100 iterations are shown as 3.
    state.counters["frames"] = benchmark::Counter(frames, benchmark::Counter::kAvgIterations);
}
BENCHMARK(callAndResult)->Iterations(100)->Unit(benchmark::kMillisecond);

void latestPageOfALongHistory(benchmark::State& state)
{
    constexpr int64_t messages = 100'000;
    Member member;
    SQLiteHelper& database = *SQLiteHelper::getInstance();
    // The query counts from 1 to the bound number and inserts all rows in one statement. i / 3
    // divides integers, so rows 3, 4 and 5 share the value 1.
    database.run(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?) INSERT INTO chat_message
        SELECT i, 'Otto', i / 3, 7, 'Keep one bottle empty, it helps a lot.', '', '', 0, 0, 0, '', '', 0 FROM n)",
        { messages });
    guild::ChatTable table(database);
    for (auto _ : state) {
        if (table.page(messages, 50).size() != 50)
            state.SkipWithError("the page is not full");
    }
}
BENCHMARK(latestPageOfALongHistory)->Iterations(200)->Unit(benchmark::kMillisecond);

}
