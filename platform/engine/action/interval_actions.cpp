/*
 * Changes properties of a node, or plain numbers, over a duration. Actions that head for a goal
 * take their start value from the node when they start, not when they are created, so in a
 * sequence they go on from what the earlier members left. Some supply just read() and write() for
 * their property, with pairs carried as a Vec2; others mix start and goal here in update().
 * FloatTo and TweenTo get both ends from the caller.
 */
#include "platform/engine/action/interval_actions.h"

#include "platform/engine/scene/node.h"

#include <algorithm>

namespace vestra {

namespace {

uint8_t between(uint8_t from, uint8_t to, float t)
{
    // Clamped because an ease may overshoot: 200 to 255 at t = 1.1 gives 260.5, which does not fit
    // a byte. Fractions are cut off, so 0 to 255 at 0.5 gives 127.
    return static_cast<uint8_t>(std::clamp(static_cast<float>(from) + static_cast<float>(to - from) * t, 0.f, 255.f));
}

// Gives the goal itself at 1, where the sum could miss it by rounding. Nothing is clamped, so an
// overshoot goes through.
float between(float from, float to, float t) { return t == 1 ? to : from + (to - from) * t; }

}

MoveTo* MoveTo::create(float duration, const Vec2& position) { return makeAction<MoveTo>(duration, position); }

Vec2 MoveTo::read(Node* node) const { return node->getPosition(); }

void MoveTo::write(Node* node, const Vec2& position) const { node->setPosition(position); }

MoveBy* MoveBy::create(float duration, const Vec2& way)
{
    // The empty goal is a placeholder, as the real one depends on where the node stands at the
    // start.
    auto* action = makeAction<MoveBy>(duration, Vec2());
    action->way = way;
    return action;
}

void MoveBy::startWithTarget(Node* node)
{
    MoveTo::startWithTarget(node);
    // Must follow MoveTo::startWithTarget(), since it builds on the start position: from (10, 0) a
    // way of (5, 0) leads to (15, 0). Each new run thus moves on from the place reached.
    to = from + way;
}

BezierTo* BezierTo::create(float duration, const BezierConfig& config)
{
    auto* action = makeAction<BezierTo>(duration);
    action->config = config;
    return action;
}

void BezierTo::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    // The node's position serves as the first point of the curve.
    from = node->getPosition();
}

void BezierTo::update(float t)
{
    Node* node = getTarget();
    if (!node)
        return;
    const float u = 1 - t;
    // Binds by position, so it depends on the order of the fields in BezierConfig.
    const auto& [end, count, p1, p2, p3] = config;
    // Three control points make a curve of the fourth degree; any other count uses p1 and p2 for a
    // cubic one and ignores p3. The weights add up to 1: at t = 0.5 they are 1, 4, 6, 4, 1
    // sixteenths, or 1, 3, 3, 1 eighths.
    if (count == 3)
        node->setPosition(from * (u * u * u * u) + p1 * (4 * t * u * u * u) + p2 * (6 * t * t * u * u) + p3 * (4 * t * t * t * u)
            + end * (t * t * t * t));
    else
        node->setPosition(from * (u * u * u) + p1 * (3 * t * u * u) + p2 * (3 * t * t * u) + end * (t * t * t));
}

ScaleTo* ScaleTo::create(float duration, float scaleX, float scaleY)
{
    return makeAction<ScaleTo>(duration, Vec2 { scaleX, scaleY });
}

Vec2 ScaleTo::read(Node* node) const { return { node->getScaleX(), node->getScaleY() }; }

void ScaleTo::write(Node* node, const Vec2& scale) const { node->setScale(scale.x, scale.y); }

RotateTo* RotateTo::create(float duration, float degrees) { return makeAction<RotateTo>(duration, degrees); }

float RotateTo::read(Node* node) const { return node->getRotation(); }

void RotateTo::write(Node* node, const float& degrees) const { node->setRotation(degrees); }

SkewTo* SkewTo::create(float duration, float degreesX, float degreesY)
{
    return makeAction<SkewTo>(duration, Vec2 { degreesX, degreesY });
}

Vec2 SkewTo::read(Node* node) const { return { node->getSkewX(), node->getSkewY() }; }

void SkewTo::write(Node* node, const Vec2& degrees) const
{
    node->setSkewX(degrees.x);
    node->setSkewY(degrees.y);
}

ResizeTo* ResizeTo::create(float duration, const Size& size)
{
    // Goes through a Vec2 so that width and height are handled like a position; write() turns it
    // back into a size.
    return makeAction<ResizeTo>(duration, Vec2 { size.width, size.height });
}

Vec2 ResizeTo::read(Node* node) const { return { node->getContentSize().width, node->getContentSize().height }; }

void ResizeTo::write(Node* node, const Vec2& size) const { node->setContentSize({ size.x, size.y }); }

FadeTo* FadeTo::create(float duration, uint8_t opacity) { return makeAction<FadeTo>(duration, opacity); }

bool FadeTo::initWithDuration(float seconds, uint8_t opacity)
{
    // makeAction() passes its arguments to this overload, which keeps the goal and leaves the
    // duration to the base.
    toOpacity = opacity;
    return ActionInterval::initWithDuration(seconds);
}

void FadeTo::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    fromOpacity = node->getOpacity();
}

void FadeTo::update(float t)
{
    if (Node* node = getTarget())
        node->setOpacity(between(fromOpacity, toOpacity, t));
}

TintTo* TintTo::create(float duration, uint8_t red, uint8_t green, uint8_t blue)
{
    return makeAction<TintTo>(duration, red, green, blue);
}

bool TintTo::initWithDuration(float seconds, uint8_t red, uint8_t green, uint8_t blue)
{
    toColor = { red, green, blue };
    return ActionInterval::initWithDuration(seconds);
}

void TintTo::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    fromColor = node->getColor();
}

void TintTo::update(float t)
{
    // The channels are mixed one by one: red from 0 to 200 gives 50 at t = 0.25.
    if (Node* node = getTarget())
        node->setColor(
            { between(fromColor.r, toColor.r, t), between(fromColor.g, toColor.g, t), between(fromColor.b, toColor.b, t) });
}

FloatTo* FloatTo::create(float duration, float from, float to, Callback callback)
{
    auto* action = makeAction<FloatTo>(duration);
    action->from = from;
    action->to = to;
    action->callback = std::move(callback);
    return action;
}

void FloatTo::update(float t)
{
    // Does not look at the target, so the callback runs even when the node is gone.
    if (callback)
        callback(between(from, to, t));
}

TweenTo* TweenTo::create(float duration, const std::string& key, float from, float to)
{
    auto* action = makeAction<TweenTo>(duration);
    action->key = key;
    action->from = from;
    action->to = to;
    return action;
}

void TweenTo::update(float t)
{
    // The cast gives null for a missing target and for a node that is no ActionTweenDelegate; the
    // action then runs out its time without effect.
    if (auto* delegate = dynamic_cast<ActionTweenDelegate*>(getTarget()))
        delegate->updateTweenAction(between(from, to, t), key);
}

// Sets nothing but the duration, which a Sequence counts like that of its other members.
DelayTime* DelayTime::create(float duration) { return makeAction<DelayTime>(duration); }

}
