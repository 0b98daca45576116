/*
 * Appends each touch point to one list together with its distance from the point before and the
 * change of that distance, and draws it if drawing is on. The game then attaches its own data to
 * the newest point, so addPoint has to come before those calls. The measuring methods read the
 * list afterwards: a ratio of the ways after and before a point shows a sudden speed-up, and the
 * miss-slide check scans for one from the end. Clearing drops both the list and the picture.
 */
#include "src/debug/overlay/compo_draw.h"

#include "platform/engine/object/log.h"
#include "src/debug/overlay/placing.h"

#include <algorithm>
#include <cmath>

namespace zaroz::libdebug {

using namespace vestra;

namespace {

struct PointKind {
    Color4F color;
    const char* traceLine;
};
// Indexed by DrawType, so the rows must keep the order Begin, Move, End, Cancel. The null in the
// last row means that a cancel point's position is not traced.
const PointKind pointKinds[] = {
    { { 0, 1, 0, 1 }, "CompoDraw Begin : %f,%f" },
    { { 0, 0, 1, 1 }, "CompoDraw Move : %f,%f" },
    { { 1, 0, 0, 1 }, "CompoDraw End : %f,%f" },
    { { 1, 1, 0, 1 }, nullptr },
};

}

bool CompoDraw::init(Node* node)
{
    // Created even when there is no node, because later methods use it without a test.
    drawNode = DrawNode::create();
    drawNode->setTag(0);
    if (node)
        node->addChild(drawNode, topmost, "CompoDraw::_drawNode");
    return NodeComponent::init(node);
}

// The draw node is a child of the owner, so it would stay on screen after the component is gone.
void CompoDraw::onRemove() { drawNode->removeFromParent(); }

// Points at x = 0, 10 and 25 on a level line get deltaPixel 0, 10 and 15, and deltaAccelerate 0,
// 10 and 5.
void CompoDraw::addPoint(Vec2 point, DrawType type)
{
    trace(pointKinds[type].traceLine, point.x, point.y);
    DrawInfo added { .pos = point, .color = pointKinds[type].color };
    if (!points.empty()) {
        // This reference into the list must not be used after the push_back below, which may move
        // the elements.
        const DrawInfo& previous = points.back();
        const float shade = points.size() % 2 == 1 ? 0.65f : 0; // grey and black take turns
        if (drawEnable)
            drawNode->line(previous.pos, point, { shade, shade, shade, 1 });
        added.deltaPixel = (point - previous.pos).length();
        added.deltaAccelerate = added.deltaPixel - previous.deltaPixel;
        trace("CompoDraw deltaPixel : %f", added.deltaPixel);
        trace("CompoDraw deltaAccelerateSign : %f", added.deltaAccelerate);
        trace("CompoDraw deltaAccelerateAbs : %f", std::abs(added.deltaAccelerate));
    }
    // Drawn after the line, so that the dot lies over its end.
    if (drawEnable)
        drawNode->dot(point, 3, added.color);
    points.push_back(std::move(added));
}

// Other JSON types, such as arrays, are stored but not traced. Without a point the value is traced
// at most, and not kept.
void CompoDraw::appendUserInfo(const std::string& key, const json11::Json& value)
{
    if (value.is_number())
        trace("CompoDraw %s %f", key.c_str(), value.number_value());
    else if (value.is_bool())
        trace("CompoDraw %s %d", key.c_str(), value.bool_value());
    else if (value.is_string())
        trace("CompoDraw %s %s", key.c_str(), value.string_value().c_str());
    if (!points.empty())
        points.back().userInfo[key] = value;
}

void CompoDraw::setEndDrawInfoForTovan(Vec2 slide, Vec2 target)
{
    if (points.size() < 2)
        return;
    points.back().slidePos = slide;
    points.back().tpos = target;
    // The target is compared with the one kept in the point before: (100, 0) followed by (103, 4)
    // gives 5.
    points.back().deltaTpos = (points[points.size() - 2].tpos - target).length();
}

void CompoDraw::clear()
{
    drawNode->clear();
    points.clear();
}

void CompoDraw::addRect(const Rect& rect)
{
    if (drawEnable)
        drawNode->rect(rect, markColor);
}

void CompoDraw::addOwnerRect(const Color4F& color)
{
    if (!drawEnable)
        return;
    drawCrossedBox(drawNode, getOwner()->getContentSize(), color);
    drawNode->dot({}, 5, color);
}

void CompoDraw::addTouchListAABB()
{
    // With no points, minmax_element would return end iterators, which must not be read.
    if (points.empty())
        return;
    // The member pointer picks x or y, so one function serves both axes. Points from x = 10.6 to
    // 50.2 give the ends 10 and 50, and so a width of 39.
    const auto extent = [this](float Vec2::*axis) {
        const auto [least, most]
            = std::ranges::minmax_element(points, {}, [=](const DrawInfo& point) { return point.pos.*axis; });
        return std::pair(std::trunc(least->pos.*axis), std::trunc(most->pos.*axis));
    };
    const auto [left, right] = extent(&Vec2::x);
    const auto [bottom, top] = extent(&Vec2::y);
    addRect(Rect(left, bottom, right - left - 1, top - bottom - 1));
}

// Stops when goOn returns false. It may change the point it is given but must not remove points:
// the count is taken once, and at() would throw for an index that is gone.
void CompoDraw::findFromEndToBegin(const std::function<bool(int, int, DrawInfo&)>& goOn)
{
    const int count = static_cast<int>(points.size());
    for (int index = count - 1; index >= 0; --index) {
        if (!goOn(index, count, points.at(index)))
            return;
    }
}

// With range 3, steps of 2, 2, 2 up to the point and 30, 30, 30 after it give 90 / 6 = 15.
// Division by zero is avoided: standing still on both sides counts as 1, and starting from a
// standstill as the largest float.
float CompoDraw::getIntensityByIndex(int index, int range) const
{
    const float before = wholePixelsBetween(index - range, index), after = wholePixelsBetween(index, index + range);
    if (before == 0)
        return after == 0 ? 1 : std::numeric_limits<float>::max();
    return after / before;
}

// Looks at the last seven points, newest first: of 20 points, the indexes 19 down to 13. It needs
// both a moved target and an intensity above 10, in whichever order they turn up, and calls back
// at most once.
void CompoDraw::judgeMissSlideForTovan(const std::function<void(Vec2)>& onMissSlide)
{
    constexpr int examinedPoints = 7, range = 3;
    constexpr float jerkIntensity = 10;
    float maxIntensity = 0;
    bool targetMoved = false;
    int peak = -1;
    findFromEndToBegin([&](int index, int count, const DrawInfo& point) {
        if (count - index > examinedPoints)
            return false;
        // The initial deltaTpos of -1 stays below the limit, so points without target data do not
        // count as movement.
        targetMoved |= point.deltaTpos >= 1;
        const float intensity = getIntensityByIndex(index, range);
        // Near the start of the trail the way before the point is cut short, which would make the
        // ratio too large, so those points cannot become the peak.
        if (index >= range && intensity > maxIntensity) {
            maxIntensity = intensity;
            if (intensity > jerkIntensity)
                peak = index;
        }
        trace("CompoDraw average : %f", intensity);
        trace("CompoDraw deltaTpos : %f", point.deltaTpos);
        trace("CompoDraw maxIntensity : %f", maxIntensity);
        if (!targetMoved || peak < 0)
            return true;
        onMissSlide(points[peak].slidePos);
        return false;
    });
}

// The sum is cut to a whole number after each step, so movements below a pixel never add up.
float CompoDraw::wholePixelsBetween(int first, int last) const
{
    float sum = 0;
    // A point's deltaPixel is the way leading to it, so the sum starts one after first. Both ends
    // are clamped to the list. Steps of 1.5 and 1.5 give 1 and then 2, not 3.
    for (int index = std::max(first, 0) + 1; index <= last && index < std::ssize(points); ++index)
        sum = std::trunc(sum + points[index].deltaPixel);
    return sum;
}

// The format must suit the values, as nothing here checks them against each other. A null format
// is skipped.
template <typename... Values> void CompoDraw::trace(const char* format, Values... values) const
{
    if (traceLog && format)
        vestra::log(format, values...);
}

// The box starts at the canvas's own origin, so the canvas has to sit at the corner of what it
// marks.
void drawCrossedBox(DrawNode* canvas, Size size, const Color4F& color)
{
    canvas->rect({}, { size.width, size.height }, color);
    canvas->line({}, { size.width, size.height }, color);
    canvas->line({ 0, size.height }, { size.width, 0 }, color);
}

}
