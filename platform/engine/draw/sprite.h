// A node that shows a picture: a frame of a sheet or a whole texture.
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "platform/engine/texture/sprite_frame.h"

namespace vestra {

class CustomMaterial;

class Sprite : public Node, public TextureProtocol, public DelayDrawProtocol {
public:
    static Sprite* create();
    static Sprite* create(const std::string& file); // null when there is no such picture
    static Sprite* create(Texture2D* texture);
    static Sprite* create(Texture2D* texture, const Rect& rect);
    static Sprite* createWithSpriteFrame(SpriteFrame* frame);
    static Sprite* createWithFrameName(const std::string& name); // null when unknown
    static Sprite* createFromBase64(const std::string& text, const std::string& key); // decoded once, cached under the key

    Sprite();
    ~Sprite() override;
    bool init() override;
    bool initWithFile(const std::string& file); // also on a sprite on stage

    // --- Picture: each takes over the untrimmed picture's size. Null and unknown names change nothing. ------------------
    virtual void setSpriteFrame(SpriteFrame* frame);
    virtual void setSpriteFrame(const std::string& name);
    SpriteFrame* getSpriteFrame() const { return frame; } // null after a plain texture
    void setTexture(Texture2D* texture) override;
    void setTexture(const std::string& file);
    Texture2D* getTexture() const override { return texture; }
    void setTextureRect(const Rect& rect);
    const Rect& getTextureRect() const { return rect; }

    // --- Looks ------------------------------------------------------------------------------------------------------------
    void setContentSize(const Size& size) override; // stretches the picture
    void setStretching(bool on); // off: the picture keeps its size
    void setFlippedX(bool on);
    void setFlippedY(bool on);
    bool isFlippedX() const { return flippedX; }
    bool isFlippedY() const { return flippedY; }
    void setCopyFlipXDir(int direction); // -1, 0 or 1
    void setCopyFlipYDir(int direction);
    int getCopyFlipXDir() const { return copyFlipX; }
    int getCopyFlipYDir() const { return copyFlipY; }
    void setBlendFunc(const BlendFunc& newBlend) override { blend = newBlend; }
    const BlendFunc& getBlendFunc() const override { return blend; }
    void setOpacityModifyRGB(bool on) override;
    bool isOpacityModifyRGB() const override { return opacityModifiesRGB; }
    void setDirty(bool on) { geometryDirty |= on; } // Recomputes the quad at the next draw.
    bool isBatched() const { return false; }

    // The drawn rectangle in the node's space, and where its corners lie in the texture.
    struct Picture {
        Vec2 low, high;
        Tex2F bottomLeft, bottomRight, topLeft;
    };
    Picture getPicture();

    // --- Material: while it is enabled, the sprite is drawn with its shaders and blend function -------------------------------
    void setCustomMaterial(const std::string& path);
    void setCustomMaterial(CustomMaterial* material);
    CustomMaterial* getCustomMaterial() const { return material; }
    void setMaterialEnable(bool on) { materialEnabled = on; }
    bool getMaterialEnable() const { return materialEnabled; }

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;
    void delayDraw() override;
    std::string getDescription() const override;
    bool onMergeFinished(const MergeResult& result) override;

protected:
    void updateColor() override { colorDirty = true; }
    void holdFrame(SpriteFrame* newFrame); // Retains the frame and passes it to the material.
    void applyMaterial(); // Uses the material's program state, or restores the sprite's own when there is no material.

    RefPtr<SpriteFrame> frame;

private:
    void showPicture(Texture2D* newTexture, const Rect& newRect, bool turned, const Vec2& newOffset, const Size& untrimmed);
    void fitBlendToTexture();
    void updateGeometry();
    void updateVertexColor();
    void placeCorners(const Mat4& transform);

    RefPtr<Texture2D> texture;
    BlendFunc blend = BlendFunc::ALPHA_PREMULTIPLIED;
    WorldQuadCommand command;
    Vec2 low, high; // the drawn rectangle in the node's space

    struct {
        Vec2 low, high;
    } bounds; // of the corners in world space

    bool geometryDirty = true, geometryMoved = true, colorDirty = true;
    bool opacityModifiesRGB = true;
    bool materialEnabled = false;
    bool rotated = false, flippedX = false, flippedY = false, stretching = true;
    int8_t copyFlipX = 0, copyFlipY = 0;

    Rect rect;
    Vec2 offset;
    Size pictureSize; // untrimmed
    RefPtr<CustomMaterial> material;
    RefPtr<ProgramState> ownState; // The sprite's own state, saved while a material's is in use.
    bool ownStateRemembered = false;
};

}
