// A skeleton in its present pose.
#pragma once

#include "platform/skeleton/skeleton_data.h"

namespace skeleton {

class Skeleton;

// A value set by code stays until code changes it or the playing animation keys that property.
class Bone {
public:
    Bone(Skeleton& skeleton, const BoneData& data) : skeleton(skeleton), data(data) { setToSetupPose(); }

    const std::string& getName() const { return data.name; }
    float getX() const { return x; }
    float getY() const { return y; }
    float getRotation() const { return rotation; }
    float getScaleX() const { return scaleX; }
    float getScaleY() const { return scaleY; }
    void setX(float value) { set(x, value); }
    void setY(float value) { set(y, value); }
    void setRotation(float degrees) { set(rotation, degrees); }
    void setScaleX(float value) { set(scaleX, value); }
    void setScaleY(float value) { set(scaleY, value); }
    float getWorldX() const; // in the node's space
    float getWorldY() const;

private:
    friend class Skeleton;
    struct Transform {
        float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0; // x' = a x + c y + x
        bool operator==(const Transform&) const = default;
        vestra::Vec2 apply(float px, float py) const { return { a * px + c * py + x, b * px + d * py + y }; }
        Transform operator*(const Transform& inner) const;
    };

    void set(float& value, float newValue);
    void set(BoneProperty property, float value);
    void reset(BoneProperty property);
    void setToSetupPose();

    Skeleton& skeleton;
    const BoneData& data;
    float x, y, rotation, scaleX, scaleY;
    Transform world;
};

class Slot {
public:
    Slot(Skeleton& skeleton, const SlotData& data, int index)
        : skeleton(skeleton)
        , data(data)
        , index(index)
        , setupColor(data.color)
        , color(data.color)
    {
    }

    const std::string& getName() const { return data.name; }
    int getIndex() const { return index; } // in the setup order
    const vestra::Color4F& getColor() const { return color; }
    void setColor(const vestra::Color4F& value); // cut to 0 to 1, also below
    const vestra::Color4F& getSetupColor() const { return setupColor; }
    void setSetupColor(const vestra::Color4F& value); // what a reset brings back, in this skeleton
    const Attachment* getAttachment() const { return attachment; }
    void setAttachment(const Attachment* value); // null hides the slot
    vestra::BlendFunc getBlendFunc() const;

private:
    friend class Skeleton;
    Skeleton& skeleton;
    const SlotData& data;
    int index;
    vestra::Color4F setupColor, color;
    const Attachment* attachment = nullptr;
};

// Triangles of one slot or of several.
struct Mesh {
    std::vector<vestra::Vertex> vertices;
    std::vector<uint16_t> indices;
    void clear() { vertices.clear(), indices.clear(); }
};

class Skeleton {
public:
    explicit Skeleton(std::shared_ptr<const SkeletonData> data);
    Skeleton(const Skeleton&) = delete;

    const SkeletonData& getData() const { return *data; }
    Bone* findBone(const std::string& name); // null when unknown, as below
    Slot* findSlot(const std::string& name);
    const Attachment* getAttachment(int slot, const std::string& name) const;
    const std::vector<Slot*>& getDrawOrder() const { return drawOrder; }

    bool setSkin(const std::string& name); // false, and nothing changed, when unknown
    void setToSetupPose();
    void setSlotsToSetupPose(); // and their order

    // Puts the properties that the animation keys to their values at a time, or back into the setup pose.
    void apply(const Animation& animation, float time);
    void reset(const Animation& animation);

    void setUp(vestra::Vec2 direction); // the world's up in the node's space; liquids mind it
    bool hasVessels() const { return !vessels.empty(); }
    void updateWorld(); // does nothing while the pose stands still
    int getPoseCount() const { return poseCount; } // rises with each change
    int getResetCount() const { return resetCount; } // rises when anything goes back to the setup pose

    // Adds what the slot shows. Colours are multiplied by the tint, and by the opacity as premultiplied pictures want it.
    void addTriangles(const Slot& slot, const vestra::Color4F& tint, Mesh& mesh);

private:
    friend class Bone;
    friend class Slot;
    struct HeldVessel {
        Profile profile;
        float level = 0; // of the surface, as if the glass stood upright
        Bone::Transform measuredAt; // where the profile was taken
        vestra::Vec2 measuredUp;
    };

    const Attachment* findAttachment(const Skin* skin, int slot, const std::string& name) const;
    void changed() { ++poseCount; }
    void updateVessel(size_t index);
    Bone::Transform surfaceOf(const HeldVessel& held, const Vessel& vessel) const;
    Bone::Transform spoutOf(const HeldVessel& held, const Vessel& vessel) const;
    vestra::Vec2 stretchOf(const HeldVessel& held, const Vessel& vessel) const;
    bool isEmpty(int vessel) const { return vessels[vessel].level <= data->vessels[vessel].upright.bottom(); }
    float heightOf(const Vessel& vessel, const HeldVessel& held, float level) const;
    float curveOf(const Vessel& vessel, const HeldVessel& held, float height) const;
    void placePoints(const Attachment& attachment, vestra::Vertex* out) const;
    void placeLiquid(const Attachment& attachment, const HeldVessel& held, vestra::Vertex* out) const;

    std::shared_ptr<const SkeletonData> data;
    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<Slot*> drawOrder;
    std::vector<HeldVessel> vessels;
    const Skin* skin = nullptr;
    vestra::Vec2 up { 0, 1 };
    int poseCount = 1;
    int resetCount = 0;
    int worldCount = 0; // the pose that the bones' places belong to
};

}
