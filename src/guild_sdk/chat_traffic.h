// What has passed over the newest chat stream of this process. The game never looks at it: a host that also runs the server
// compares it with the server's counts, to learn when each end has taken what the other wrote.
#pragma once

#include <atomic>

namespace GuildSDK {

struct ChatTraffic {
    std::atomic<bool> isLive = false; // from the start until the end has been reported
    std::atomic<bool> isLeaving = false;
    std::atomic<int> written = 0;
    std::atomic<int> read = 0;
};

inline ChatTraffic chatTraffic;

}
