/*
 * Connects a scene's component to a table of handlers. A handle refers weakly to the component and
 * shares ownership of a Receiver, which the scripts notify; the Receiver calls the first matching
 * row and then ends the script's wait, unless the handler took that over with later(). Since the
 * component does not own the Receiver by default, the handlers go with the last handle while the
 * scene may stay on screen.
 */
#include "src/kivutils/script_scene.h"

#include "platform/engine/scene/node.h"

#include <algorithm>

using quendo::NotifyDevelopmentWaiter;
using quendo::ZappetKivManager;
using vestra::Node;
using vestra::RefPtr;

namespace kivutils {

std::function<void()> ScriptCall::later() const
{
    // The flag tells the receiver not to end the wait when the handler returns. The function below
    // holds its own reference to the waiter, so it needs neither this call nor the scene.
    answeredLater = true;
    return [waiter = waiter] {
        if (waiter)
            waiter->notifyDevelopmentEnd();
    };
}

// Receives a scene's notifications. The handles own it; the scripts refer to it only for as long as it lives.
struct ScriptScene::Receiver : quendo::NotifyDevelopmentDelegate {
    void onNotifyDevelopment(ZappetKivManager* manager, NotifyDevelopmentWaiter* waiter, std::string name, std::string value,
        bool wait, Node* node) override
    {
        const ScriptCall call { std::move(name), std::move(value), node, manager, waiter, wait };
        answer(call);
        if (wait && !call.answeredLater)
            call.waiter->notifyDevelopmentEnd();
    }

    void onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data) override
    {
        if (data.subManager)
            answer({ ScriptRow::wantsVariables, data.displayName, data.subManager->getRootNode(), data.subManager, nullptr });
    }

    void answer(const ScriptCall& call) const
    {
        const std::shared_ptr<const ScriptTable> rows = table; // the function may be the end of this receiver
        const auto row = std::ranges::find_if(*rows, [&](const ScriptRow& candidate) {
            // A request for variables never falls to a nameless row, so a catch-all for ordinary
            // notifications doesn't receive it by accident.
            const bool anyName = candidate.name.empty() && call.name != ScriptRow::wantsVariables;
            // A row without a value compares the call's value with itself and so accepts it. A row
            // with the value "倒计时" accepts that one alone.
            return (anyName || candidate.name == call.name) && candidate.value.value_or(call.value) == call.value;
        });
        if (row != rows->end())
            row->answer(call);
    }

    std::shared_ptr<const ScriptTable> table;
};

ScriptScene ScriptScene::open(Node* parent, const std::string& file, ScriptTable table)
{
    ScriptScene scene = show(parent, file);
    scene.answerWith(std::move(table));
    return scene;
}

ScriptScene ScriptScene::openOnce(Node* parent, const std::string& file, ScriptTable table)
{
    ScriptScene scene = of(parent ? parent->getChildByName(file) : nullptr);
    if (!scene)
        scene = show(parent, file);
    scene.answerWith(std::move(table));
    return scene;
}

ScriptScene ScriptScene::of(Node* root, ScriptTable table)
{
    ScriptScene scene;
    scene.component = ZappetCompt::of(root);
    // An empty table must not reach answerWith(), which would replace the present receiver with
    // one that matches nothing.
    if (!table.empty())
        scene.answerWith(std::move(table));
    return scene;
}

ScriptScene ScriptScene::show(Node* parent, const std::string& file)
{
    ScriptScene scene;
    scene.component = parent ? ZappetCompt::LoadZappetComptFile(file) : nullptr;
    if (scene)
        parent->addChild(scene.node(), 0, file);
    return scene;
}

void ScriptScene::answerWith(ScriptTable table)
{
    if (!component)
        return;
    receiver = std::make_shared<Receiver>();
    receiver->table = std::make_shared<const ScriptTable>(std::move(table));
    component->listen(receiver.get());
}

void ScriptScene::set(const std::string& variable, const std::string& value) const
{
    if (component)
        component->setCoderDataVar(variable, value);
}

void ScriptScene::run(const std::string& function, const Flags& flags, const Texts& texts) const
{
    if (const RefPtr<ZappetCompt> kept = component.get())
        kept->runTressilWhitFunName(function, flags, texts);
}

bool ScriptScene::has(const std::string& function) const { return component && component->hasTressilWithFuncName(function); }

// The handle may go with its scene: nothing of it is touched after the removal.
void ScriptScene::close()
{
    const RefPtr<Node> root = node();
    // Letting go of the receiver can destroy the handlers with all they captured, so that waits
    // until the method ends.
    const std::shared_ptr<Receiver> kept = std::exchange(receiver, nullptr);
    component = nullptr;
    if (root)
        root->removeFromParent();
}

void ScriptScene::closeAfter(float seconds)
{
    if (component)
        component->DelayRemoveOwer(seconds);
    component = nullptr;
    receiver = nullptr;
}

void ScriptScene::closeSoftly()
{
    constexpr float longestWayOut = 0.2F;
    if (!node())
        return;
    node()->setName(""); // Opened again, it is a new one.
    // Runs before closeAfter(), which empties the handle and would turn this call into nothing.
    // The removal follows after 0.2 seconds, whether or not the function has finished.
    run("退出");
    closeAfter(longestWayOut);
}

void ScriptScene::detach()
{
    // The component now owns a share, so the receiver no longer depends on a handle being kept.
    if (component)
        component->companion = receiver;
}

Node* ScriptScene::node() const { return component ? component->getOwner() : nullptr; }

ZappetKivManager* ScriptScene::scripts() const { return component ? component->getZappetKivManager() : nullptr; }

}
