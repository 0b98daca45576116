// What a skeleton file says. Never changes, so nodes share it.
//
// The file is one JSON document. Everything that refers to something else does so by name, and to what stands before it.
//
//   bones       name, parent, x, y, rotation, scaleX, scaleY
//   vessels     name, bone, surface, stretch, spout, depth, outline: glasses that hold liquid (see vessel.h)
//   slots       name, bone, color "#RRGGBBAA", blend "additive", attachment
//   skins       name, attachments: {slot: {attachment: ...}}; what a skin lacks comes from the first one. An attachment is
//                 region, x, y, rotation, scaleX, scaleY                a picture
//                 region, points, uvs, triangles                       a mesh; a point is [x, y] or [bone, x, y, weight, ...]
//                   hangs: [upper bone, lower bone]                    and it shows only while the second is below the first
//                 region, vessel, from, to                              what stands in a vessel between two levels
//   animations  name, duration,
//                 bones: {bone: {x: [[time, value, ease], ...]}}        likewise y, rotation, scaleX, scaleY
//                 slots: {slot: {r: ..., attachment: [[time, name], ...]}}  likewise g, b, a
//                 order: [[time, [slot, ...]], ...], events: [[time, name], ...]
#pragma once

#include "platform/skeleton/atlas.h"
#include "platform/skeleton/vessel.h"

#include <map>

namespace skeleton {

struct BoneData {
    std::string name;
    int parent = -1;
    float x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1; // degrees, counter-clockwise
    enum class Role { Plain, Surface, Stretch, Spout } role = Role::Plain;
    int vessel = -1; // that gives it its role
    int rides = -1; // on the surface of this vessel, itself or a bone above it
};

struct SlotData {
    std::string name;
    int bone = 0;
    vestra::Color4F color { 1, 1, 1, 1 };
    bool additive = false;
    std::string attachment; // empty: nothing at first
};

// What a slot can show.
struct Attachment {
    struct Influence { // a bone's part in the place of a point
        uint16_t point, bone;
        float x, y, weight;
    };

    std::string name;
    int page = 0;
    std::vector<Influence> influences;
    std::vector<vestra::Tex2F> texCoords; // one a point
    std::vector<uint16_t> triangles;
    int upper = -1, lower = -1; // the bones between which it hangs

    // A liquid: a net of fixed size whose points are found anew whenever the glass moves.
    static constexpr int rows = 8, columns = 8; // of meshes; the outer columns are a soft edge
    static float rowAt(int row); // its height in the layer, 0 to 1; closer together at both ends, where glasses are round
    static float columnAt(int column); // its place in the row, from -1 on the left to 1, likewise; without the soft edge
    int vessel = -1;
    float from = 0, to = 0;
};

struct Key {
    float time, value;
    float (*ease)(float); // on the way to the next key
};

enum class BoneProperty { X, Y, Rotation, ScaleX, ScaleY };
enum class SlotProperty { R, G, B, A };

struct Animation {
    template <typename Property> struct Channel {
        int target;
        Property property;
        std::vector<Key> keys;
    };
    template <typename T> struct Moment {
        float time;
        T value;
    };
    struct AttachmentChannel {
        int slot;
        std::vector<Moment<std::string>> keys;
    };

    std::string name;
    float duration = 0;
    std::vector<Channel<BoneProperty>> bones;
    std::vector<Channel<SlotProperty>> slots;
    std::vector<AttachmentChannel> attachments;
    std::vector<Moment<std::vector<int>>> orders;
    std::vector<Moment<std::string>> events;
};

struct Skin {
    std::string name;
    std::map<std::pair<int, std::string>, Attachment> attachments; // by slot and name
};

struct SkeletonData {
    // Null, with a line in the log, when a file is missing or damaged. Each pair of files is read once.
    static std::shared_ptr<const SkeletonData> load(const std::string& file, std::shared_ptr<const Atlas> atlas, float scale);
    static std::shared_ptr<const SkeletonData> parse(
        const std::string& text, std::shared_ptr<const Atlas> atlas, float scale, std::string& error);

    std::vector<BoneData> bones; // parents first
    std::vector<Vessel> vessels;
    std::vector<SlotData> slots;
    std::vector<Skin> skins;
    std::vector<Animation> animations;
    std::shared_ptr<const Atlas> atlas;

    const Animation* findAnimation(const std::string& name) const; // null when unknown, as below
    const Skin* findSkin(const std::string& name) const;
};

}
