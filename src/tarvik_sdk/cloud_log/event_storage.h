// The newest 400 events that wait for an upload, and the cloud log's two counters, in a key-value store of their own.
//
// Events that a read has handed out stay in a second list until they are confirmed or stored again. The next start puts
// them back, so a kill during an upload loses none.
#pragma once

#include "src/tarvik_sdk/cloud_log/log_event.h"

#include <functional>
#include <memory>

namespace kivlog {

class KivEventStorage {
public:
    using Completion = std::function<void(Events)>; // runs on the engine thread

    explicit KivEventStorage(const std::string& folder);
    ~KivEventStorage();

    // These two work on another thread, in the order of the calls.
    void persist(Events events);
    void readFromFile(EventNumbers confirmed, Completion completion); // forgets the confirmed events and hands out the rest

    // Forgets the confirmed events at once. Any thread may call it, and even after the storage has gone.
    std::function<void()> confirmation(EventNumbers confirmed) const;

    // Stores the events before it returns, and puts the older stored ones in front of them.
    void onPausePersistAndRead(Events& events);

    uint32_t nextEventNumber();
    int nextUploadNumber();

private:
    class Lists;

    std::shared_ptr<Lists> lists; // shared with the work that is still waiting
    uint32_t eventCount;
    int uploadCount;
};

}
