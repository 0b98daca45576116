// The root layer of many scene files: it finds their nodes by name and plays their timelines. New screens use ScriptScene.
#pragma once

#include "platform/engine/scene/layer.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/interfaces.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/timeline/animation_manager.h"

#include <functional>
#include <map>
#include <string>
#include <unordered_map>
#include <unordered_set>

class KivLabel;
class WQZQSParticleSystemQuad;

namespace RRP {
class RParticleSystem;
}

namespace vestra {
class Label;
class ParticleSystemQuad;
class Sprite;
}

namespace kivutils {

class QCoreBtn;

// Is notified when a timeline of a layer has ended.
class QCoreLayerDelegate : public vestra::Ref, public quendo::KIVAnimationManagerDelegate {
public:
    void registerCompletedAniCallBack(std::function<void(std::string)> callback) { completedCallback = std::move(callback); }
    void completedAnimationSequenceNamed(const char* name, int, int) override;

private:
    std::function<void(std::string)> completedCallback;
};

class QCoreLayer : public vestra::Layer,
                   public quendo::KIVSelectorResolver,
                   public quendo::KIVMemberVariableAssigner,
                   public quendo::NodeLoaderListener {
public:
    using Sheets = std::unordered_set<std::string>;

    // --- Loading: null when there is no such file, or its root is something else --------------------------------------
    static QCoreLayer* Layer(const std::string& path, bool batched = false);
    static QCoreLayer* LayerBatchReader(const std::string& path, const Sheets& sheets);
    static QCoreLayer* LayerBatchReader(const std::string& path, const Sheets& sheets, const Sheets& sheets2);
    static quendo::NodeLoaderLibrary* sharedLibrary(); // Makes a new library that knows "QCoreLayer" and "QCoreBtn".

    // A library for the whole game, to which classes are added, and files that are read with it.
    static void registerNodeLoaderLibrary(const char* className, quendo::NodeLoader* loader);
    static QCoreLayer* loadFromKIV(const std::string& path, vestra::Ref* owner);

    static QCoreLayer* create() { return vestra::createWith<QCoreLayer>(&QCoreLayer::init); }
    QCoreLayer();
    ~QCoreLayer() override;

    // --- Nodes that the file names; null for another name or another kind ---------------------------------------------
    vestra::Node* getByName(const std::string& name) const;
    bool hasChileByName(const std::string& name) const { return outlets.contains(name); }
    template <typename T> T* getQsbVarByName(const char* name) const { return dynamic_cast<T*>(named(name)); }
    vestra::Sprite* getSprite(const std::string& name) const;
    vestra::Label* getLabel(const std::string& name) const;
    KivLabel* getKivLabel(const std::string& name) const;
    vestra::ParticleSystemQuad* getParticle(const std::string& name) const;
    WQZQSParticleSystemQuad* getWQZQSParticle(const std::string& name) const;
    RRP::RParticleSystem* getRParticle(const std::string& name) const;
    QCoreLayer* getCoreLayer(const std::string& name) const;
    QCoreBtn* getCoreBtn(const std::string& name) const;
    vestra::Value getCustomeProperty(const char* name) const; // Returns a null value if the file has no such property.
    bool setCBSpriteName(const std::string& outlet, const std::string& frameName); // a frame or an image file

    // --- Timelines ----------------------------------------------------------------------------------------------------
    virtual void playAnim(
        const std::string& name, const std::function<void(float)>& done = {}, std::string key = {}); // `done` after its duration
    virtual void playAnimAndRemoveSelf(const std::string& name);
    virtual float getAnimTime(const std::string& name) const; // Returns 0 if there is no such timeline.
    virtual bool isValidAnim(const std::string& name) const;
    virtual void registerCompletedAniCallBack(std::function<void(std::string)> callback); // Replaces the earlier callback.
    virtual void setAnimationSpeed(float speed); // Applies to timelines that start later.
    void updateAnimSpeed(float speed); // Applies to the running timelines as well.
    vestra::FiniteTimeAction* getNodeAniByName(
        const std::string& timeline, const std::string& outlet, const vestra::Vec2& offset);
    void setCallFuncHandler(const std::string& name, std::function<void()> handler)
    {
        callFuncHandlers[name] = std::move(handler);
    }

    // --- Its place ----------------------------------------------------------------------------------------------------
    void setQsbiName(const std::string& name) { qsbiName = name; } // The name of the scene file.
    using ExitCallback = std::function<void(const std::string& file, QCoreLayer*)>;
    ExitCallback setCbOnExit(ExitCallback callback) { return std::exchange(cbOnExit, std::move(callback)); } // gives the old one
    void changeToOtherParent(vestra::Node* newParent); // Moves the layer without calling the exit callback.
    void SmartScaleHeightNode(vestra::Node* node, const vestra::Size& design); // to fill the screen along one axis
    void onExit() override;

    // --- For the scene reader -----------------------------------------------------------------------------------------
    virtual void setAnimManager(const quendo::KIVReader::AnimationManagers& managers); // Also sets those of nested layers.
    quendo::MenuItemHandler onResolveKIVQSMenuItemSelector(vestra::Ref*, const char*) override { return {}; }
    quendo::ControlHandler onResolveKIVQSControlSelector(vestra::Ref*, const char*) override { return {}; }
    quendo::CallFuncHandler onResolveKIVQSCallFuncSelector(vestra::Ref* target, const char* name) override;
    bool onAssignKIVMemberVariable(vestra::Ref* target, const char* name, vestra::Node* node) override;
    bool onAssignKIVCustomProperty(vestra::Ref* target, const char* name, const vestra::Value& value) override;
    void onNodeLoaded(vestra::Node*, quendo::NodeLoader*) override { }

private:
    vestra::Node* named(const char* name) const; // Logs a line and returns null if there is no such node.

    std::map<std::string, std::function<void()>> callFuncHandlers; // The functions that timelines call, by name.
    std::unordered_set<std::string> callFuncListeners; // the events that the layer listens to
    vestra::RefPtr<quendo::KIVAnimationManager> animManager;
    std::unordered_map<std::string, vestra::Weak<vestra::Node>> outlets;
    vestra::ValueMap customProperties;
    vestra::RefPtr<QCoreLayerDelegate> delegate;
    ExitCallback cbOnExit;
    std::string qsbiName;
};

using QCoreLayerLoader = quendo::LoaderOf<QCoreLayer, quendo::LayerLoader>;

// Loads the variant of a file that best fits the screen's shape. Returns null if no variant exists.
QCoreLayer* readLayer(const char* name, bool tall);

}
