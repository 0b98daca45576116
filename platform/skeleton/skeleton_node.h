// Scene nodes that show skeletons. Game code names them by their families, see spine.h and spine4.h.
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "platform/engine/texture/texture.h"
#include "platform/skeleton/animation_state.h"
#include "platform/skeleton/slosh.h"

namespace skeleton {

using AtlasPointer = std::shared_ptr<const Atlas>;
using DataPointer = std::shared_ptr<const SkeletonData>;

class SkeletonRenderer : public vestra::Node {
public:
    bool init() override { return true; } // still without skeleton

    // Build the skeleton, anew if there is one. Files that are missing or damaged leave the node without.
    void initWithBinaryFile(const std::string& skeletonFile, const std::string& atlasFile, float scale = 1);
    void initWithBinaryFile(const std::string& skeletonFile, AtlasPointer atlas, float scale = 1);
    void initWithJsonFile(const std::string& skeletonFile, const std::string& atlasFile, float scale = 1);
    void initWithJsonFile(const std::string& skeletonFile, AtlasPointer atlas, float scale = 1);
    void initWithData(DataPointer data);
    virtual void initialize() { } // after every build

    void setSkin(const std::string& name); // before the build: applied then. An unknown one changes nothing
    void setSlotsToSetupPose();
    void setToSetupPose();

    // Null when missing. They live until the node builds anew or dies.
    Bone* findBone(const std::string& name);
    Slot* findSlot(const std::string& name);
    const Attachment* getAttachment(const std::string& slotName, const std::string& attachmentName);
    Skeleton* getSkeleton() const { return skeleton.get(); }
    const SkeletonData* getData() const { return skeleton ? &skeleton->getData() : nullptr; }
    vestra::Texture2D* getTexture(int page); // of the atlas

    void draw(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags) override;

protected:
    virtual void build(DataPointer data);
    void updateColor() override { drawnPose = 0; }

    std::unique_ptr<Skeleton> skeleton;
    Slosh slosh;
    bool isDrawn = false; // True once it was drawn, so that its place in the world is known.

private:
    struct Part { // neighbouring slots that are drawn alike
        int page = 0;
        vestra::BlendFunc blend;
        Mesh mesh;
        vestra::TrianglesCommand command;
    };
    void collectTriangles();
    Part& partFor(int page, const vestra::BlendFunc& blend);

    std::string skinName;
    std::map<int, vestra::RefPtr<vestra::Texture2D>> textures; // by page, loaded on first use
    std::deque<Part> parts; // the first ones are in use
    size_t usedParts = 0;
    int drawnPose = 0; // the pose that the parts show
};

class SkeletonAnimation : public SkeletonRenderer {
public:
    // The skeleton is built as soon as both names are set, and again whenever one changes.
    void setDataFile(const std::string& name);
    void setAtlasFile(const std::string& name);
    void changeSkeleton(const std::string& dataFile, const std::string& atlasFile, float scale);

    // Unknown names give null and change nothing.
    TrackEntry* setAnimation(int track, const std::string& name, bool loop); // at once, from time 0
    TrackEntry* addAnimation(int track, const std::string& name, bool loop, float delay = 0); // when the present one ends
    void setEmptyAnimation(int track, float mix); // back to the setup pose, without mixing
    void setEmptyAnimations(float mix);
    void clearTrack(int track = 0); // stops and keeps the pose
    void clearTracks();
    TrackEntry* getCurrent(int track = 0) const;
    void setEventListener(AnimationState::EventListener listener);

    void onEnter() override;
    void onExit() override;
    void update(float dt) override; // moves time on, tells the listeners, then applies the pose

protected:
    void build(DataPointer data) override;

    std::string dataFileName, atlasFileName;
    std::shared_ptr<AnimationState> state;

private:
    AnimationState::EventListener onEvent;
};

// Creating functions of a family's node class.
template <typename T> class Creating {
public:
    static T* create() { return vestra::createWith<T>(&T::init); } // still without skeleton
    static T* createWithData(DataPointer data) { return made(&T::initWithData, std::move(data)); }
    template <typename AtlasOrFile> static T* createWithBinaryFile(const std::string& file, AtlasOrFile atlas, float scale = 1)
    {
        return make([&](T* node) { node->initWithBinaryFile(file, atlas, scale); });
    }
    template <typename AtlasOrFile> static T* createWithJsonFile(const std::string& file, AtlasOrFile atlas, float scale = 1)
    {
        return make([&](T* node) { node->initWithJsonFile(file, atlas, scale); });
    }

private:
    template <typename Build> static T* make(Build build)
    {
        T* node = create();
        build(node);
        return node;
    }
    static T* made(void (SkeletonRenderer::*init)(DataPointer), DataPointer data)
    {
        return make([&](T* node) { (node->*init)(std::move(data)); });
    }
};

// A moment of an animation, as scene files give it.
struct SkeletonFrame {
    std::string name; // empty or "Null": none
    float time = 0;
    bool loop = true;
};

// Applies a frame to a node of the class; other nodes are left alone.
template <typename T> class FrameAction : public vestra::ActionInstant {
public:
    static FrameAction* create(const SkeletonFrame& frame)
    {
        return vestra::createWith<FrameAction>(&FrameAction::initWithSkeletonFrame, frame);
    }
    bool initWithSkeletonFrame(const SkeletonFrame& newFrame)
    {
        frame = newFrame;
        return true;
    }
    vestra::Action* clone() const override { return vestra::cloneOf(*this); }
    vestra::Action* reverse() const override { return clone(); }
    void update(float) override
    {
        if (auto* node = dynamic_cast<T*>(getTarget()))
            play(*node, frame);
    }

private:
    SkeletonFrame frame;
};

void play(SkeletonAnimation& node, const SkeletonFrame& frame); // from the start, whatever its time

}
