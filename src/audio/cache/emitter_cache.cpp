/*
 * Gives each pair of event and node a game object, so that the sound can be placed where its node
 * is. post registers the object and sends the event, update moves it, and ended runs the end
 * callback and then takes the object away.
 */
#include "src/audio/cache/emitter_cache.h"

#include "platform/engine/scene/director.h"
#include "src/audio/button_wwise.h"

namespace {

// The window's size is read only once, at the first call.
vestra::Size halfWindow()
{
    static const vestra::Size whole = vestra::Director::getInstance()->getWindowSize();
    return { whole.width / 2, whole.height / 2 };
}

// The same event and node give the same ID, which is how post notices a repeat.
sound::ObjectId objectOf(const std::string& eventName, const vestra::Node* node)
{
    constexpr uint64_t golden = 0x9E3779B9;
    uint64_t seed = std::hash<std::string>()(eventName) + golden;
    return seed ^ (std::hash<const void*>()(node) + golden + (seed << 6) + (seed >> 2));
}

}

void EmitterCache::post(const std::string& eventName, vestra::Node* node, std::function<void()> onEnd)
{
    sound::ObjectId object = objectOf(eventName, node);
    if (emitters.contains(object))
        return;
    sound::registerGameObj(object);
    sound::addListener(object, ButtonWwise::listener);
    emitters[object] = { node, std::move(onEnd) };
    auto onNotice = life.guardOnEngineThread([this](const sound::Notice& notice) { ended(notice.object); });
    // When the event is refused all steps are undone, or post would ignore this pair from then on.
    if (!sound::postEvent(eventName, object, sound::EndOfEvent, onNotice)) {
        sound::removeListener(object, ButtonWwise::listener);
        sound::unregisterGameObj(object);
        emitters.erase(object);
    }
}

void EmitterCache::ended(sound::ObjectId object)
{
    auto emitter = emitters.find(object);
    if (emitter == emitters.end())
        return;
    auto stillHere = life.watch();
    // A copy, as the callback may clear the map. The entry is still there while it runs, so
    // posting the same event from the same node inside it does nothing.
    if (auto onEnd = emitter->second.onEnd)
        onEnd();
    if (stillHere.expired() || !emitters.erase(object))
        return; // the callback has reset the sound
    sound::removeListener(object, ButtonWwise::listener);
    sound::unregisterGameObj(object);
}

void EmitterCache::update()
{
    // Without emitters this is skipped, and the window need not be asked for its size yet.
    if (!emitters.empty())
        sound::setHalfWidth(halfWindow().width);
    for (const auto& [object, emitter] : emitters) {
        vestra::Vec2 place = emitter.node->convertToWorldSpaceAR({ 0, 0 });
        sound::Vector position;
        sound::Transform transform;
        QSWorldPosToAkWorldPos({ place.x, place.y, 0 }, position);
        AkWorldPosToAkSoundPos(position, transform);
        sound::setPosition(object, transform);
    }
}

void EmitterCache::clear() { emitters.clear(); }

void EmitterCache::QSWorldPosToAkWorldPos(const vestra::Vec3& world, sound::Vector& position)
{
    // In a window of 1280 by 720 the world point (1280, 360), the middle of the right edge,
    // becomes (640, 0).
    position = { world.x - halfWindow().width, world.y - halfWindow().height, world.z };
}

void EmitterCache::AkWorldPosToAkSoundPos(const sound::Vector& position, sound::Transform& transform)
{
    // Both directions are fixed, so turning a node changes nothing; the position alone varies.
    transform = { { 0, 1, 0 }, { 0, 0, 1 }, position };
}
