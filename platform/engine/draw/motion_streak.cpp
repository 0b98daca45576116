/*
 * Remembers where the node has been and draws a textured band through those places. update() ages
 * the points, drops the spent ones and adds the current position; draw() rebuilds the whole band
 * from what is left. Points are ordered from the oldest to the newest, and both methods rely on
 * that.
 */
#include "platform/engine/draw/motion_streak.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"

namespace vestra {

MotionStreak* MotionStreak::create(
    float fade, float minSegment, float stroke, const Color3B& color, const std::string& textureFile)
{
    return create(fade, minSegment, stroke, color, Director::getInstance()->getTextureCache()->addImage(textureFile));
}

MotionStreak* MotionStreak::create(float fade, float minSegment, float stroke, const Color3B& color, Texture2D* texture)
{
    MotionStreak* streak = createWith<MotionStreak>(&MotionStreak::init);
    streak->fade = fade;
    streak->minSegment = minSegment;
    streak->stroke = stroke;
    streak->setColor(color);
    streak->setTexture(texture);
    streak->scheduleUpdate();
    return streak;
}

void MotionStreak::reset() { points.clear(); }

void MotionStreak::update(float dt)
{
    Node::update(dt);
    // With a fade of 0.5 seconds a step of 0.1 takes 0.2 off each life. A fade of zero or less
    // takes the whole life, which also avoids the division.
    for (Point& point : points)
        point.life -= fade > 0 ? dt / fade : 1;
    // All points lose the same amount, so the oldest is at the front and runs out first.
    while (!points.empty() && points.front().life <= 0)
        points.pop_front();
    const Vec2 place = getPosition();
    // Added after the ageing, so a new point starts with its full life. A resting node's trail
    // dies away until a single fresh point replaces it.
    if (points.empty() || points.back().place.distance(place) >= minSegment)
        points.push_back({ place, 1 });
}

void MotionStreak::draw(Renderer* renderer, const Mat4&, uint32_t flags)
{
    // A band needs two points; this also keeps the division by size - 1 below from being one by
    // zero.
    if (!texture || points.size() < 2)
        return;
    const Color3B& shown = getDisplayedColor();
    vertices.resize(points.size() * 2);
    indices.clear();
    for (size_t i = 0; i < points.size(); ++i) {
        // At a bend the band stands across the middle of both directions.
        const Vec2 before = points[i > 0 ? i - 1 : 0].place, after = points[std::min(i + 1, points.size() - 1)].place;
        const Vec2 along = (after - before).normalized() * (stroke / 2), aside { -along.y, along.x };
        const float life = points[i].life, v = static_cast<float>(i) / static_cast<float>(points.size() - 1);
        const Color4B color(shown, static_cast<uint8_t>(life * static_cast<float>(getDisplayedOpacity())));
        for (int side = 0; side < 2; ++side) {
            Vertex& vertex = vertices[i * 2 + side];
            const Vec2 place = side == 0 ? points[i].place + aside : points[i].place - aside;
            vertex.x = place.x;
            vertex.y = place.y;
            vertex.color = color;
            // The texture is stretched once over the whole trail: across it from side to side,
            // along it from the oldest point at 0 to the newest at 1.
            vertex.texCoord = { static_cast<float>(side), v };
        }
        if (i > 0) {
            // Two triangles join this point's pair of vertices to the previous pair. For the
            // second point they are 0, 1, 2 and 2, 1, 3.
            const auto first = static_cast<uint16_t>(i * 2 - 2);
            for (int corner : { 0, 1, 2, 2, 1, 3 })
                indices.push_back(static_cast<uint16_t>(first + corner));
        }
    }
    // The points are in the parent's space, so the parent's transform applies; the node's own
    // would move the trail a second time.
    command.init(getGlobalZOrder(), texture, getProgramState(), blend,
        { vertices.data(), indices.data(), static_cast<uint32_t>(vertices.size()), static_cast<uint32_t>(indices.size()) },
        getParent() ? getParent()->getModelView() : Mat4(), flags);
    renderer->addCommand(&command);
}

}
