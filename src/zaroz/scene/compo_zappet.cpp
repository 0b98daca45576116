/*
 * Loads scene files and puts a component on their roots, through which callers run a file's
 * functions, set its variables and hear its notifications. Both loaders go through load() and hand
 * each script manager to the component of its own root; they differ in who receives the
 * notifications. Script calls go through that manager and do nothing while there is none.
 * runFunc() and setCoderVar() report to onTimeBegin and onTimeEnd, as timed() does for a whole
 * load.
 */
#include "src/zaroz/scene/compo_zappet.h"

#include "src/quendo/loaders/node_loader_library.h"
#include "src/zaroz/node/node_animation.h"
#include "src/zaroz/tools/call_back_node.h"

namespace zaroz {

using kivutils::LoadedScene;
using vestra::RefPtr;

namespace {

LoadedScene load(const std::string& file, CompoZappet::Library* library)
{
    return kivutils::loadScene(file, { .library = library ? library : CompoZappet::registerNodeLoaderLibrary({}) });
}

}

// --- Loading ----------------------------------------------------------------------------------------------------------

CompoZappet::Library* CompoZappet::registerNodeLoaderLibrary(
    const std::vector<std::pair<std::string, quendo::NodeLoader*>>& loaders)
{
    // Built on the first call and kept from then on, so each call adds to the classes registered
    // before. load() passes an empty list just to get it.
    static const RefPtr<Library> library(Library::newDefaultNodeLoaderLibrary());
    for (const auto& [className, loader] : loaders)
        library->registerNodeLoader(className, loader);
    return library;
}

Node* CompoZappet::loadWithOneNotify(const std::string& file, Library* library)
{
    const LoadedScene scene = load(file, library);
    if (!scene.root)
        return nullptr;
    for (const auto& [root, manager] : scene.allScripts)
        GetOrCreateFrom(root)->setManager(manager);
    CompoZappet* component = GetOrCreateFrom(scene.root);
    component->setFile(file);
    component->host(scene, component);
    return scene.root;
}

Node* CompoZappet::loadWithSubNotify(const std::string& file, Library* library)
{
    const LoadedScene scene = load(file, library);
    if (!scene.root)
        return nullptr;
    // The root gets its component even when it has no entry in allScripts; script calls on it then
    // do nothing.
    GetOrCreateFrom(scene.root);
    for (const auto& [root, manager] : scene.allScripts) {
        CompoZappet* component = GetOrCreateFrom(root);
        component->setManager(manager);
        manager->setNotifyDevelopmentDelegate(component);
    }
    return scene.root;
}

Node* CompoZappet::timed(Node* (*load)(const std::string&, Library*), const std::string& file, Library* library)
{
    onTimeBegin();
    Node* root = load(file, library);
    onTimeEnd(GetOrCreateFrom(root));
    return root;
}

// --- Scripts ----------------------------------------------------------------------------------------------------------

std::string CompoZappet::runFunc(const std::string& name, const Flags& flags, const Texts& texts)
{
    if (!getManager())
        return {};
    const RefPtr<CompoZappet> stillHere(this); // the function may close the screen
    onTimeBegin();
    std::string run = runTressilWhitFunName(name, flags, texts);
    onTimeEnd(this);
    return run;
}

std::string CompoZappet::runFunc(Node* node, const std::string& name, const Flags& flags, const Texts& texts)
{
    // The run's id is dropped here. A node without a component gets one, whose missing manager
    // then ends the call at once.
    GetOrCreateFrom(node)->runFunc(name, flags, texts);
    return {};
}

void CompoZappet::setCoderVar(const std::string& name, const std::string& value)
{
    if (!getManager())
        return;
    onTimeBegin();
    setCoderDataVar(name, value);
    onTimeEnd(this);
}

void CompoZappet::setGlobalVar(const std::string& name, const std::string& value)
{
    if (getManager())
        setGlobalDataVar(name, value);
}

void CompoZappet::registerOnNotify(const OnNotify& callback)
{
    // An empty callback has to be passed on as empty. Wrapped in the lambda below it would count
    // as set, and the first notification would call an empty std::function, which throws.
    if (!callback)
        return ScriptHost::registerOnNotify({});
    ScriptHost::registerOnNotify([callback](const kivutils::ScriptCall& call) {
        callback(call.scripts, call.waiter, call.name, call.value, call.wait, call.node);
    });
}

// --- Timelines --------------------------------------------------------------------------------------------------------

void CompoZappet::runTimeline(const std::string& name, int track, bool loop) { playAni(getOwner(), name, track, loop); }

float CompoZappet::getTimelineDuration(const std::string& name) { return getAniTime(getOwner(), name); }

void CompoZappet::removeOwnerFromParent(const std::string& childName, Node* parent)
{
    const RefPtr<Node> child(parent->getChildByName(childName));
    if (!child)
        return;
    child->removeFromParent();
    // The empty function is there for its capture: it holds a reference to the child for about
    // 0.02 seconds. A function of that scene which led to this call can thus finish before the
    // scene is destroyed.
    addCallBack([child] {}, 0.02f);
}

}
