// The skeleton nodes that older scene files name.
#pragma once

#include "platform/skeleton/skeleton_node.h"

namespace spine {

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

// Enters every region into the sprite frame cache, as its name and ".png".
void createSpriteFrame(const Atlas& atlas);

}
