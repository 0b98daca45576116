/*
 * Loads a scene file, puts a component on its root and routes the scene's script notifications
 * into callbacks. The other loaders of this component fill in the arguments of
 * LoadZappetComptFile4, which hands out the managers, chooses who hears the notifications and
 * returns the root's component. Sub-managers that scripts announce are kept by name, and
 * getSubRRMgr reads them back.
 */
#include "src/zaroz/scene/zappet_compt.h"

#include "src/quendo/loaders/node_loader_library.h"
#include "src/zaroz/scene/core_node.h"
#include "src/zaroz/tools/call_back_node.h"

namespace zaroz {

using quendo::ZappetKivManager;

ZappetKivManager* ZappetCompt::getSubRRMgr(const std::string& name) const
{
    const auto found = subManagers.find(name);
    return found == subManagers.end() ? nullptr : found->second.get();
}

CoreNode* ZappetCompt::getCoreNode() const { return dynamic_cast<CoreNode*>(getOwner()); }

CoreLayer* ZappetCompt::getCoreLayer() const { return dynamic_cast<CoreLayer*>(getOwner()); }

void ZappetCompt::DelayRemoveOwer(float seconds)
{
    // The component may be gone when the delay ends, so the callback holds a weak handle and looks
    // up the owner only when it fires.
    const auto remove = [self = vestra::Weak<ZappetCompt>(this)] {
        if (Node* owner = self ? self->getOwner() : nullptr)
            owner->removeFromParent();
    };
    // The file name serves only as a debug label. An owner that is no CoreLoader, or has no
    // animation manager, gives an empty one.
    const auto* core = dynamic_cast<CoreLoader*>(getOwner());
    const quendo::KIVAnimationManager* timelines = core ? core->getAnimationManager() : nullptr;
    addCallBack(remove, seconds)->setDebugLog(timelines ? timelines->getKIVFileName() : "");
}

void ZappetCompt::onNotifyDevelopment(
    ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name, std::string arg, bool wait, Node* node)
{
    if (const auto callback = notifyCallback) // it may set another one
        callback({ std::move(name), std::move(arg), node, manager, waiter, wait });
}

void ZappetCompt::onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data)
{
    // Stored before the callback runs, so that the callback can already ask getSubRRMgr for this
    // name. A repeated name replaces the earlier manager.
    subManagers[data.displayName] = data.subManager;
    if (const auto callback = variableCallback)
        callback(data);
}

// --- Loading ----------------------------------------------------------------------------------------------------------

ZappetCompt* LoadZappetComptFile4(
    const std::string& file, quendo::NodeLoaderLibrary* library, quendo::NotifyDevelopmentDelegate* delegate, vestra::Ref* owner)
{
    const kivutils::LoadedScene scene
        = kivutils::loadScene(file, { .library = library ? library : coreLibrary(), .owner = owner });
    if (!scene.root)
        return nullptr;
    // Each script root in the scene gets its own component, so code that holds an inner node can
    // reach that node's manager.
    for (const auto& [root, manager] : scene.allScripts)
        ZappetCompt::GetOrCreateFrom(root)->setRRMgr(manager);
    ZappetCompt* component = ZappetCompt::GetOrCreateFrom(scene.root);
    component->host(scene, delegate ? delegate : component);
    if (auto* core = dynamic_cast<CoreLoader*>(scene.root.get()))
        core->setZappetKivManager(scene.scripts);
    return component;
}

ZappetCompt* LoadZappetComptFile1(const std::string& file) { return LoadZappetComptFile4(file, nullptr, nullptr, nullptr); }

ZappetCompt* LoadZappetComptFile2(const std::string& file, quendo::NotifyDevelopmentDelegate* delegate)
{
    return LoadZappetComptFile4(file, nullptr, delegate, nullptr);
}

quendo::NodeLoaderLibrary* NodeLoaderLibrary()
{
    quendo::NodeLoaderLibrary* library = coreLibrary();
    // LoadZappetComptFile1 and LoadZappetComptFile2 pass a null library, so they use coreLibrary()
    // without this registration.
    library->registerNodeLoader("QuendoLoader", vestra::makeRef<CoreLayerLoader>());
    return library;
}

ZappetCompt* loadZappetCompt(const std::string& file)
{
    return LoadZappetComptFile4(file, NodeLoaderLibrary(), nullptr, nullptr);
}

CoreLayer* loadCoreLayer(const std::string& file) { return CoreLayer::loadByQuendoFile3(file, NodeLoaderLibrary(), nullptr); }

CoreNode* loadCoreNode(const std::string& file) { return CoreNode::loadByQuendoFile3(file, NodeLoaderLibrary(), nullptr); }

}
