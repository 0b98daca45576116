// One call after a delay, bound to no node.
#pragma once

#include "platform/engine/object/ref.h"

#include <functional>
#include <string>

namespace zaroz {

class CallBackNode;

// What is returned may be used until the call has been made or stopped; then it serves somebody else.
CallBackNode* addCallBack(std::function<void()> callback, float delaySeconds);

class CallBackNode : public vestra::Ref {
public:
    void stopCallBack();
    CallBackNode* setDebugLog(const std::string& text); // a line in the log when the call is made
    void update(float);

private:
    friend CallBackNode* addCallBack(std::function<void()> callback, float delaySeconds);

    std::function<void()> callback;
    std::string debugLog;
};

}
