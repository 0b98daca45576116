// The scripts of one loaded scene file.
//
// Scripts are trees, found by type and name. Each run of one is a KivTressilTree of its own, which is stepped every 0.016
// seconds as long as the file's root is on stage. Scripts reach the nodes of the file by key, and those of the files
// embedded in it by path: the keys on the way down, joined with "::".
//
// The scripts run as long as the manager is retained. A step may do anything to the manager, even release it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/quendo/script/notify_development.h"
#include "src/quendo/script/scene_variables.h"
#include "src/quendo/script/waiters.h"
#include "src/quendo/timeline/animation_manager.h"

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace kiv {
class KivTressilTree;
class KivTressilTreeObserver;
}

namespace vestra {
class Control;
}

namespace quendo {

class ZappetKivManager;

// A file that embeds this one, with the path from there to here. The file itself is listed too, with an empty path.
struct RootKivManger {
    std::string path;
    Weak<ZappetKivManager> manager;
};

class ZappetKivManager : public Ref, public SceneVariables {
public:
    using Tree = kiv::KivTressilTree;
    using TreeIndex = std::map<std::string, std::map<std::string, std::string>>; // "func", "btn", "msg" -> name -> tree key
    using ParameterNames
        = std::map<std::string, std::map<std::string, std::vector<std::string>>>; // function -> "boolKeys", "stringKeys"

    ZappetKivManager();
    ~ZappetKivManager() override;

    // --- For the game -------------------------------------------------------------------------------------------------
    // Starts a function and runs its first step at once. Returns the id of the run, or "" when there is no such function.
    virtual std::string runTressilWhitFunName(const std::string& name, const Flags& flags = {}, const Texts& texts = {});
    bool hasFunction(const std::string& name) const { return !treeKey("func", name).empty(); }
    void setGlobalDataVar(const std::string& name, const std::string& value); // for all scripts of the game
    void setNotifyDevelopmentDelegate(NotifyDevelopmentDelegate* newDelegate); // The delegate is not retained, and may be null.
    // Sets the delegate of this file and of all embedded ones.
    void setNotifyDevelopmentDelegate4AllChildren(NotifyDevelopmentDelegate* newDelegate);
    void stopAllTressilTree(); // Also stops the timelines, including those of embedded files.

    // --- Filled by the scene reader -----------------------------------------------------------------------------------
    TreeIndex scriptTreeTable;
    ParameterNames scriptParamTable;
    std::vector<RootKivManger> rootManagers;
    void setKIVAnimationManager(KIVAnimationManager* newManager) { animationManager = newManager; }
    KIVAnimationManager* getKIVAnimationManager() const { return animationManager; }
    void setRootNode(Node* node) { rootNode = node; }
    Node* getRootNode() const { return rootNode.get(); }
    void onAssignKIVZappetKivManagerZappetName(const std::string& key, Node* node);
    void onAssignKIVZappetKivManagerZappetPath(const std::string& path, ZappetKivManager* embedded);
    void parseTreeMapAndStartUpdate(); // Call this when the whole tree of nodes has been built.

    // --- What starts scripts by itself --------------------------------------------------------------------------------
    void onButtonClick(std::string key); // also tells the files around this one
    void runTressilWhitButtonClick(const std::string& key);
    void messageSend(const std::string& key, const std::string& value); // to all files on stage, this one too
    void runTressilWhitMsg(const vestra::ValueMap& data);

    // --- Runs ---------------------------------------------------------------------------------------------------------
    std::string runTressilTree(const std::string& key, const Flags& flags = {}, const Texts& texts = {});
    RefPtr<Tree> createTressilTree(const std::string& key, const Flags& flags, const Texts& texts); // null without a file
    void update(float);
    void onTreeRunEnd(const std::string& id) { endedTrees.push_back(id); }
    template <typename Call> bool callDelegate(Call call); // false when nobody listens
    // Makes the callback that runs a tree when background work ends.
    Ended runAtEnd(const std::string& key, std::function<void()> giveUp);
    void setTreeObserver(kiv::KivTressilTreeObserver* newObserver); // for embedded files too; not kept
    kiv::KivTressilTreeObserver* getTreeObserver() const { return observer; }

    void playTimeLine(const std::string& id); // The id is a number as text; any other text is ignored.
    void playOneTimeLine(const std::string& id, int tag); // Its listeners hear this tag.
    int getAnimIndex() { return ++timelineTag; } // a tag that playTimeLine will not use

    // --- For script steps: null when there is none, with the reason in the record -------------------------------------
    Node* getNodeByKey(const std::string& key, ZappetErrorInfo& error) const;
    ZappetKivManager* getZappetKivManagerByPath(const std::string& path, ZappetErrorInfo& error) const;

private:
    using Trees = std::map<std::string, RefPtr<Tree>>; // by the run's id

    std::string treeKey(const std::string& type, const std::string& name) const; // "" when there is none
    const std::string& treePath(const std::string& key); // of its file
    void stopAllTrees();

    std::map<std::string, Weak<Node>> nodesByKey;
    std::unordered_map<std::string, RefPtr<ZappetKivManager>> embeddedManagers; // at any depth, by path
    RefPtr<KIVAnimationManager> animationManager;
    Weak<Node> rootNode;
    std::string timerKey;
    RefPtr<vestra::CustomEventListener> messageListener;

    Trees runningTrees, newTrees; // New trees join the running ones at the next tick.
    std::vector<std::string> endedTrees; // Their ids wait here until the next tick removes them.
    int treeCounter = 0, timelineTag = 0;

    vestra::RefVector<AsyncWaiter> asyncWaiters;
    std::weak_ptr<NotifyDevelopmentDelegate> delegate;
    kiv::KivTressilTreeObserver* observer = nullptr;
};

template <typename Call> bool ZappetKivManager::callDelegate(Call call)
{
    const auto receiver = delegate.lock();
    if (!receiver)
        return false;
    const RefPtr<Ref> stillHere = dynamic_cast<Ref*>(receiver.get()); // The delegate may destroy itself during the call.
    call(*receiver);
    return true;
}

}
