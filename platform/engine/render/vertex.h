// What the renderer draws: vertices, quads, triangles, and how they blend.
#pragma once

#include "platform/engine/object/geometry.h"

namespace vestra {

struct Tex2F {
    float u = 0, v = 0;
};

// Laid out for vertex buffers that callers fill themselves: position 0, colour 12, texture coordinates 16, size 88.
struct Vertex {
    float x = 0, y = 0, z = 0;
    Color4B color;
    Tex2F texCoord;
    float extra[16]; // neither read nor written
};
static_assert(sizeof(Vertex) == 88);

// The part of a vertex that is sent to the graphics card.
struct DrawnVertex {
    float x = 0, y = 0, z = 0;
    Color4B color;
    Tex2F texCoord;
};
static_assert(sizeof(DrawnVertex) == 24);

struct Quad {
    Vertex tl, bl, tr, br;
};

struct Triangles {
    Vertex* verts = nullptr;
    uint16_t* indices = nullptr;
    uint32_t vertCount = 0;
    uint32_t indexCount = 0;
};

// OpenGL's own constants, passed through unchanged.
struct BlendFunc {
    uint32_t src = 1, dst = 0x0303;

    static const BlendFunc DISABLE; // opaque copy
    static const BlendFunc ALPHA_PREMULTIPLIED; // ONE, ONE_MINUS_SRC_ALPHA
    static const BlendFunc ALPHA_NON_PREMULTIPLIED; // SRC_ALPHA, ONE_MINUS_SRC_ALPHA
    static const BlendFunc ADDITIVE; // SRC_ALPHA, ONE
    bool operator==(const BlendFunc&) const = default;
};

}
