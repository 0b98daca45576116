/*
 * Turns every shape into filled triangles and keeps them until they are cleared. Outlines become
 * thin rectangles, circles and segments become many-sided polygons, and all of them end in
 * solidPolygon(), which appends to the last part or opens a new one. The colours given are stored
 * apart from the vertices; draw() blends them with the node's displayed colour and opacity when
 * something has changed, then queues one command for each part.
 */
#include "platform/engine/draw/draw_node.h"

#include "platform/engine/render/program.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace vestra {

namespace {

constexpr size_t mostVertices = 65536; // what 16-bit indices reach
constexpr int roundSegments = 24;

// Components far above 1 are common: colours given as bytes.
uint8_t toByte(float channel) { return static_cast<uint8_t>(std::clamp(channel, 0.f, 1.f) * 255 + 0.5f); }

Color4B toBytes(const Color4F& color) { return { toByte(color.r), toByte(color.g), toByte(color.b), toByte(color.a) }; }

}

DrawNode* DrawNode::create(float lineWidth)
{
    DrawNode* node = createWith<DrawNode>(&DrawNode::init);
    node->lineWidth = lineWidth;
    return node;
}

// --- Outlines ---------------------------------------------------------------------------------------------------------

void DrawNode::line(const Vec2& from, const Vec2& to, const Color4F& color)
{
    // `along` is half a line's width in the line's direction and `aside` is the same turned by 90
    // degrees. A line of width 2 from (0, 0) to (10, 0) gets the corners (0, 1), (0, -1), (10, -1)
    // and (10, 1).
    const Vec2 along = (to - from).normalized() * (lineWidth / 2), aside { -along.y, along.x };
    const Vec2 corners[] = { from + aside, from - aside, to - aside, to + aside };
    solidPolygon(corners, 4, color);
}

void DrawNode::rect(const Vec2& corner, const Vec2& opposite, const Color4F& color)
{
    const Vec2 corners[] = { corner, { opposite.x, corner.y }, opposite, { corner.x, opposite.y } };
    polygon(corners, 4, true, color);
}

void DrawNode::rect(const Rect& box, const Color4F& color) { rect(box.origin, { box.getMaxX(), box.getMaxY() }, color); }

void DrawNode::polygon(const Vec2* points, size_t count, bool closed, const Color4F& color)
{
    // A closed outline of 4 points has 4 lines, an open one 3. Two points give a single line even
    // when closed, and the subtraction cannot wrap below zero for an empty list.
    const size_t lines = closed && count > 2 ? count : count - std::min<size_t>(count, 1);
    for (size_t i = 0; i < lines; ++i) {
        // Half a line's width further, so that corners are filled.
        const Vec2 from = points[i], to = points[(i + 1) % count];
        const Vec2 further = closed ? (to - from).normalized() * (lineWidth / 2) : Vec2();
        line(from - further, to + further, color);
    }
}

// --- Filled -----------------------------------------------------------------------------------------------------------

void DrawNode::solidPolygon(const Vec2* points, size_t count, const Color4F& color)
{
    // Fewer than three points have no area, and a shape is never split between parts, so one that
    // exceeds a whole part is dropped.
    if (count < 3 || count > mostVertices)
        return;
    if (parts.empty() || parts.back()->vertices.size() + count > mostVertices)
        parts.push_back(std::make_unique<Part>());
    Part& part = *parts.back();
    // Indices count from the start of the part. The check above keeps the highest at 65535, so the
    // casts to 16 bits lose nothing.
    const auto first = static_cast<uint16_t>(part.vertices.size());
    for (size_t i = 0; i < count; ++i) {
        Vertex vertex;
        vertex.x = points[i].x;
        vertex.y = points[i].y;
        part.vertices.push_back(vertex);
        part.colors.push_back(toBytes(color));
    }
    // A fan around the first point: four points give the triangles 0, 1, 2 and 0, 2, 3. This
    // covers the shape properly only if it is convex.
    for (size_t i = 2; i < count; ++i) {
        for (size_t corner : { size_t { 0 }, i - 1, i })
            part.indices.push_back(static_cast<uint16_t>(first + corner));
    }
    // The new vertices have no colour yet; draw() fills it in.
    colorDirty = true;
}

void DrawNode::solidTriangle(const Vec2& a, const Vec2& b, const Vec2& c, const Color4F& color)
{
    const Vec2 corners[] = { a, b, c };
    solidPolygon(corners, 3, color);
}

void DrawNode::solidRect(const Vec2& corner, const Vec2& opposite, const Color4F& color)
{
    const Vec2 corners[] = { corner, { opposite.x, corner.y }, opposite, { corner.x, opposite.y } };
    solidPolygon(corners, 4, color);
}

void DrawNode::segment(const Vec2& from, const Vec2& to, float radius, const Color4F& color)
{
    const Vec2 way = to - from;
    // The outline starts a quarter turn from the segment's direction, so the first half of the
    // circle bulges away from `to` and the second half away from `from`.
    const float start = std::atan2(way.y, way.x) + std::numbers::pi_v<float> / 2;
    std::vector<Vec2> outline;
    for (int i = 0; i <= roundSegments; ++i) {
        const bool atEnd = i > roundSegments / 2;
        const float angle = start + static_cast<float>(i) * 2 * std::numbers::pi_v<float> / roundSegments;
        const Vec2 edge { std::cos(angle) * radius, std::sin(angle) * radius };
        // Halfway round, at step 12 of 24, the same edge is added at both ends, which makes the
        // long straight side. The outline has 26 points in all; closing it makes the other side.
        if (i == roundSegments / 2)
            outline.push_back(from + edge);
        outline.push_back((atEnd || i == roundSegments / 2 ? to : from) + edge);
    }
    solidPolygon(outline.data(), outline.size(), color);
}

void DrawNode::dot(const Vec2& centre, float radius, const Color4F& color) { solidCircle(centre, radius, roundSegments, color); }

void DrawNode::solidCircle(const Vec2& centre, float radius, int segments, const Color4F& color)
{
    std::vector<Vec2> outline;
    for (int i = 0; i < segments; ++i) {
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / static_cast<float>(segments);
        outline.push_back(centre + Vec2 { std::cos(angle), std::sin(angle) } * radius);
    }
    solidPolygon(outline.data(), outline.size(), color);
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void DrawNode::clear() { parts.clear(); }

void DrawNode::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    const Color3B& shown = getDisplayedColor();
    const int opacity = getDisplayedOpacity();
    for (const auto& part : parts) {
        // The flag covers all parts, so one added shape recolours everything. Unchanged drawings
        // skip this loop.
        if (colorDirty) {
            for (size_t i = 0; i < part->vertices.size(); ++i) {
                const Color4B& own = part->colors[i];
                // Whole-number division rounds down: 200 under 128 gives 25600 / 255 = 100. The
                // result starts from the stored colour each time, so repeated changes do not add
                // up.
                auto under = [](int a, int b) { return static_cast<uint8_t>(a * b / 255); };
                part->vertices[i].color
                    = { under(own.r, shown.r), under(own.g, shown.g), under(own.b, shown.b), under(own.a, opacity) };
            }
        }
        ProgramState* state = getProgramState() ? getProgramState() : ProgramState::shared(Program::colored);
        // The command is given pointers into the part's own vectors, so shapes should not be added
        // or cleared between this call and the moment the renderer has used them.
        part->command.init(getGlobalZOrder(), nullptr, state, blend,
            { part->vertices.data(), part->indices.data(), static_cast<uint32_t>(part->vertices.size()),
                static_cast<uint32_t>(part->indices.size()) },
            transform, flags);
        renderer->addCommand(&part->command);
    }
    colorDirty = false;
}

}
