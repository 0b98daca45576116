// Takes one property of a node from its present value to a given one.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/object/geometry.h"

#include <cmath>
#include <functional>

namespace quendo {

// Rounds each component only once, which the stored curves rely on.
inline float onTheWay(float from, float difference, float t) { return std::fma(difference, t, from); }
// Both coordinates share one t, so a point moves along a straight line.
inline vestra::Vec2 onTheWay(const vestra::Vec2& from, const vestra::Vec2& difference, float t)
{
    return { onTheWay(from.x, difference.x, t), onTheWay(from.y, difference.y, t) };
}

// The type needs a subtraction and a matching onTheWay; float and Vec2 have both. Only the target
// is fixed at creation, while the start is measured when the action begins.
template <typename Value> class PropertyTween : public vestra::ActionInterval {
public:
    using Read = Value (*)(vestra::Node& node);
    using Write = void (*)(vestra::Node& node, const Value& value);

    static PropertyTween* create(float duration, const Value& target, Read read, Write write)
    {
        auto* tween = vestra::adoptForFrame(new PropertyTween);
        tween->initWithDuration(duration);
        tween->target = target;
        tween->read = read;
        tween->write = write;
        return tween;
    }
    // Start and difference are not copied: the clone measures its own when it starts, perhaps on
    // another node.
    Action* clone() const override { return create(getDuration(), target, read, write); }
    void startWithTarget(vestra::Node* node) override
    {
        ActionInterval::startWithTarget(node);
        // Must happen before the first write, or the tween would measure its own result. From 10
        // to a target of 30 the difference is 20, and t 0.5 writes 20.
        start = read(*node);
        difference = target - start;
    }
    void update(float t) override
    {
        if (vestra::Node* node = getTarget())
            write(*node, onTheWay(start, difference, t));
    }

private:
    Value target {}, start {}, difference {};
    Read read = nullptr;
    Write write = nullptr;
};

// Calls a function with the node and the progress, from 0 to 1.
class NodeTween : public vestra::ActionInterval {
public:
    using Function = std::function<void(vestra::Node& node, float t)>;

    // No start value is measured here; a function that needs one has to carry it, as the polygon
    // and frame-index actions do.
    static NodeTween* create(float duration, Function function)
    {
        auto* tween = vestra::makeAction<NodeTween>(duration);
        tween->function = std::move(function);
        return tween;
    }
    Action* clone() const override { return vestra::cloneOf(*this); }
    void update(float t) override
    {
        // Called on each update, so the function should depend on t alone and not add to what it
        // did before.
        if (vestra::Node* node = getTarget())
            function(*node, t);
    }

private:
    Function function;
};

}
