/*
 * Keeps the running instances of each posted event with their end callbacks. Running a callback
 * does not remove the instance: the caller has to call removePlayInfoOfEvent as well.
 */
#include "src/audio/cache/event_cache.h"

void EventCache::addPlayInfoOfEvent(uint32_t eventID, uint32_t playingID, RWPlayInfo info)
{
    events[eventID].try_emplace(playingID, std::move(info));
}

int EventCache::removePlayInfoOfEvent(uint32_t eventID, uint32_t playingID)
{
    auto event = events.find(eventID);
    if (event == events.end())
        return 0;
    event->second.erase(playingID);
    // The event goes with its last instance, because isPlaying only asks whether the event has an
    // entry.
    if (event->second.empty())
        events.erase(event);
    return 1;
}

int EventCache::excuteEndOfEventCallback(uint32_t eventID, uint32_t playingID)
{
    auto event = events.find(eventID);
    if (event == events.end() || !event->second.contains(playingID))
        return 0;
    if (auto onEnd = event->second[playingID].onEnd) // a copy: it may change this cache
        onEnd();
    return 1;
}

std::vector<uint32_t> EventCache::getPlayIDsByEvent(uint32_t eventID) const
{
    // A copy of the IDs, so the caller may remove instances while walking through them.
    std::vector<uint32_t> ids;
    if (auto event = events.find(eventID); event != events.end()) {
        for (const auto& [playingID, info] : event->second)
            ids.push_back(playingID);
    }
    return ids;
}

std::vector<uint32_t> EventCache::getEvents() const
{
    std::vector<uint32_t> ids;
    for (const auto& [eventID, instances] : events)
        ids.push_back(eventID);
    return ids;
}
