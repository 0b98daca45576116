/*
 * Draws a polygon as a mask, with an optional red outline. Points from a caller or a JSON file are
 * brought into counter-clockwise order without a repeated end point, then cut into triangles that
 * fill the vertex and index buffers. Drawing hands these buffers to the renderer and refreshes the
 * outline. The triangulation relies on the counter-clockwise order, because its tests take a
 * positive cross product to mean a convex corner or a point inside.
 */
#include "src/engine_ext/polygon_clipping_node.h"

#include "platform/base/json.h"
#include "platform/engine/render/program.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>
#include <cmath>

using namespace vestra;

namespace {

constexpr int outlineOrder = 9999;
constexpr size_t mostVertices = 65536; // what 16-bit indices reach

// Twice the signed area. Which step is fused decides on which side a point on the line lies.
float cross(Vec2 a, Vec2 b, Vec2 c) { return std::fma(b.x - a.x, c.y - a.y, -((b.y - a.y) * (c.x - a.x))); }

PolygonClippingNode::Points readPolygon(const std::string& fileName)
{
    const json11::Json document = kivcore::readJsonFile(fileName);
    PolygonClippingNode::Points points;
    // A file without "verts" yields an empty list here, and so an empty polygon.
    for (const json11::Json& point : document["verts"].array_items())
        points.push_back({ static_cast<float>(point[0].number_value()), static_cast<float>(point[1].number_value()) });
    // A closed list repeats its first point at the end. The check for an empty list is needed
    // because pop_back must not be called on one.
    if (document["close"].bool_value() && !points.empty())
        points.pop_back();
    if (document["clockwise"].bool_value())
        std::reverse(points.begin(), points.end());
    return points;
}

}

PolygonClippingNode* PolygonClippingNode::create() { return createWithData({}); }

PolygonClippingNode* PolygonClippingNode::createWithData(const Points& points, bool close, bool reverse)
{
    PolygonClippingNode* node = createWith<PolygonClippingNode>(&PolygonClippingNode::init);
    // The two flags are taken as given, whereas the setter with one argument works them out from
    // the points.
    node->setPolygonVerts(points, close, reverse);
    return node;
}

PolygonClippingNode* PolygonClippingNode::createWithFile(const std::string& fileName)
{
    PolygonClippingNode* node = create();
    node->setPolygonFile(fileName);
    return node;
}

// --- The polygon ------------------------------------------------------------------------------------------------------

void PolygonClippingNode::setPolygonVerts(const Points& points)
{
    bool close = false, reverse = true;
    if (points.size() >= 3) {
        close = points.front() == points.back();
        const size_t count = points.size() - close;
        float area = 0; // positive when counter-clockwise
        // The sum is twice the signed area: the unit square (0,0), (1,0), (1,1), (0,1) gives 1 + 1
        // = 2. Adding count - 1 instead of subtracting 1 keeps the unsigned index from wrapping at
        // i = 0.
        for (size_t i = 0; i < count; ++i)
            area += points[i].y * (points[(i + count - 1) % count].x - points[(i + 1) % count].x);
        reverse = area <= 0;
    }
    setPolygonVerts(points, close, reverse);
}

void PolygonClippingNode::setPolygonVerts(const Points& points, bool close, bool reverse)
{
    polygonFile.clear();
    // The copy is changed and the caller's points stay whole, because the outline is drawn from
    // them. The repeated point has to go before the reversal, which would move it to the front.
    Points normalised = points;
    if (close && !normalised.empty())
        normalised.pop_back();
    if (reverse)
        std::reverse(normalised.begin(), normalised.end());
    triangulate(std::move(normalised));
    outlinePoints = points;
}

void PolygonClippingNode::setPolygonFile(const std::string& fileName)
{
    polygonFile = fileName;
    triangulate(readPolygon(fileName));
}

// Cuts off one corner after the other.
void PolygonClippingNode::triangulate(Points points)
{
    triangles.clear();
    while (points.size() >= 3) {
        // Each pass removes one point, so the loop ends for any input, and n points give n - 2
        // triangles. The last three points need no search.
        const size_t count = points.size(), corner = count == 3 ? 1 : _findConvexVertex(points);
        triangles.insert(triangles.end(), { points[(corner + count - 1) % count], points[corner], points[(corner + 1) % count] });
        points.erase(points.begin() + static_cast<std::ptrdiff_t>(corner));
    }
    // The limit is rounded down to 65535, a multiple of 3, so that no triangle is cut apart.
    // Triangles beyond it are left out.
    vertices.resize(std::min(triangles.size(), mostVertices / 3 * 3));
    indices.resize(vertices.size());
    for (size_t i = 0; i < vertices.size(); ++i) {
        vertices[i].x = triangles[i].x;
        vertices[i].y = triangles[i].y;
        indices[i] = static_cast<uint16_t>(i);
    }
}

// Zero counts as positive, so a point on a straight line can be cut off as well, as a flat
// triangle.
bool PolygonClippingNode::_isPositiveTriangle(Vec2 a, Vec2 b, Vec2 c) { return cross(a, b, c) >= 0; }

// True when no other point lies in the triangle or on its edge. Points are compared by value, so a
// second point at the same place as a corner does not block the cut.
bool PolygonClippingNode::_isEmbeddedTriangle(const Points& points, Vec2 a, Vec2 b, Vec2 c)
{
    return std::none_of(points.begin(), points.end(), [=](Vec2 point) {
        return point != a && point != b && point != c && cross(point, a, b) >= 0 && cross(point, b, c) >= 0
            && cross(point, c, a) >= 0;
    });
}

size_t PolygonClippingNode::_findConvexVertex(const Points& points)
{
    const size_t count = points.size();
    for (size_t i = 0; i < count; ++i) {
        const Vec2 before = points[(i + count - 1) % count], after = points[(i + 1) % count];
        // A corner can go if it is convex and its triangle holds no other point, for then the
        // triangle lies within the polygon.
        if (_isPositiveTriangle(before, points[i], after) && _isEmbeddedTriangle(points, before, points[i], after))
            return i;
    }
    return 0; // a polygon that crosses itself: go on somehow
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void PolygonClippingNode::visitMask(Renderer* renderer, uint32_t flags)
{
    if (isVisitable())
        draw(renderer, getModelView(), flags);
}

void PolygonClippingNode::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (vertices.empty())
        return;
    // The command gets raw pointers into both buffers, which triangulate may reallocate, so it is
    // set up anew for each draw. It is a member because the renderer receives its address.
    maskCommand.init(getGlobalZOrder(), nullptr, ProgramState::shared(Program::colored), BlendFunc::DISABLE,
        { vertices.data(), indices.data(), static_cast<uint32_t>(vertices.size()), static_cast<uint32_t>(indices.size()) },
        transform, flags);
    renderer->addCommand(&maskCommand);
    updateOutline();
}

void PolygonClippingNode::updateOutline()
{
    if (outlinePoints.empty() || !outlineEnabled) {
        if (outline)
            outline->removeFromParent();
        // Forgetting the removed node lets a later call create a new one.
        outline = nullptr;
        return;
    }
    if (!outline) {
        outline = DrawNode::create();
        addChild(outline);
    }
    // The outline is redrawn with each draw, so without clearing, the polygons would pile up.
    outline->clear();
    outline->polygon(outlinePoints.data(), outlinePoints.size(), true, Color4F::RED);
    outline->setLocalZOrder(outlineOrder);
}
