// Downloads files. At most six at once, over all downloaders. Everything here belongs to the engine thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace vestra {

struct DownloadTask {
    std::string url;
    std::string storagePath;
    std::string identifier;
};

class Downloader {
public:
    struct Limits { // for each file
        double secondsWithoutProgress = 60;
        double seconds = 600;
        uint64_t bytes = 64 << 20;
    };

    Downloader() : Downloader(Limits()) { }
    explicit Downloader(Limits limits);
    ~Downloader(); // Cancels all downloads without calling back. A handler may destroy the downloader.

    // The data is written to "<path>.tmp" and renamed at the end. Missing folders are created.
    std::shared_ptr<const DownloadTask> createFileTask(
        const std::string& url, const std::string& storagePath, const std::string& identifier = {});

    // The handlers may be replaced at any time. Each task ends with a call of one of the last two.
    enum Error { NoAnswer = 1, BadStatus, CannotStore };
    // `expected` is 0 when the length is unknown.
    std::function<void(const DownloadTask&, int64_t now, int64_t soFar, int64_t expected)> onProgress;
    std::function<void(const DownloadTask&)> onSuccess;
    std::function<void(const DownloadTask&, int code, int internalCode, const std::string& text)> onError;

private:
    struct Life {
        Downloader* owner; // null once it is gone; engine thread only
        std::atomic<bool> ended = false;
    };
    struct Job;

    Limits limits;
    std::shared_ptr<Life> life;
};

}
