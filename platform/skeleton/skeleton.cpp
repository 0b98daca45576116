/*
 * Holds the pose of one skeleton, lets code and animations change it, and turns its slots into
 * triangles. Changes to bones, slots and draw order raise poseCount; updateWorld compares it with
 * worldCount and works out the bones' places again only when they differ. Names of attachments are
 * resolved through the current skin, then the first one. addTriangles brings the places up to date
 * itself, then appends a slot's vertices and indices to a mesh that may already hold others.
 */
#include "platform/skeleton/skeleton.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

using vestra::Color4B;
using vestra::Color4F;
using vestra::Vec2;
using vestra::Vertex;

namespace skeleton {

// --- Bone -------------------------------------------------------------------------------------------------------------

Bone::Transform Bone::Transform::operator*(const Transform& inner) const
{
    // The inner transform is applied first, so a bone's world is its parent's world times its own
    // local one.
    const Vec2 origin = apply(inner.x, inner.y);
    return { a * inner.a + c * inner.b, b * inner.a + d * inner.b, a * inner.c + c * inner.d, b * inner.c + d * inner.d, origin.x,
        origin.y };
}

void Bone::set(float& value, float newValue)
{
    // An equal value must not count as a change, or updateWorld would redo its work for a pose
    // that stands still.
    if (value == newValue)
        return;
    value = newValue;
    skeleton.changed();
}

// Goes through the setters, so that a keyed value equal to the present one leaves poseCount alone.
void Bone::set(BoneProperty property, float value)
{
    switch (property) {
    case BoneProperty::X: return setX(value);
    case BoneProperty::Y: return setY(value);
    case BoneProperty::Rotation: return setRotation(value);
    case BoneProperty::ScaleX: return setScaleX(value);
    case BoneProperty::ScaleY: return setScaleY(value);
    }
}

void Bone::reset(BoneProperty property)
{
    switch (property) {
    case BoneProperty::X: return setX(data.x);
    case BoneProperty::Y: return setY(data.y);
    case BoneProperty::Rotation: return setRotation(data.rotation);
    case BoneProperty::ScaleX: return setScaleX(data.scaleX);
    case BoneProperty::ScaleY: return setScaleY(data.scaleY);
    }
}

void Bone::setToSetupPose()
{
    // The constructor calls this while the values are still unset, so they are assigned without
    // the comparison in set.
    std::tie(x, y, rotation, scaleX, scaleY) = std::tie(data.x, data.y, data.rotation, data.scaleX, data.scaleY);
    skeleton.changed();
}

float Bone::getWorldX() const
{
    // Places are worked out on demand, so a value set just before is already taken into account.
    skeleton.updateWorld();
    return world.x;
}

float Bone::getWorldY() const
{
    skeleton.updateWorld();
    return world.y;
}

// --- Slot -------------------------------------------------------------------------------------------------------------

static Color4F cut(const Color4F& color)
{
    auto cutPart = [](float part) { return part > 0 ? std::min(part, 1.f) : 0; }; // NaN too
    return { cutPart(color.r), cutPart(color.g), cutPart(color.b), cutPart(color.a) };
}

void Slot::setColor(const Color4F& value)
{
    color = cut(value);
    skeleton.changed();
}

// Leaves the present colour alone, so there is no change to report. The value shows after the next
// reset of this slot's colour.
void Slot::setSetupColor(const Color4F& value) { setupColor = cut(value); }

void Slot::setAttachment(const Attachment* value)
{
    if (attachment == value)
        return;
    attachment = value;
    skeleton.changed();
}

vestra::BlendFunc Slot::getBlendFunc() const
{
    // addTriangles has already multiplied the colours by the opacity, so adding needs no alpha
    // factor for the source.
    return data.additive ? vestra::BlendFunc { GL_ONE, GL_ONE } : vestra::BlendFunc::ALPHA_PREMULTIPLIED;
}

// --- Setup ------------------------------------------------------------------------------------------------------------

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> newData) : data(std::move(newData)), vessels(data->vessels.size())
{
    bones.reserve(data->bones.size());
    for (const BoneData& bone : data->bones)
        bones.emplace_back(*this, bone);
    slots.reserve(data->slots.size());
    for (const SlotData& slot : data->slots)
        slots.emplace_back(*this, slot, static_cast<int>(slots.size()));
    if (!data->skins.empty())
        skin = &data->skins.front();
    setSlotsToSetupPose();
}

template <typename T> static T* findByName(std::vector<T>& items, const std::string& name)
{
    const auto found = std::find_if(items.begin(), items.end(), [&](const T& item) { return item.getName() == name; });
    return found == items.end() ? nullptr : &*found;
}

Bone* Skeleton::findBone(const std::string& name) { return findByName(bones, name); }
Slot* Skeleton::findSlot(const std::string& name) { return findByName(slots, name); }

const Attachment* Skeleton::getAttachment(int slot, const std::string& name) const { return findAttachment(skin, slot, name); }

const Attachment* Skeleton::findAttachment(const Skin* skin, int slot, const std::string& name) const
{
    // Without a skin the data has none at all, so front() below is not reached. An empty name
    // stands for showing nothing.
    if (!skin || name.empty())
        return nullptr;
    // The first skin serves as fallback for what the chosen one lacks.
    for (const Skin* source : { skin, &data->skins.front() }) {
        if (const auto found = source->attachments.find({ slot, name }); found != source->attachments.end())
            return &found->second;
    }
    return nullptr;
}

bool Skeleton::setSkin(const std::string& name)
{
    const Skin* newSkin = data->findSkin(name);
    if (!newSkin)
        return false;
    // The new skin is in place before the loop, as getAttachment reads it; the old one is kept to
    // find out why a slot is empty.
    const Skin* oldSkin = std::exchange(skin, newSkin);
    for (Slot& slot : slots) {
        const std::string& setup = slot.data.attachment;
        // A slot that shows something keeps the name and takes the new skin's version, or becomes
        // empty if neither that skin nor the first has it. An empty slot whose setup attachment
        // the old skin did have was hidden on purpose and stays so.
        if (slot.attachment)
            slot.setAttachment(getAttachment(slot.index, slot.attachment->name));
        else if (!findAttachment(oldSkin, slot.index, setup)) // nobody has hidden it: the old skin lacked it
            slot.setAttachment(getAttachment(slot.index, setup));
    }
    return true;
}

void Skeleton::setToSetupPose()
{
    for (Bone& bone : bones)
        bone.setToSetupPose();
    setSlotsToSetupPose();
}

void Skeleton::setSlotsToSetupPose()
{
    drawOrder.clear();
    for (Slot& slot : slots) {
        // The fields are written directly, so the whole reset counts as one change.
        slot.color = slot.setupColor;
        slot.attachment = getAttachment(slot.index, slot.data.attachment);
        drawOrder.push_back(&slot);
    }
    // poseCount rises for any change, so a reset needs a count of its own to be told apart.
    ++resetCount;
    changed();
}

// --- Animation --------------------------------------------------------------------------------------------------------

static float& partOf(Color4F& color, SlotProperty property)
{
    switch (property) {
    case SlotProperty::R: return color.r;
    case SlotProperty::G: return color.g;
    case SlotProperty::B: return color.b;
    // Leaves the switch so that the function returns on every path.
    case SlotProperty::A: break;
    }
    return color.a;
}

// The last key at or before the time. If there is none, the first key.
template <typename Keys> static auto keyAt(const Keys& keys, float time)
{
    // Finds the first key after the time and steps back one. With keys at 0, 0.5 and 1, the time
    // 0.5 gives the second key and -1 the first. Keys must be sorted by time and not empty.
    auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const auto& key) { return t < key.time; });
    return next == keys.begin() ? next : next - 1;
}

static float valueAt(const std::vector<Key>& keys, float time)
{
    const auto key = keyAt(keys, time), next = key + 1;
    // Holds the last value after the end and the first before the start. Past this line the time
    // lies strictly between two keys, so the division below has a positive divisor.
    if (next == keys.end() || time <= key->time)
        return key->value;
    // Between 10 at 0 s and 30 at 2 s, the time 0.5 gives a share of 0.25 and, with an even ease,
    // the value 15.
    return key->value + (next->value - key->value) * key->ease((time - key->time) / (next->time - key->time));
}

void Skeleton::apply(const Animation& animation, float time)
{
    for (const auto& channel : animation.bones)
        bones[channel.target].set(channel.property, valueAt(channel.keys, time));
    for (const auto& channel : animation.slots) {
        // A channel keys one part of the colour, so the other parts are carried over as they are.
        Color4F color = slots[channel.target].color;
        partOf(color, channel.property) = valueAt(channel.keys, time);
        slots[channel.target].setColor(color);
    }
    for (const auto& channel : animation.attachments) {
        // Before its first key an attachment channel shows the setup attachment, whereas bones and
        // colours already take the first key's value.
        if (time >= channel.keys.front().time)
            slots[channel.slot].setAttachment(getAttachment(channel.slot, keyAt(channel.keys, time)->value));
        else
            slots[channel.slot].setAttachment(getAttachment(channel.slot, data->slots[channel.slot].attachment));
    }
    if (!animation.orders.empty()) {
        const bool begun = time >= animation.orders.front().time;
        const std::vector<int>& order = keyAt(animation.orders, time)->value;
        // order[i] is the setup index of the slot drawn at place i, so a key must name as many
        // slots as there are. Before the first key the setup order holds.
        for (size_t i = 0; i < slots.size(); ++i)
            drawOrder[i] = &slots[begun ? order[i] : i];
        changed();
    }
}

// Touches just what the animation keys. Values that code has set on other properties survive.
void Skeleton::reset(const Animation& animation)
{
    for (const auto& channel : animation.bones)
        bones[channel.target].reset(channel.property);
    for (const auto& channel : animation.slots) {
        Slot& slot = slots[channel.target];
        // The slot's own setup colour is used, not the data's, so that setSetupColor has its
        // effect.
        Color4F color = slot.color, setup = slot.setupColor;
        partOf(color, channel.property) = partOf(setup, channel.property);
        slot.setColor(color);
    }
    for (const auto& channel : animation.attachments)
        slots[channel.slot].setAttachment(getAttachment(channel.slot, data->slots[channel.slot].attachment));
    if (!animation.orders.empty()) {
        for (size_t i = 0; i < slots.size(); ++i)
            drawOrder[i] = &slots[i];
    }
    ++resetCount;
    changed();
}

// --- Places -----------------------------------------------------------------------------------------------------------

void Skeleton::setUp(Vec2 direction)
{
    // Without vessels nothing depends on the direction, and a new one would cost a needless
    // update.
    if (direction == up || vessels.empty())
        return;
    up = direction;
    changed();
}

void Skeleton::updateWorld()
{
    if (worldCount == poseCount)
        return;
    // Marked as done before the loop, so a nested call returns at once instead of starting over.
    worldCount = poseCount;
    for (Bone& bone : bones) {
        const float turn = vestra::degreesToRadians(bone.rotation), cosine = std::cos(turn), sine = std::sin(turn);
        // Scales first, then turns: at 90 degrees with scaleX 2 the point (1, 0) lands on (0, 2),
        // plus the bone's place.
        Bone::Transform local { cosine * bone.scaleX, sine * bone.scaleX, -sine * bone.scaleY, cosine * bone.scaleY, bone.x,
            bone.y };
        if (bone.data.role == BoneData::Role::Plain) {
            // The parent's world is read in the same pass, so parents must stand before their
            // children in the list.
            bone.world = bone.data.parent < 0 ? local : bones[bone.data.parent].world * local;
            continue;
        }
        const Vessel& vessel = data->vessels[bone.data.vessel];
        const HeldVessel& held = vessels[bone.data.vessel];
        // The vessel is brought up to date before its state is used to place the bone.
        updateVessel(bone.data.vessel);
        if (bone.data.role == BoneData::Role::Stretch) {
            const Vec2 stretch = stretchOf(held, vessel);
            // The stretch lies between parent and bone, so it acts on the bone's own offset too.
            // Such a bone needs a parent.
            bone.world = bones[bone.data.parent].world * Bone::Transform { stretch.x, 0, 0, stretch.y, 0, 0 } * local;
        } else {
            // The liquid decides where these bones lie. Their own x and y are dropped; rotation
            // and scale still count.
            local.x = local.y = 0;
            bone.world = (bone.data.role == BoneData::Role::Surface ? surfaceOf(held, vessel) : spoutOf(held, vessel)) * local;
        }
    }
}

// --- Triangles --------------------------------------------------------------------------------------------------------

void Skeleton::addTriangles(const Slot& slot, const Color4F& tint, Mesh& mesh)
{
    const Attachment* attachment = slot.attachment;
    const Color4F& color = slot.color;
    const float alpha = color.a * tint.a;
    if (!attachment || alpha <= 0)
        return;
    const HeldVessel* held = attachment->vessel >= 0 ? &vessels[attachment->vessel] : nullptr;
    // The checks below read vessels and bone places, which must belong to the present pose.
    updateWorld();
    const int ridden = data->bones[slot.data.bone].rides;
    // Nothing is drawn of a liquid layer whose lower limit the surface has not passed, nor of a
    // slot whose bone rides an empty vessel.
    if ((held && held->level <= attachment->from) || (ridden >= 0 && isEmpty(ridden)))
        return;
    if (attachment->upper >= 0 && bones[attachment->upper].getWorldY() <= bones[attachment->lower].getWorldY())
        return;

    // Rounds to the nearest: 0.5 gives 128. Slot colours are already cut to 0 to 1; the tint has
    // to keep to that range as well.
    auto byteOf = [](float part) { return static_cast<uint8_t>(part * 255 + 0.5f); };
    const Color4B shade(
        byteOf(color.r * tint.r * alpha), byteOf(color.g * tint.g * alpha), byteOf(color.b * tint.b * alpha), byteOf(alpha));
    // The attachment counts its points from 0, so its corners are shifted by what the mesh already
    // holds. Indices have 16 bits, which bounds a mesh to 65536 vertices.
    const size_t first = mesh.vertices.size();
    mesh.vertices.resize(first + attachment->texCoords.size());
    Vertex* out = mesh.vertices.data() + first;
    for (size_t i = 0; i < attachment->texCoords.size(); ++i) {
        // placePoints adds up shares, so the sums must start at 0.
        out[i].x = out[i].y = 0;
        out[i].color = shade;
        out[i].texCoord = attachment->texCoords[i];
    }
    if (held)
        placeLiquid(*attachment, *held, out);
    else
        placePoints(*attachment, out);
    for (uint16_t corner : attachment->triangles)
        mesh.indices.push_back(static_cast<uint16_t>(first + corner));
}

void Skeleton::placePoints(const Attachment& attachment, Vertex* out) const
{
    // A point is the weighted sum of where its bones would put it: x 10 at weight 0.25 and x 2 at
    // 0.75 give 4. Weights are used as they are, so they must add up to 1 or the point drifts from
    // its place.
    for (const Attachment::Influence& influence : attachment.influences) {
        const Vec2 place = bones[influence.bone].world.apply(influence.x, influence.y);
        out[influence.point].x += place.x * influence.weight;
        out[influence.point].y += place.y * influence.weight;
    }
}

}
