/*
 * Animates what only certain classes have: the enabled state of controls, the index of frame
 * sprites, the outline of clipping polygons, videos, and the paired values of particle systems.
 * Gradual changes run as tweens, while switches and videos wait for the keyframe's time. An action
 * may be built before its node is known, so the class is checked when the action runs, and a node
 * of another class is left as it is. The particle rows are generated from particlePairs at compile
 * time.
 */
#include "platform/engine/widget/control.h"
#include "src/engine_ext/frame_action_sprite.h"
#include "src/engine_ext/polygon_clipping_node.h"
#include "src/engine_ext/video/media_player.h"
#include "src/engine_ext/wqzqs_particle_system.h"
#include "src/quendo/timeline/particle_pairs.h"
#include "src/quendo/timeline/properties/animated_property.h"
#include "src/quendo/timeline/property_tween.h"

#include <algorithm>
#include <typeinfo>

using namespace vestra;

namespace quendo {

using Setting = AnimatedProperty::Setting;
using Step = AnimatedProperty::Step;

namespace {

// --- Controls, frame-index sprites, videos ----------------------------------------------------------------------------

void setEnabled(Control& control, const Value& value, Ref*) { control.setEnabled(value.asBool()); }

// Both ends come from the keyframes, not from the sprite. The index is cut to a whole number: from
// 2 to 5, half way gives 3.5 and so frame 3, and frame 5 appears only at the very end. Counting
// down, the first frame is left as soon as t is above 0.
ActionInterval* runThroughFrames(const Step& s)
{
    const int from = s.from.getValue().asByte(), to = s.to.getValue().asByte();
    return NodeTween::create(s.duration, [from, to](Node& node, float t) {
        if (auto* sprite = dynamic_cast<VYQFrameActionSprite*>(&node))
            sprite->setFrameIndex(static_cast<int>(onTheWay(static_cast<float>(from), static_cast<float>(to - from), t)));
    });
}

// The list holds file name, keep-ratio flag and loop flag, in this order; at() makes a shorter one
// fail instead of reading past its end.
void loadVideo(MediaPlayer& player, const Value& value)
{
    const ValueVector& config = value.asValueVector();
    player.setFileName(config.at(0).asString());
    player.setKeepAspectRatioEnabled(config.at(1).asBool());
    player.setLooping(config.at(2).asBool());
}

ActionInterval* playVideo(const Step& s)
{
    const Value& value = s.to.getValue();
    // Checked while the action is built, so that a list that is too short fails here and not
    // later, in the middle of playing.
    static_cast<void>(value.asValueVector().at(2)); // complete
    // The value is captured as a copy, since the step's keyframe is only a reference for this
    // call. Unlike the row's set, which just loads, this also starts the video.
    return later(s, [value](Node* node) {
        if (auto* player = dynamic_cast<MediaPlayer*>(node)) {
            loadVideo(*player, value);
            player->play();
        }
    });
}

// --- Polygons ---------------------------------------------------------------------------------------------------------

std::vector<Vec2> verticesOf(const Value& value)
{
    std::vector<Vec2> vertices;
    // A vertex with fewer than two numbers fails here, where pointOf would turn it into (0, 0).
    for (const Value& vertex : value.asValueVector())
        vertices.push_back({ vertex.asValueVector().at(0).asFloat(), vertex.asValueVector().at(1).asFloat() });
    return vertices;
}

// The number of vertices stays that of the earlier keyframe. From 4 to 3, the fourth stays where
// it is; from 4 to 5, the fifth is not shown by this action.
ActionInterval* morph(const Step& s)
{
    const std::vector<Vec2> from = verticesOf(s.from.getValue()), to = verticesOf(s.to.getValue());
    std::vector<Vec2> differences(from.size()); // those without a counterpart stay
    for (size_t i = 0; i < std::min(from.size(), to.size()); ++i)
        differences[i] = to[i] - from[i];
    return NodeTween::create(s.duration, [from, differences](Node& node, float t) {
        // Only this exact class is morphed, not classes derived from it, though the row's set
        // accepts those too. The check also makes the static_cast below valid.
        if (typeid(node) != typeid(PolygonClippingNode))
            return;
        std::vector<Vec2> vertices;
        for (size_t i = 0; i < from.size(); ++i)
            vertices.push_back(onTheWay(from[i], differences[i], t));
        constexpr bool close = false, reverse = false;
        static_cast<PolygonClippingNode&>(node).setPolygonVerts(vertices, close, reverse);
    });
}

// --- Particles --------------------------------------------------------------------------------------------------------

template <size_t index> constexpr AnimatedProperty particleAnimation()
{
    // The index is a template argument, so the lambdas can name their row of particlePairs without
    // capturing it, as plain function pointers require.
    return { particlePairs[index].name,
        [](const Setting& s) {
            if (auto* system = dynamic_cast<WQZQSParticleSystem*>(&s.node))
                particlePairs[index].write(*system, pointOf(s.value));
        },
        [](const Step& s) -> ActionInterval* {
            return PropertyTween<Vec2>::create(
                s.duration, pointOf(s.to.getValue()),
                [](Node& node) {
                    auto* system = dynamic_cast<WQZQSParticleSystem*>(&node);
                    // On a node of another class the tween starts from zero, and its writes do
                    // nothing.
                    return system ? particlePairs[index].read(*system) : Vec2();
                },
                [](Node& node, const Vec2& value) {
                    if (auto* system = dynamic_cast<WQZQSParticleSystem*>(&node))
                        particlePairs[index].write(*system, value);
                });
        } };
}

// Expands to one row for each index, in the order of particlePairs; a pair added there becomes an
// animated property without a change here.
template <size_t... index> constexpr auto particleAnimations(std::index_sequence<index...>)
{
    return std::array { particleAnimation<index>()... };
}

// Kept at namespace scope because particleAnimations returns a span onto it.
constexpr auto particleRows = particleAnimations(std::make_index_sequence<std::size(particlePairs)>());

}

std::span<const AnimatedProperty> particleAnimations() { return particleRows; }

std::span<const AnimatedProperty> specialAnimations()
{
    static constexpr AnimatedProperty rows[] = {
        moment<Control, setEnabled>("enabled"),
        { "frameIndex",
            [](const Setting& s) {
                if (auto* sprite = dynamic_cast<VYQFrameActionSprite*>(&s.node))
                    sprite->setFrameIndex(s.value.asByte());
            },
            runThroughFrames },
        { "polygonVerts",
            [](const Setting& s) {
                if (auto* node = dynamic_cast<PolygonClippingNode*>(&s.node))
                    node->setPolygonVerts(verticesOf(s.value));
            },
            morph },
        { "videoConfig",
            [](const Setting& s) {
                if (auto* player = dynamic_cast<MediaPlayer*>(&s.node))
                    loadVideo(*player, s.value);
            },
            playVideo },
    };
    return rows;
}

}
