// The interface through which scripts notify the code of their screen.
#pragma once

#include <memory>
#include <string>

namespace vestra {
class Node;
}

namespace quendo {

class NotifyDevelopmentWaiter;
class ZappetKivManager;

// A script wants the variables of an embedded file to be set anew.
struct UpdateSubZappetVarsNotifyData {
    ZappetKivManager* manager; // whose script it is
    ZappetKivManager* subManager; // of the embedded file; null for an unknown path
    std::string displayName;
};

class NotifyDevelopmentDelegate {
public:
    NotifyDevelopmentDelegate() = default;
    NotifyDevelopmentDelegate(const NotifyDevelopmentDelegate&) = delete;
    NotifyDevelopmentDelegate& operator=(const NotifyDevelopmentDelegate&) = delete;

    // Called from inside a script step; it may close the scene. With `wait` the script goes on when somebody calls
    // waiter->notifyDevelopmentEnd(), now or later: keep the waiter in a RefPtr until then.
    virtual void onNotifyDevelopment(ZappetKivManager* manager, NotifyDevelopmentWaiter* waiter, std::string name,
        std::string parameter, bool wait, vestra::Node* node)
        = 0;
    virtual void onNotifyUpdateSubZappetVariables(const UpdateSubZappetVarsNotifyData&) { }

    // Empty once the delegate is destroyed, since a scene may outlive it.
    std::weak_ptr<NotifyDevelopmentDelegate> weakHandle() const { return self; }

protected:
    ~NotifyDevelopmentDelegate() = default;

private:
    std::shared_ptr<NotifyDevelopmentDelegate> self { this, [](auto*) {} };
};

}
