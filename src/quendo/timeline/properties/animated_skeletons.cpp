/*
 * Lets timelines choose the animation and skin of skeleton nodes and the animation of baked nodes.
 * Setting a "frame" only poses the skeleton, while going to one waits for the keyframe's time and
 * then starts playing. Nodes of other classes are left alone. Delayed calls carry decoded copies
 * of their values and check the node's class again when they run.
 */
#include "platform/skeleton/skeleton_node.h"
#include "src/quendo/timeline/properties/animated_property.h"
#include "src/spine_bake/kiv_bake_node.h"

using namespace vestra;

namespace quendo {

using Setting = AnimatedProperty::Setting;
using Step = AnimatedProperty::Step;

namespace {

// A missing key reads as an empty string, which pose treats like the name "Null": no animation.
std::string entry(const ValueMap& map, const char* key)
{
    auto found = map.find(key);
    return found != map.end() ? found->second.asString() : "";
}

// The first picture of the animation, with nothing running.
void pose(const Setting& s)
{
    auto* skeleton = dynamic_cast<skeleton::SkeletonAnimation*>(&s.node);
    if (!skeleton)
        return;
    const std::string name = entry(s.value.asValueMap(), "animation");
    if (name.empty() || name == "Null") {
        skeleton->setEmptyAnimations(0);
        skeleton->update(0);
        return;
    }
    // The order matters: the animation must be on the track when update(0) applies its first
    // picture, and the second clearTrack then takes it off, so that later updates don't move it
    // on.
    skeleton->clearTrack(0);
    skeleton->setAnimation(0, name, false);
    skeleton->update(0);
    skeleton->clearTrack(0);
}

// Needs the node at once, unlike "skin" and "bakeAnimation": a null node or one of another class
// gives no action at all.
ActionInterval* playSkeleton(const Step& s)
{
    if (!dynamic_cast<skeleton::SkeletonAnimation*>(s.node))
        return nullptr;
    const ValueMap& map = s.to.getValue().asValueMap();
    auto loop = map.find("loop");
    // A missing "loop" means that the animation plays once.
    const skeleton::SkeletonFrame frame { entry(map, "animation"), 0, loop != map.end() && loop->second.asBool() };
    return later(s, [frame](Node* node) {
        if (auto* skeleton = dynamic_cast<skeleton::SkeletonAnimation*>(node))
            skeleton::play(*skeleton, frame);
    });
}

void setSkin(skeleton::SkeletonAnimation& skeleton, const Value& value, Ref*) { skeleton.setSkin(value.asString()); }

// The list must have exactly three entries, otherwise the frame is a default one. The second entry
// is not taken over; 0 stands in its place.
KivBakeNodeFrame bakeFrameOf(const Value& value)
{
    const ValueVector& list = value.asValueVector(); // name, time, loop
    return list.size() == 3 ? KivBakeNodeFrame { list[0].asString(), 0, list[2].asBool() } : KivBakeNodeFrame();
}

}

std::span<const AnimatedProperty> skeletonAnimations()
{
    static constexpr AnimatedProperty rows[] = {
        { "frame", pose, playSkeleton },
        moment<skeleton::SkeletonAnimation, setSkin>("skin"),
        { "bakeAnimation",
            [](const Setting& s) {
                if (auto* node = dynamic_cast<KivBakeNode*>(&s.node))
                    node->setBakeFrame(bakeFrameOf(s.value));
            },
            [](const Step& s) {
                return later(s, [frame = bakeFrameOf(s.to.getValue())](Node* target) {
                    auto* node = dynamic_cast<KivBakeNode*>(target);
                    // A frame without a name leaves the node doing what it did.
                    if (node && !frame.name.empty())
                        node->playAnimation(frame.name, frame.loop, 1);
                });
            } },
    };
    return rows;
}

}
