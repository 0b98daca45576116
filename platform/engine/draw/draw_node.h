// Lines and plain shapes. They add up until clear().
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"

namespace vestra {

// Each shape is stored as triangles when it is added, so drawing again costs no new geometry.
class DrawNode : public Node, public BlendProtocol {
public:
    static DrawNode* create(float lineWidth = 2);

    // Outlines
    void line(const Vec2& from, const Vec2& to, const Color4F& color);
    void rect(const Vec2& corner, const Vec2& opposite, const Color4F& color);
    void rect(const Rect& rect, const Color4F& color);
    void polygon(const Vec2* points, size_t count, bool closed, const Color4F& color);

    // Filled
    void solidPolygon(const Vec2* points, size_t count, const Color4F& color); // convex
    void solidTriangle(const Vec2& a, const Vec2& b, const Vec2& c, const Color4F& color);
    void solidRect(const Vec2& corner, const Vec2& opposite, const Color4F& color);
    void segment(const Vec2& from, const Vec2& to, float radius, const Color4F& color); // with round ends
    void dot(const Vec2& centre, float radius, const Color4F& color);
    void solidCircle(const Vec2& centre, float radius, int segments, const Color4F& color);

    void clear();
    // Affects only lines added later, as the width is worked into the corners at once.
    void setLineWidth(float points) { lineWidth = points; }
    float getLineWidth() const { return lineWidth; }
    void setBlendFunc(const BlendFunc& newBlend) override { blend = newBlend; }
    const BlendFunc& getBlendFunc() const override { return blend; }

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

protected:
    // A changed colour or opacity of the node only marks the vertices; the next draw()
    // recalculates them.
    void updateColor() override { colorDirty = true; }

private:
    // Vertices and colours run in parallel, so both must grow together. The command belongs to the
    // part because the renderer is handed its address.
    struct Part { // as many vertices as 16-bit indices reach
        std::vector<Vertex> vertices;
        std::vector<uint16_t> indices;
        // Kept unblended, so that the node's colour can change again without loss.
        std::vector<Color4B> colors; // as given, one a vertex
        TrianglesCommand command;
    };

    float lineWidth = 2;
    bool colorDirty = false;
    BlendFunc blend = BlendFunc::ALPHA_NON_PREMULTIPLIED;
    // Held by pointer, so that a part and its command stay in place when the list grows.
    std::vector<std::unique_ptr<Part>> parts;
};

}
