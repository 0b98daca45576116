/*
 * Lets stored files create skeletons for two Spine runtimes and baked animations, and fill in
 * their properties. Each table pairs a property's type and name with the function that applies it,
 * and leads on to the table of plain nodes. skeletonLoaders joins a class name to its table and to
 * the function that makes the object. The two skeleton classes share one table, whose setters are
 * those of skeleton::SkeletonAnimation.
 */
#include "platform/engine/texture/sprite_frame.h"
#include "platform/skeleton/spine.h"
#include "platform/skeleton/spine4.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/quendo/schema/quendo_info.pb.h"
#include "src/spine_bake/kiv_bake_node.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

const PropertyTable skeletonAnimation {
    &NodeLoader::nodeProperties,
    {
        { Type::SpineSkel, "dataFile", set<&skeleton::SkeletonAnimation::setDataFile> },
        { Type::SpineAtlas, "atlasFile", set<&skeleton::SkeletonAnimation::setAtlasFile> },
        { Type::SpineSkin, "skin", set<&skeleton::SkeletonAnimation::setSkin> },
        { Type::SkelFrame, "frame", nothing }, // of timelines, as what follows is of the editor
        { Type::Check, "autoPlay", nothing },
        { Type::Check, "debugBones", nothing },
        { Type::Check, "debugSlots", nothing },
        { Type::Check, "debugBoundingRect", nothing },
    },
};

template <typename Skeleton> Skeleton* makeSkeleton(KIVReader&) { return createWith<Skeleton>(&Skeleton::init); }

// --- Baked animations -------------------------------------------------------------------------------------------------

KivBakeNode* makeBakeNode(KIVReader&)
{
    KivBakeNode* node = KivBakeNode::create();
    node->scheduleUpdate();
    return node;
}

void setTextureOfFrame(KivBakeNode& node, const PropertyValue& value)
{
    // The node takes a whole texture, so the frame's own rectangle is not passed on. Without a
    // frame the node keeps the texture it has.
    if (const auto* frame = value.as<SpriteFrame*>())
        node.setTexture(frame->getTexture());
}

void setBakeFrame(KivBakeNode& node, const PropertyValue& value)
{
    // Read from the message itself, since as() has no form for a bake animation. Name, time and
    // loop go over together in one call.
    const QuendoInfo::BakeAnimation& frame = value.message().bakeanimation();
    node.setBakeFrame({ frame.animationname(), frame.time(), frame.loop() });
}

const PropertyTable bakeNode {
    &NodeLoader::nodeProperties,
    {
        { Type::Texture, "texture", set<&KivBakeNode::setTexture> },
        { Type::SpriteFrame, "texture", with<KivBakeNode, setTextureOfFrame> },
        { Type::BakeDataFile, "bakeDataFile", set<&KivBakeNode::setBakeDataFile> },
        { Type::BakeAnimation, "bakeAnimation", with<KivBakeNode, setBakeFrame> },
    },
};

}

std::span<const ClassLoader> skeletonLoaders()
{
    // Static, because the returned span only points at the array and is used after the call.
    static constexpr ClassLoader loaders[] = {
        { "SkeletonAnimation", loaderBy<skeletonAnimation, makeSkeleton<spine::SkeletonAnimation>> },
        { "SkeletonAnimation4", loaderBy<skeletonAnimation, makeSkeleton<spine4::SkeletonAnimation>> },
        { "KivBakeNode", loaderBy<bakeNode, makeBakeNode> },
    };
    return loaders;
}

}
