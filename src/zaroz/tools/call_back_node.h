// One call after a delay, bound to no node.
#pragma once

#include "platform/engine/object/ref.h"

#include <functional>
#include <string>

namespace zaroz {

class CallBackNode;

// The returned object is valid until the call has been made or stopped; after that it is reused for another call.
CallBackNode* addCallBack(std::function<void()> callback, float delaySeconds);

class CallBackNode : public vestra::Ref {
public:
    void stopCallBack();
    CallBackNode* setDebugLog(const std::string& text); // The text is logged when the call is made.
    void update(float);

private:
    friend CallBackNode* addCallBack(std::function<void()> callback, float delaySeconds);

    std::function<void()> callback;
    std::string debugLog;
};

}
