// What the audio manager's operations take and give.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct RWReturn {
    enum Code {
        NothingDone = 0,
        PostedWithForce = 1,
        StillPlaying = 2, // not posted
        Posted = 3,
        VolumeSet = 14,
        VolumeNotSet = 15,
    };

    bool posted = false; // the event exists; the code tells whether it sounds
    int code = NothingDone;
    uint32_t eventID = 0;
    uint32_t playingID = 0; // 0: refused by the sound engine
    std::string errors, warnings;
};

// A game parameter handed along with an event.
struct RWQuendoParam {
    std::string name;
    float value = 0;
    float lowerBound = 0, upperBound = 100;
};

// The events of a bank with their parameters.
struct RWQuendoInfo {
    struct Event {
        std::string name;
        std::vector<RWQuendoParam> parameters;
    };
    std::vector<Event> events;
    std::string errors, warnings;
};

// What went wrong, a line each, until an operation hands it out.
struct RWLogs {
    std::string errors, warnings;

    void error(const std::string& message) { errors += message + "\n"; }
    void warn(const std::string& message) { warnings += message + "\n"; }
    void clear() { errors.clear(), warnings.clear(); }

    template <typename Result> void moveTo(Result& result)
    {
        result.errors = errors;
        result.warnings = warnings;
        clear();
    }
};
