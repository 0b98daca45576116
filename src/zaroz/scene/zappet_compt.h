// A light handle on a scripted scene, such as a popup. This is an older interface: new screens use kivutils::ScriptScene.
#pragma once

#include "src/kivutils/script_host.h"
#include "src/zaroz/node/node_component.h"

#include <string>
#include <unordered_map>

namespace quendo {
class NodeLoaderLibrary;
}

namespace zaroz {

class CoreLayer;
class CoreNode;

using OnNotifyDevelpData = kivutils::ScriptCall;

class ZappetCompt : public NodeComponent<ZappetCompt>, public kivutils::ScriptHost {
public:
    static constexpr const char* Name = "_ZappetCompt";
    static ZappetCompt* getZappetCompt(Node* node) { return GetFrom(node); }
    static ZappetCompt* getComptIfNilCreate(Node* node) { return GetOrCreateFrom(node); }

    std::function<void(OnNotifyDevelpData)> notifyCallback;
    std::function<void(const quendo::UpdateSubZappetVarsNotifyData&)> variableCallback;

    void setRRMgr(quendo::ZappetKivManager* manager) { setZappetKivManger(manager); }
    quendo::ZappetKivManager* getRRMgr() const { return getZappetKivManager(); }
    quendo::ZappetKivManager* getSubRRMgr(const std::string& name) const; // Returns null until a script announces the name.

    virtual CoreNode* getCoreNode() const; // Returns the owner if it is a CoreNode, otherwise null.
    virtual CoreLayer* getCoreLayer() const;
    void DelayRemoveOwer(float seconds); // Removes the owner from its parent after the delay.

    void onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string arg, bool wait, Node* node) override;
    void onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data) override;

private:
    std::unordered_map<std::string, vestra::Weak<quendo::ZappetKivManager>> subManagers;
};

// Loads a file and returns its root's component, or null on failure. Notifications go to the delegate, else to the component.
ZappetCompt* LoadZappetComptFile4(
    const std::string& file, quendo::NodeLoaderLibrary* library, quendo::NotifyDevelopmentDelegate* delegate, vestra::Ref* owner);
ZappetCompt* LoadZappetComptFile1(const std::string& file);
ZappetCompt* LoadZappetComptFile2(const std::string& file, quendo::NotifyDevelopmentDelegate* delegate);

// The same with the kit's own classes.
quendo::NodeLoaderLibrary* NodeLoaderLibrary(); // Makes a new library on each call.
ZappetCompt* loadZappetCompt(const std::string& file);
CoreLayer* loadCoreLayer(const std::string& file); // Returns null if the file's root is not a CoreLayer.
CoreNode* loadCoreNode(const std::string& file);

}
