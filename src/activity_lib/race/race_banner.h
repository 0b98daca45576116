// A race's banner at the foot of a level: a button to join, or the time that is left and the five best racers.
#pragma once

#include "src/activity_lib/pages/activity_page.h"
#include "src/activity_lib/race/ranking.h"

#include <array>

namespace actlib {

class RaceBanner {
public:
    struct Look {
        const char* file;
        const char* placeFile;
        const char* anchorPrefix; // Before the number with which the scene reports a place. Number 5 shows the leader.
        float refreshDelay; // After the start button.
    };

    RaceBanner(ALBaseRuntime& runtime, const Look& look) : runtime(runtime), look(look) { }
    ~RaceBanner() { clear(); }

    void show(vestra::Node* parent); // Or refreshes it.
    void clear();

private:
    static constexpr int placeCount = 5;

    struct Place {
        vestra::Weak<vestra::Node> anchor;
        ScriptScene scene;
    };

    void load(vestra::Node* parent);
    void updateView();
    void fillPlace(Place& place, const Racer& racer, int rank);
    void startRound();

    ALBaseRuntime& runtime;
    const Look look;
    ScriptScene scene;
    std::array<Place, placeCount> places; // The leader's first.
};

}
