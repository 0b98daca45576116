/*
 * Scene nodes that show a skeleton and play its animations. SkeletonRenderer builds a Skeleton
 * from shared data, sorts its triangles into parts by atlas page and blending, and gives the
 * renderer one command for each part whose texture is there. SkeletonAnimation adds an
 * AnimationState made from the same data, which update advances and then applies to the skeleton.
 * The pose count links the two halves: draw gathers triangles again only when the count differs
 * from the one last drawn. Without data there is neither skeleton nor state, and the methods then
 * do nothing or return null.
 */
#include "platform/skeleton/skeleton_node.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"

#include <cmath>

using vestra::Vec2;

namespace skeleton {

// --- Building ---------------------------------------------------------------------------------------------------------

void SkeletonRenderer::initWithBinaryFile(const std::string& skeletonFile, const std::string& atlasFile, float scale)
{
    initWithBinaryFile(skeletonFile, Atlas::load(atlasFile), scale);
}

void SkeletonRenderer::initWithBinaryFile(const std::string& skeletonFile, AtlasPointer atlas, float scale)
{
    initWithData(SkeletonData::load(skeletonFile, std::move(atlas), scale));
}

// The same path as initWithBinaryFile: SkeletonData::load parses JSON for both.
void SkeletonRenderer::initWithJsonFile(const std::string& skeletonFile, const std::string& atlasFile, float scale)
{
    initWithBinaryFile(skeletonFile, atlasFile, scale);
}

void SkeletonRenderer::initWithJsonFile(const std::string& skeletonFile, AtlasPointer atlas, float scale)
{
    initWithBinaryFile(skeletonFile, std::move(atlas), scale);
}

void SkeletonRenderer::initWithData(DataPointer data)
{
    build(std::move(data));
    // A skin chosen earlier, even before there was a skeleton, is put on the new one.
    if (!skinName.empty())
        setSkin(skinName);
    initialize();
}

void SkeletonRenderer::build(DataPointer data)
{
    skeleton = data ? std::make_unique<Skeleton>(std::move(data)) : nullptr;
    // Page numbers belong to one atlas, so textures found for the old one would be wrong for the
    // next.
    textures.clear();
    // The old count says nothing about the new skeleton. Were the two equal by chance, draw would
    // go on showing the old triangles.
    drawnPose = 0;
}

// --- Parts ------------------------------------------------------------------------------------------------------------

void SkeletonRenderer::setSkin(const std::string& name)
{
    // Without a skeleton the name is only noted for initWithData. With one, a name it refuses
    // leaves the former choice noted.
    if (!skeleton || skeleton->setSkin(name))
        skinName = name;
}

void SkeletonRenderer::setSlotsToSetupPose()
{
    if (skeleton)
        skeleton->setSlotsToSetupPose();
}

void SkeletonRenderer::setToSetupPose()
{
    if (skeleton)
        skeleton->setToSetupPose();
}

Bone* SkeletonRenderer::findBone(const std::string& name) { return skeleton ? skeleton->findBone(name) : nullptr; }
Slot* SkeletonRenderer::findSlot(const std::string& name) { return skeleton ? skeleton->findSlot(name) : nullptr; }

const Attachment* SkeletonRenderer::getAttachment(const std::string& slotName, const std::string& attachmentName)
{
    const Slot* slot = findSlot(slotName);
    // A slot is found only when there is a skeleton, so it needs no test of its own here.
    return slot ? skeleton->getAttachment(slot->getIndex(), attachmentName) : nullptr;
}

vestra::Texture2D* SkeletonRenderer::getTexture(int page)
{
    // Each page is asked for once. A failed load is kept as null too and not tried again until
    // build clears the map. Needs a skeleton, whose data names the atlas.
    auto [place, isNew] = textures.try_emplace(page);
    if (isNew) {
        const Atlas& atlas = *getData()->atlas;
        const std::string& name = atlas.getPages()[page].name;
        // Page names in an atlas are relative to the atlas file.
        place->second = vestra::Director::getInstance()->getTextureCache()->addImage(
            vestra::FileUtils::getInstance()->fullPathRelativeTo(name, atlas.getFile()));
    }
    return place->second;
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void SkeletonRenderer::draw(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags)
{
    if (!skeleton)
        return;
    // A node turned a quarter counter-clockwise has 1 and 0 in these two entries, so up is its own
    // x axis. The slosh angle then turns that direction further: at 0.1 radians, (0, 1) becomes
    // about (-0.1, 0.995). If the transform leaves no direction, the liquid keeps the one it had.
    if (skeleton->hasVessels()) {
        // Heights in the world grow along this direction of the node's space.
        const Vec2 up = Vec2 { transform.m[1], transform.m[5] }.normalized();
        const float cosine = std::cos(slosh.getAngle()), sine = std::sin(slosh.getAngle());
        if (up != Vec2())
            skeleton->setUp({ up.x * cosine - up.y * sine, up.x * sine + up.y * cosine });
    }
    // Comes after setUp, because the direction of up decides where the points of a liquid lie.
    if (drawnPose != skeleton->getPoseCount())
        collectTriangles();
    // Parts beyond usedParts are spare ones from earlier poses and must not be drawn.
    for (size_t i = 0; i < usedParts; ++i) {
        Part& part = parts[i];
        vestra::Texture2D* texture = getTexture(part.page);
        if (!texture)
            continue; // it would be black
        // The command is given pointers into the part's mesh, and the renderer a pointer to the
        // command, so the part has to outlive this call.
        part.command.init(getGlobalZOrder(), texture, getProgramState(), part.blend,
            { part.mesh.vertices.data(), part.mesh.indices.data(), static_cast<uint32_t>(part.mesh.vertices.size()),
                static_cast<uint32_t>(part.mesh.indices.size()) },
            transform, flags);
        renderer->addCommand(&part.command);
    }
    // Until this is set, update does not move the slosh.
    isDrawn = true;
}

void SkeletonRenderer::collectTriangles()
{
    const vestra::Color3B& color = getDisplayedColor();
    auto shareOf = [](uint8_t byte) { return static_cast<float>(byte) / 255; };
    const vestra::Color4F tint { shareOf(color.r), shareOf(color.g), shareOf(color.b), shareOf(getDisplayedOpacity()) };
    usedParts = 0;
    // Follows the draw order, so later slots end up in the same part or a later one and cover the
    // earlier ones.
    for (const Slot* slot : skeleton->getDrawOrder()) {
        if (slot->getAttachment())
            skeleton->addTriangles(*slot, tint, partFor(slot->getAttachment()->page, slot->getBlendFunc()).mesh);
    }
    drawnPose = skeleton->getPoseCount();
}

// Only the last part may grow, since adding to an earlier one would change what covers what. Slots
// with pages 0, 0, 1, 0 and equal blending therefore give three parts, not two.
SkeletonRenderer::Part& SkeletonRenderer::partFor(int page, const vestra::BlendFunc& blend)
{
    // Tested before an attachment goes in, so a part may pass this mark once. At 32767 vertices it
    // still takes one more attachment, with 32769 vertices left for it.
    constexpr size_t nearlyFull = 32768; // of the 65536 vertices that indices reach
    if (usedParts > 0) {
        Part& last = parts[usedParts - 1];
        if (last.page == page && last.blend == blend && last.mesh.vertices.size() < nearlyFull)
            return last;
    }
    if (usedParts == parts.size())
        parts.emplace_back();
    Part& part = parts[usedParts++];
    part.page = page;
    part.blend = blend;
    // A reused part still holds the triangles of an earlier pose.
    part.mesh.clear();
    return part;
}

// --- Animation --------------------------------------------------------------------------------------------------------

void SkeletonAnimation::setDataFile(const std::string& name)
{
    dataFileName = name;
    changeSkeleton(dataFileName, atlasFileName, 1);
}

void SkeletonAnimation::setAtlasFile(const std::string& name)
{
    atlasFileName = name;
    changeSkeleton(dataFileName, atlasFileName, 1);
}

void SkeletonAnimation::changeSkeleton(const std::string& dataFile, const std::string& atlasFile, float scale)
{
    // With one of the names still empty nothing is loaded; the setter called second completes the
    // pair, whichever it is.
    if (dataFile.empty() || atlasFile.empty())
        return;
    // While both names change, one after the other, they do not belong together: the old skeleton then stays.
    if (DataPointer data = SkeletonData::load(dataFile, Atlas::load(atlasFile), scale))
        initWithData(std::move(data));
}

void SkeletonAnimation::build(DataPointer data)
{
    // Takes a copy of the pointer, as the last line moves the original into the skeleton. State
    // and skeleton thus share the same data.
    state = data ? std::make_shared<AnimationState>(data) : nullptr;
    if (state)
        state->setEventListener(onEvent);
    SkeletonRenderer::build(std::move(data));
}

TrackEntry* SkeletonAnimation::setAnimation(int track, const std::string& name, bool loop)
{
    return state ? state->setAnimation(track, name, loop) : nullptr;
}

TrackEntry* SkeletonAnimation::addAnimation(int track, const std::string& name, bool loop, float delay)
{
    return state ? state->addAnimation(track, name, loop, delay) : nullptr;
}

void SkeletonAnimation::setEmptyAnimation(int track, float)
{
    if (state)
        state->setEmptyAnimation(track);
}

void SkeletonAnimation::setEmptyAnimations(float)
{
    if (state)
        state->setEmptyAnimations();
}

void SkeletonAnimation::clearTrack(int track)
{
    if (state)
        state->clearTrack(track);
}

void SkeletonAnimation::clearTracks()
{
    if (state)
        state->clearTracks();
}

TrackEntry* SkeletonAnimation::getCurrent(int track) const { return state ? state->getCurrent(track) : nullptr; }

void SkeletonAnimation::setEventListener(AnimationState::EventListener listener)
{
    // Kept in the node as well, so that build can hand it to the next state.
    onEvent = std::move(listener);
    if (state)
        state->setEventListener(onEvent);
}

void SkeletonAnimation::onEnter()
{
    SkeletonRenderer::onEnter();
    scheduleUpdate();
}

void SkeletonAnimation::onExit()
{
    unscheduleUpdate();
    SkeletonRenderer::onExit();
}

void SkeletonAnimation::update(float dt)
{
    SkeletonRenderer::update(dt);
    if (!state)
        return;
    // A listener may drop the last outside reference to this node; this one holds it until update
    // returns.
    const vestra::RefPtr<SkeletonAnimation> kept(this); // listeners may do anything
    // Keeps the state alive while its notices are told, even if a listener builds the node anew.
    const std::shared_ptr<AnimationState> playing = state;
    for (const AnimationState::Notice& tell : playing->advance(dt)) {
        tell();
        // The remaining notices belong to the old state, and its animations must not be applied to
        // a new skeleton.
        if (state != playing)
            return; // built anew
    }
    // Runs after the listeners, so an animation they start already shapes this pose.
    playing->apply(*skeleton);
    if (isDrawn && skeleton->hasVessels())
        slosh.update(dt, getModelView());
}

// --- Frames -----------------------------------------------------------------------------------------------------------

void play(SkeletonAnimation& node, const SkeletonFrame& frame)
{
    if (frame.name.empty() || frame.name == "Null") {
        node.setEmptyAnimations(0);
        // Applies the emptied tracks at once instead of at the next scheduled update.
        node.update(0);
        return;
    }
    // The old tracks go first and the pose is reset before the new animation starts, so that bones
    // and slots it does not touch stand as in the setup and not as the last animation left them.
    node.clearTracks();
    node.setToSetupPose();
    node.setAnimation(0, frame.name, frame.loop);
    node.scheduleUpdate();
}

}
