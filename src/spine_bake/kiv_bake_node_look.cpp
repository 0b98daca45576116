// How a baked node looks: tints, pictures, the nodes bound to it, and its triangles.
#include "src/spine_bake/kiv_bake_node.h"

#include "platform/base/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/spine_bake/command_buff.h"

#include <algorithm>

using namespace vestra;

// --- Look -------------------------------------------------------------------------------------------------------------

void KivBakeNode::setBakeColor(const std::string& slotName, const Color4F& color) { tints[slotName] = color; }

Color4F KivBakeNode::getBakeColor(const std::string& slotName) const
{
    const auto found = tints.find(slotName);
    return found == tints.end() ? Color4F() : found->second;
}

void KivBakeNode::changeSlotTex(const std::string& slotName, const KivSkinInfo& skin)
{
    skins[slotName] = skin;
    // The values kept in the record belong to the former look and must be worked out anew. Skins
    // are stored by slot name, so they outlast a change of animation, while the records do not.
    for (auto& [key, record] : records) {
        if (record.slotName == slotName)
            record.valuesValid = false;
    }
}

// Takes the picture out of the cache that the whole program shares. The caller's reference still
// holds it during the call and is replaced or erased afterwards.
static void dropTexture(const RefPtr<Texture2D>& texture)
{
    if (texture)
        Director::getInstance()->getTextureCache()->removeTexture(texture);
}

void KivBakeNode::setTexture(Texture2D* newTexture)
{
    // Setting the same texture again must not drop it from the cache while it is in use. Null is
    // allowed and lets the slots use their own pictures again.
    if (texture == newTexture)
        return;
    dropTexture(texture);
    texture = newTexture;
}

void KivBakeNode::addBigTexMap(const std::string& name, Texture2D* newTexture)
{
    os::log(os::LogDebug, "guild_test", "增加图片 : " + name + " ");
    // An unknown name gets an empty place here, which `dropTexture` passes over.
    RefPtr<Texture2D>& place = namedTextures[name];
    if (place != newTexture)
        dropTexture(place);
    place = newTexture;
}

void KivBakeNode::removeBigTexMap(const std::string& name)
{
    os::log(os::LogDebug, "guild_test", "移除图片 : " + name + " ");
    const auto found = namedTextures.find(name);
    if (found == namedTextures.end())
        return;
    // Must come before the erase, which destroys the reference that is passed.
    dropTexture(found->second);
    namedTextures.erase(found);
}

// What the recorded colour becomes under the slot's tint and the node's opacity.
Color4B KivBakeNode::shadeOf(const std::string& slotName, Color4B color) const
{
    // The tint replaces red, green and blue but only scales the recorded alpha. Tint (1, 0.5, 0,
    // 0.5) on alpha 200 gives (255, 127, 0, 100). Parts outside 0 to 1 are clamped first, since a
    // float that does not fit a byte has no defined conversion.
    if (const auto tint = tints.find(slotName); tint != tints.end()) {
        auto byteOf = [](float share) { return share > 0 ? static_cast<uint8_t>(std::min(share, 1.f) * 255) : uint8_t(0); };
        const Color4F& value = tint->second;
        const float alpha = value.a > 0 ? std::min(value.a, 1.f) : 0;
        color = { byteOf(value.r), byteOf(value.g), byteOf(value.b), static_cast<uint8_t>(alpha * static_cast<float>(color.a)) };
    }
    if (const uint8_t opacity = getDisplayedOpacity(); opacity != 255) {
        // All four parts are scaled, not alpha alone: at opacity 128 a part of 200 becomes 100.
        const float factor = static_cast<float>(opacity) / 255.0f;
        for (uint8_t* part : { &color.r, &color.g, &color.b, &color.a })
            *part = static_cast<uint8_t>(static_cast<float>(*part) * factor);
    }
    return color;
}

// --- Other nodes ------------------------------------------------------------------------------------------------------

void KivBakeNode::addAttachNodeBeforeSlot(const std::string& slotName, KivBakeNode* node)
{
    // From now on the node neither draws nor advances by itself; the node it is attached to does
    // both, or it would run at double speed. `node` must not be null.
    node->selfDraw = false;
    // A slot holds one node. A living one keeps its place; a place whose node is gone can be taken
    // again, as the reference does not keep the node alive.
    if (Weak<KivBakeNode>& place = attachedNodes[slotName]; !place)
        place = node;
}

void KivBakeNode::removeAttachNode(const std::string& slotName)
{
    const auto found = attachedNodes.find(slotName);
    if (found == attachedNodes.end())
        return;
    // A node that still exists goes back to drawing itself.
    if (KivBakeNode* node = found->second.get())
        node->selfDraw = true;
    attachedNodes.erase(found);
}

void KivBakeNode::removeAllAttachNode()
{
    // Each call erases the first entry, which ends the loop. The name is copied because the entry
    // that holds it is destroyed during the call.
    while (!attachedNodes.empty())
        removeAttachNode(std::string(attachedNodes.begin()->first));
}

void KivBakeNode::addFatherNodeBindMove(const std::string& boneName, KivBakeNode* newFather)
{
    if (!newFather || boneName.empty())
        return;
    father = newFather;
    fatherBone = boneName;
    // -1 makes `fatherOffset` look up the index for the new name at the next draw.
    fatherBoneIndex = -1;
}

void KivBakeNode::removeFatherNode()
{
    father = nullptr;
    fatherBone.clear();
}

// An attachment point at the present moment; `pointAt` knows it for each frame, counted from 0.
template <typename PointAt> Vec2 KivBakeNode::pointNow(PointAt pointAt) const
{
    if (!model)
        return {};
    // `shownFrame` counts from 1 and `pointAt` from 0. Frame 4 with share 0.25 lies between points
    // 2 and 3: x values 10 and 14 give 11. Frame 1 has nothing before it, so its point is taken as
    // it is.
    const auto [frame, share] = shownFrame();
    if (share == 0 || frame <= 1)
        return pointAt(std::max(frame - 1, 0));
    return Vec2(pointAt(frame - 2)).lerp(pointAt(frame - 1), share);
}

Vec2 KivBakeNode::getFatherBoneOffset(const std::string& name) const
{
    // The model is used unchecked here, because `pointNow` calls back only when there is one.
    return pointNow([&](int frame) { return model->getABakeModePoint(name, frame); });
}

Vec2 KivBakeNode::getFatherBoneOffsetByIndex(int index) const
{
    return pointNow([&](int frame) { return model->getABakeModePoint(index, frame); });
}

int KivBakeNode::getFatherBoneOffsetIndex(const std::string& name) const
{
    return model ? model->getBoneAttachsSearchIndex(name) : -1;
}

Vec2 KivBakeNode::fatherOffset()
{
    const KivBakeNode* node = father.get();
    if (!node)
        return {};
    // While either node mixes, the point is looked up by name at each draw and no index is stored.
    // Otherwise the index is found once, which saves the search.
    const bool isMixed = (model && model->isMixAnimation()) || (node->model && node->model->isMixAnimation());
    if (fatherBoneIndex < 0 && !isMixed)
        fatherBoneIndex = node->getFatherBoneOffsetIndex(fatherBone);
    const bool byName = fatherBoneIndex < 0 || isMixed;
    const Vec2 point = byName ? node->getFatherBoneOffset(fatherBone) : node->getFatherBoneOffsetByIndex(fatherBoneIndex);
    // The displacement is scaled along with the point: point (10, 20), displacement (2, 0) and
    // scale (2, 1) give (24, 20). Without a father neither has an effect.
    const Vec2 moved = point + displacement;
    return { moved.x * bakeScale.x, moved.y * bakeScale.y };
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void KivBakeNode::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (selfDraw)
        drawSelfFunc(renderer, transform, flags);
}

void KivBakeNode::drawSelfFunc(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (!model)
        return;
    if (refreshNeeded) {
        // Cleared before the update, so that a model set by a listener during it can ask for a
        // refresh of its own.
        refreshNeeded = false;
        updateSelfFunc(0, false);
    }
    // The update may have told a listener that took the model away.
    if (!model)
        return;
    if (model->isMixAnimation())
        drawMixBake(renderer, transform, flags);
    else
        drawBake(renderer, transform, flags);
}

void KivBakeNode::drawBake(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    Mat4 placed = transform;
    // Mirrors only this node's own triangles; attached nodes get `transform` as it came and apply
    // their own flip.
    if (flipX)
        placed.m[0] = -placed.m[0];
    const auto [frame, share] = shownFrame();
    const Vec2 offset = fatherOffset();
    static const KivSkinInfo ownLook;
    // Holds the model for the whole loop, since drawing an attached node can lead to a switch of
    // this one.
    const auto playing = model;
    Texture2D* current = texture;

    for (int place = 0; place < playing->getSlotCount(); ++place) {
        const KivSlotBakeModel* slot = playing->getSlotByDrawOrder(place, frame, orderCursor);
        const auto found = slot ? records.find(slot->getSlotIndex()) : records.end();
        if (found == records.end())
            continue;
        BKAE_FRAME_PLAY& record = found->second;
        const std::string& slotName = slot->getSlotName();
        // Comes before the checks of the slot itself, so the attached node is drawn even where its
        // slot is hidden or skipped.
        if (record.hasAttachedNode) {
            const auto attached = attachedNodes.size() == 1 ? attachedNodes.begin() : attachedNodes.find(slotName);
            if (KivBakeNode* node = attached == attachedNodes.end() ? nullptr : attached->second.get())
                node->drawSelfFunc(renderer, transform, flags);
            // A switch rebuilds `records` and `buffers`, so `record` would refer to an entry that
            // no longer exists.
            if (model != playing)
                return; // its listener has switched this node
        }
        if (!slot->slotShoudBeDrawSlot())
            continue;
        if (slot->getFrameSkip(frame)) {
            // The record is told of the skipped frame too, although nothing is drawn.
            slot->setFrameSkip(frame, record);
            continue;
        }

        const KivSkinInfo* skin = &ownLook;
        if (const auto stored = skins.find(slotName); stored != skins.end()) {
            skin = &stored->second;
            if (skin->frameName.empty() && skin->secondName.empty())
                continue; // hidden
            current = texture;
            // The picture of a skin goes before the node's texture, which stays in use when the
            // cache does not know the name.
            if (SpriteFrame* picture = SpriteFrameCache::getInstance()->getSpriteFrameByName(skin->frameName))
                current = picture->getTexture();
        }
        if (!current)
            current = slot->getTexture(frame);
        if (!current)
            continue;

        if (updateCalUV)
            record.valuesValid = false;
        std::vector<Vertex>& buffer = buffers[record.vertexBuffer];
        // Blending needs a frame to come from: frame 4 is approached from frame 3, so frame 3 must
        // exist and must not be skipped.
        const bool onTheWay = frame > 1 && frame <= total && !slot->getFrameSkip(frame - 1);
        slot->getTriangles(frame, record, offset, share, buffer.data(), onTheWay, *skin);
        const Triangles triangles = record.triangles(buffer.data());
        if (triangles.indexCount == 0)
            continue;
        // Taken from the recorded colour and not from the buffer, where the last draw left a
        // shaded one; otherwise the slot would grow darker with every draw.
        const Color4B shade = shadeOf(slotName, record.color);
        for (uint32_t i = 0; i < triangles.vertCount; ++i)
            buffer[i].color = shade;
        if (slotName == "slot_duihua")
            speechPosition = offset;
        // The command reads the vertices later in the frame, which is why each slot has a buffer
        // of its own.
        CommandBuff::getInstance()->addCommand(
            renderer, getGlobalZOrder(), current, getProgramState(), slot->getBlendFunc(frame), triangles, placed, flags);
    }
}

void KivBakeNode::drawMixBake(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    const auto mixed = std::static_pointer_cast<KivMixAnimationBakeModel>(model);
    const Vec2 offset = fatherOffset();
    // A mix brings its own slots, so records, skins and attached nodes play no part here. A
    // texture set on the node still goes before the pictures of the mix.
    for (int key : mixed->getMixBakeFrameArrAllKey()) {
        const Triangles triangles = mixed->getTriangles(key, clock);
        Texture2D* picture = texture ? texture.get() : mixed->getTexture(key);
        if (!picture || triangles.indexCount == 0)
            continue;
        for (uint32_t i = 0; i < triangles.vertCount; ++i) {
            // Added in place, which relies on `getTriangles` giving fresh positions at each call;
            // otherwise the offset would add up.
            triangles.verts[i].x += offset.x;
            triangles.verts[i].y += offset.y;
        }
        CommandBuff::getInstance()->addCommand(
            renderer, getGlobalZOrder(), picture, getProgramState(), mixed->getBlendFunc(key), triangles, transform, flags);
    }
}

void KivBakeNode::mergeTwoVert(Vertex* from, const Vertex* to, int count, Vec2 offset) const
{
    // With fraction 0.25, x going from 10 to 18 and an offset of 3, the result is 12 + 3 = 15.
    const auto blend = [this](float a, float b) { return a + (b - a) * fraction; };
    // Decided once, before the loop overwrites the first colour. The first vertex speaks for all,
    // and the count is checked first so that an empty list is not read.
    const bool colorsDiffer = count > 0 && from->color != to->color;
    for (int i = 0; i < count; ++i) {
        from[i].x = offset.x + blend(from[i].x, to[i].x);
        from[i].y = offset.y + blend(from[i].y, to[i].y);
        if (!colorsDiffer)
            continue;
        for (const auto channel : { &Color4B::r, &Color4B::g, &Color4B::b, &Color4B::a })
            from[i].color.*channel = static_cast<uint8_t>(blend(from[i].color.*channel, to[i].color.*channel));
    }
}
