/*
 * Loads scene files whose root may be a QuendoLoader layer. Every way in passes through load(),
 * which makes that class known to the library first. The Zappet variants also make the layer the
 * host of the file's scripts, so that their notifications arrive here and go on to the public
 * callbacks. Named nodes are collected while the file is read.
 */
#include "src/zaroz/scene/quendo_loader.h"

#include "src/zaroz/node/node_animation.h"

using quendo::KIVAnimationManager;
using quendo::NodeLoaderLibrary;
using vestra::Node;

namespace {

kivutils::LoadedScene load(const std::string& file, NodeLoaderLibrary* library)
{
    // The library must not be null. It is the caller's own and still knows the class after the
    // load.
    library->registerNodeLoader("QuendoLoader", vestra::makeRef<QuendoLoaderLoader>());
    return kivutils::loadScene(file, { .library = library });
}

}

Node* QuendoLoader::Layer(const std::string& file)
{
    return LayerWithLib(file, NodeLoaderLibrary::newDefaultNodeLoaderLibrary());
}

Node* QuendoLoader::LayerWithLib(const std::string& file, NodeLoaderLibrary* library) { return load(file, library).root; }

Node* QuendoLoader::ZappetLayer(const std::string& file)
{
    return ZappetLayerWithLib(file, NodeLoaderLibrary::newDefaultNodeLoaderLibrary());
}

Node* QuendoLoader::ZappetLayerWithLib(const std::string& file, NodeLoaderLibrary* library)
{
    const kivutils::LoadedScene scene = load(file, library);
    // Another kind of root is returned as it is, with no host set here for its scripts.
    if (auto* layer = dynamic_cast<QuendoLoader*>(scene.root.get())) {
        layer->host(scene, layer);
        layer->subManagers = scene.allScripts;
    }
    return scene.root;
}

float QuendoLoader::playAnim(const std::string& name)
{
    if (const vestra::RefPtr<KIVAnimationManager> timelines = KIVAnimationManager::fromNode(this))
        timelines->runAnimationsForSequenceNamed(name);
    return getAnimTime(name);
}

float QuendoLoader::getAnimTime(const std::string& name) const
{
    const auto* timelines = dynamic_cast<KIVAnimationManager*>(getUserObject());
    return timelines ? timelines->getSequenceDuration(name) : 0;
}

quendo::ZappetKivManager* QuendoLoader::getSubZappetManagerByNode(Node* root) const
{
    const auto found = subManagers.find(root);
    return found == subManagers.end() ? nullptr : found->second.get();
}

bool QuendoLoader::onAssignKIVMemberVariable(vestra::Ref* target, const char* name, Node* node)
{
    // Names for another target, the layer itself and empty names are refused. A name that occurs
    // twice is kept twice, and the getters give the first.
    if (target != this || node == this || !*name)
        return false;
    outlets.add(name, node);
    return true;
}

void QuendoLoader::onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter,
    std::string name, std::string arg, bool wait, Node* node)
{
    // The copy keeps the function alive while it runs, even if it replaces notifyCallback.
    if (const auto callback = notifyCallback)
        callback(manager, waiter, std::move(name), std::move(arg), wait, node);
}

void QuendoLoader::onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data)
{
    if (const auto callback = variableCallback)
        callback(data);
}
