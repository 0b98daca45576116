/*
 * Blends from the vertices a node shows now to the first frame of another baked animation.
 * setMixInfo pairs each slot of the target with its record and each attachment point with its two
 * positions, and has to return true before the rest is used. After that getTriangles and
 * getABakeModePoint compute the state for a given time from these pairs, without going back to the
 * baked frames.
 */
#include "src/spine_bake/mix_animation_bake_model.h"

#include "src/spine_bake/kiv_spine_bake_manage.h"

#include <cmath>

using vestra::Vec2;
using vestra::Vertex;

bool KivMixAnimationBakeModel::setMixInfo(int frame, float mixTime, const Records& records, const std::string& toName,
    const std::string& fromName, const std::string& fileKey, const Vec2& newOffset)
{
    KivSpineBakeManage* manager = KivSpineBakeManage::getInstance();
    offset = newOffset;
    target = manager->getAnimateByName(fileKey, toName);
    source = manager->getAnimateByName(fileKey, fromName);
    if (!target || !source || static_cast<int>(records.size()) != target->getSlotCount()
        || target->getAllgetBoneAttachs() != source->getAllgetBoneAttachs())
        return false;

    setCurrentFrameRate(target->getCurrentFrameRate());
    // Rounded up, so a short mix still gets a frame: 30 frames a second for 0.25 seconds give 7.5,
    // thus 8.
    setTotalBakeFrame(static_cast<int>(std::ceil(static_cast<float>(target->getCurrentFrameRate()) * mixTime)));
    if (getTotalBakeFrame() <= 0)
        return false; // no time to mix in
    setLastDrawOverTime(1); // runs its full length
    // Way lists its end before its start. Slots below are asked for frame 1 as the first, points
    // one lower.
    for (const std::string& point : target->getAllgetBoneAttachs())
        ways[point] = { target->getABakeModePoint(point, 0), source->getABakeModePoint(point, frame - 1) };

    for (int key : target->getAllSlotKey()) {
        const KivSlotBakeModel* slot = target->getSlotFromKey(key);
        const auto record = records.find(slot->getSlotIndex());
        if (record == records.end() || record->second.slotName != slot->getSlotName())
            return false;
        // Texture and blend mode come from the target's first frame and hold for the whole mix;
        // just the vertices move gradually.
        MixedSlot mixed { slot->getTexture(1), slot->getBlendFunc(1), record->second.vertices, {}, {} };
        slot->initBKAE_FRAME_PLAY(mixed.to);
        slot->getTriangles(1, mixed.to);
        // Vertices are blended pair by pair, so both sides need the same number.
        if (mixed.to.vertices.size() != mixed.from.size())
            return false;
        mixed.output.resize(mixed.from.size());
        mixedSlots.emplace(key, std::move(mixed));
    }
    setLeftBottomSubSizePos(target->getLeftBottomSubSizePos());
    setRightTopSubSizePos(target->getRightTopSubSizePos());
    return true;
}

// A first test without records: it compares slots and points but not vertex counts, so setMixInfo
// may still refuse. Both animations get parsed and cached by asking.
bool KivMixAnimationBakeModel::animationCanbeMix(
    const std::string& firstName, const std::string& secondName, const std::string& fileKey)
{
    KivSpineBakeManage* manager = KivSpineBakeManage::getInstance();
    const auto first = manager->getAnimateByName(fileKey, firstName), second = manager->getAnimateByName(fileKey, secondName);
    if (!first || !second || first->getSlotCount() != second->getSlotCount()
        || first->getAllgetBoneAttachs() != second->getAllgetBoneAttachs())
        return false;
    // With equal slot counts, finding each key of the second in the first is enough.
    for (int key : second->getAllSlotKey()) {
        const KivSlotBakeModel* slot = first->getSlotFromKey(key);
        if (!slot || slot->getSlotName() != second->getSlotFromKey(key)->getSlotName())
            return false;
    }
    return true;
}

std::vector<int> KivMixAnimationBakeModel::getMixBakeFrameArrAllKey() const
{
    std::vector<int> keys;
    for (const auto& [key, slot] : mixedSlots)
        keys.push_back(key);
    return keys;
}

vestra::Texture2D* KivMixAnimationBakeModel::getTexture(int key) const { return mixedSlots.at(key).texture; }
vestra::BlendFunc KivMixAnimationBakeModel::getBlendFunc(int key) const { return mixedSlots.at(key).blend; }

// The key must be one from getMixBakeFrameArrAllKey, as at() throws for others. The time should
// lie between 0 and the total, since the share is not clamped. Of 8 frames, time 2 gives a share
// of 0.25: x from 10 to 50 becomes 20, a channel from 200 to 100 becomes 175.
vestra::Triangles KivMixAnimationBakeModel::getTriangles(int key, float time)
{
    MixedSlot& slot = mixedSlots.at(key);
    const float share = time / static_cast<float>(getTotalBakeFrame());
    auto between = [share](float from, float to) { return from + (to - from) * share; };
    auto channel = [share](uint8_t from, uint8_t to) {
        return static_cast<uint8_t>(static_cast<float>(from) + share * static_cast<float>(to - from));
    };
    for (size_t i = 0; i < slot.from.size(); ++i) {
        const Vertex &from = slot.from[i], &to = slot.to.vertices[i];
        Vertex& out = slot.output[i];
        out.x = between(from.x, to.x);
        out.y = between(from.y, to.y);
        out.z = between(from.z, to.z);
        out.color = { channel(from.color.r, to.color.r), channel(from.color.g, to.color.g), channel(from.color.b, to.color.b),
            channel(from.color.a, to.color.a) };
        // Not blended, because the texture is already the target's.
        out.texCoord = to.texCoord;
    }
    // The result points into this slot's output, which the next call for the same key overwrites.
    return slot.to.triangles(slot.output.data());
}

Vec2 KivMixAnimationBakeModel::getABakeModePoint(const std::string& pointName, int frame) const
{
    const auto found = ways.find(pointName);
    if (found == ways.end())
        return {};
    const float share = static_cast<float>(frame) / static_cast<float>(getTotalBakeFrame());
    // The offset shrinks as the share grows, so the point ends exactly on the target's. At frame 2
    // of 8, from 0 to 40 with offset 8 gives 10 + 6 = 16.
    return found->second.from.lerp(found->second.to, share) + offset * (1 - share);
}
