// One HTTP request with its answer, on the calling thread. Redirects are followed, certificates checked.
// Every server, also that of a redirect, is reached through os::route.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace vestra {

struct Transfer {
    std::string url;
    std::string method = "GET";
    std::vector<std::string> headers; // "Name: value"
    std::string body;
    bool unpack = false; // whether a compressed answer is inflated before `receive` gets it

    double connectSeconds = 30;
    double silentSeconds = 60; // The longest time without a received byte.
    double allSeconds = 600; // The limit for the whole transfer.
    uint64_t mostBytes = 16 << 20; // The limit for the body, unpacked.
    const std::atomic<bool>* cancelled = nullptr; // looked at several times a second

    // Gets the body as it comes. `expected` is its whole length, 0 when unknown. False stops.
    std::function<bool(int status, std::string_view part, uint64_t expected)> receive;

    struct Result {
        int status = 0; // 0: no whole answer came
        int error = 0;
        std::string text;
        bool isOverLimit = false; // The server sent too much, or took too long.
    };
    Result run() const;
};

}
