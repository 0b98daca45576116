/*
 * Plays and measures animations by name, trying a skeleton first and the timelines after it. A
 * null node, or one with neither, plays nothing and gives 0 seconds.
 */
#include "src/zaroz/node/node_animation.h"

#include "platform/skeleton/skeleton_node.h"
#include "src/quendo/timeline/animation_manager.h"

namespace zaroz {

using quendo::KIVAnimationManager;

// Track and loop matter to a skeleton only.
void playAni(vestra::Node* node, const std::string& name, int track, bool loop)
{
    if (auto* skeleton = dynamic_cast<skeleton::SkeletonAnimation*>(node))
        skeleton->setAnimation(track, name, loop);
    else if (KIVAnimationManager* timelines = node ? KIVAnimationManager::fromNode(node) : nullptr)
        timelines->runAnimationsForSequenceNamed(name);
}

// A skeleton's length is read from the entry that setAnimation() returns, so asking replaces what
// plays on track 0. Timelines are only looked up, and an unknown name gives 0.
float getAniTime(vestra::Node* node, const std::string& name)
{
    if (auto* skeleton = dynamic_cast<skeleton::SkeletonAnimation*>(node)) {
        const skeleton::TrackEntry* entry = skeleton->setAnimation(0, name, false);
        return entry ? entry->getAnimationEnd() - entry->getAnimationStart() : 0;
    }
    const KIVAnimationManager* timelines = node ? KIVAnimationManager::fromNode(node) : nullptr;
    return timelines && timelines->getSequenceId(name) >= 0 ? timelines->getSequenceDuration(name) : 0;
}

}
