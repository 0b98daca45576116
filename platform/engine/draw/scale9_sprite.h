// A picture whose borders keep their width while the middle stretches.
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "platform/engine/texture/sprite_frame.h"

#include <array>

namespace vestra {

// Holds a frame, four border widths and the vertices made from them. Whatever the vertices depend
// on must set dirty when it changes, or draw() goes on using the old ones.
class Scale9Sprite : public Node, public BlendProtocol {
public:
    // Insets: the stretching middle, from the top left of the untrimmed picture. All zero: thirds.
    static Scale9Sprite* create();
    static Scale9Sprite* create(const std::string& file);
    static Scale9Sprite* createWithSpriteFrame(SpriteFrame* frame, const Rect& insets = {});
    // Null when no frame of that name is known.
    static Scale9Sprite* createWithFrameName(const std::string& name, const Rect& insets = {});
    Scale9Sprite();

    // Replace the picture in place: a size once set stays.
    void setSpriteFrame(SpriteFrame* frame);
    void setSpriteFrame(const std::string& name);
    void setTexture(const std::string& file);
    SpriteFrame* getSpriteFrame() const { return frame; }
    void clearImage();

    // Goes through the override, so the size counts as given and later pictures no longer change
    // it.
    void setPreferredSize(const Size& size) { setContentSize(size); }
    const Size& getPreferredSize() const { return getContentSize(); }
    void setContentSize(const Size& size) override;
    Size getOriginalSize() const; // the picture's own

    // Widths of the fixed borders.
    void setInsetLeft(float points) { setInset(left, points); }
    void setInsetTop(float points) { setInset(top, points); }
    void setInsetRight(float points) { setInset(right, points); }
    void setInsetBottom(float points) { setInset(bottom, points); }
    float getInsetLeft() const { return left; }
    float getInsetTop() const { return top; }
    float getInsetRight() const { return right; }
    float getInsetBottom() const { return bottom; }

    // Needs no dirty flag: the blend function is not part of the vertices and is handed over at
    // each draw.
    void setBlendFunc(const BlendFunc& newBlend) override { blend = newBlend; }
    const BlendFunc& getBlendFunc() const override { return blend; }
    void setOpacityModifyRGB(bool on) override;
    bool isOpacityModifyRGB() const override { return opacityModifiesRGB; }
    void setCopyFlipXDir(int direction);
    void setCopyFlipYDir(int direction);
    int getCopyFlipXDir() const { return copyFlipX; }
    int getCopyFlipYDir() const { return copyFlipY; }

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;
    bool onMergeFinished(const MergeResult& result) override;

protected:
    // Colour and opacity are written into the vertices, so a change of either means building them
    // again.
    void updateColor() override { dirty = true; }

private:
    void setInset(float& inset, float points);
    // Does nothing for an all-zero rectangle.
    void setInsets(const Rect& middle);
    void updateVertices();

    RefPtr<SpriteFrame> frame;
    // In units of the untrimmed picture. Once one of them differs from zero, a zero in the others
    // means no border on that side, no longer a third.
    float left = 0, top = 0, right = 0, bottom = 0;
    bool sizeGiven = false;
    bool dirty = true;
    // Whether the colour channels are multiplied by the opacity, as premultiplied textures need.
    bool opacityModifiesRGB = true;
    int8_t copyFlipX = 0, copyFlipY = 0;
    BlendFunc blend = BlendFunc::ALPHA_PREMULTIPLIED;
    TrianglesCommand command;
    // Four rows of four, from the bottom left, in the node's own space.
    std::array<Vertex, 16> vertices;
};

}
