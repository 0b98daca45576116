// A sound bank: what its events do. The file is JSON; sound files lie beside it.
//
//   {"events": [
//     {"name": "Bottle_full", "actions": [{"play": ["full_1.wav", "full_2.wav"], "volume": 0.9}]},
//     {"name": "Step", "actions": [{"play": ["stone.wav"], "switch": "Ground", "cases": {"Sand": ["sand.wav"]}}]},
//     {"name": "Wind", "actions": [{"play": ["wind.ogg"], "loop": true, "once": true,
//       "parameters": [{"name": "Strength", "from": 0, "to": 10, "volume": [0, 1], "pitch": [-2, 2], "initial": 5}]}]},
//     {"name": "Wind_stop", "actions": [{"stop": "Wind", "fade": 500}]},
//     {"name": "muteBGM", "actions": [{"mute": "music"}]}
//   ]}
#pragma once

#include "platform/sound/clip.h"
#include "platform/sound/sound.h"

#include <map>
#include <variant>

namespace sound {

enum class Bus { Effects, Music };

// Moves a sound's volume and pitch while the parameter goes from one value to another.
struct ParameterCurve {
    Id parameter = 0;
    float initial = 0;
    float from = 0, to = 1;
    std::array<float, 2> volume { 1, 1 };
    std::array<float, 2> semitones { 0, 0 };
};

using Clips = std::vector<std::shared_ptr<const Clip>>; // null: a missing file, which is silent

struct Play {
    Clips clips; // one of them, at random
    bool bySwitch = false, byState = false;
    Id group = 0;
    std::map<Id, Clips> cases; // in their place when the group has one of these values
    Bus bus = Bus::Effects;
    float volume = 1;
    bool loop = false;
    bool once = false; // not while the event still sounds
    std::vector<ParameterCurve> curves;
};

struct Stop {
    Id event = 0;
    int fadeMilliseconds = 0;
};

struct Mute {
    Bus bus = Bus::Effects;
    bool mute = false;
};

struct Event {
    std::string name;
    std::vector<std::variant<Play, Stop, Mute>> actions;
};

struct Bank {
    std::map<Id, Event> events;

    static std::shared_ptr<const Bank> load(const std::string& path, std::string& error); // null on an error
};

}
