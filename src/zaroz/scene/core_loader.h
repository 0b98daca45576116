// What a scene file's root, or a part of it, can do when the file makes it a "CoreLayer" or a "CoreNode": its nodes by name,
// timelines with an end, clicks, and keeping the player's fingers off meanwhile.
#pragma once

#include "platform/engine/draw/particle_system.h"
#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/widget/control_button.h"
#include "src/engine_ext/control/node_button.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/interfaces.h"
#include "src/quendo/script/zappet_kiv_manager.h"
#include "src/quendo/timeline/animation_manager.h"
#include "src/zaroz/scene/outlets.h"

#include <functional>

namespace zaroz {

using vestra::Node;
using vestra::Ref;

class CoreLoader : public quendo::KIVSelectorResolver,
                   public quendo::KIVMemberVariableAssigner,
                   public quendo::NodeLoaderListener,
                   public quendo::KIVAnimationManagerDelegate {
public:
    // --- What a click may call; each that is set is called ----------------------------------------------------------------
    std::function<void(CoreLoader*, Ref* sender, int event)> onClickWithEvent;
    std::function<void(Ref* sender, int event)> onClickSender;
    std::function<void(int tag)> onClickTag;
    std::function<void(CoreLoader*)> onClickLoader;
    std::function<void(CoreLoader*, Ref* sender)> onClickLoaderSender;
    std::function<void(CoreLoader*, int tag)> onCoreClick; // of this node or of one nested in it; once until resetButton()
    void resetButton() { clickEnabled = true; }

    // --- Nodes by name: null for another name or another kind ---------------------------------------------------------------
    template <typename T> T* get(const std::string& name) const { return dynamic_cast<T*>(outlets.last(name)); }
    Node* getNode(const std::string& name, bool = false) const { return outlets.last(name); }
    vestra::Sprite* getSprite(const std::string& name, bool = false) const { return get<vestra::Sprite>(name); }
    vestra::Layer* getLayer(const std::string& name, bool = false) const { return get<vestra::Layer>(name); }
    vestra::Label* getLabel(const std::string& name, bool = false) const { return get<vestra::Label>(name); }
    vestra::LayerColor* getLayerColor(const std::string& name, bool = false) const { return get<vestra::LayerColor>(name); }
    vestra::ControlButton* getControlButton(const std::string& name, bool = false) const
    {
        return get<vestra::ControlButton>(name);
    }
    quendo::KIVNodeButton* getKIVNodeButton(const std::string& name, bool = false) const
    {
        return get<quendo::KIVNodeButton>(name);
    }
    vestra::ParticleSystemQuad* getParticleSystemQuad(const std::string& name, bool = false) const
    {
        return get<vestra::ParticleSystemQuad>(name);
    }
    vestra::Scale9Sprite* getScale9Sprite(const std::string& name, bool = false) const { return get<vestra::Scale9Sprite>(name); }
    KivLabel* getKivLabel(const std::string& name, bool = false) const { return get<KivLabel>(name); }
    class CoreNode* getCoreNode(const std::string& name, bool = false) const;
    class CoreLayer* getCoreLayer(const std::string& name, bool = false) const;
    vestra::RefVector<Node> getNodes(const std::string& name) const { return outlets.all(name); } // all of the name
    void eachNodes(const std::string& name, const std::function<void(Node*)>& function) const;

    vestra::Value getCustomProperty(const std::string& name) const;
    void setCustomProperty(const std::string& name, const vestra::Value& value) { allCustomProperty[name] = value; }
    const vestra::ValueMap& getAllCustomProperty() const { return allCustomProperty; }

    // --- Timelines ------------------------------------------------------------------------------------------------------------
    float fplayAnimation(const std::string& name); // gives its seconds; 0 when there is none
    void playAnimation(const std::string& name, std::function<void()> onDone = {}, bool blockInput = false);
    float getAnimationTime(const std::string& name) const;
    quendo::KIVAnimationManager* getAnimationManager() const { return quendo::KIVAnimationManager::fromNode(self); }

    // --- The node itself ------------------------------------------------------------------------------------------------------
    void setNodeUserEnable(bool enable); // off: no touch reaches it
    void delayRemoveSelf(float seconds); // from its parent
    int getNodeTag() const { return self->getTag(); }
    void refRetain() { retained.push_back(self); }
    void refRelease(); // undoes one refRetain(); the node may be gone afterwards
    void setZappetKivManager(quendo::ZappetKivManager* manager) { zappetKivManager = manager; }
    quendo::ZappetKivManager* getZappetKivManager() const { return zappetKivManager; }

    // --- For the scene reader and its controls ------------------------------------------------------------------------------
    virtual void OnClickQSBButton(Ref* sender, int event); // a press: the timelines "down" and "up", then onCoreClick
    virtual void OnClickButton(Ref* sender, int event);
    virtual void OnClickCoreButton(CoreLoader* source, int tag);
    virtual void clickBtnSechel() { OnClickCoreButton(this, getNodeTag()); }
    quendo::MenuItemHandler onResolveKIVQSMenuItemSelector(Ref*, const char*) override { return {}; }
    quendo::CallFuncHandler onResolveKIVQSCallFuncSelector(Ref*, const char*) override { return {}; }
    quendo::ControlHandler onResolveKIVQSControlSelector(Ref* target, const char* name) override;
    bool onAssignKIVMemberVariable(Ref* target, const char* name, Node* node) override;
    bool onAssignKIVCustomProperty(Ref* target, const char* name, const vestra::Value& value) override;
    void onNodeLoaded(Node*, quendo::NodeLoader*) override { }
    void completedAnimationSequenceNamed(const char* name, int, int) override;

    // The file's root, whatever it is.
    static Node* loadByQuendoFile3(const std::string& path, quendo::NodeLoaderLibrary* library, Ref* owner);
    static Node* loadByQuendoFile1(const std::string& path) { return loadByQuendoFile3(path, nullptr, nullptr); }

protected:
    explicit CoreLoader(Node* self) : self(self) { }
    void entered();
    void left();

private:
    void releaseButton(int event);

    Node* const self; // the node that this is a part of
    vestra::RefVector<Node> retained; // the node itself, once for each refRetain()
    Outlets outlets;
    vestra::ValueMap allCustomProperty;
    std::map<std::string, std::function<void()>> animCompleteCallbacks; // by timeline
    vestra::RefPtr<quendo::ZappetKivManager> zappetKivManager;
    bool clickEnabled = true;
    int lastTouchEvent = 0;
    bool isPressed = false;
    bool userEnabled = true;
};

quendo::NodeLoaderLibrary* coreLibrary(); // a new one, with "CoreLayer" and "CoreNode"

}
