// One HTTP request to any address, without resends.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace tarvik {

struct HttpCall {
    std::string url;
    std::optional<std::string> body; // with one it is a POST, otherwise a GET
    std::vector<std::string> headers; // "Name: value"

    // `done` is called once, later, on the engine thread. The status is 0 when no answer came. `onAnswer` is called before it,
    // on another thread, even while the game is in the background.
    void send(std::function<void(int status, const std::string& body)> done, std::function<void(int status)> onAnswer = {}) const;
};

// Whether the text is a JSON object whose "status" is the number 1: how the report servers say that they took a report.
bool isAcceptedAnswer(const std::string& text);

}
