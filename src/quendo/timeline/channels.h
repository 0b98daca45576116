// The channels of a timeline: sounds, audio events and vibrations at given times. (Callbacks need the animation manager.)
#pragma once

#include "platform/engine/action/action.h"
#include "src/quendo/timeline/sequence.h"

#include <functional>

namespace quendo {

// What a keyframe does when its time comes; null for nothing.
using MomentMaker = std::function<vestra::FiniteTimeAction*(const Value& value)>;

// Delays and moments in a row; null when there is neither.
vestra::FiniteTimeAction* actionForChannel(const KIVSequenceProperty& channel, const MomentMaker& makeMoment);

struct ChannelPlayer {
    KIVSequenceProperty* (KIVSequence::*channel)() const;
    vestra::FiniteTimeAction* (*makeMoment)(const Value& value);
};
extern const std::array<ChannelPlayer, 4> channelPlayers; // in the order in which they start

}
