// The base of layers and components that show a scripted scene: it keeps the scripts and passes on their notifications.
#pragma once

#include "src/kivutils/scene_loading.h"
#include "src/quendo/script/notify_development.h"
#include "src/quendo/script/zappet_kiv_manager.h"

#include <functional>
#include <map>
#include <string>

namespace kivutils {

// A notification from a script to the game.
struct ScriptCall {
    std::string name, value;
    vestra::Node* node; // The node sent with the notification, or null.
    quendo::ZappetKivManager* scripts; // The scripts of the sending file, which may be an embedded one.

    // Under a ScriptScene, a waiting script goes on when the handler returns, unless the handler has called this: then it
    // goes on when the result is called. That is safe at any time, also when the scene has long gone.
    std::function<void()> later() const;

    vestra::RefPtr<quendo::NotifyDevelopmentWaiter> waiter;
    bool wait = false; // True if the script waits for an answer.
    mutable bool answeredLater = false;
};

class ScriptHost : public quendo::NotifyDevelopmentDelegate {
public:
    using Notified = std::function<void(const ScriptCall&)>;
    using SubVarsNotified = std::function<void(const quendo::UpdateSubZappetVarsNotifyData&)>;

    // These do nothing if the scene has no scripts.
    void setCoderDataVar(const std::string& name, const std::string& value);
    static void setGlobalDataVar(const std::string& name, const std::string& value); // for all scripts of the game
    virtual std::string runTressilWhitFunName(const std::string& name, const std::map<std::string, bool>& boolParams = {},
        const std::map<std::string, std::string>& stringParams = {});
    bool hasTressilWithFuncName(const std::string& name) const;
    void stopAllTressils();

    // Each call replaces the callback that was registered before.
    virtual void registerOnNotify(const Notified& callback) { onNotify = callback; }
    virtual void registerOnUpdateSubZappetVarsNotify(const SubVarsNotified& callback) { onUpdateSubVars = callback; }

    virtual void setZappetKivManger(quendo::ZappetKivManager* manager) { zappetManager = manager; }
    quendo::ZappetKivManager* getZappetKivManager() const { return zappetManager; }

    // Keeps the scene's scripts. The given listener receives their notifications, including those of embedded files.
    void host(const LoadedScene& scene, quendo::NotifyDevelopmentDelegate* listener);
    void listen(quendo::NotifyDevelopmentDelegate* listener);

    void onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string parameter, bool wait, vestra::Node* node) override;
    void onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data) override;

protected:
    ~ScriptHost() = default;

private:
    vestra::RefPtr<quendo::ZappetKivManager> zappetManager;
    vestra::RefVector<quendo::ZappetKivManager> allManagers; // Includes embedded files, even if the root has no scripts.
    Notified onNotify;
    SubVarsNotified onUpdateSubVars;
};

}
