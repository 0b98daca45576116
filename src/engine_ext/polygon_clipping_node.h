// Shows its children only inside a polygon, or, inverted, only outside.
#pragma once

#include "platform/engine/draw/clipping.h"
#include "platform/engine/draw/draw_node.h"

#include <string>
#include <vector>

class PolygonClippingNode : public vestra::ClippingNode {
public:
    using Points = std::vector<vestra::Vec2>;

    static PolygonClippingNode* create();
    static PolygonClippingNode* createWithData(const Points& points, bool close = false, bool reverse = false);
    static PolygonClippingNode* createWithFile(const std::string& fileName);

    void setPolygonVerts(const Points& points); // in either order, the last point may repeat the first
    void setPolygonVerts(const Points& points, bool close, bool reverse); // counter-clockwise once reversed
    void setPolygonFile(const std::string& fileName);
    const std::string& getPolygonFile() const { return polygonFile; }
    const Points& getTriangles() const { return triangles; } // three points each

    void setDebugVertsEnabled(bool on) { outlineEnabled = on; } // outlines the polygon in red
    bool getDebugVertsEnabled() const { return outlineEnabled; }

    void draw(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags) override;

    static bool _isPositiveTriangle(vestra::Vec2 a, vestra::Vec2 b, vestra::Vec2 c);
    static bool _isEmbeddedTriangle(const Points& points, vestra::Vec2 a, vestra::Vec2 b, vestra::Vec2 c); // no other point in it
    static size_t _findConvexVertex(const Points& points); // a corner that can be cut off

protected:
    void visitMask(vestra::Renderer* renderer, uint32_t flags) override;

private:
    void triangulate(Points points);
    void updateOutline();

    std::string polygonFile;
    Points outlinePoints; // as given
    Points triangles;
    std::vector<vestra::Vertex> vertices;
    std::vector<uint16_t> indices;
    vestra::TrianglesCommand maskCommand;

    bool outlineEnabled = false;
    vestra::RefPtr<vestra::DrawNode> outline;
};
