/*
 * Teaches the scene-file reader the node classes and animated properties that house ads need
 * beyond the engine's own. Each property gets a function that turns the span between two keyframes
 * into an action, and the action checks the class of its node whenever it runs. BuilderView calls
 * houseAdFactories for each file it reads and adds the class of the root node to the result.
 */
#include "src/tarvik_sdk/ads/house/builder_view.h"

#include "platform/engine/builder/property_actions.h"
#include "src/engine_ext/control/node_button.h"
#include "src/engine_ext/frame_action_sprite.h"
#include "src/engine_ext/wqzqs_particle_system.h"
#include "src/quendo/timeline/particle_pairs.h"
#include "src/quendo/timeline/property_tween.h"

namespace ad {

namespace builder = vestra::builder;

namespace {

// The animation starts at the first keyframe's frame, not at the one that the sprite shows.
vestra::ActionInterval* frameIndexAction(const builder::Span& span)
{
    // The cast cuts off the fraction: from frame 2 to frame 6, t = 0.5 gives frame 4, and t = 0.9
    // gives 5.6 and so frame 5. The last frame appears only when t reaches 1.
    const float from = builder::byteOf(span.from), difference = builder::byteOf(span.to) - from;
    return quendo::NodeTween::create(span.duration, [=](vestra::Node& node, float t) {
        if (auto* sprite = dynamic_cast<VYQFrameActionSprite*>(&node))
            sprite->setFrameIndex(static_cast<int>(from + difference * t));
    });
}

vestra::ActionInterval* framePrefixAction(const builder::Span& span)
{
    // The prefix is copied into the action, which runs after this function has returned. It does
    // not depend on the progress, so the end keyframe's prefix holds from the first step of the
    // span.
    return quendo::NodeTween::create(span.duration, [prefix = span.to.string_value()](vestra::Node& node, float) {
        if (auto* sprite = dynamic_cast<VYQFrameActionSprite*>(&node))
            sprite->setFrameNamePrefix(prefix);
    });
}

// The animation starts at the particle system's current value, not at that of the first keyframe.
template <size_t index> vestra::ActionInterval* particleAction(const builder::Span& span)
{
    // The pair's index is a template argument, so neither function has to capture it. On a node
    // that is no particle system, reading gives a zero vector and writing does nothing.
    const auto read = [](vestra::Node& node) {
        const auto* system = dynamic_cast<vestra::ParticleNode*>(&node);
        return system ? quendo::particlePairs[index].read(*system) : vestra::Vec2();
    };
    const auto write = [](vestra::Node& node, const vestra::Vec2& value) {
        if (auto* system = dynamic_cast<vestra::ParticleNode*>(&node))
            quendo::particlePairs[index].write(*system, value);
    };
    return quendo::PropertyTween<vestra::Vec2>::create(span.duration, builder::pointOf(span.to), read, write);
}

// Expands to one registration for each index, so a new entry in particlePairs is animated without
// a change here.
template <size_t... index> void addParticleActions(std::index_sequence<index...>)
{
    (builder::addPropertyAction(quendo::particlePairs[index].name, particleAction<index>), ...);
}

}

builder::NodeFactories houseAdFactories()
{
    using builder::NodeFactory, builder::NodeFactories;
    builder::addPropertyAction("frameIndex", frameIndexAction);
    builder::addPropertyAction("frameNamePrefix", framePrefixAction);
    addParticleActions(std::make_index_sequence<std::size(quendo::particlePairs)>());
    // Scene files ask for a class by this name, so it has to match the name stored in them.
    NodeFactories::addDefaultFactory("VYQFrameActionSprite", NodeFactory::of<VYQFrameActionSprite>());
    NodeFactories::addDefaultFactory("EXControlButton", NodeFactory::of<EXControlButton>());
    NodeFactories::addDefaultFactory("WQZQSParticleSystemQuad", NodeFactory([] { return WQZQSParticleSystemQuad::create(); }));
    return NodeFactories::create();
}

}
