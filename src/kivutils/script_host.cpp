/*
 * Passes variables and function calls down to the manager of the root's scripts, and brings
 * notifications back up through two replaceable callbacks. The listener need not be the host
 * itself: host() and listen() can give the scripts another delegate, which then receives the
 * notifications instead of these callbacks.
 */
#include "src/kivutils/script_host.h"

#include "src/quendo/script/bt_manger.h"

using namespace quendo;

namespace kivutils {

void ScriptHost::setCoderDataVar(const std::string& name, const std::string& value)
{
    if (zappetManager)
        zappetManager->setCoderDataVar(name, value);
}

void ScriptHost::setGlobalDataVar(const std::string& name, const std::string& value)
{
    BTManger::getInstance()->setGlobalDataVar(name, value);
}

std::string ScriptHost::runTressilWhitFunName(const std::string& name, const std::map<std::string, bool>& boolParams,
    const std::map<std::string, std::string>& stringParams)
{
    // The function may lead to the end of this host, so the manager is held here until the result
    // is ready.
    const vestra::RefPtr<ZappetKivManager> manager = zappetManager;
    return manager ? manager->runTressilWhitFunName(name, boolParams, stringParams) : "";
}

bool ScriptHost::hasTressilWithFuncName(const std::string& name) const
{
    return zappetManager && zappetManager->hasFunction(name);
}

void ScriptHost::stopAllTressils()
{
    if (zappetManager)
        zappetManager->stopAllTressilTree();
}

void ScriptHost::host(const LoadedScene& scene, NotifyDevelopmentDelegate* listener)
{
    // The managers are stored first because listen() reaches only those it finds in the host.
    setZappetKivManger(scene.scripts);
    for (const auto& [root, manager] : scene.allScripts)
        allManagers.push_back(manager);
    listen(listener);
}

void ScriptHost::listen(NotifyDevelopmentDelegate* listener)
{
    // Set apart from the list below, which is empty when the manager came through
    // setZappetKivManger() alone.
    if (zappetManager)
        zappetManager->setNotifyDevelopmentDelegate4AllChildren(listener);
    for (const auto& manager : allManagers)
        manager->setNotifyDevelopmentDelegate4AllChildren(listener);
}

// The callback may replace itself.
void ScriptHost::onNotifyDevelopment(ZappetKivManager* manager, NotifyDevelopmentWaiter* waiter, std::string name,
    std::string parameter, bool wait, vestra::Node* node)
{
    if (const Notified callback = onNotify)
        callback({ std::move(name), std::move(parameter), node, manager, waiter, wait });
}

void ScriptHost::onNotifyUpdateSubZappetVariables(const UpdateSubZappetVarsNotifyData& data)
{
    if (const SubVarsNotified callback = onUpdateSubVars)
        callback(data);
}

}
