/*
 * Lets errands of different threads run one after another while ordering is on. A new errand waits
 * until every open one is held by its own thread, then adds an entry to the list that stays until
 * its ticket goes. One mutex guards the list, the patience and the overdue flag. Once patience has
 * run out, waits hold nobody back until setOrdered is called again.
 */
#include "platform/base/errand.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>

namespace os {

namespace {

struct OpenErrands {
    std::atomic<bool> ordered = false;
    std::mutex mutex;
    std::condition_variable changed;
    std::list<std::thread::id> holders; // one for each errand; no thread until it is adopted
    std::chrono::microseconds patience {};
    bool overdue = false;

    // In short rounds, so that a pause of the whole process costs no more than one of them.
    void awaitOthers(std::unique_lock<std::mutex>& lock)
    {
        constexpr int rounds = 100;
        const auto isOurs = [](std::thread::id holder) { return holder == std::this_thread::get_id(); };
        for (int round = 0; round < rounds; ++round) {
            if (changed.wait_for(lock, patience / rounds, [&] { return overdue || std::ranges::all_of(holders, isOurs); }))
                return;
        }
        // Later waits return at once, so a stuck errand does not cost the full patience each time.
        overdue = true;
    }
};

// Never destroyed: errands may end while the process does.
OpenErrands& openErrands()
{
    static auto* instance = new OpenErrands;
    return *instance;
}

}

struct Errand::Ticket {
    std::list<std::thread::id>::iterator holder;

    Ticket()
    {
        OpenErrands& open = openErrands();
        std::unique_lock lock(open.mutex);
        open.awaitOthers(lock);
        // The entry starts with the id of no thread, so it holds back even its maker until adopt()
        // is called.
        holder = open.holders.emplace(open.holders.end());
    }

    ~Ticket()
    {
        OpenErrands& open = openErrands();
        std::lock_guard lock(open.mutex);
        open.holders.erase(holder);
        open.changed.notify_all();
    }
};

Errand::Errand() : ticket(openErrands().ordered ? std::make_shared<Ticket>() : nullptr) { }

void Errand::adopt() const
{
    if (!ticket)
        return;
    // No notify is needed: the only thread this could let through is the calling one, which is not
    // waiting.
    std::lock_guard lock(openErrands().mutex);
    *ticket->holder = std::this_thread::get_id();
}

void Errand::setOrdered(bool ordered, std::chrono::milliseconds patience)
{
    OpenErrands& open = openErrands();
    std::lock_guard lock(open.mutex);
    open.ordered = ordered;
    open.patience = patience;
    open.overdue = false;
}

bool Errand::isOrdered() { return openErrands().ordered; }

bool Errand::awaitAll()
{
    OpenErrands& open = openErrands();
    std::unique_lock lock(open.mutex);
    open.awaitOthers(lock);
    // Errands held by the calling thread are not waited for. False means that patience ran out,
    // now or earlier since setOrdered.
    return !open.overdue;
}

}
