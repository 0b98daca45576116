/*
 * Starts, steps and ends the scripts of one scene file. The scene reader fills in the nodes,
 * tables and embedded managers, then parseTreeMapAndStartUpdate() starts the timer and the message
 * listener. Function calls, clicks and messages are turned into a tree key by treeKey() and
 * started by runTressilTree(). New runs wait in newTrees and the ids of ended ones in endedTrees,
 * until update() has stepped the running trees and sorts both in.
 */
#include "src/quendo/script/zappet_kiv_manager.h"

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/behaviour/workspace.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/widget/control.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/kiv_tressil_tree.h"

using namespace vestra;

namespace quendo {

namespace {

constexpr float tick = 0.016f;
constexpr const char* messageEvent = "__rsm_zappetKivManager__event__sys";
constexpr const char* treeFolder = "Zappet_BT";

}

ZappetKivManager::ZappetKivManager() = default;

ZappetKivManager::~ZappetKivManager()
{
    stopAllTrees();
    if (Node* root = rootNode.get())
        root->unschedule(timerKey);
    // Null when parseTreeMapAndStartUpdate() was not called. Both the timer and the listener
    // capture a bare this, so they have to be gone before the manager is.
    if (messageListener)
        Director::getInstance()->getEventDispatcher()->removeEventListener(messageListener);
}

// --- For the game -----------------------------------------------------------------------------------------------------

std::string ZappetKivManager::runTressilWhitFunName(const std::string& name, const Flags& flags, const Texts& texts)
{
    const std::string key = treeKey("func", name);
    return key.empty() ? "" : runTressilTree(key, flags, texts);
}

void ZappetKivManager::setGlobalDataVar(const std::string& name, const std::string& value)
{
    BTManger::getInstance()->setGlobalDataVar(name, value);
}

void ZappetKivManager::setNotifyDevelopmentDelegate(NotifyDevelopmentDelegate* newDelegate)
{
    delegate = newDelegate ? newDelegate->weakHandle() : std::weak_ptr<NotifyDevelopmentDelegate>();
}

void ZappetKivManager::setNotifyDevelopmentDelegate4AllChildren(NotifyDevelopmentDelegate* newDelegate)
{
    setNotifyDevelopmentDelegate(newDelegate);
    // The map holds embedded files of any depth, so one pass reaches them without recursion.
    for (const auto& [path, embedded] : embeddedManagers)
        embedded->delegate = delegate;
}

void ZappetKivManager::stopAllTressilTree()
{
    const RefPtr<ZappetKivManager> stillHere = this;
    stopAllTrees();
    if (animationManager)
        animationManager->stopAllNodeAction();
    for (const auto& [path, embedded] : embeddedManagers)
        embedded->animationManager->stopAllNodeAction();
}

void ZappetKivManager::stopAllTrees()
{
    // Each map is emptied before its trees are stopped, so whatever stop() causes cannot disturb
    // the walk. newTrees comes second: a tree created while the running ones are being stopped
    // lands there and is stopped as well.
    for (Trees* trees : { &runningTrees, &newTrees }) {
        for (const auto& [id, tree] : std::exchange(*trees, {}))
            tree->stop();
    }
}

// --- Filled by the scene reader ---------------------------------------------------------------------------------------

void ZappetKivManager::onAssignKIVZappetKivManagerZappetName(const std::string& key, Node* node)
{
    nodesByKey[key] = node;
    // Clicks are heard on controls only. The handler keeps its own copy of the key, as it outlives
    // this call.
    if (auto* control = dynamic_cast<Control*>(node))
        control->addTarget(
            this, [this, key](Ref*, int) { onButtonClick(key); }, Control::TouchUpInside);
}

void ZappetKivManager::onAssignKIVZappetKivManagerZappetPath(const std::string& path, ZappetKivManager* embedded)
{
    embeddedManagers[path] = embedded;
}

void ZappetKivManager::parseTreeMapAndStartUpdate()
{
    // Lets scripts address the root of an embedded file by its path, like any other node. The
    // embedded managers must have their root nodes by now.
    for (const auto& [path, embedded] : embeddedManagers)
        nodesByKey[path] = embedded->getRootNode();

    // The root of a file may be the root of an embedded one too: each manager has a timer of its own.
    timerKey = format("__rsm_zappetSceneManger__sys%p", static_cast<void*>(this));
    rootNode->schedule([this](float dt) { update(dt); }, tick, timerKey);

    // Whoever dispatches this event must pass a ValueMap as messageSend() does, since the cast
    // does not check it.
    messageListener = CustomEventListener::create(
        messageEvent, [this](CustomEvent* event) { runTressilWhitMsg(*static_cast<ValueMap*>(event->getUserData())); });
    Director::getInstance()->getEventDispatcher()->addListener(messageListener, rootNode.get());
}

// --- What starts scripts by itself ------------------------------------------------------------------------------------

void ZappetKivManager::onButtonClick(std::string key)
{
    // The script may release this manager or change the list of outer files, so both are held
    // here. The key is a copy as well, because the handler that owns the original may go with its
    // button.
    const RefPtr<ZappetKivManager> stillHere = this;
    const std::vector<RootKivManger> tellThese = rootManagers;
    runTressilWhitButtonClick(key);
    for (const auto& [path, manager] : tellThese) {
        // A click on "buy" in the file at "shop::card" is looked up in the outer file as
        // "shop::card::buy".
        if (const RefPtr<ZappetKivManager> outer = manager.get())
            outer->runTressilWhitButtonClick(path + "::" + key);
    }
}

void ZappetKivManager::runTressilWhitButtonClick(const std::string& key)
{
    if (const std::string tree = treeKey("btn", key); !tree.empty())
        runTressilTree(tree);
}

void ZappetKivManager::messageSend(const std::string& key, const std::string& value)
{
    // Lives until the dispatch returns; a listener has to copy what it wants to keep.
    ValueMap data { { "messageKey", Value(key) }, { "messageValue", Value(value) } };
    Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(messageEvent, &data);
}

void ZappetKivManager::runTressilWhitMsg(const ValueMap& data)
{
    // The value reaches the script as a text parameter with this name.
    if (const std::string tree = treeKey("msg", data.at("messageKey").asString()); !tree.empty())
        runTressilTree(tree, {}, { { "消息参数", data.at("messageValue").asString() } });
}

// --- Runs -------------------------------------------------------------------------------------------------------------

std::string ZappetKivManager::treeKey(const std::string& type, const std::string& name) const
{
    const auto names = scriptTreeTable.find(type);
    if (names == scriptTreeTable.end())
        return {};
    const auto key = names->second.find(name);
    return key == names->second.end() ? "" : key->second;
}

std::string ZappetKivManager::runTressilTree(const std::string& key, const Flags& flags, const Texts& texts)
{
    const RefPtr<Tree> tree = createTressilTree(key, flags, texts);
    if (!tree)
        return {};
    const std::string id = tree->getTreeId();
    // The first step runs now and not at the next tick. A tree that ends within it is already in
    // newTrees, and update() removes it later.
    tree->runTressilTree();
    return id;
}

RefPtr<kiv::KivTressilTree> ZappetKivManager::createTressilTree(const std::string& key, const Flags& flags, const Texts& texts)
{
    // With a counter at 6, the key "open" gives "open::7". The counter also rises for runs that
    // fail, so ids are not used twice.
    const std::string id = key + "::" + std::to_string(++treeCounter);
    if (Tree::depth() >= Tree::deepest) {
        os::log(os::LogError, "script", id + " is not run: scripts call each other without end");
        return nullptr;
    }
    // treePath() puts the folder in front where it is needed, so the library must not add one.
    tressil::workspace::setTreeFolder("");
    tressil::workspace::setFileFormat(tressil::workspace::Xml);
    const auto tree = RefPtr<Tree>::adopt(dynamic_cast<Tree*>(tressil::createAgent(Tree::hierarchyInfo.className)));
    const std::string& path = treePath(key);
    if (!tree || !tree->loadTree(path))
        return nullptr;
    tree->setCurrentTree(path);
    tree->prepare(this, id, flags, texts);
    // Entered after loading and preparing, so update() does not meet a tree that has no file.
    newTrees[id] = tree;
    return tree;
}

// A file beside the others comes before one in the folder. Trees are read once in a run, so they are searched for once too.
const std::string& ZappetKivManager::treePath(const std::string& key)
{
    struct TreePaths : std::unordered_map<std::string, std::string> { };
    // One table serves all managers. The reference stays valid when later keys are added, since an
    // unordered_map does not move its elements.
    std::string& path = (*os::singleton<TreePaths>())[key];
    // For "open" this gives "open" if "open.xml" exists, and "Zappet_BT/open" otherwise. The
    // ending serves the check and is not part of the path.
    if (path.empty())
        path = FileUtils::getInstance()->isFileExist(key + ".xml") ? key : std::string(treeFolder) + "/" + key;
    return path;
}

void ZappetKivManager::update(float)
{
    const RefPtr<ZappetKivManager> stillHere = this;
    // The steps may empty or change runningTrees, so a retained copy is walked.
    RefVector<Tree> trees;
    for (const auto& [id, tree] : runningTrees)
        trees.push_back(tree);
    for (const RefPtr<Tree>& tree : trees)
        tree->update();

    // Merging has to come before erasing: the id of a tree that began and ended since the last
    // tick is in endedTrees while the tree is still in newTrees. Erasing first would use up the id
    // and leave the tree among the running ones.
    runningTrees.merge(newTrees);
    newTrees.clear();
    for (const std::string& id : std::exchange(endedTrees, {}))
        runningTrees.erase(id);
}

Ended ZappetKivManager::runAtEnd(const std::string& key, std::function<void()> giveUp)
{
    const auto waiter = makeRef<AsyncWaiter>(std::move(giveUp));
    asyncWaiters.push_back(waiter);
    // The callback holds weak handles, so it keeps neither the manager nor the waiter alive. The
    // waiter is owned by asyncWaiters: if the manager goes first, unfinished work is given up, and
    // a late call does nothing. The tree runs on success only.
    return [self = Weak(this), waiter = Weak(waiter), key](Status status) {
        const RefPtr<ZappetKivManager> manager = self.get();
        const RefPtr<AsyncWaiter> ended = waiter.get();
        if (!manager || !ended)
            return;
        ended->end(status);
        std::erase(manager->asyncWaiters, ended);
        if (status == tressil::Success)
            manager->runTressilTree(key);
    };
}

void ZappetKivManager::playTimeLine(const std::string& id) { playOneTimeLine(id, getAnimIndex()); }

void ZappetKivManager::playOneTimeLine(const std::string& id, int tag)
{
    if (const auto number = timelineNumber(id))
        animationManager->runAnimationsWithTag(*number, tag);
}

void ZappetKivManager::setTreeObserver(kiv::KivTressilTreeObserver* newObserver)
{
    // A bare pointer, so the observer must be replaced or set to null here before it is destroyed.
    observer = newObserver;
    for (const auto& [path, embedded] : embeddedManagers)
        embedded->observer = newObserver;
}

// --- For script steps -------------------------------------------------------------------------------------------------

Node* ZappetKivManager::getNodeByKey(const std::string& key, ZappetErrorInfo& error) const
{
    const auto found = nodesByKey.find(key);
    if (found != nodesByKey.end())
        return found->second.get();
    error = { ZappetErrorInfo::NotFound, format("没找到【%s】中的【%s】节点", getZappetId().c_str(), key.c_str()) };
    return nullptr;
}

ZappetKivManager* ZappetKivManager::getZappetKivManagerByPath(const std::string& path, ZappetErrorInfo& error) const
{
    // The path is looked up whole and not walked step by step: "shop::card" is a single key.
    const auto found = embeddedManagers.find(path);
    if (found != embeddedManagers.end())
        return found->second;
    error = { ZappetErrorInfo::NotFound, format("找不到这个路径[%s]对应的kiv文件", path.c_str()) };
    return nullptr;
}

}
