// One row of the table of animated properties, and what rows are made of.
#pragma once

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/node.h"
#include "src/quendo/timeline/animation_manager.h"

#include <span>
#include <string>

namespace quendo {

struct AnimatedProperty {
    struct Setting {
        KIVAnimationManager& manager;
        Node& node;
        const std::string& name;
        const Value& value;
        Ref* object; // the sprite frame of a picture
    };
    struct Step {
        KIVAnimationManager& manager;
        Node* node; // null in an animation that belongs to no node yet
        const std::string& name;
        const KIVKeyframe& from;
        const KIVKeyframe& to;
        float duration;
    };

    const char* name; // "opacity_" stands for all that begin so
    void (*set)(const Setting& setting); // as on a first frame
    ActionInterval* (*go)(const Step& step); // from one keyframe to the next
};

// The engine's nodes, texts, and what is special about single classes.
std::span<const AnimatedProperty> nodeAnimations();
std::span<const AnimatedProperty> textAnimations();
std::span<const AnimatedProperty> specialAnimations();
std::span<const AnimatedProperty> particleAnimations();
std::span<const AnimatedProperty> skeletonAnimations();
std::span<const std::span<const AnimatedProperty>> allAnimations();

// --- Moments: what happens when the next keyframe's time has come -----------------------------------------------------

template <typename Function> ActionInterval* later(const AnimatedProperty::Step& step, Function function)
{
    return vestra::Sequence::create(vestra::DelayTime::create(step.duration), vestra::CallFuncN::create(function));
}

// The same change on a first frame and later; for nodes of that class alone.
template <typename Class, auto apply> constexpr AnimatedProperty moment(const char* name)
{
    return { name,
        [](const AnimatedProperty::Setting& setting) {
            if (auto* node = dynamic_cast<Class*>(&setting.node))
                apply(*node, setting.value, setting.object);
        },
        [](const AnimatedProperty::Step& step) {
            return later(step, [value = step.to.getValue(), object = RefPtr<Ref>(step.to.getObject())](Node* target) {
                if (auto* node = dynamic_cast<Class*>(target))
                    apply(*node, value, object.get());
            });
        } };
}

// --- Values -----------------------------------------------------------------------------------------------------------

Vec2 pointOf(const Value& value); // of a list [x, y]
vestra::Color3B colorOf(const Value& value); // of a map with "r", "g" and "b"

}
