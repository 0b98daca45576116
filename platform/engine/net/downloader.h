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
    explicit Downloader(double secondsWithoutProgress = 60);
    ~Downloader(); // gives up what is on its way, and never calls back; may happen in a handler

    // The file grows beside its place, as "….tmp", and takes it at the end. Missing folders are made.
    std::shared_ptr<const DownloadTask> createFileTask(
        const std::string& url, const std::string& storagePath, const std::string& identifier = {});

    // May be replaced at any time. One of the last two ends each task.
    enum Error { NoAnswer = 1, BadStatus, CannotStore };
    std::function<void(const DownloadTask&, int64_t now, int64_t soFar, int64_t expected)> onProgress; // expected: or 0
    std::function<void(const DownloadTask&)> onSuccess;
    std::function<void(const DownloadTask&, int code, int internalCode, const std::string& text)> onError;

private:
    struct Life {
        Downloader* owner; // null once it is gone; engine thread only
        std::atomic<bool> ended = false;
    };
    struct Job;

    double patience;
    std::shared_ptr<Life> life;
};

}
