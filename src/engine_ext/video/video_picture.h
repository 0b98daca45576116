// Shows decoded pictures: their planes go into textures, and a shader turns them into colours.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "src/engine_ext/video/media_engine.h"

namespace vestra {

class VideoPicture {
public:
    VideoPicture();

    bool show(const MEVideoFrame& frame); // true when it is laid out otherwise than the last one
    Sprite* getSprite() const { return sprite; }
    int getRotation() const { return layout.rotation; }

private:
    struct Layout {
        int32_t format = MEVideoFrame::None;
        int32_t width = 0, height = 0, videoWidth = 0, videoHeight = 0, rotation = 0;
        bool videoRange = true;
        bool operator==(const Layout&) const = default;
    };

    void build(const MEVideoFrame& frame);
    RefPtr<Texture2D> addPlane(
        ProgramState* state, const char* name, const uint8_t* data, PixelFormat format, int width, int height);

    RefPtr<Sprite> sprite;
    Layout layout;
    RefPtr<Texture2D> luma, chroma, secondChroma; // V alone; without it the two are interleaved
};

}
