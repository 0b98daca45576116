// One event of the cloud log: its number, and a JSON object whose members are all texts.
#pragma once

#include "src/tarvik_sdk/analytics/event_types.h"

#include <cstdint>
#include <set>
#include <vector>

namespace kivlog {

struct KivLogEvent {
    static KivLogEvent makeEvent(uint32_t number, const std::string& name, const kivAnalytics::TextProperties& parameters);
    static KivLogEvent makeEventFromFirebase(
        uint32_t number, const std::string& name, const kivAnalytics::Properties& parameters);

    // The stored form is the number, "|" and the document. A damaged one gives an event without a document.
    static KivLogEvent makeEventFromString(const std::string& stored);
    static uint32_t numberOf(const std::string& stored);
    std::string toString() const { return std::to_string(number) + "|" + document; }

    std::string toEntry() const; // as an upload lists it

    uint32_t number = 0;
    std::string document; // compact, with its members in the order in which they were added
};

using Events = std::vector<KivLogEvent>;
using EventNumbers = std::set<uint32_t>;

EventNumbers numbersOf(const Events& events);

}
