#include "platform/engine/net/downloader.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/action/workers.h"
#include "platform/engine/net/transfer.h"

#include <cerrno>
#include <chrono>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace vestra {

namespace fs = std::filesystem;

// One file on its way, on a thread of its own.
struct Downloader::Job {
    using Clock = std::chrono::steady_clock;
    static constexpr auto betweenNotices = std::chrono::milliseconds(50);

    std::shared_ptr<const DownloadTask> task;
    std::shared_ptr<Life> life;
    Limits limits;

    std::string temporaryPath;
    std::ofstream file;
    int64_t soFar = 0, noticed = 0, expected = 0;
    Clock::time_point lastNotice {};

    void run()
    {
        static std::atomic<int> count = 0; // the same file may be on its way twice
        temporaryPath = task->storagePath + "." + std::to_string(++count) + ".tmp";
        std::error_code error;
        fs::create_directories(fs::path(task->storagePath).parent_path(), error);
        file.open(temporaryPath, std::ios::binary | std::ios::trunc);
        if (!file)
            return fail(CannotStore, errno, std::string("cannot write ") + temporaryPath + ": " + std::strerror(errno));

        Transfer transfer;
        transfer.url = task->url;
        transfer.silentSeconds = limits.secondsWithoutProgress;
        transfer.allSeconds = limits.seconds;
        transfer.mostBytes = limits.bytes;
        transfer.cancelled = &life->ended;
        transfer.receive = [this](int status, std::string_view part, uint64_t whole) { return store(status, part, whole); };
        const Transfer::Result result = transfer.run();

        errno = 0;
        file.close();
        if (!file)
            return fail(CannotStore, errno, "cannot write " + temporaryPath);
        if (!result.status)
            return fail(NoAnswer, result.error, result.text);
        if (result.status < 200 || result.status > 299)
            return fail(BadStatus, result.status, "status " + std::to_string(result.status));
        notice();
        finish();
    }

    bool store(int status, std::string_view part, uint64_t whole)
    {
        if (status < 200 || status > 299)
            return true; // an error's page is nobody's file
        file.write(part.data(), static_cast<std::streamsize>(part.size()));
        soFar += static_cast<int64_t>(part.size());
        expected = static_cast<int64_t>(whole);
        if (Clock::now() - lastNotice > betweenNotices)
            notice();
        return file.good() && !life->ended;
    }

    void notice()
    {
        tell([task = task, now = soFar - noticed, soFar = soFar, expected = expected](Downloader& owner) {
            if (auto handler = owner.onProgress)
                handler(*task, now, soFar, expected);
        });
        noticed = soFar;
        lastNotice = Clock::now();
    }

    // The file takes its place on the engine thread: only there it is certain that it is still wanted.
    void finish()
    {
        runOnEngineThread([life = life, task = task, temporaryPath = temporaryPath] {
            std::error_code error, ignored;
            if (life->owner)
                fs::rename(temporaryPath, task->storagePath, error);
            if (!life->owner || error)
                fs::remove(temporaryPath, ignored);
            if (!life->owner)
                return;
            if (error)
                reportError(*life->owner, *task, CannotStore, error.value(), error.message());
            else if (auto handler = life->owner->onSuccess)
                handler(*task);
        });
    }

    void fail(Error code, int internalCode, const std::string& text)
    {
        std::error_code error;
        fs::remove(temporaryPath, error);
        tell([task = task, code, internalCode, text](Downloader& owner) { reportError(owner, *task, code, internalCode, text); });
    }

    static void reportError(Downloader& owner, const DownloadTask& task, Error code, int internalCode, const std::string& text)
    {
        if (auto handler = owner.onError)
            handler(task, code, internalCode, text);
    }

    void tell(std::function<void(Downloader&)> news)
    {
        runOnEngineThread([life = life, news = std::move(news)] {
            if (life->owner)
                news(*life->owner);
        });
    }
};

Downloader::Downloader(Limits limits) : limits(limits), life(std::make_shared<Life>()) { life->owner = this; }

Downloader::~Downloader()
{
    life->owner = nullptr;
    life->ended = true;
}

std::shared_ptr<const DownloadTask> Downloader::createFileTask(
    const std::string& url, const std::string& storagePath, const std::string& identifier)
{
    static Workers* const workers = Workers::create(6);
    auto task = std::make_shared<const DownloadTask>(DownloadTask { url, storagePath, identifier });
    workers->add([task, life = life, limits = limits] {
        if (!life->ended)
            Job { task, life, limits }.run();
    });
    return task;
}

}
