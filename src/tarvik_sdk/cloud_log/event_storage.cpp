/*
 * Keeps events as text lines in two lists, the waiting ones and those handed out for an upload,
 * and moves them between the two by event number. Ordinary reads and writes run as pool tasks,
 * while a pause and a confirmation work directly on the calling thread, so the list operations
 * take one mutex. The tasks share ownership of the lists and may outlive the storage; after
 * close() they find no store and change nothing.
 */
#include "src/tarvik_sdk/cloud_log/event_storage.h"

#include "platform/engine/action/task_pool.h"
#include "platform/store/store.h"

#include <algorithm>
#include <mutex>
#include <utility>

namespace kivlog {

namespace {

constexpr char waitingKey[] = "KivGoogleLogEventsV2";
constexpr char handedOutKey[] = "KivGoogleLogEventsV2_inFlight";
constexpr char eventCountKey[] = "kiv_google_log_count";
constexpr char uploadCountKey[] = "kiv_google_send_count";
constexpr size_t mostStoredEvents = 400;

using StoredLines = std::vector<std::string>;

// A damaged line still gives an event, without a document but with the number by which it can be
// confirmed and removed.
Events eventsOf(const StoredLines& lines)
{
    Events events;
    for (const std::string& line : lines)
        events.push_back(KivLogEvent::makeEventFromString(line));
    return events;
}

StoredLines without(StoredLines lines, const EventNumbers& numbers)
{
    std::erase_if(lines, [&](const std::string& line) { return numbers.contains(KivLogEvent::numberOf(line)); });
    return lines;
}

}

// An event is always written to its new list before it leaves the old one.
class KivEventStorage::Lists {
public:
    explicit Lists(const std::string& folder) : store(kv::open("kiv.tarvik.log", folder))
    {
        // The object is not shared with any task yet, so the constructor takes no lock.
        const StoredLines waiting = read(waitingKey);
        StoredLines all = read(handedOutKey);
        if (all.empty())
            return;
        // A kill between two writes can leave a line in both lists. With 5, 6 handed out and 6, 7
        // waiting, the result is 5, 6, 7. The handed-out lines go in front because write() cuts
        // from the front when there are too many.
        std::erase_if(all, [&](const std::string& line) { return std::ranges::count(waiting, line) > 0; });
        all.insert(all.end(), waiting.begin(), waiting.end());
        if (write(waitingKey, all))
            write(handedOutKey, {});
    }

    // Gives the older events that are still kept. Events that a pause has stored come again when their upload is refused; they
    // take the place of their earlier lines.
    StoredLines append(const Events& events)
    {
        const std::lock_guard lock(mutex);
        const EventNumbers numbers = numbersOf(events);
        StoredLines waiting = without(read(waitingKey), numbers);
        for (const KivLogEvent& event : events)
            waiting.push_back(event.toString());
        if (write(waitingKey, waiting))
            write(handedOutKey, without(read(handedOutKey), numbers));
        // The result must match what write() has kept. With 390 older lines and 20 new events, 410
        // lines shrink to 400, so the first 10 are skipped and 380 older ones are returned. When
        // the events alone fill the limit, none are.
        const size_t kept = std::min(waiting.size(), mostStoredEvents);
        return events.size() < kept ? StoredLines(waiting.end() - kept, waiting.end() - events.size()) : StoredLines();
    }

    // Returns only the lines that were waiting, since the earlier ones have been handed out
    // before. With 5, 6 handed out and 7, 8 waiting, confirming 5, 6 leaves 7, 8 as the handed-out
    // list, empties the waiting one and returns 7, 8.
    StoredLines handOut(const EventNumbers& confirmed)
    {
        const std::lock_guard lock(mutex);
        const StoredLines waiting = without(read(waitingKey), confirmed);
        StoredLines handedOut = without(read(handedOutKey), confirmed);
        handedOut.insert(handedOut.end(), waiting.begin(), waiting.end());
        if (write(handedOutKey, handedOut))
            write(waitingKey, {});
        return waiting;
    }

    void forget(const EventNumbers& confirmed)
    {
        const std::lock_guard lock(mutex);
        for (const char* key : { waitingKey, handedOutKey }) {
            const StoredLines lines = read(key);
            // Writes a list only if it has lost a line. After close() both lists read as empty, so
            // nothing is written.
            if (StoredLines rest = without(lines, confirmed); rest.size() < lines.size())
                write(key, rest);
        }
    }

    void storeCount(uint32_t events)
    {
        const std::lock_guard lock(mutex);
        // A pause stores the newest count directly while older tasks may still wait. If it has
        // stored 57, a late task with 55 must not set the counter back, or numbers would be given
        // out twice.
        if (store && events > storedCount)
            store->set(eventCountKey, storedCount = events);
    }

    void close()
    {
        const std::lock_guard lock(mutex);
        // The lock lets a running operation finish before the store goes away.
        std::exchange(store, nullptr)->close();
    }

    kv::Store* store; // null once it is closed

private:
    StoredLines read(const char* key) const
    {
        StoredLines lines;
        if (store)
            store->getVector(key, lines);
        return lines;
    }

    bool write(const char* key, const StoredLines& lines)
    {
        if (!store)
            return false;
        // Keeps the end of the list, where the newest events are. An empty list removes the key
        // instead and counts as written, so callers may go on to clear the other list.
        if (!lines.empty())
            return store->set(key, StoredLines(lines.end() - std::min(lines.size(), mostStoredEvents), lines.end()));
        store->removeValueForKey(key);
        return true;
    }

    std::mutex mutex;
    uint32_t storedCount = 0;
};

KivEventStorage::KivEventStorage(const std::string& folder)
    : lists(std::make_shared<Lists>(folder))
    , eventCount(lists->store->getUInt32(eventCountKey))
    , uploadCount(lists->store->getInt32(uploadCountKey))
{
}

KivEventStorage::~KivEventStorage()
{
    // Must come before close(), after which the count would be ignored.
    lists->storeCount(eventCount);
    lists->close();
}

void KivEventStorage::persist(Events events)
{
    if (!events.empty())
        vestra::TaskPool::enqueue(
            vestra::TaskPool::Others, [lists = lists, events = std::move(events)] { lists->append(events); });
}

void KivEventStorage::readFromFile(EventNumbers confirmed, Completion completion)
{
    // Carries the result from the task to the completion, which share it.
    const auto read = std::make_shared<Events>();
    vestra::TaskPool::enqueue(
        vestra::TaskPool::Others,
        [lists = lists, read, confirmed = std::move(confirmed)] { *read = eventsOf(lists->handOut(confirmed)); },
        [read, completion = std::move(completion)] { completion(std::move(*read)); });
}

std::function<void()> KivEventStorage::confirmation(EventNumbers confirmed) const
{
    return [lists = lists, confirmed = std::move(confirmed)] { lists->forget(confirmed); };
}

void KivEventStorage::onPausePersistAndRead(Events& events)
{
    // Tasks that carry a count may not run before the application ends, so the newest one is
    // stored here.
    lists->storeCount(eventCount);
    const Events older = eventsOf(lists->append(events));
    events.insert(events.begin(), older.begin(), older.end());
}

uint32_t KivEventStorage::nextEventNumber()
{
    // Each write reads through the lists beside the number, which takes long while hundreds of events wait.
    vestra::TaskPool::enqueue(vestra::TaskPool::Others, [lists = lists, count = ++eventCount] { lists->storeCount(count); });
    return eventCount;
}

int KivEventStorage::nextUploadNumber()
{
    lists->store->set(uploadCountKey, ++uploadCount);
    return uploadCount;
}

}
