/*
 * Describes a piece of a texture, given either directly or as a file name that is turned into a
 * texture only when `getTexture` is first asked.
 */
#include "platform/engine/texture/sprite_frame.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"

namespace vestra {

SpriteFrame* SpriteFrame::create(Texture2D* texture, const Rect& rect, float)
{
    // Nothing is trimmed here, so the offset is zero and the untrimmed size is the rectangle's
    // own. The scale is ignored.
    return texture ? create(texture, rect, false, {}, rect.size) : nullptr;
}

SpriteFrame* SpriteFrame::create(
    const std::string& textureFile, const Rect& rect, bool rotated, const Vec2& offset, const Size& untrimmedSize)
{
    // The cast selects the overload that takes a texture.
    SpriteFrame* frame = create(static_cast<Texture2D*>(nullptr), rect, rotated, offset, untrimmedSize);
    frame->textureFile = textureFile;
    return frame;
}

SpriteFrame* SpriteFrame::create(
    Texture2D* texture, const Rect& rect, bool rotated, const Vec2& offset, const Size& untrimmedSize)
{
    auto* frame = new SpriteFrame;
    frame->texture = texture;
    frame->rect = rect;
    frame->rotated = rotated;
    frame->offset = offset;
    frame->untrimmedSize = untrimmedSize;
    frame->autorelease();
    return frame;
}

Texture2D* SpriteFrame::getTexture() const
{
    // If loading yields null, the next call tries again.
    if (!texture && !textureFile.empty())
        texture = Director::getInstance()->getTextureCache()->addImage(textureFile);
    return texture;
}

}
