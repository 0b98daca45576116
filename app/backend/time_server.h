// Answers NTP questions. Its time never goes back, not even from run to run: a game that is started with an earlier date
// learns that this date is wrong.
#pragma once

#include "app/backend/descriptor.h"
#include "app/backend/state_file.h"

#include <atomic>
#include <thread>

namespace backend {

class TimeServer {
public:
    explicit TimeServer(StateFile& state);
    ~TimeServer();
    int listen(int port); // 0 asks for any port; answers the one it got, or 0

private:
    void serve(const std::stop_token& stop);
    int64_t tellTime();

    StateFile& state;
    std::atomic<int64_t> latest = 0; // second since 1970 that it has told
    Descriptor socket;
    std::jthread thread;
};

}
