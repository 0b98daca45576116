#include "platform/skeleton/skeleton_data.h"

#include "platform/base/json.h"
#include "platform/base/log.h"
#include "platform/engine/action/ease_functions.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using json11::Json;
using vestra::Vec2;

namespace skeleton {

namespace {

struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
};

template <typename T> auto findByName(const std::vector<T>& items, const std::string& name)
{
    return std::find_if(items.begin(), items.end(), [&](const T& item) { return item.name == name; });
}

template <typename T> int indexOf(const std::vector<T>& items, const std::string& name, const char* what)
{
    const auto found = findByName(items, name);
    if (found == items.end())
        throw Damaged(std::string(what) + " \"" + name + "\" is unknown");
    return static_cast<int>(found - items.begin());
}

float number(const Json& value, float fallback = 0)
{
    const auto result = value.is_number() ? static_cast<float>(value.number_value()) : fallback;
    return std::isfinite(result) ? result : throw Damaged("a number is out of range");
}

vestra::Color4F colorOf(const Json& value)
{
    if (!value.is_string())
        return { 1, 1, 1, 1 };
    const std::string& text = value.string_value();
    if (text.size() != 9 || text[0] != '#' || text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
        throw Damaged("\"" + text + "\" is no colour like \"#FFFFFFFF\"");
    auto part = [&](size_t at) { return static_cast<float>(std::stoi(text.substr(at, 2), nullptr, 16)) / 255; };
    return { part(1), part(3), part(5), part(7) };
}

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
    const auto found = eases.find(name.string_value());
    return found == eases.end() ? throw Damaged("ease \"" + name.string_value() + "\" is unknown") : found->second;
}

// Reads the parts of a file in their order.
class Reader {
public:
    Reader(SkeletonData& data, float scale) : data(data), scale(scale) { }

    void read(const Json& root)
    {
        for (const Json& bone : root["bones"].array_items())
            readBone(bone);
        if (data.bones.empty())
            throw Damaged("it has no bones");
        for (const Json& vessel : root["vessels"].array_items())
            readVessel(vessel);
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
    static constexpr size_t most = 65535; // of anything that 16 bits count

    int boneOf(const Json& name) const { return indexOf(data.bones, name.string_value(), "bone"); }

    void readBone(const Json& json)
    {
        BoneData bone;
        bone.name = json["name"].string_value();
        bone.parent = json["parent"].is_string() ? boneOf(json["parent"]) : -1;
        bone.x = number(json["x"]) * scale;
        bone.y = number(json["y"]) * scale;
        bone.rotation = number(json["rotation"]);
        bone.scaleX = number(json["scaleX"], 1);
        bone.scaleY = number(json["scaleY"], 1);
        data.bones.push_back(std::move(bone));
        if (data.bones.size() > most)
            throw Damaged("it has too many bones");
    }

    void readVessel(const Json& json)
    {
        Vessel vessel;
        vessel.name = json["name"].string_value();
        vessel.bone = boneOf(json["bone"]);
        vessel.surface = boneFor(json, "surface", BoneData::Role::Surface, vessel.bone);
        vessel.stretch = boneFor(json, "stretch", BoneData::Role::Stretch, vessel.surface);
        vessel.spout = boneFor(json, "spout", BoneData::Role::Spout, vessel.bone);
        vessel.depth = std::max(number(json["depth"]) * scale, 0.f);
        for (const Json& point : json["outline"].array_items())
            vessel.outline.push_back({ number(point[size_t(0)]) * scale, number(point[size_t(1)]) * scale });
        if (vessel.outline.size() < 3 || vessel.outline.size() > 256)
            throw Damaged("vessel \"" + vessel.name + "\" has no outline");
        vessel.upright.measure(vessel.outline, { 0, 1 });
        for (Vec2 point : vessel.outline) {
            const Profile::Chord chord = vessel.upright.chordAt(point.y);
            vessel.width = std::max(vessel.width, chord.right - chord.left);
        }
        if (vessel.width <= 0)
            throw Damaged("vessel \"" + vessel.name + "\" is flat");
        data.vessels.push_back(std::move(vessel));
    }

    int boneFor(const Json& json, const char* key, BoneData::Role role, int parent)
    {
        if (!json[key].is_string() && role != BoneData::Role::Surface)
            return -1;
        const int index = boneOf(json[key]);
        BoneData& bone = data.bones[index];
        if (bone.parent != parent || bone.role != BoneData::Role::Plain)
            throw Damaged("bone \"" + bone.name + "\" cannot be the " + key + " of a vessel");
        bone.role = role;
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
            const int slot = indexOf(data.slots, slotName, "slot");
            for (const auto& [name, attachment] : attachments.object_items())
                skin.attachments.emplace(std::pair(slot, name), readAttachment(attachment, name, data.slots[slot].bone));
        }
        data.skins.push_back(std::move(skin));
    }

    Attachment readAttachment(const Json& json, const std::string& name, int bone) const
    {
        Attachment attachment;
        attachment.name = name;
        const std::string& regionName = json["region"].string_value();
        const AtlasRegion* region = data.atlas ? data.atlas->findRegion(regionName) : nullptr;
        if (!region)
            throw Damaged("picture \"" + regionName + "\" is unknown");
        attachment.page = region->page;
        if (json["vessel"].is_string())
            addLiquid(attachment, *region, json);
        else if (json["points"].is_array())
            addMesh(attachment, *region, json, bone);
        else
            addPicture(attachment, *region, json, bone);
        return attachment;
    }

    void addPicture(Attachment& attachment, const AtlasRegion& region, const Json& json, int bone) const
    {
        const float turn = vestra::degreesToRadians(number(json["rotation"])), cosine = std::cos(turn), sine = std::sin(turn);
        const Vec2 middle { number(json["x"]), number(json["y"]) };
        const vestra::Size visible = region.uprightSize(), &whole = region.untrimmedSize;
        for (Vec2 share : { Vec2 { -0.5f, 0.5f }, Vec2 { 0.5f, 0.5f }, Vec2 { 0.5f, -0.5f }, Vec2 { -0.5f, -0.5f } }) {
            const Vec2 corner = region.offset + Vec2 { share.x * visible.width, share.y * visible.height }; // from the middle
            const Vec2 scaled { corner.x * number(json["scaleX"], 1), corner.y * number(json["scaleY"], 1) };
            const Vec2 place = middle + Vec2 { scaled.x * cosine - scaled.y * sine, scaled.x * sine + scaled.y * cosine };
            const auto point = static_cast<uint16_t>(attachment.texCoords.size());
            attachment.influences.push_back({ point, static_cast<uint16_t>(bone), place.x * scale, place.y * scale, 1 });
            attachment.texCoords.push_back(
                data.atlas->texCoord(region, { whole.width / 2 + corner.x, whole.height / 2 - corner.y }));
        }
        attachment.triangles = { 0, 1, 2, 2, 3, 0 };
    }

    void addMesh(Attachment& attachment, const AtlasRegion& region, const Json& json, int bone) const
    {
        const Json::array &points = json["points"].array_items(), &uvs = json["uvs"].array_items();
        if (points.size() > most || uvs.size() != points.size())
            throw Damaged("mesh \"" + attachment.name + "\" needs a pair of uvs for each point");
        for (size_t i = 0; i < points.size(); ++i) {
            const Json& point = points[i];
            const auto index = static_cast<uint16_t>(i);
            if (point[size_t(0)].is_number()) {
                attachment.influences.push_back({ index, static_cast<uint16_t>(bone), number(point[size_t(0)]) * scale,
                    number(point[size_t(1)]) * scale, 1 });
            }
            for (size_t part = 0; point[part].is_string(); part += 4) {
                attachment.influences.push_back({ index, static_cast<uint16_t>(boneOf(point[part])),
                    number(point[part + 1]) * scale, number(point[part + 2]) * scale, number(point[part + 3]) });
            }
            attachment.texCoords.push_back(data.atlas->texCoord(region,
                { number(uvs[i][size_t(0)]) * region.untrimmedSize.width,
                    number(uvs[i][size_t(1)]) * region.untrimmedSize.height }));
        }
        for (const Json& corner : json["triangles"].array_items()) {
            const double index = corner.number_value();
            if (!(index >= 0 && index < static_cast<double>(points.size())))
                throw Damaged("mesh \"" + attachment.name + "\" has a triangle without points");
            attachment.triangles.push_back(static_cast<uint16_t>(index));
        }
        if (attachment.triangles.size() % 3 != 0)
            throw Damaged("mesh \"" + attachment.name + "\" has half a triangle");
    }

    // A net of fixed size, in which only the places of the points change. Its picture covers the whole vessel, so that the
    // shades of neighbouring layers meet.
    void addLiquid(Attachment& attachment, const AtlasRegion& region, const Json& json) const
    {
        attachment.vessel = indexOf(data.vessels, json["vessel"].string_value(), "vessel");
        attachment.from = number(json["from"]) * scale;
        attachment.to = number(json["to"]) * scale;
        float top = 0;
        for (Vec2 point : data.vessels[attachment.vessel].outline)
            top = std::max(top, point.y);
        const vestra::Size& size = region.untrimmedSize;
        auto add = [&](float right, float level) {
            const float down = std::clamp(size.height * (1 - level / std::max(top, 1.f)), 1.f, std::max(size.height - 1, 1.f));
            attachment.texCoords.push_back(data.atlas->texCoord(region, { right, down }));
        };
        const float clear = -1, full = 1; // what lies beside a picture on its page is clear: the way to it is a soft edge
        for (int row = 0; row <= Attachment::rows; ++row) {
            const float level = attachment.from + (attachment.to - attachment.from) * Attachment::rowAt(row);
            add(clear, level);
            for (int column = 1; column < Attachment::columns; ++column)
                add(full + (size.width - 2 * full) * (Attachment::columnAt(column) + 1) / 2, level);
            add(size.width - clear, level);
        }
        for (float right : { full, clear }) { // along the upper edge
            for (int column = 1; column < Attachment::columns; ++column)
                add(right, attachment.to);
        }
        addNet(attachment, 0, Attachment::rows, Attachment::columns);
        addNet(attachment, (Attachment::rows + 1) * (Attachment::columns + 1), 1, Attachment::columns - 2);
    }

    static void addNet(Attachment& attachment, int first, int rows, int columns)
    {
        const int next = columns + 1;
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                for (int step : { 0, 1, next, next + 1, next, 1 })
                    attachment.triangles.push_back(static_cast<uint16_t>(first + row * next + column + step));
            }
        }
    }

    // --- Animations ---------------------------------------------------------------------------------------------------
    template <typename Take> void readKeys(const Json& keys, Take take) const
    {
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
            if constexpr (std::is_same_v<Property, BoneProperty>)
                factor = property == BoneProperty::X || property == BoneProperty::Y ? scale : 1;
            readKeys(object[name], [&](float time, const Json& key) {
                channel.keys.push_back({ time, number(key[size_t(1)]) * factor, easeOf(key[size_t(2)]) });
            });
            if (!channel.keys.empty())
                channels.push_back(std::move(channel));
        }
    }

    void readAnimation(const Json& json)
    {
        Animation animation;
        animation.name = json["name"].string_value();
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
    float scale;
};

}

template <int last> static float spread(int i) // 0 to 1
{
    static const std::vector<float> places = [] {
        std::vector<float> places;
        for (int i = 0; i <= last; ++i)
            places.push_back((1 - std::cos(3.14159265f * static_cast<float>(i) / last)) / 2);
        return places;
    }();
    return places[i];
}

float Attachment::rowAt(int row) { return spread<rows>(row); }
float Attachment::columnAt(int column) { return spread<columns - 2>(column - 1) * 2 - 1; }

std::shared_ptr<const SkeletonData> SkeletonData::parse(
    const std::string& text, std::shared_ptr<const Atlas> atlas, float scale, std::string& error)
{
    const Json root = Json::parse(text, error);
    if (!error.empty())
        return nullptr;
    auto data = std::make_shared<SkeletonData>();
    data->atlas = std::move(atlas);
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
    static auto* known = new std::map<Source, std::shared_ptr<const SkeletonData>>;
    vestra::FileUtils& files = *vestra::FileUtils::getInstance();
    const std::string path = files.fullPathForFilename(name);
    const Source source(path, atlas, scale);
    if (auto found = known->find(source); found != known->end())
        return found->second;

    std::string error = "no such file";
    auto data = path.empty() ? nullptr : parse(files.getStringFromFile(path), std::move(atlas), scale, error);
    if (data)
        known->emplace(source, data);
    else
        os::log(os::LogError, "skeleton", "skeleton " + name + ": " + error);
    return data;
}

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
