// Marks work that is on its way on another thread, so that a scripted run can wait for it and repeats exactly.
//
// Take an errand before handing the work over, and let it go once the result is queued for the engine thread:
//
//     std::thread([errand = os::Errand()] { runOnEngineThread(…); }).detach();
//
// While errands are ordered, taking one waits until the others have ended; so take it without a lock that they need, and
// end it before any long sleep. In normal play an errand does nothing.
#pragma once

#include <chrono>
#include <memory>

namespace os {

class Errand {
public:
    Errand(); // Copies share the errand, which ends with the last of them.

    // The working thread calls this if it may take further errands; it then does not wait for its own.
    void adopt() const;
    void end() { ticket = nullptr; }

    // --- For the host -----------------------------------------------------------------------------------------------
    // Once a wait has taken longer than `patience`, nobody waits any more and awaitAll() stays false.
    static void setOrdered(bool ordered, std::chrono::milliseconds patience = std::chrono::seconds(10));
    static bool isOrdered(); // The game's time then stands still while an errand is on its way.
    static bool awaitAll();

private:
    struct Ticket;
    std::shared_ptr<Ticket> ticket;
};

}
