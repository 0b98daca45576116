// The root layer "QuendoLoader" of scene files, with their nodes, timelines and notifications. New screens use ScriptScene.
#pragma once

#include "platform/engine/draw/particle_system.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/layer.h"
#include "src/engine_ext/control/node_button.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/kivutils/script_host.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/interfaces.h"
#include "src/zaroz/scene/outlets.h"

class QuendoLoader : public vestra::Layer,
                     public quendo::KIVSelectorResolver,
                     public quendo::KIVMemberVariableAssigner,
                     public quendo::NodeLoaderListener,
                     public quendo::KIVAnimationManagerDelegate,
                     public kivutils::ScriptHost {
public:
    // --- Loading: the file's root, or null. The last two let the scripts of all its files speak to the layer ----------------
    static vestra::Node* Layer(const std::string& file);
    static vestra::Node* LayerWithLib(const std::string& file, quendo::NodeLoaderLibrary* library);
    static vestra::Node* ZappetLayer(const std::string& file);
    static vestra::Node* ZappetLayerWithLib(const std::string& file, quendo::NodeLoaderLibrary* library);
    static QuendoLoader* create() { return vestra::createWith<QuendoLoader>(&QuendoLoader::init); }

    std::function<void(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string arg, bool wait, vestra::Node* node)>
        notifyCallback;
    std::function<void(quendo::UpdateSubZappetVarsNotifyData)> variableCallback;

    // --- Nodes by name: the first of the name; null for another kind --------------------------------------------------------
    template <typename T> T* get(const std::string& name) const { return dynamic_cast<T*>(outlets.first(name)); }
    vestra::Node* getNode(const std::string& name) const { return outlets.first(name); }
    vestra::Sprite* getSprite(const std::string& name) const { return get<vestra::Sprite>(name); }
    vestra::Label* getLabel(const std::string& name) const { return get<vestra::Label>(name); }
    KivLabel* getKivLabel(const std::string& name) const { return get<KivLabel>(name); }
    vestra::ParticleSystem* getParticle(const std::string& name) const { return get<vestra::ParticleSystem>(name); }
    quendo::KIVNodeButton* getKIVNodeButton(const std::string& name) const { return get<quendo::KIVNodeButton>(name); }
    QuendoLoader* getSubLoader(const std::string& name) const { return get<QuendoLoader>(name); }

    // --- Timelines and scripts ------------------------------------------------------------------------------------------------
    float playAnim(const std::string& name); // Returns the duration in seconds, or 0 if there is no such timeline.
    float getAnimTime(const std::string& name) const;
    void stopAnimAll() { stopAllActions(); } // Stops only the layer's own actions.
    quendo::ZappetKivManager* getZappetManager() const { return getZappetKivManager(); }
    quendo::ZappetKivManager* getSubZappetManagerByNode(vestra::Node* root) const;

    // --- For the scene reader -------------------------------------------------------------------------------------------------
    quendo::MenuItemHandler onResolveKIVQSMenuItemSelector(vestra::Ref*, const char*) override { return {}; }
    quendo::ControlHandler onResolveKIVQSControlSelector(vestra::Ref*, const char*) override { return {}; }
    quendo::CallFuncHandler onResolveKIVQSCallFuncSelector(vestra::Ref*, const char*) override { return {}; }
    bool onAssignKIVMemberVariable(vestra::Ref* target, const char* name, vestra::Node* node) override;
    void onNodeLoaded(vestra::Node*, quendo::NodeLoader*) override { }
    void completedAnimationSequenceNamed(const char*, int, int) override { }
    void onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string arg, bool wait, vestra::Node* node) override;
    void onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data) override;

private:
    zaroz::Outlets outlets;
    quendo::KIVReader::ScriptManagers subManagers; // by the root of their file
};

using QuendoLoaderLoader = quendo::LoaderOf<QuendoLoader, quendo::LayerLoader>;
