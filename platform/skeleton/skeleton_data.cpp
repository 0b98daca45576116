/*
 * Turns the JSON text of a skeleton into one SkeletonData whose parts refer to each other by index
 * instead of by name. SkeletonData::load answers from a cache or hands a file's text to parse, and
 * parse lets a Reader fill a fresh SkeletonData section by section. A section looks up names in
 * those read before it, so the order of the steps in Reader::read matters. Damage found by the
 * Reader is thrown as Damaged and caught in parse, which turns it into an error text and a null
 * result.
 */
#include "platform/skeleton/reading.h"

#include "platform/base/log.h"
#include "platform/engine/action/ease_functions.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>
#include <cmath>

using json11::Json;
using vestra::Vec2;

namespace skeleton {

namespace {

// Anything but a string, a missing colour included, gives opaque white. Otherwise two hex digits
// make one channel from 0 to 1: "#FF800040" gives 1, 128 / 255 = 0.502, 0 and 64 / 255 = 0.251.
vestra::Color4F colorOf(const Json& value)
{
    if (!value.is_string())
        return { 1, 1, 1, 1 };
    const std::string& text = value.string_value();
    // The digits are checked before std::stoi sees them: it would accept a sign or a space, and
    // its own exceptions are not Damaged, so parse would not catch them.
    if (text.size() != 9 || text[0] != '#' || text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
        throw Damaged("\"" + text + "\" is no colour like \"#FFFFFFFF\"");
    auto part = [&](size_t at) { return static_cast<float>(std::stoi(text.substr(at, 2), nullptr, 16)) / 255; };
    return { part(1), part(3), part(5), part(7) };
}

// Makes no progress whatever the time, for values that jump from key to key.
float still(float) { return 0; }
float even(float t) { return t; }

using Ease = float (*)(float);
Ease easeOf(const Json& name)
{
    static const std::map<std::string, Ease> eases {
        { "", even },
        { "step", still },
        { "in", vestra::ease::sineIn },
        { "out", vestra::ease::sineOut },
        { "in-out", vestra::ease::sineInOut },
        { "overshoot", vestra::ease::backOut },
    };
    // An unknown name ends the reading instead of falling back to an even pace.
    const auto found = eases.find(name.string_value());
    return found == eases.end() ? throw Damaged("ease \"" + name.string_value() + "\" is unknown") : found->second;
}

// Reads the parts of a file in their order.
class Reader {
public:
    Reader(SkeletonData& data, float scale) : data(data), scale(scale) { }

    // Vessels look up bones and give them roles, slots look up bones, skins look up slots, and
    // animations look up bones and slots. Moving a step up would make its lookups search a list
    // that is still empty.
    void read(const Json& root)
    {
        for (const Json& bone : root["bones"].array_items())
            readBone(bone);
        if (data.bones.empty())
            throw Damaged("it has no bones");
        for (const Json& vessel : root["vessels"].array_items())
            readVessel(vessel);
        // Needs the roles that readVessel gave out, and relies on parents standing before their
        // children, so that a parent's value is final when a child copies it. With a root, a glass
        // bone, its surface for vessel 0 and a child of that surface, the values become -1, -1, 0
        // and 0.
        for (BoneData& bone : data.bones) {
            const bool isSurface = bone.role == BoneData::Role::Surface;
            bone.rides = isSurface ? bone.vessel : bone.parent < 0 ? -1 : data.bones[bone.parent].rides;
        }
        for (const Json& slot : root["slots"].array_items())
            readSlot(slot);
        for (const Json& skin : root["skins"].array_items())
            readSkin(skin);
        for (const Json& animation : root["animations"].array_items())
            readAnimation(animation);
    }

private:
    int boneOf(const Json& name) const { return indexOf(data.bones, name.string_value(), "bone"); }

    void readBone(const Json& json)
    {
        BoneData bone;
        bone.name = json["name"].string_value();
        // The bone is not in the list yet, so it can name neither itself nor a later bone as its
        // parent. This keeps every parent's index below that of its child and rules out cycles.
        bone.parent = json["parent"].is_string() ? boneOf(json["parent"]) : -1;
        bone.x = number(json["x"]) * scale;
        bone.y = number(json["y"]) * scale;
        bone.rotation = number(json["rotation"]);
        bone.scaleX = number(json["scaleX"], 1);
        bone.scaleY = number(json["scaleY"], 1);
        data.bones.push_back(std::move(bone));
        // Checked after the bone went in, so exactly mostPoints bones still pass.
        if (data.bones.size() > mostPoints)
            throw Damaged("it has too many bones");
    }

    void readVessel(const Json& json)
    {
        Vessel vessel;
        vessel.name = json["name"].string_value();
        vessel.bone = boneOf(json["bone"]);
        // The surface comes before the stretch because the stretch bone must be its child. Surface
        // and spout bones must be children of the vessel's own bone.
        vessel.surface = boneFor(json, "surface", BoneData::Role::Surface, vessel.bone);
        vessel.stretch = boneFor(json, "stretch", BoneData::Role::Stretch, vessel.surface);
        vessel.spout = boneFor(json, "spout", BoneData::Role::Spout, vessel.bone);
        // A negative depth counts as 0, which Skeleton::stretchOf tests for before it divides by
        // the depth.
        vessel.depth = std::max(number(json["depth"]) * scale, 0.f);
        for (const Json& point : json["outline"].array_items())
            vessel.outline.push_back({ number(point[size_t(0)]) * scale, number(point[size_t(1)]) * scale });
        if (vessel.outline.size() < 3 || vessel.outline.size() > 256)
            throw Damaged("vessel \"" + vessel.name + "\" has no outline");
        // Measured in the space of the vessel's bone with y as up, so that levels can be compared
        // with the glass as if it stood straight.
        vessel.upright.measure(vessel.outline, { 0, 1 });
        // Between two corners the sides are straight, so the widest place lies at the height of
        // some corner. A glass 4 wide at its foot and 6 at its rim gets a width of 6.
        for (Vec2 point : vessel.outline) {
            const Profile::Chord chord = vessel.upright.chordAt(point.y);
            vessel.width = std::max(vessel.width, chord.right - chord.left);
        }
        // Skeleton::stretchOf and Skeleton::curveOf divide by the width.
        if (vessel.width <= 0)
            throw Damaged("vessel \"" + vessel.name + "\" is flat");
        data.vessels.push_back(std::move(vessel));
    }

    // Finds the bone under the key and claims it for the vessel being read. Stretch and spout may
    // be left out, which gives -1; the surface is looked up in any case.
    int boneFor(const Json& json, const char* key, BoneData::Role role, int parent)
    {
        if (!json[key].is_string() && role != BoneData::Role::Surface)
            return -1;
        const int index = boneOf(json[key]);
        BoneData& bone = data.bones[index];
        // A bone takes at most one role, in one vessel, and must hang directly below the expected
        // parent.
        if (bone.parent != parent || bone.role != BoneData::Role::Plain)
            throw Damaged("bone \"" + bone.name + "\" cannot be the " + key + " of a vessel");
        bone.role = role;
        // The vessel is added only at the end of readVessel, so the present size is the index it
        // will get.
        bone.vessel = static_cast<int>(data.vessels.size());
        return index;
    }

    void readSlot(const Json& json)
    {
        data.slots.push_back({ json["name"].string_value(), boneOf(json["bone"]), colorOf(json["color"]),
            json["blend"].string_value() == "additive", json["attachment"].string_value() });
    }

    // --- Attachments --------------------------------------------------------------------------------------------------
    void readSkin(const Json& json)
    {
        Skin skin { json["name"].string_value(), {} };
        for (const auto& [slotName, attachments] : json["attachments"].object_items()) {
            // Attachments are kept by slot index and name together, so two slots can use the same
            // attachment name for different things.
            const int slot = indexOf(data.slots, slotName, "slot");
            for (const auto& [name, attachment] : attachments.object_items())
                skin.attachments.emplace(
                    std::pair(slot, name), readAttachment(data, scale, name, attachment, data.slots[slot].bone));
        }
        data.skins.push_back(std::move(skin));
    }

    // --- Animations ---------------------------------------------------------------------------------------------------
    template <typename Take> void readKeys(const Json& keys, Take take) const
    {
        // Starting at 0 refuses negative times as well. Equal times pass: 0, 0.5, 0.5, 1 is fine,
        // while 0.5 followed by 0.2 is not. A missing list counts as empty and take is never
        // called.
        float last = 0;
        for (const Json& key : keys.array_items()) {
            const float time = number(key[size_t(0)]);
            if (time < last)
                throw Damaged("keys are out of order");
            take(last = time, key);
        }
    }

    template <typename Property> void readChannels(const Json& object, int target,
        std::initializer_list<std::pair<const char*, Property>> properties,
        std::vector<Animation::Channel<Property>>& channels) const
    {
        for (auto [name, property] : properties) {
            Animation::Channel<Property> channel { target, property, {} };
            float factor = 1;
            // Only bone positions are lengths. At a scale of 0.5 an x of 40 is stored as 20, but a
            // rotation of 40 stays 40.
            if constexpr (std::is_same_v<Property, BoneProperty>)
                factor = property == BoneProperty::X || property == BoneProperty::Y ? scale : 1;
            readKeys(object[name], [&](float time, const Json& key) {
                channel.keys.push_back({ time, number(key[size_t(1)]) * factor, easeOf(key[size_t(2)]) });
            });
            // Channels without keys are dropped, so one that is kept has at least a first key to
            // read.
            if (!channel.keys.empty())
                channels.push_back(std::move(channel));
        }
    }

    void readAnimation(const Json& json)
    {
        Animation animation;
        animation.name = json["name"].string_value();
        // Taken from the file, not from the keys, so a key may lie beyond it.
        animation.duration = std::max(number(json["duration"]), 0.f);
        for (const auto& [name, channels] : json["bones"].object_items()) {
            readChannels<BoneProperty>(channels, indexOf(data.bones, name, "bone"),
                { { "x", BoneProperty::X }, { "y", BoneProperty::Y }, { "rotation", BoneProperty::Rotation },
                    { "scaleX", BoneProperty::ScaleX }, { "scaleY", BoneProperty::ScaleY } },
                animation.bones);
        }
        for (const auto& [name, channels] : json["slots"].object_items()) {
            const int slot = indexOf(data.slots, name, "slot");
            readChannels<SlotProperty>(channels, slot,
                { { "r", SlotProperty::R }, { "g", SlotProperty::G }, { "b", SlotProperty::B }, { "a", SlotProperty::A } },
                animation.slots);
            // Names cannot be blended as numbers can, so these keys carry no ease and go into a
            // list of their own beside r, g, b and a.
            Animation::AttachmentChannel attachments { slot, {} };
            readKeys(channels["attachment"], [&](float time, const Json& key) {
                attachments.keys.push_back({ time, key[size_t(1)].string_value() });
            });
            if (!attachments.keys.empty())
                animation.attachments.push_back(std::move(attachments));
        }
        readKeys(json["order"], [&](float time, const Json& key) {
            animation.orders.push_back({ time, readOrder(key[size_t(1)]) });
        });
        readKeys(json["events"], [&](float time, const Json& key) {
            animation.events.push_back({ time, key[size_t(1)].string_value() });
        });
        data.animations.push_back(std::move(animation));
    }

    // Gives a permutation of the slot indices. With slots a, b and c, the names c, a, c, b become
    // 2, 0, 1, as a repeated name keeps its first place; c, a alone is refused.
    std::vector<int> readOrder(const Json& names) const
    {
        std::vector<int> order;
        std::vector<bool> taken(data.slots.size());
        for (const Json& name : names.array_items()) {
            const int slot = indexOf(data.slots, name.string_value(), "slot");
            if (!taken[slot])
                order.push_back(slot);
            taken[slot] = true;
        }
        if (order.size() != data.slots.size())
            throw Damaged("a drawing order lacks slots");
        return order;
    }

    SkeletonData& data;
    // Multiplies lengths such as bone positions, outlines and depths; angles and scale factors
    // stay as the file has them.
    float scale;
};

}

std::shared_ptr<const SkeletonData> SkeletonData::parse(
    const std::string& text, std::shared_ptr<const Atlas> atlas, float scale, std::string& error)
{
    const Json root = Json::parse(text, error);
    if (!error.empty())
        return nullptr;
    auto data = std::make_shared<SkeletonData>();
    data->atlas = std::move(atlas);
    // A Reader that throws leaves its data half filled. It is dropped here, so callers never see
    // it.
    try {
        Reader(*data, scale).read(root);
    } catch (const Damaged& damage) {
        error = damage.what();
        return nullptr;
    }
    return data;
}

std::shared_ptr<const SkeletonData> SkeletonData::load(const std::string& name, std::shared_ptr<const Atlas> atlas, float scale)
{
    if (!atlas)
        return nullptr;
    using Source = std::tuple<std::string, std::shared_ptr<const Atlas>, float>;
    // Allocated once and never freed, so a skeleton found here stays in memory until the program
    // ends.
    static auto* known = new std::map<Source, std::shared_ptr<const SkeletonData>>;
    vestra::FileUtils& files = *vestra::FileUtils::getInstance();
    const std::string path = files.fullPathForFilename(name);
    // The atlas belongs to the key because the same skeleton file may be used with another one.
    // Since the key holds the pointer, that atlas stays alive and its address cannot be taken by a
    // new one. Copied before the atlas is moved away below.
    const Source source(path, atlas, scale);
    if (auto found = known->find(source); found != known->end())
        return found->second;

    std::string error = "no such file";
    auto data = path.empty() ? nullptr : parse(files.getStringFromFile(path), std::move(atlas), scale, error);
    // Failures are not remembered: the next call tries the file again.
    if (data)
        known->emplace(source, data);
    else
        os::log(os::LogError, "skeleton", "skeleton " + name + ": " + error);
    return data;
}

// The pointer leads into the animations of this object, so whoever keeps it must keep the shared
// data too.
const Animation* SkeletonData::findAnimation(const std::string& name) const
{
    const auto found = findByName(animations, name);
    return found == animations.end() ? nullptr : &*found;
}

const Skin* SkeletonData::findSkin(const std::string& name) const
{
    const auto found = findByName(skins, name);
    return found == skins.end() ? nullptr : &*found;
}

}
