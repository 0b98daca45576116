// Ends a transfer that takes too long or is wanted no more, whatever it is waiting for.
#pragma once

#include <atomic>
#include <chrono>
#include <mutex>

namespace vestra {

class TransferGuard {
public:
    TransferGuard(double seconds, const std::atomic<bool>* cancelled);
    ~TransferGuard();
    void watch(int socket); // the one in use from now on
    bool isLate() const { return Clock::now() >= end; }

private:
    using Clock = std::chrono::steady_clock; // the network keeps real time

    static void patrol();
    void check();

    const Clock::time_point end;
    const std::atomic<bool>* cancelled;
    std::mutex mutex;
    int socket = -1; // a duplicate: it stays ours until we close it
    bool ended = false;
};

}
