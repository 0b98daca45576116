#include "platform/engine/net/transfer_guard.h"

#include <condition_variable>
#include <set>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace vestra {

namespace {

constexpr auto round = std::chrono::milliseconds(100);

struct Watched {
    std::mutex mutex;
    std::condition_variable filled;
    std::set<TransferGuard*> guards;
};

Watched& watched()
{
    static auto* instance = new Watched; // transfers may run while the process ends
    return *instance;
}

}

TransferGuard::TransferGuard(double seconds, const std::atomic<bool>* cancelled)
    : end(Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds)))
    , cancelled(cancelled)
{
    static const bool patrolling = (std::thread(patrol).detach(), true);
    (void)patrolling;
    std::lock_guard lock(watched().mutex);
    watched().guards.insert(this);
    watched().filled.notify_one();
}

TransferGuard::~TransferGuard()
{
    {
        std::lock_guard lock(watched().mutex);
        watched().guards.erase(this);
    }
    if (socket >= 0)
        close(socket);
}

void TransferGuard::watch(int newSocket)
{
    std::lock_guard lock(mutex);
    if (socket >= 0)
        close(socket);
    socket = dup(newSocket);
    if (ended)
        shutdown(socket, SHUT_RDWR);
}

void TransferGuard::patrol()
{
    std::unique_lock lock(watched().mutex);
    for (;;) {
        watched().filled.wait(lock, [] { return !watched().guards.empty(); });
        for (TransferGuard* guard : watched().guards)
            guard->check();
        lock.unlock();
        std::this_thread::sleep_for(round);
        lock.lock();
    }
}

void TransferGuard::check()
{
    std::lock_guard lock(mutex);
    if (ended || (!isLate() && !(cancelled && *cancelled)))
        return;
    ended = true;
    if (socket >= 0)
        shutdown(socket, SHUT_RDWR); // wakes whoever waits for it
}

}
