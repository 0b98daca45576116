// Merging 300 single pictures of 32 to 128 pixels: the whole time, and the longest frame of the engine thread meanwhile.

#include "bench/frame_time.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "src/engine_ext/atlas/tex_batch_service.h"
#include "tests/engine/temporary_folder.h"

#include <benchmark/benchmark.h>
#include <random>
#include <thread>

namespace {

// Writes the files 0.png, 1.png and so on, and gives their names. The fixed seed yields the same
// sizes in each run.
mtp::Names writeDiscs(const std::string& folder, int count)
{
    std::mt19937 random(1);
    mtp::Names names;
    for (int i = 0; i < count; ++i) {
        pkr::Pixels disc(32 + random() % 97, 32 + random() % 97);
        for (int y = 0; y < disc.height; ++y) {
            for (int x = 0; x < disc.width; ++x) {
                // Maps both axes to the range from -1 to just below 1 and fills what is nearer to
                // the middle than 0.95. At a width of 64, x = 32 gives 0, while x = 0 gives -1 and
                // stays outside the disc.
                if (std::hypot(2.0 * x / disc.width - 1, 2.0 * y / disc.height - 1) < 0.95)
                    disc.at(x, y) = { uint8_t(i), uint8_t(2 * x), uint8_t(2 * y), 255 };
            }
        }
        // The name is appended directly, so the folder has to end with a slash.
        disc.savePng(folder + *names.insert(std::to_string(i) + ".png").first);
    }
    return names;
}

void merge300Pictures(benchmark::State& state)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    vestra::Director* director = vestra::Director::getInstance();
    if (!director->getGLView())
        director->setGLView(vestra::GLView::create("bench"));
    const TemporaryFolder folder;
    mtp::TexBatchService service;
    const mtp::RequestMergeImage request {
        .areaId = "bench", .forceMerge = true, .singleImages = writeDiscs(folder.packaged(), 300)
    };
    double longestFrame = 0;
    // Charges a step with the processor time of this thread alone, and keeps the maximum over all
    // iterations.
    const auto timed = [&](auto step) {
        const double before = threadMilliseconds();
        step();
        longestFrame = std::max(longestFrame, threadMilliseconds() - before);
    };
    for (auto _ : state) {
        timed([&] { service.requestMerge(request, {}); });
        // The sleep stands outside the timed steps and gives other threads time to work between
        // two frames.
        while (service.getMergeResult("bench").status != mtp::merged) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            timed([&] { director->runFrame(0, vestra::Director::FrameEnd::Visited); });
        }
    }
    state.counters["longest_frame_ms"] = longestFrame;
}
// MeasureProcessCPUTime counts all threads of the process, which the counter above does not.
BENCHMARK(merge300Pictures)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(3);

}
