/*
 * Gives each particle four corners in the world and writes them into its quad with one colour and
 * the texture coordinates of its frame. GenerateParticleGeometry picks a corner function by render
 * mode, then runs one loop that places each particle, chooses its frame and calls that function.
 * Particles and looks are read at the same index, so first plus the number of quads must not
 * exceed the particle count.
 */
#include "src/engine_ext/particles/render/quad_builder.h"

namespace RRP {

namespace {

using Frame = RRP_PARTICLEQUAD_VERTEX_INFO;
using Constants = ParticleSystemGeomConstInputData;

struct Corners {
    Vec3 topLeft, topRight, bottomRight, bottomLeft;
};

// Around the centre: two neighbouring corners and their opposites.
Corners symmetricCorners(Vec3 centre, Vec3 first, Vec3 second)
{
    return { centre + first, centre + second, centre - first, centre - second };
}

Corners flatCorners(const Constants& constants, const Frame& frame, Vec3 centre, float half, float degrees)
{
    const float sine = std::sin(vestra::degreesToRadians(degrees)), cosine = std::cos(vestra::degreesToRadians(degrees));
    const Vec3 scale = constants.cornerScale;
    // These two corners are what the general form below gives for (-half, half) and (half, half).
    // At 0 degrees they are top left and top right, and positive degrees turn them clockwise.
    if (!constants.usesFrameExtents)
        return symmetricCorners(centre, scaled({ half * (sine - cosine), half * (sine + cosine), 0 }, scale),
            scaled({ half * (sine + cosine), half * (cosine - sine), 0 }, scale));

    const auto corner = [&](float x, float y) {
        return centre + scaled({ x * cosine + y * sine, y * cosine - x * sine, 0 }, scale);
    };
    const float left = -frame.left * half, right = frame.right * half, top = frame.top * half, bottom = -frame.bottom * half;
    return { corner(left, top), corner(right, top), corner(right, bottom), corner(left, bottom) };
}

// The picture's left edge lies at the particle, and its right edge trails behind.
Corners stretchedCorners(const Constants& constants, const ParticleSystemRendererData& data, const Frame& frame, Vec3 centre,
    float size, Vec3 velocity)
{
    const Vec3 scale = constants.cornerScale;
    // Measured from the camera, the cross product of tail and head is square to both lines of
    // sight, and its x and y give the direction of the streak's breadth.
    Vec3 head = centre - constants.cameraPosition, tail = head;
    Vec2 side { 1, 0 };
    // A particle almost at rest has no clear direction, and its speed is a divisor below. Its tail
    // stays at its head, so the quad has no area.
    if (velocity.dot(velocity) > 1e-5f) {
        // At speed 2, size 1, scales of 1, m_VelocityScale 0.5 and m_LengthScale 2, the factor is
        // 0.5 + 1 and the tail lies 3 behind: 1 from the speed and 2 from the size.
        tail = head - velocity * (data.m_VelocityScale + size * data.m_LengthScale * (scale.x + scale.y) / 2 / velocity.length());
        const Vec3 across = tail.cross(head);
        side = Vec2 { across.x, across.y }.normalized();
    }
    Vec3 up = scaled({ side.x * size * 0.5f, side.y * size * 0.5f, 0 }, scale), down = up;
    if (constants.usesFrameExtents) {
        up *= frame.top;
        down *= frame.bottom;
        // The tail is trimmed from the untrimmed head, or the left trim would shift the right edge
        // too. A left of 0.5 moves the head in by a quarter of the length.
        const Vec3 wholeHead = head;
        head = tail + (head - tail) * (0.5f + 0.5f * frame.left);
        tail = wholeHead + (tail - wholeHead) * (0.5f + 0.5f * frame.right);
    }
    head += constants.cameraPosition;
    tail += constants.cameraPosition;
    return { head + up, tail + up, tail - down, head - down };
}

// The corners lie on the turned axes themselves, half away from the centre. At a scale of 1, a
// quad of size 2 so has sides of 1.41, where flatCorners gives 2.
Corners cornersInPlane(const Constants& constants, Vec3 right, Vec3 up, Vec3 centre, float half, float degrees)
{
    // The offset is in degrees, although it looks like an eighth of a turn in radians. Effects are made to fit it.
    const float turn = vestra::degreesToRadians(degrees + 0.7853982f), sine = std::sin(turn), cosine = std::cos(turn);
    return symmetricCorners(centre, scaled((right * cosine + up * sine) * half, constants.cornerScale),
        scaled((up * cosine - right * sine) * half, constants.cornerScale));
}

// An index of 0.5 among 8 gives 4, and 1 gives 8, which is clamped to 7. The count has to be at
// least 1, or the clamp's bounds would be crossed.
int32_t pick(float sheetIndex, int32_t count)
{
    return std::clamp(truncated(sheetIndex * static_cast<float>(count)), 0, count - 1);
}

Frame tileAt(float sheetIndex, int32_t columns, int32_t rows)
{
    // In 4 columns and 2 rows, 0.7 gives tile 5, which is column 1 of row 1, with left 0.25 and
    // top 0.5.
    const int32_t tile = pick(sheetIndex, columns * rows);
    const auto across = static_cast<float>(columns), down = static_cast<float>(rows);
    const float left = static_cast<float>(tile % columns) / across, top = static_cast<float>(tile / columns) / down;
    return Frame::square(left, top, left + 1 / across, top + 1 / down);
}

void writeVertex(vestra::Vertex& vertex, Vec3 position, Color4B color, vestra::Tex2F texCoord)
{
    vertex.x = position.x;
    vertex.y = position.y;
    vertex.z = position.z;
    vertex.color = color;
    vertex.texCoord = texCoord;
}

}

void GenerateParticleGeometry(std::span<vestra::Quad> quads, const ParticleSystemGeomConstInputData& constants,
    const ParticleSystemRendererData& data, const ParticleSystemParticles& particles,
    const ParticleSystemParticlesTempData& looks, size_t first)
{
    const Matrix3x3f rotation(constants.placement);
    const Vec3 translation = translationOf(constants.placement);
    const auto build = [&](auto cornersOf) {
        Frame frame = constants.defaultFrame;
        for (size_t i = first; vestra::Quad & quad : quads) {
            if (!constants.sheetFrames.empty())
                frame = constants.sheetFrames[pick(looks.sheetIndex[i], static_cast<int32_t>(constants.sheetFrames.size()))];
            else if (constants.tilesX > 0)
                frame = tileAt(looks.sheetIndex[i], constants.tilesX, constants.tilesY);
            const Corners corners = cornersOf(i, frame, rotation * particles.position[i] + translation);
            // The index moves on here, so the frame and the corners have to be worked out before.
            const Color4B color = looks.color[i++];
            writeVertex(quad.tl, corners.topLeft, color, frame.uv2);
            writeVertex(quad.bl, corners.bottomLeft, color, frame.uv0);
            writeVertex(quad.tr, corners.topRight, color, frame.uv3);
            writeVertex(quad.br, corners.bottomRight, color, frame.uv1);
        }
    };
    // Quads in a plane take only texture coordinates from the frame, and its extents have no
    // effect on them.
    const auto buildInPlane = [&](Vec3 right, Vec3 up) {
        build([&](size_t i, const Frame&, Vec3 centre) {
            return cornersInPlane(constants, right, up, centre, looks.size[i] * 0.5f, particles.rotation[i]);
        });
    };

    switch (data.m_RenderMode) {
    case ParticleSystemRendererData::Horizontal: return buildInPlane({ -1, 0, 0 }, { 0, 0, 1 });
    case ParticleSystemRendererData::Vertical: return buildInPlane({ 1, 0, 0 }, { 0, 1, 0 });
    case ParticleSystemRendererData::Stretched:
        return build([&](size_t i, const Frame& frame, Vec3 centre) {
            return stretchedCorners(constants, data, frame, centre, looks.size[i], rotation * particles.totalVelocity(i));
        });
    default:
        return build([&](size_t i, const Frame& frame, Vec3 centre) {
            return flatCorners(constants, frame, centre, looks.size[i] * 0.5f, particles.rotation[i]);
        });
    }
}

}
