// Actions made of other actions.
#pragma once

#include "platform/engine/action/action.h"

#include <concepts>
#include <vector>

namespace vestra {

// One after the other. What is left of a step when a member ends goes to the next one, so no time is lost.
class Sequence : public ActionInterval {
public:
    static Sequence* create(const std::vector<FiniteTimeAction*>& actions); // null when there is none, or a null among them
    static Sequence* create(std::derived_from<FiniteTimeAction> auto*... actions)
    {
        return create(std::vector<FiniteTimeAction*> { actions... });
    }

    Action* clone() const override;
    void startWithTarget(Node* node) override;
    void update(float t) override;
    void stop() override;

private:
    RefVector<FiniteTimeAction> actions;
    size_t current = 0;
    bool currentStarted = false;
    float currentBegin = 0;
    unsigned run = 0;
};

// All at once, as long as the longest.
class Spawn : public ActionInterval {
public:
    static Spawn* create(const std::vector<FiniteTimeAction*>& actions); // as above
    static Spawn* create(std::derived_from<FiniteTimeAction> auto*... actions)
    {
        return create(std::vector<FiniteTimeAction*> { actions... });
    }

    Action* clone() const override;
    void startWithTarget(Node* node) override;
    void update(float t) override;
    void stop() override;

private:
    struct Member {
        RefPtr<FiniteTimeAction> action;
        bool finished = false;
    };
    std::vector<Member> members;
    unsigned run = 0;
};

// Runs an action on another node than the target of the enclosing sequence.
class RunOn : public ActionInterval {
public:
    static RunOn* create(Node* node, FiniteTimeAction* action); // null for null
    Action* clone() const override;
    void startWithTarget(Node* node) override;
    void update(float t) override;
    void stop() override;

private:
    Weak<Node> other;
    RefPtr<FiniteTimeAction> inner;
};

// Runs an action faster or slower.
class Speed : public Action {
public:
    static Speed* create(ActionInterval* action, float factor); // null for null
    void setSpeed(float newFactor) { factor = newFactor; }
    float getSpeed() const { return factor; }

    Action* clone() const override;
    void startWithTarget(Node* node) override;
    void step(float dt) override { inner->step(dt * factor); }
    void update(float t) override { inner->update(t); }
    void stop() override;
    bool isDone() const override { return inner->isDone(); }

private:
    RefPtr<ActionInterval> inner;
    float factor = 1;
};

}
