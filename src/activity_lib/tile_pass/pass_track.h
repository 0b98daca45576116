// Where a number of keys puts the player on the track of the tile pass. Everything that the pass shows is drawn from this.
#pragma once

#include <vector>

namespace actlib {

struct TrackPosition {
    int step = 1; // The one that is being filled, counted from 1. Beyond the last step, each number is one fill of the safe.
    int keys = 0; // Inside that step.

    bool operator==(const TrackPosition&) const = default;
};

// The part of one step that new keys fill.
struct TrackStretch {
    int step = 1, from = 0, to = 0, need = 0;

    bool isCompleted() const { return to >= need; }
    bool operator==(const TrackStretch&) const = default;
};

struct SteelSafe {
    int capacity = 0, keysPerFill = 0, coinsPerFill = 0;

    bool exists() const { return capacity > 0 && keysPerFill > 0; }
};

struct PassTrack {
    std::vector<int> keysPerStep;
    SteelSafe safe;

    int steps() const { return static_cast<int>(keysPerStep.size()); }
    int needOf(int step) const;
    TrackPosition positionOf(int collectedKeys) const;
    int filledSteps(int collectedKeys) const; // Without the fills of the safe.
    std::vector<TrackStretch> stretchesBetween(TrackPosition from, TrackPosition to) const;
    int coinsEarned(int fromStep, int toStep) const; // For the safe. Arriving at it counts as one fill.
};

float percentOf(int value, int whole); // 100 when the whole is nothing.

}
