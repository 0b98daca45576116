// A scene file's timelines as they are played: values converted, pictures found.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/ref.h"
#include "platform/engine/object/value.h"

#include <array>
#include <string>
#include <vector>

namespace quendo {

using vestra::Ref;
using vestra::RefPtr;
using vestra::Value;
using vestra::Vec2;

// The value of a property at one moment, and how it goes on from there.
class KIVKeyframe : public Ref {
public:
    const Value& getValue() const { return value; }
    void setValue(const Value& newValue) { value = newValue; }
    Ref* getObject() const { return object; } // the sprite frame that a picture's keyframe names
    void setObject(Ref* newObject) { object = newObject; }
    float getTime() const { return time; } // seconds from the start of the timeline
    void setTime(float seconds) { time = seconds; }
    int getEasingType() const { return easingType; }
    void setEasingType(int code) { easingType = code; }
    const std::array<float, 4>& getEasingOpt() const { return easingOptions; }
    void setEasingOpt(const std::array<float, 4>& options) { easingOptions = options; }
    const std::vector<Vec2>& getEqualPoints() const { return equalPoints; } // of a curved way to the next keyframe
    void setEqualPoints(std::vector<Vec2> points) { equalPoints = std::move(points); }

private:
    Value value;
    RefPtr<Ref> object;
    float time = 0;
    int easingType = 0;
    std::array<float, 4> easingOptions {};
    std::vector<Vec2> equalPoints;
};

// A track: one property of a node, or a channel of the whole timeline (then without a name).
class KIVSequenceProperty : public Ref {
public:
    const std::string& getName() const { return name; }
    void setName(const std::string& newName) { name = newName; }
    int getType() const { return type; }
    void setType(int code) { type = code; }
    vestra::RefVector<KIVKeyframe>& getKeyframes() { return keyframes; }
    const vestra::RefVector<KIVKeyframe>& getKeyframes() const { return keyframes; }

private:
    std::string name;
    int type = 0;
    vestra::RefVector<KIVKeyframe> keyframes;
};

class KIVSequence : public Ref {
public:
    static constexpr int none = -1;

    float getDuration() const { return duration; }
    void setDuration(float seconds) { duration = seconds; }
    const std::string& getName() const { return name; }
    void setName(const std::string& newName) { name = newName; }
    int getSequenceId() const { return sequenceId; }
    void setSequenceId(int id) { sequenceId = id; }
    int getChainedSequenceId() const { return chainedSequenceId; } // run after this one; -1: none
    void setChainedSequenceId(int id) { chainedSequenceId = id; }

    KIVSequenceProperty* getCallbackChannel() const { return callbacks; }
    void setCallbackChannel(KIVSequenceProperty* channel) { callbacks = channel; }
    KIVSequenceProperty* getSoundChannel() const { return sounds; }
    void setSoundChannel(KIVSequenceProperty* channel) { sounds = channel; }
    KIVSequenceProperty* getWiseChannel() const { return audioEvents; }
    void setWiseChannel(KIVSequenceProperty* channel) { audioEvents = channel; }
    KIVSequenceProperty* getShakeChannel() const { return vibrations; }
    void setShakeChannel(KIVSequenceProperty* channel) { vibrations = channel; }
    KIVSequenceProperty* getShake2Channel() const { return vibrationSequences; }
    void setShake2Channel(KIVSequenceProperty* channel) { vibrationSequences = channel; }

private:
    float duration = 0;
    std::string name;
    int sequenceId = 0;
    int chainedSequenceId = 0;
    RefPtr<KIVSequenceProperty> callbacks, sounds, audioEvents, vibrations, vibrationSequences;
};

}
