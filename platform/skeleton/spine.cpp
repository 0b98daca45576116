/*
 * Turns an atlas into cached sprite frames, and lets an editor hold a skeleton at a chosen moment.
 * The editor node keeps the file names, the frame and the play flag between calls. Showing a frame
 * restarts its animation and moves it on by the wanted time; switching auto play resets the pose
 * and then shows the kept frame again.
 */
#include "platform/skeleton/spine.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/skeleton/spine4.h"

#include <algorithm>

// --- Pictures ---------------------------------------------------------------------------------------------------------

void spine::createSpriteFrame(const Atlas& atlas)
{
    for (const skeleton::AtlasRegion& region : atlas.getRegions()) {
        const vestra::Size size = region.uprightSize();
        vestra::SpriteFrameCache::getInstance()->addSpriteFrame(
            vestra::SpriteFrame::create(
                region.pageName, { { region.x, region.y }, size }, region.rotated, region.offset, region.untrimmedSize),
            region.name + ".png");
    }
}

// --- Editing ----------------------------------------------------------------------------------------------------------

namespace spine4 {

void EditorSkeletonAnimation::setAnimationScale(float scale)
{
    animationScale = scale;
    changeSkeleton(dataFileName, atlasFileName, scale);
}

// The lists are emptied before the check, so that a node left without skeleton does not offer the
// names of its former one.
void EditorSkeletonAnimation::initialize()
{
    autoPlay = false;
    animationNames.clear();
    skinNames.clear();
    if (!getData())
        return;
    for (const skeleton::Animation& animation : getData()->animations)
        animationNames.push_back(animation.name);
    for (const skeleton::Skin& skin : getData()->skins)
        skinNames.push_back(skin.name);
}

void EditorSkeletonAnimation::onEnter()
{
    // The base enters first, so that an update it schedules is taken off again below.
    SkeletonAnimation::onEnter();
    if (!autoPlay)
        unscheduleUpdate();
}

void EditorSkeletonAnimation::setFrame(const SkeletonFrame& newFrame)
{
    frame = newFrame;
    if (!getData())
        return;
    if (!getData()->findAnimation(frame.name)) {
        setToSetupPose();
        setEmptyAnimation(0, 0);
        // No time passes, but the update applies the emptied track at once, even while the node is
        // paused.
        update(0);
        return;
    }
    const float duration = getDuration(frame.name);
    setAnimation(0, frame.name, frame.loop);
    // The animation has just begun at 0, so one update by the wanted time reaches the moment. With
    // a duration of 2, time 3 becomes 2 without loop and stays 3 with it; a negative time becomes
    // 0.
    update(std::max(frame.loop ? frame.time : std::min(frame.time, duration), 0.f));
}

void EditorSkeletonAnimation::setAutoPlay(bool on)
{
    autoPlay = on;
    if (!state)
        return;
    // Clearing keeps the last pose, so the setup pose has to be restored after it.
    clearTracks();
    setToSetupPose();
    if (on)
        scheduleUpdate();
    else
        unscheduleUpdate();
    setFrame(SkeletonFrame(frame));
}

float EditorSkeletonAnimation::getDuration(const std::string& name) const
{
    const skeleton::Animation* animation = getData() ? getData()->findAnimation(name) : nullptr;
    return animation ? animation->duration : 0;
}

}
