// Turns animations of a skeleton into baked ones.
#pragma once

#include "platform/skeleton/skeleton_node.h"
#include "src/spine_bake/animation_bake_model.h"

// Steps the node through an animation and records every frame. The manager then knows the animation, under the key that
// startBake() named. The bones' places are recorded as attachment points.
std::shared_ptr<KivAnimationBakeModel> bakeAnimation(skeleton::SkeletonAnimation& node, const std::string& fileKey,
    const std::string& animation, int frameRate, const std::vector<std::string>& bones = {}); // null when unknown
