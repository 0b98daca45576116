/*
 * Switches the sprite to the cached frame named by prefix and index, so "run_" and 3 show
 * "run_3.png"; an unknown name still changes the stored index.
 */
#include "src/engine_ext/frame_action_sprite.h"

#include "platform/engine/texture/sprite_frame_cache.h"

void VYQFrameActionSprite::setFrameIndex(int index)
{
    frameIndex = index;
    updateFramePrefixAndIndex();
}

void VYQFrameActionSprite::updateFramePrefixAndIndex()
{
    const std::string name = frameNamePrefix + std::to_string(frameIndex) + ".png";
    if (vestra::SpriteFrameCache::getInstance()->getSpriteFrameByName(name))
        setSpriteFrame(name);
}
