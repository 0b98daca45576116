// Actions with a duration. Start values are read when an action starts, which in a sequence is when its turn comes.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/object/geometry.h"

#include <functional>
#include <string>

namespace vestra {

// Takes one property of the node from its present value to a given one.
template <typename Value> class PropertyAction : public ActionInterval {
public:
    // Stores only the goal. `from` keeps its default until startWithTarget() reads the node, so
    // the action may be created long before the node has the value it will start from.
    bool initWithDuration(float seconds, const Value& target)
    {
        to = target;
        return ActionInterval::initWithDuration(seconds);
    }
    // Runs again at each start, so a repeated action sets out from where the node is then. The
    // value comes through the virtual read(), which lets a subclass supply another start without
    // touching the interpolation.
    void startWithTarget(Node* node) override
    {
        ActionInterval::startWithTarget(node);
        from = read(node);
    }
    // From 10 to 30, t = 0.25 writes 10 + 20 * 0.25 = 15. At t == 1 the goal itself is written,
    // because the float sum could miss it by a rounding error. t is not clamped: a value outside 0
    // to 1 goes past the ends. Without a target nothing happens.
    void update(float t) override
    {
        if (Node* node = getTarget())
            write(node, t == 1 ? to : from + (to - from) * t);
    }

protected:
    // read() and write() have to deal with the same property in the same unit, since what one
    // returns is mixed with `to` and handed to the other. Value needs +, - and a product with a
    // float.
    virtual Value read(Node* node) const = 0;
    virtual void write(Node* node, const Value& value) const = 0;

    Value from {}, to {};
};

class MoveTo : public PropertyAction<Vec2> {
public:
    static MoveTo* create(float duration, const Vec2& position);
    Action* clone() const override { return cloneOf(*this); }

protected:
    Vec2 read(Node* node) const override;
    void write(Node* node, const Vec2& position) const override;
};

// Keeps the distance apart from the inherited `to`, so clone() and reverse() do not depend on
// where a run began or ended.
class MoveBy : public MoveTo {
public:
    static MoveBy* create(float duration, const Vec2& way);
    Action* clone() const override { return create(getDuration(), way); }
    // A way of (30, -10) becomes (-30, 10) over the same duration. The new action is built from
    // `way` alone and can be made before, during or after a run.
    Action* reverse() const override { return create(getDuration(), -way); }
    void startWithTarget(Node* node) override;

private:
    Vec2 way;
};

// A curve with two or three control points; all points are in the parent's space.
struct BezierConfig {
    Vec2 endPosition;
    // Not derived from the points: filling controlPoint3 leaves this at 2 until the caller sets
    // it.
    int controlPointCount = 2;
    Vec2 controlPoint1, controlPoint2, controlPoint3;
};

// Has its own start and update, since PropertyAction can only mix two values along a straight
// line.
class BezierTo : public ActionInterval {
public:
    static BezierTo* create(float duration, const BezierConfig& config);
    Action* clone() const override { return cloneOf(*this); }
    void startWithTarget(Node* node) override;
    void update(float t) override;

private:
    BezierConfig config;
    Vec2 from;
};

class ScaleTo : public PropertyAction<Vec2> {
public:
    // One factor for both axes.
    static ScaleTo* create(float duration, float scale) { return create(duration, scale, scale); }
    static ScaleTo* create(float duration, float scaleX, float scaleY);
    Action* clone() const override { return cloneOf(*this); }

protected:
    Vec2 read(Node* node) const override;
    void write(Node* node, const Vec2& scale) const override;
};

// By the plain difference, so 7200 degrees are twenty turns.
class RotateTo : public PropertyAction<float> {
public:
    // The angle is not wrapped: from 350 to 10 the value runs back through 340 degrees, not on
    // through 20.
    static RotateTo* create(float duration, float degrees);
    Action* clone() const override { return cloneOf(*this); }

protected:
    float read(Node* node) const override;
    void write(Node* node, const float& degrees) const override;
};

class SkewTo : public PropertyAction<Vec2> {
public:
    static SkewTo* create(float duration, float degreesX, float degreesY);
    Action* clone() const override { return cloneOf(*this); }

protected:
    Vec2 read(Node* node) const override;
    void write(Node* node, const Vec2& degrees) const override;
};

// The size travels as a Vec2, the type in which the base class does its arithmetic.
class ResizeTo : public PropertyAction<Vec2> {
public:
    static ResizeTo* create(float duration, const Size& size);
    Action* clone() const override { return cloneOf(*this); }

protected:
    Vec2 read(Node* node) const override;
    void write(Node* node, const Vec2& size) const override;
};

class FadeTo : public ActionInterval {
public:
    static FadeTo* create(float duration, uint8_t opacity);
    bool initWithDuration(float seconds, uint8_t opacity);
    // Built from the duration and the goal only; the opacity at which this action started is not
    // handed on.
    Action* clone() const override { return create(getDuration(), toOpacity); }
    void startWithTarget(Node* node) override;
    void update(float t) override;

protected:
    uint8_t fromOpacity = 0, toOpacity = 0;
};

class FadeIn : public FadeTo {
public:
    // Makes a plain FadeTo, not a FadeIn, so a cast of the result to FadeIn fails. It rises from
    // the opacity that the node has at the start, which need not be 0.
    static FadeTo* create(float duration) { return FadeTo::create(duration, 255); }
};

class FadeOut : public FadeTo {
public:
    // A plain FadeTo as well, with 0 as its goal.
    static FadeTo* create(float duration) { return FadeTo::create(duration, 0); }
};

class TintTo : public ActionInterval {
public:
    static TintTo* create(float duration, uint8_t red, uint8_t green, uint8_t blue);
    bool initWithDuration(float seconds, uint8_t red, uint8_t green, uint8_t blue);
    // Passes on the goal colour alone, as FadeTo does with its opacity.
    Action* clone() const override { return create(getDuration(), toColor.r, toColor.g, toColor.b); }
    void startWithTarget(Node* node) override;
    void update(float t) override;

protected:
    Color3B fromColor, toColor;
};

// Interpolates a number and calls a function with each value.
class FloatTo : public ActionInterval {
public:
    using Callback = std::function<void(float)>;
    // Both ends come from the caller, so there is no start value to read and startWithTarget() is
    // not overridden.
    static FloatTo* create(float duration, float from, float to, Callback callback);
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;

private:
    float from = 0, to = 0;
    Callback callback;
};

// Interpolates a number and passes each value, with a key, to the target node.
class ActionTweenDelegate {
public:
    virtual ~ActionTweenDelegate() = default;
    // The key is the one given to TweenTo::create(); it lets a node tell apart several tweens that
    // run on it at once.
    virtual void updateTweenAction(float value, const std::string& key) = 0;
};

class TweenTo : public ActionInterval {
public:
    static TweenTo* create(float duration, const std::string& key, float from, float to);
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;

private:
    std::string key;
    float from = 0, to = 0;
};

class DelayTime : public ActionInterval {
public:
    static DelayTime* create(float duration);
    Action* clone() const override { return cloneOf(*this); }
    // The duration is the whole effect: the target is left alone at every t.
    void update(float) override { }
};

}
