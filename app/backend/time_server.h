// Answers NTP questions with the seconds of os::clock.
#pragma once

#include "app/backend/descriptor.h"

#include <thread>

namespace backend {

class TimeServer {
public:
    ~TimeServer();
    int listen(int port); // 0 asks for any port; answers the one it got, or 0

private:
    void serve(const std::stop_token& stop) const;

    Descriptor socket;
    std::jthread thread;
};

}
