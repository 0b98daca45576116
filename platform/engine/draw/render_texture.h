// Draws nodes into a texture. Need not stand in a scene itself.
//
//   target->begin();  node->visit();  target->end();
//   Director::getInstance()->getRenderer()->render(); // at the latest before the picture is read
#pragma once

#include "platform/engine/draw/sprite.h"
#include "platform/engine/texture/image.h"

namespace vestra {

class RenderTexture : public Node {
public:
    static constexpr uint32_t depth24Stencil8 = 0x88F0;
    static RenderTexture* create(int width, int height, PixelFormat format = PixelFormat::RGBA8888, uint32_t depthStencil = 0);
    RenderTexture();
    ~RenderTexture() override;

    // What is queued in between goes into the texture, which the world rectangle (0, 0, width, height) fills.
    void begin();
    void beginWithClear(float r, float g, float b, float a, float depth = 1);
    void end();

    // Texture coordinate (0, 0) is the bottom left of what was drawn: unless flipped, the sprite shows it upside down.
    Sprite* getSprite() const { return sprite; }
    RefPtr<Image> readImage(); // first row on top, premultiplied

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

private:
    struct SavedState;
    bool initWithSize(int width, int height, PixelFormat format, uint32_t depthStencil);
    void open();
    void close();
    static void clear(float r, float g, float b, float a, float depth);

    RefPtr<Sprite> sprite;
    uint32_t frameBuffer = 0, depthStencilBuffer = 0;
    int width = 0, height = 0;
    bool clears = false;
    Color4F clearColor;
    float clearDepth = 1;
    std::unique_ptr<SavedState> saved; // Set only while the renderer draws into the texture.
    Size outerView; // The renderer's own view size, kept while commands are queued for the texture.
    GroupCommand group;
    CustomCommand openCommand, closeCommand;
};

}
