// The tweens of progress bars and of rolling numbers, each in four forms: with a callback of the code, waited for by a
// script, left to itself, and followed by another script.
#pragma once

#include "src/quendo/script/kiv_tressil_tree.h"

namespace quendo {

// The values are already read from the script's variables, so a tween can be built without access
// to them. The order of the fields matters, because readNumberTween fills them by position.
struct NumberTween {
    // For rolling numbers start and end are converted to integers; bars use them unchanged.
    float duration, start, end;
    // Name of the ease, handed to createEaseAction as it is.
    std::string ease;
};

// Holds what bars and numbers share: two makers of actions and four ways to run one. The structs
// below pair one maker with each way, and their private inheritance keeps these helpers out of
// their public interface.
class NumberTweenManager {
protected:
    using Agent = kiv::KivTressilTree;
    using Action = vestra::FiniteTimeAction;

    static Action* progress(const NumberTween& tween);
    static Action* rollingNumber(const NumberTween& tween);

    // The one way that needs no agent: it bypasses runOn, so no script learns of the end except
    // through ended.
    static void runThenCall(vestra::Node* node, Action* action, std::function<void()> ended);
    static void runWaiting(Agent& agent, vestra::Node* node, Action* action) { agent.runOn(node, Agent::waiting(), action); }
    // The empty braces make a default Form, the same as the plain tween steps use.
    static void runAlone(Agent& agent, vestra::Node* node, Action* action) { agent.runOn(node, {}, action); }
    // treeKey names the script that thenRun is given to follow the action.
    static void runThenScript(Agent& agent, vestra::Node* node, Action* action, const std::string& treeKey)
    {
        agent.runOn(node, Agent::thenRun(treeKey), action);
    }
};

// Callers must pass a node that is a progress bar: the parameter is a plain Node, and nothing here
// checks its type. progressBarUpdate does so by searching for a ProgressTimer.
struct ProgressFromToZappetManager : private NumberTweenManager {
    static void RunAnimProgressFromTo(vestra::Node* bar, const NumberTween& tween, std::function<void()> ended)
    {
        runThenCall(bar, progress(tween), std::move(ended));
    }
    static void ProgressFromToSync(Agent& agent, vestra::Node* bar, const NumberTween& tween)
    {
        runWaiting(agent, bar, progress(tween));
    }
    static void ProgressFromToAsyn(Agent& agent, vestra::Node* bar, const NumberTween& tween)
    {
        runAlone(agent, bar, progress(tween));
    }
    static void ProgressFromToAsynWithCallback(
        Agent& agent, vestra::Node* bar, const NumberTween& tween, const std::string& treeKey)
    {
        runThenScript(agent, bar, progress(tween), treeKey);
    }
};

struct LBNumberIncreaseZappetManager : private NumberTweenManager {
    static void RunAnimLBNumberIncrease(vestra::Node* label, const NumberTween& tween, std::function<void()> ended)
    {
        runThenCall(label, rollingNumber(tween), std::move(ended));
    }
    static void LBNumberIncreaseSync(Agent& agent, vestra::Node* label, const NumberTween& tween)
    {
        runWaiting(agent, label, rollingNumber(tween));
    }
    static void LBNumberIncreaseAsyn(Agent& agent, vestra::Node* label, const NumberTween& tween)
    {
        runAlone(agent, label, rollingNumber(tween));
    }
    static void LBNumberIncreaseAsynWithCallback(
        Agent& agent, vestra::Node* label, const NumberTween& tween, const std::string& treeKey)
    {
        runThenScript(agent, label, rollingNumber(tween), treeKey);
    }
};

}
