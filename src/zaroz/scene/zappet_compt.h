// The lighter handle on a scripted scene, for popups and small things: load, set the callback, add the root to a parent.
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
    quendo::ZappetKivManager* getSubRRMgr(const std::string& name) const; // as the scripts have announced it; else null

    virtual CoreNode* getCoreNode() const; // the owner, if it is one
    virtual CoreLayer* getCoreLayer() const;
    void DelayRemoveOwer(float seconds); // from its parent

    void onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string arg, bool wait, Node* node) override;
    void onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data) override;

private:
    std::unordered_map<std::string, vestra::Weak<quendo::ZappetKivManager>> subManagers;
};

// The component of the file's root; null for a file that can't be shown. The delegate, else the component, hears all scripts.
ZappetCompt* LoadZappetComptFile4(
    const std::string& file, quendo::NodeLoaderLibrary* library, quendo::NotifyDevelopmentDelegate* delegate, vestra::Ref* owner);
ZappetCompt* LoadZappetComptFile1(const std::string& file);
ZappetCompt* LoadZappetComptFile2(const std::string& file, quendo::NotifyDevelopmentDelegate* delegate);

// The same with the kit's own classes.
quendo::NodeLoaderLibrary* NodeLoaderLibrary(); // a new one each time
ZappetCompt* loadZappetCompt(const std::string& file);
CoreLayer* loadCoreLayer(const std::string& file); // null when the root is something else
CoreNode* loadCoreNode(const std::string& file);

}
