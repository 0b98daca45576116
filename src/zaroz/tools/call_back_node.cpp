/*
 * Runs a function once after a delay, through a pooled node and the engine's scheduler.
 * addCallBack fills and schedules the node, which returns to the pool either after the call, in
 * update, or in stopCallBack.
 */
#include "src/zaroz/tools/call_back_node.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "src/zaroz/tools/object_pool.h"

namespace zaroz {

namespace {

constexpr const char* timerKey = "CallBackNode";

vestra::Scheduler& scheduler() { return *vestra::Director::getInstance()->getScheduler(); }

}

CallBackNode* addCallBack(std::function<void()> callback, float delaySeconds)
{
    const auto node = ObjectPoolManager::getInstance()->getObjectPool<CallBackNode>()->acquireObject();
    node->callback = std::move(callback);
    scheduler().schedule([node](float dt) { node->update(dt); }, node.get(), 0, 0, delaySeconds, false, timerKey);
    return node;
}

CallBackNode* CallBackNode::setDebugLog(const std::string& text)
{
    debugLog = text;
    return this;
}

void CallBackNode::update(float)
{
    if (callback) {
        if (!debugLog.empty())
            vestra::log("[CallBackNode] %s", debugLog.c_str());
        debugLog.clear();
        // The member is emptied before the call, so the node goes back to the pool without the
        // function.
        std::exchange(callback, nullptr)();
    }
    gsCom_release2Cache(this);
}

void CallBackNode::stopCallBack()
{
    if (!scheduler().isScheduled(timerKey, this)) // stopped before, or just being called
        return;
    // The scheduled lambda holds a reference to this node; kept bridges its loss until the method
    // ends.
    const vestra::RefPtr<CallBackNode> kept(this);
    scheduler().unschedule(timerKey, this);
    debugLog.clear();
    const auto dropped = std::exchange(callback, nullptr);
    gsCom_release2Cache(this);
}

}
