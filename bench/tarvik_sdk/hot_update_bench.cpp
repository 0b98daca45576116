// Installing a patch of 100 MB, one archive with one member: the time, and how far the memory in use grows meanwhile.

#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/encoding.h"
#include "src/tarvik_sdk/hot_update/hot_update_controller.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/zip_file.h"

#include <benchmark/benchmark.h>
#include <httplib.h>

namespace {

using json11::Json;

// 100 shifted by 20 bits is 104,857,600 bytes.
constexpr size_t patchBytes = 100 << 20;

// The first two numbers of statm are the total and the resident size in pages. With pages of 4096
// bytes, 25,600 resident pages give 100 MB.
double residentMegabytes()
{
    double all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE) / (1 << 20);
}

// The local backend holds a file in memory while it sends it, which would be counted here. This server streams.
void streamFile(const std::string& path, httplib::Response& response)
{
    // The provider runs after this function has returned, so its lambda shares ownership of the
    // stream and keeps it open until the response is done.
    const auto file = std::make_shared<std::ifstream>(path, std::ios::binary);
    response.set_content_provider(std::filesystem::file_size(path), "application/zip", [file](size_t, size_t, auto& sink) {
        char chunk[65536];
        file->read(chunk, sizeof chunk);
        // The last read is usually shorter than the chunk, and gcount gives the bytes that really
        // came.
        return sink.write(chunk, file->gcount());
    });
}

void installLargePatch(benchmark::State& state)
{
    const TemporaryFolder folder;
    const std::string archive = folder.writable() + "large.zip";
    // The 100 MB string is a temporary that is gone after this statement, before the memory is
    // first measured.
    writeZipFile(archive, { { "large", std::string(patchBytes, 'x') } });

    httplib::Server server;
    // Binding comes before the serving thread starts, because the download address needs the port
    // that the system picks.
    const std::string host = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
    const Json::object download { { "url", host + "/large" }, { "file_id", "zip" }, { "md5", vestra::md5OfFile(archive) } };
    const Json::object patch { { "patch_name", "large" }, { "to_version", 1 }, { "zip_download_list", Json::array { download } },
        { "add", Json::array { Json::object { { "file_assetId", "large" }, { "config_path", "/large.bin" } } } } };
    const std::string answer = Json(Json::object { { "patch", Json::array { patch } } }).dump();
    server.Post("/hot-update/OnStart", [&](const auto&, auto& response) { response.set_content(answer, "application/json"); });
    server.Get("/large", [&](const auto&, auto& response) { streamFile(archive, response); });
    const std::jthread serving([&] { server.listen_after_bind(); });

    // Taken once the archive and the server exist, so neither counts as growth.
    const double before = residentMegabytes();
    double most = before;
    for (auto _ : state) {
        HotUpdate::HotUpdateController controller(
            { host, folder.writable() + "updates", [] { return Json::object(); }, [](const auto&, auto) {} });
        std::atomic<bool> ended = false;
        controller.onHotUpdateEnd.append([&](const auto&) { ended = true; });
        // Stands in for the engine's loop: queued functions run here, on this thread. Memory is
        // sampled about every 2 ms, so a shorter peak can go unnoticed.
        while (!ended) {
            vestra::runQueuedFunctions();
            controller.onResume();
            most = std::max(most, residentMegabytes());
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        // The expected text joins the patch_name and to_version of the answer above.
        if (controller.getCurrentHotUpdatePatchInfo() != "large:1")
            state.SkipWithError("the patch was not installed");
    }
    // The serving thread is joined when it goes out of scope, which would wait forever if the
    // server were still listening.
    server.stop();
    state.counters["growth_MB"] = most - before;
}
// Processor time is that of the whole process, the local server's thread included.
BENCHMARK(installLargePatch)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(1);

}
