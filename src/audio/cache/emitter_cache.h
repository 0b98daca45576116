// Events that sound from a node and follow it.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/node.h"
#include "platform/sound/sound.h"

#include <functional>
#include <map>

struct RWEmitterInfo {
    vestra::RefPtr<vestra::Node> node;
    std::function<void()> onEnd; // may be empty
};

class EmitterCache {
public:
    explicit EmitterCache(const vestra::Lifetime& life) : life(life) { }

    // Nothing happens when the event sounds from the node already, or the sound engine refuses.
    void post(const std::string& eventName, vestra::Node* node, std::function<void()> onEnd);
    void update(); // once a frame: where the nodes are
    void clear(); // end callbacks are dropped

    // Into the sound engine's space: the origin is the middle of the window.
    static void QSWorldPosToAkWorldPos(const vestra::Vec3& world, sound::Vector& position);
    static void AkWorldPosToAkSoundPos(const sound::Vector& position, sound::Transform& transform);

private:
    void ended(sound::ObjectId object);

    const vestra::Lifetime& life;
    std::map<sound::ObjectId, RWEmitterInfo> emitters;
};
