/*
 * Works out a frame's texture coordinates and how far its trimmed picture reaches from the
 * particle's centre, allowing for pictures that are stored turned.
 */
#include "src/engine_ext/particles/render/quad_vertex_info.h"

#include "platform/engine/texture/texture.h"

namespace RRP {

RRP_PARTICLEQUAD_VERTEX_INFO RRP_PARTICLEQUAD_VERTEX_INFO::Create(
    const vestra::Texture2D* texture, const vestra::Rect& rect, bool rotated, vestra::Vec2 offset, vestra::Size untrimmedSize)
{
    const auto [width, height] = rect.size;
    const vestra::Size whole = texture ? texture->getContentSize() : rect.size;
    const float u = rect.origin.x / whole.width, v = rect.origin.y / whole.height;
    auto info = square(u, v, u + (rotated ? height : width) / whole.width, v + (rotated ? width : height) / whole.height);
    // The texture holds the picture turned clockwise, so its bottom left is found at the region's
    // top left.
    if (rotated)
        info = { .uv0 = info.uv2, .uv1 = info.uv0, .uv2 = info.uv3, .uv3 = info.uv1 };

    // Both axes end up in halves of the untrimmed width, as the aspect turns 2 / height into 2 /
    // width. A picture 60 wide trimmed from 100, with an offset of 10, gets left 0.4 and right
    // 0.8.
    const double perWidth = 2 / untrimmedSize.width, perHeight = 2 / untrimmedSize.height;
    const double aspect = untrimmedSize.height / untrimmedSize.width;
    info.left = static_cast<float>((0.5 * width - offset.x) * perWidth);
    info.right = static_cast<float>((0.5 * width + offset.x) * perWidth);
    info.bottom = static_cast<float>((0.5 * height - offset.y) * perHeight * aspect);
    info.top = static_cast<float>((0.5 * height + offset.y) * perHeight * aspect);
    return info;
}

RRP_PARTICLEQUAD_VERTEX_INFO RRP_PARTICLEQUAD_VERTEX_INFO::square(float left, float top, float right, float bottom)
{
    return { .uv0 = { left, bottom }, .uv1 = { right, bottom }, .uv2 = { left, top }, .uv3 = { right, top } };
}

}
