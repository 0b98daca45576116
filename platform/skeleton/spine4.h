// The skeleton nodes that newer scene files and the board name.
#pragma once

#include "platform/skeleton/skeleton_node.h"

namespace spine4 {

using skeleton::Atlas;
using skeleton::Attachment;
using skeleton::Bone;
using skeleton::SkeletonFrame;
using skeleton::SkeletonRenderer;
using skeleton::Slot;
using skeleton::TrackEntry;

class SkeletonAnimation : public skeleton::SkeletonAnimation, public skeleton::Creating<SkeletonAnimation> {
public:
    using Creating::create;
};

using SpineActionInstant = skeleton::FrameAction<SkeletonAnimation>;

// Shows a chosen moment of an animation, for editing scene files. Plays only when asked to.
class EditorSkeletonAnimation : public SkeletonAnimation, public skeleton::Creating<EditorSkeletonAnimation> {
public:
    using Creating<EditorSkeletonAnimation>::create;
    using Creating<EditorSkeletonAnimation>::createWithBinaryFile;
    using Creating<EditorSkeletonAnimation>::createWithData;
    using Creating<EditorSkeletonAnimation>::createWithJsonFile;

    void setDataFile(const std::string& name) { dataFileName = name; } // no build yet
    void setAtlasFile(const std::string& name) { atlasFileName = name; }
    void setAnimationScale(float scale); // builds, when both names are known

    void setFrame(const SkeletonFrame& newFrame);
    void setAutoPlay(bool on);
    void step(float dt) { update(dt); }
    float getDuration(const std::string& name) const; // 0 when unknown
    const std::vector<std::string>& getAnimationNames() const { return animationNames; }
    const std::vector<std::string>& getSkinNames() const { return skinNames; }

    void initialize() override;
    void onEnter() override;

private:
    float animationScale = 1;
    SkeletonFrame frame;
    bool autoPlay = false;
    std::vector<std::string> animationNames, skinNames; // in the file's order
};

}
