// Steps that take time: a tween, a timeline, another script, an answer of the game.
#pragma once

#include "platform/behaviour/agent.h"
#include "platform/engine/object/ref.h"

#include <functional>
#include <map>
#include <string>

namespace kiv {
class KivTressilTree;
}

namespace quendo {

using tressil::Status;
using Flags = std::map<std::string, bool>;
using Texts = std::map<std::string, std::string>;

using Ended = std::function<void(Status)>; // to be called at the end of the work, once

// Work that a script has begun. When nobody waits for its end any more, it is given up.
class AsyncWaiter : public vestra::Ref {
public:
    explicit AsyncWaiter(std::function<void()> giveUp = {}) : giveUp(std::move(giveUp)) { }
    ~AsyncWaiter() override;
    virtual void end(Status status) { runningState = status; }

protected:
    Status runningState = tressil::Running;

private:
    const std::function<void()> giveUp;
};

// What a tree waits for. The tree asks for its state in every step; at the end it is stepped at once.
class WaitableStateBase : public AsyncWaiter {
public:
    explicit WaitableStateBase(kiv::KivTressilTree* father, std::function<void()> giveUp = {});

    virtual Status getRunningState() { return runningState; }
    void onSuccessEnd() { end(tressil::Success); }
    void onFailureEnd() { end(tressil::Failure); }
    void end(Status status) override;

protected:
    vestra::Weak<kiv::KivTressilTree> father;
};

// The game's answer to a notification.
class NotifyDevelopmentWaiter : public WaitableStateBase {
public:
    using WaitableStateBase::WaitableStateBase;
    void notifyDevelopmentEnd() { onSuccessEnd(); }
};

// Runs a tree again and again, until one of the runs calls onLoopEnd().
class LoopWaiter : public WaitableStateBase {
public:
    LoopWaiter(kiv::KivTressilTree* father, std::string treeKey);

    void run();
    void onLoopEnd();
    int getLoopTimes() const { return loopCount; } // the present run included
    Status getRunningState() override;

private:
    static constexpr int turnsAtOnce = 1000; // the father's next question starts the next ones

    bool startBody();

    const std::string treeKey;
    const Flags flags;
    const Texts texts;
    int loopCount = 0;
    bool turning = false; // run() is on its way
    bool bodyEnded = false; // and the next turn is due
};

}
