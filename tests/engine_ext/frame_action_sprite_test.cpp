/*
 * Checks that a sprite looks up its frame by prefix and number in the shared frame cache, and
 * keeps what it shows when a number has no frame.
 */
#include "src/engine_ext/frame_action_sprite.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "tests/engine/draw/pictures.h"
#include "tests/support/stage.h"

using namespace vestra;

class FrameActionSpriteTest : public Stage { };

TEST_F(FrameActionSpriteTest, showsTheNumberedFrameThatExists)
{
    auto* cache = SpriteFrameCache::getInstance();
    auto* frame = SpriteFrame::create(plain(Color4B(red)), { 0, 0, 4, 4 });
    cache->addSpriteFrame(frame, "coin_3.png");
    auto* sprite = VYQFrameActionSprite::create();
    sprite->setFrameIndex(3);
    sprite->setFrameNamePrefix("coin_");
    // The new prefix alone starts no lookup; setting the index again does.
    EXPECT_EQ(sprite->getSpriteFrame(), nullptr);
    sprite->setFrameIndex(3);
    sprite->setFrameIndex(4);
    EXPECT_EQ(sprite->getSpriteFrame(), frame);
    cache->removeAll();
}
