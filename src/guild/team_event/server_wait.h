// Waits up to four seconds for several answers of the server.
#pragma once

#include <functional>
#include <set>
#include <string>

namespace guild {

class ServerWait {
public:
    static constexpr float patience = 4;

    ServerWait() = default;
    ServerWait(const ServerWait&) = delete;
    ~ServerWait() { cancel(); }

    // The names are the caller's own. A wait that is running is cancelled.
    void start(std::set<std::string> answers, std::function<void(bool allSucceeded)> whenOver);
    void hear(const std::string& answer, bool isSuccess = true);
    void cancel();

    bool isRunning() const { return static_cast<bool>(onOver); }
    bool awaits(const std::string& answer) const { return isRunning() && missing.contains(answer); }

private:
    void end(bool allSucceeded);

    std::set<std::string> missing;
    bool hasFailed = false;
    std::function<void(bool)> onOver;
};

}
