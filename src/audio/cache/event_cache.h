// The posted events that have not been reported ended.
#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

struct RWPlayInfo {
    std::function<void()> onEnd; // may be empty
};

using RWEventCacheItem = std::unordered_map<uint32_t, RWPlayInfo>; // by playing ID

class EventCache {
public:
    void addPlayInfoOfEvent(uint32_t eventID, uint32_t playingID, RWPlayInfo info); // the first entry of an ID stays
    int removePlayInfoOfEvent(uint32_t eventID, uint32_t playingID); // 1 when the event was known
    int excuteEndOfEventCallback(uint32_t eventID, uint32_t playingID); // 1 when the instance was known
    std::vector<uint32_t> getPlayIDsByEvent(uint32_t eventID) const;
    std::vector<uint32_t> getEvents() const;
    bool isPlaying(uint32_t eventID) const { return events.contains(eventID); }
    void clear() { events.clear(); }

private:
    std::unordered_map<uint32_t, RWEventCacheItem> events;
};
