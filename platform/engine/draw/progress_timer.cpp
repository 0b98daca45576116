/*
 * Builds the visible part of a sprite's picture as triangles, a fan about a midpoint or a
 * rectangle, and draws them with the sprite's texture and blend mode. Setters store a value and
 * mark the geometry dirty; draw rebuilds it once, however many of them ran. Colours are left out
 * of that and worked out in each draw. `picture` holds the sprite's quad for the rebuild, and both
 * shapes pass their points through addVertex, which fits them to it.
 */
#include "platform/engine/draw/progress_timer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace vestra {

ProgressTimer* ProgressTimer::create(Sprite* sprite)
{
    ProgressTimer* timer = createWith<ProgressTimer>(&ProgressTimer::init);
    timer->setSprite(sprite);
    return timer;
}

ProgressTimer::ProgressTimer() { setAnchorPoint({ 0.5f, 0.5f }); }

void ProgressTimer::setSprite(Sprite* newSprite)
{
    sprite = newSprite;
    // addRadial and addBar measure in this size, so it has to follow the sprite.
    setContentSize(sprite ? sprite->getContentSize() : Size());
    dirty = true;
}

// Setting the same sprite again reads its size anew and marks the geometry dirty. The temporary
// reference keeps the sprite alive while the member is assigned.
void ProgressTimer::resetBySpriteFrame() { setSprite(RefPtr<Sprite>(sprite)); }

void ProgressTimer::setPercentage(float percent)
{
    percentage = std::clamp(percent, 0.f, 100.f);
    dirty = true;
}

void ProgressTimer::setType(Type newType)
{
    type = newType;
    dirty = true;
}

void ProgressTimer::setMidpoint(const Vec2& point)
{
    midpoint = { std::clamp(point.x, 0.f, 1.f), std::clamp(point.y, 0.f, 1.f) };
    dirty = true;
}

void ProgressTimer::setBarChangeRate(const Vec2& rate)
{
    barChangeRate = rate;
    dirty = true;
}

void ProgressTimer::setReverseDirection(bool reverse)
{
    reversed = reverse;
    dirty = true;
}

bool ProgressTimer::onMergeFinished(const MergeResult& result)
{
    // False when there is no sprite or the sprite was not changed by the merge; the old geometry
    // then still fits.
    if (!sprite || !sprite->onMergeFinished(result))
        return false;
    resetBySpriteFrame();
    return true;
}

// --- Geometry ---------------------------------------------------------------------------------------------------------

void ProgressTimer::updateVertices()
{
    dirty = false;
    vertices.clear();
    indices.clear();
    // Read only here, so a change of the sprite's frame shows after the next rebuild;
    // resetBySpriteFrame asks for one.
    picture = sprite->getPicture();
    // Both lists stay empty, which draw takes as nothing to show.
    if (percentage == 0)
        return;
    if (type == RADIAL)
        addRadial();
    else
        addBar();
}

// A fan about the midpoint: from 12 o'clock over the corners that the angle has passed to the angle's own point on the edge.
void ProgressTimer::addRadial()
{
    constexpr float round = 2 * std::numbers::pi_v<float>;
    const Vec2 low = picture.low, high = picture.high;
    const Size& size = getContentSize();
    // A trimmed picture may be smaller than the node. The centre is pulled inside it, since edgeAt
    // measures from within the rectangle.
    const Vec2 centre { std::clamp(midpoint.x * size.width, low.x, high.x), std::clamp(midpoint.y * size.height, low.y, high.y) };
    const float side = reversed ? -1.f : 1.f;
    const float end = percentage / 100 * round;

    auto edgeAt = [&](float angle) {
        // Angles count clockwise from straight up: a quarter turn gives (1, 0), to the right.
        // `side` mirrors x for the other direction.
        const Vec2 direction { std::sin(angle) * side, std::cos(angle) };
        auto reach = [](float place, float speed, float from, float to) {
            // The distance to the side ahead on one axis. A direction that hardly moves on that
            // axis gets 1e9, so the other axis wins the minimum. From (50, 50) in a square of 100,
            // an eighth of a turn reaches both sides at about 70.7, the corner.
            return std::abs(speed) < 1e-6f ? 1e9f : std::abs(((speed > 0 ? to : from) - place) / speed);
        };
        return centre
            + direction * std::min(reach(centre.x, direction.x, low.x, high.x), reach(centre.y, direction.y, low.y, high.y));
    };

    std::vector<std::pair<float, Vec2>> corners;
    for (const Vec2 corner : { low, Vec2 { high.x, low.y }, Vec2 { low.x, high.y }, high }) {
        const Vec2 way = corner - centre;
        // x comes first to count from straight up, as edgeAt does. The lower left corner of a
        // centred square gives -135 degrees, and a full turn added makes it 225.
        const float angle = std::atan2(way.x * side, way.y);
        corners.push_back({ angle < 0 ? angle + round : angle, corner });
    }
    // The order depends on the midpoint and the direction; unsorted corners would make the fan
    // fold over itself.
    std::sort(corners.begin(), corners.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    addVertex(centre);
    addVertex(edgeAt(0));
    for (const auto& [angle, corner] : corners) {
        // Corners at angle 0 or exactly at the end are left out, as edgeAt supplies those points.
        // At 25 percent of a centred square only the upper right corner, at 45 degrees, is passed.
        if (angle > 0 && angle < end)
            addVertex(corner);
    }
    addVertex(edgeAt(end));
    // Each triangle joins the centre, vertex 0, to two neighbours. The four vertices of that 25
    // percent give 0 1 2 and 0 2 3.
    for (size_t i = 2; i < vertices.size(); ++i)
        indices.insert(indices.end(), { 0, static_cast<uint16_t>(i - 1), static_cast<uint16_t>(i) });
}

void ProgressTimer::addBar()
{
    const Size& size = getContentSize();
    // The share of an axis that shows. At 40 percent rate 1 gives 0.4, rate 0.5 gives 0.7 and rate
    // 0 the full 1.
    auto length = [this](float rate) { return 1 - rate + rate * percentage / 100; };
    const Vec2 shown { length(barChangeRate.x), length(barChangeRate.y) };
    // The midpoint shares out the hidden part: with 0.4 shown, 0 starts at the left, 1 at 0.6 and
    // 0.5 at 0.3, so the bar grows to both sides.
    const Vec2 start { midpoint.x * (1 - shown.x), midpoint.y * (1 - shown.y) };
    for (const Vec2 corner : { Vec2 { 0, 0 }, Vec2 { 1, 0 }, Vec2 { 0, 1 }, Vec2 { 1, 1 } })
        addVertex({ (start.x + corner.x * shown.x) * size.width, (start.y + corner.y * shown.y) * size.height });
    indices = { 0, 1, 2, 2, 1, 3 };
}

// Places and texture coordinates follow the sprite's own quad, which knows of trimming, turning and flipping.
void ProgressTimer::addVertex(Vec2 point)
{
    const Vec2 length = picture.high - picture.low;
    // The shapes are measured on the whole node; a point beyond a trimmed picture would take its
    // texture from outside the frame.
    point = { std::clamp(point.x, picture.low.x, picture.high.x), std::clamp(point.y, picture.low.y, picture.high.y) };
    const float x = length.x > 0 ? (point.x - picture.low.x) / length.x : 0;
    const float y = length.y > 0 ? (point.y - picture.low.y) / length.y : 0;
    const Tex2F &origin = picture.bottomLeft, &right = picture.bottomRight, &top = picture.topLeft;

    Vertex vertex;
    vertex.x = point.x;
    vertex.y = point.y;
    // Both coordinates mix along the bottom and the left edge, because in a rotated frame a step
    // to the right changes v and not u.
    vertex.texCoord = { origin.u + (right.u - origin.u) * x + (top.u - origin.u) * y,
        origin.v + (right.v - origin.v) * x + (top.v - origin.v) * y };
    vertices.push_back(vertex);
}

// The sprite's own colour under this node's; the sprite may change it at any time.
void ProgressTimer::updateColors()
{
    const int opacity = sprite->getOpacity() * getDisplayedOpacity() / 255;
    const Color3B &own = getDisplayedColor(), &inner = sprite->getColor();
    auto channel = [&](int a, int b) {
        // A premultiplied picture needs the opacity in its colours as well: channel 200 at opacity
        // 64 becomes 50.
        return static_cast<uint8_t>(sprite->isOpacityModifyRGB() ? a * b / 255 * opacity / 255 : a * b / 255);
    };
    const Color4B color { channel(own.r, inner.r), channel(own.g, inner.g), channel(own.b, inner.b),
        static_cast<uint8_t>(opacity) };
    for (Vertex& vertex : vertices)
        vertex.color = color;
}

void ProgressTimer::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (!sprite || !sprite->getTexture())
        return;
    // Comes before the test for empty vertices, which would otherwise judge the old percentage.
    if (dirty)
        updateVertices();
    if (vertices.empty() || !renderer->checkVisibility(transform, getContentSize()))
        return;
    updateColors();
    command.init(getGlobalZOrder(), sprite->getTexture(), getProgramState(), sprite->getBlendFunc(),
        { vertices.data(), indices.data(), static_cast<uint32_t>(vertices.size()), static_cast<uint32_t>(indices.size()) },
        transform, flags);
    renderer->addCommand(&command);
}

}
