// A rectangle of a texture, with the trimming undone.
//
// The rectangle counts from the top left and keeps the upright width and height. A rotated frame is stored turned by 90
// degrees clockwise. The offset runs from the middle of the untrimmed picture to the middle of the rectangle, y up.
#pragma once

#include "platform/engine/texture/texture.h"

namespace vestra {

class SpriteFrame : public Ref {
public:
    static SpriteFrame* create(Texture2D* texture, const Rect& rect, float scale = 1); // null without a texture
    static SpriteFrame* create(
        const std::string& textureFile, const Rect& rect, bool rotated, const Vec2& offset, const Size& untrimmedSize);
    static SpriteFrame* create(Texture2D* texture, const Rect& rect, bool rotated, const Vec2& offset, const Size& untrimmedSize);

    Texture2D* getTexture() const; // loads the file on first use
    void setTexture(Texture2D* newTexture) { texture = newTexture; }
    void setTextureFileName(const std::string& file) { textureFile = file; }
    const std::string& getTextureFileName() const { return textureFile; }

    const Rect& getRect() const { return rect; }
    const Rect& getRectInPixels() const { return rect; }
    bool isRotated() const { return rotated; }
    const Vec2& getOffset() const { return offset; }
    const Size& getOriginalSize() const { return untrimmedSize; }

    const std::string& getName() const { return name; } // under which it entered the cache
    void setName(const std::string& newName) { name = newName; }
    const std::string& getPlist() const { return plist; } // its sheet
    void setPlist(const std::string& sheet) { plist = sheet; }

private:
    mutable RefPtr<Texture2D> texture;
    std::string textureFile, name, plist;
    Rect rect;
    Vec2 offset;
    Size untrimmedSize;
    bool rotated = false;
};

}
