// Actions that happen at once.
#pragma once

#include "platform/engine/action/action.h"

#include <functional>

namespace vestra {

class CallFunc : public ActionInstant {
public:
    static CallFunc* create(std::function<void()> function);
    // Copies the function with its captures, so whatever it captured by pointer or reference is
    // shared with the clone. The clone itself has not run yet.
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;

private:
    // May be empty; update() then does nothing.
    std::function<void()> function;
};

class CallFuncN : public ActionInstant {
public:
    static CallFuncN* create(std::function<void(Node*)> function); // gets the action's node
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;

private:
    std::function<void(Node*)> function;
};

// Does not override reverse(), which therefore gives null although Hide is the opposite.
class Show : public ActionInstant {
public:
    static Show* create();
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;
};

class Hide : public ActionInstant {
public:
    static Hide* create();
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;
};

class RemoveSelf : public ActionInstant {
public:
    static RemoveSelf* create(bool cleanup = true);
    Action* clone() const override { return cloneOf(*this); }
    void update(float t) override;

private:
    // Kept by clone() and handed to the node unchanged when it is removed.
    bool cleanup = true;
};

}
