// The part of a texture that a particle shows, and the shape of its quad.
#pragma once

#include "platform/engine/render/vertex.h"

namespace vestra {
class Texture2D;
}

namespace RRP {

struct RRP_PARTICLEQUAD_VERTEX_INFO {
    static RRP_PARTICLEQUAD_VERTEX_INFO Create(const vestra::Texture2D* texture, const vestra::Rect& rect, bool rotated,
        vestra::Vec2 offset, vestra::Size untrimmedSize);
    static RRP_PARTICLEQUAD_VERTEX_INFO square(float left, float top, float right, float bottom); // of texture coordinates

    // From the particle's centre, in halves of its size. The size is the untrimmed width, so a frame keeps its proportions.
    float left = 1, right = 1, bottom = 1, top = 1;
    vestra::Tex2F uv0, uv1, uv2, uv3; // bottom left, bottom right, top left, top right
};

}
