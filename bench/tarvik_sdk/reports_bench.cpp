// What reporting costs the engine thread, with the real stores and no application layer. An event may take 50 µs, and the end
// of a level 1 ms, with a year of history.

#include "platform/base/clock.h"
#include "platform/engine/action/scheduler.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/server_send_controller.h"
#include "src/tarvik_sdk/statistics/level_statistics.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "tests/engine/temporary_folder.h"

#include <benchmark/benchmark.h>

namespace {

// Ten levels a day.
struct YearOfPlay {
    YearOfPlay()
    {
        std::filesystem::copy(SOURCE_FOLDER "/content/tables/sdk", folder.packaged(), std::filesystem::copy_options::recursive);
        DataSave::install();
        gtuser2::GTUser::getInstance()->setup(1);
        for (int day = 0; day < 365; ++day) {
            for (int played = 0; played < 10; ++played) {
                startLevel();
                winLevel();
            }
            os::clock::shift(tarvik::secondsPerDay - 600);
            vestra::runQueuedFunctions();
        }
        TarvikFile::getInstance()->setLevelStatisticsUser(true);
        TarvikFile::getInstance()->setGTStatisticsUser(true);
    }

    void startLevel()
    {
        TarvikLevelStatistics::getInstance()->levelStart_statistics(1, ++level, true);
        os::clock::shift(60);
    }

    void winLevel() const
    {
        TarvikLevelStatistics::getInstance()->levelEvent(
            { .levelType = 1, .level = level, .state = LEVEL_STATE::Finish, .record = std::string(500, 'x') });
    }

    TemporaryFolder folder;
    int level = 0;
};

YearOfPlay& yearOfPlay()
{
    static YearOfPlay year;
    return year;
}

void anAnalyticsEvent(benchmark::State& state)
{
    yearOfPlay();
    for (auto _ : state)
        kivAnalytics::KivGoogleAnalytics::getInstance()->onLevelStart(12);
}
BENCHMARK(anAnalyticsEvent)->Unit(benchmark::kMicrosecond)->Iterations(2000);

// Without a confirmation every level sends a daily report of the whole year. After one, the next is not due for a while.
void theEndOfALevel(benchmark::State& state)
{
    YearOfPlay& year = yearOfPlay();
    for (auto _ : state) {
        state.PauseTiming();
        year.startLevel();
        if (state.range(0))
            ServerSendController::getInstance()->onSendSuccess(ServerSendController::GT_USER);
        state.ResumeTiming();
        year.winLevel();
    }
}
BENCHMARK(theEndOfALevel)->Unit(benchmark::kMicrosecond)->Iterations(100)->ArgName("confirmed")->Arg(0)->Arg(1);

}
