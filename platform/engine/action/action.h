// Changes of a node over time. A node runs them with runAction().
#pragma once

#include "platform/engine/object/ref.h"

namespace vestra {

class Node;

class Action : public Ref {
public:
    static constexpr int noTag = -1;

    Action() = default;
    Action(const Action& other) : Ref(other), tag(other.tag) { } // a copy has not started

    Node* getTarget() const { return target.get(); }
    int getTag() const { return tag; }
    void setTag(int newTag) { tag = newTag; }

    virtual Action* clone() const { return nullptr; } // a fresh, unstarted copy, autoreleased
    virtual Action* reverse() const { return nullptr; } // may be null

    virtual void startWithTarget(Node* node); // reads the start values
    virtual void step(float dt) = 0; // moves time on
    virtual void update(float t) = 0; // Applies the progress t, from 0 to 1.
    virtual void stop();
    virtual bool isDone() const { return true; }

private:
    Weak<Node> target;
    int tag = noTag;
};

class FiniteTimeAction : public Action {
public:
    float getDuration() const { return duration; }
    void setDuration(float seconds) { duration = seconds; }

private:
    float duration = 0;
};

// Runs over a duration: update() goes from 0 to exactly 1.
class ActionInterval : public FiniteTimeAction {
public:
    ActionInterval() = default;
    ActionInterval(const ActionInterval& other) : FiniteTimeAction(other) { }
    bool initWithDuration(float seconds);

    void startWithTarget(Node* node) override;
    void step(float dt) override;
    bool isDone() const override { return done; }

private:
    double elapsed = 0;
    bool first = true;
    bool done = false;
};

// Happens at once: update() runs a single time.
class ActionInstant : public FiniteTimeAction {
public:
    ActionInstant() = default;
    ActionInstant(const ActionInstant& other) : FiniteTimeAction(other) { }

    void startWithTarget(Node* node) override;
    void step(float dt) override;
    void update(float) override { }
    bool isDone() const override { return done; }

private:
    bool done = false;
};

// Wraps an interval action and eases its progress.
class ActionEase : public ActionInterval {
public:
    bool initWithAction(ActionInterval* action); // false for null
    ActionInterval* getInnerAction() const { return inner; }

    void startWithTarget(Node* node) override;
    void stop() override;
    void update(float t) override { inner->update(t); }

protected:
    RefPtr<ActionInterval> inner;
};

// Both results live to the end of the frame unless somebody keeps them.
template <typename T, typename... Arguments> T* makeAction(const Arguments&... arguments)
{
    auto* action = new T;
    if constexpr (sizeof...(arguments) > 0)
        action->initWithDuration(arguments...); // cannot fail
    action->autorelease();
    return action;
}

template <typename T> T* cloneOf(const T& action)
{
    auto* copy = new T(action);
    copy->autorelease();
    return copy;
}

}
