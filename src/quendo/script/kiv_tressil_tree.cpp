/*
 * Drives one run of a script. After prepare, runTressilTree takes the first step and each update
 * another, until execute returns something other than Running; then the observer, the manager and
 * the ended callback are told, in that order. Steps that take time go through begin, which may
 * leave a waiter that the tree polls with getWaitableState.
 */
#include "src/quendo/script/kiv_tressil_tree.h"

#include "platform/base/json.h"
#include "src/quendo/script/scene_notes.h"

using vestra::makeRef;
using vestra::RefPtr;
using vestra::Weak;

namespace kiv {

namespace {

// Shared by all runs: it rises when a step of one run updates another before returning, which is
// the nesting that depth reports.
int updatesOnTheirWay = 0;

struct CountedUpdate {
    CountedUpdate() { updatesOnTheirWay++; }
    ~CountedUpdate() { updatesOnTheirWay--; }
};

}

const tressil::HierarchyInfo KivTressilTree::hierarchyInfo { "kiv::KivTressilTree", &Agent::hierarchyInfo };

int KivTressilTree::depth() { return updatesOnTheirWay; }

// --- Running ----------------------------------------------------------------------------------------------------------

void KivTressilTree::prepare(ZappetKivManager* newManager, Text id, const Flags& flags, const Texts& texts)
{
    manager = newManager;
    treeId = std::move(id);
    parameterFlags = flags;
    parameterTexts = texts;
}

void KivTressilTree::runTressilTree()
{
    if (auto* observer = manager->getTreeObserver())
        observer->onTreeStart(treeId);
    running = true;
    update();
}

void KivTressilTree::update()
{
    // A step may release this run or its manager, so both are held until the function returns.
    const RefPtr<KivTressilTree> stillHere = this;
    const RefPtr<ZappetKivManager> owner = manager.get();
    if (!running || !owner)
        return;
    const CountedUpdate counted;
    const Status status = execute();
    // A step that called stop has cleared the flag, and such a run ends without any report.
    if (status == tressil::Running || !running)
        return;

    running = false;
    if (auto* observer = owner->getTreeObserver())
        observer->onTreeEnd(treeId, status, {});
    owner->onTreeRunEnd(treeId);
    // The callback is taken out before it is called, so it runs once and may itself set a new one.
    if (auto tell = std::exchange(ended, {}))
        tell();
}

// A waiter can finish while the step that created it is still executing. Until the tree has
// polled, an update from here would enter execute a second time, so it is left out; the coming
// poll finds the result anyway.
void KivTressilTree::updateBySubTree()
{
    if (hasAsked)
        update();
}

void KivTressilTree::stop()
{
    running = false;
    resetCurrentTree();
    waiter = nullptr;
}

// --- Steps ------------------------------------------------------------------------------------------------------------

void KivTressilTree::onTreeStepStart(const Text& blockId)
{
    if (auto* observer = manager->getTreeObserver())
        observer->onTreeStepStart(treeId, blockId);
}

void KivTressilTree::processError(const Text& blockId, const ZappetErrorInfo& error)
{
    if (error.type == ZappetErrorInfo::None)
        return;
    // Errors without a block, such as those of questions, are reported under the tree's id.
    quendo::sceneFaults().emit((blockId.empty() ? treeId : blockId) + ": " + error.description);
    auto* observer = manager ? manager->getTreeObserver() : nullptr;
    if (!observer)
        return;
    const json11::Json report(json11::Json::object {
        { "treeName", treeId }, { "blockId", blockId }, { "errorType", error.type }, { "errorDes", error.description } });
    observer->onTreeError(report.dump());
}

ZappetKivManager* KivTressilTree::managerOf(const File& file, ZappetErrorInfo& error)
{
    return file ? manager->getZappetKivManagerByPath(*file, error) : manager.get();
}

// --- Steps that take time ---------------------------------------------------------------------------------------------

void KivTressilTree::waitFor(quendo::WaitableStateBase* newWaiter)
{
    hasAsked = false;
    waiter = newWaiter;
}

// Passes start the function to call at the end. A callback tree takes precedence over waiting, and
// in the plain form the end is ignored.
void KivTressilTree::begin(const Form& form, const std::function<void(const Ended&)>& start, std::function<void()> giveUp)
{
    if (form.callbackTree) {
        start(manager->runAtEnd(*form.callbackTree, std::move(giveUp)));
    } else if (form.waits) {
        const auto newWaiter = makeRef<quendo::WaitableStateBase>(this, std::move(giveUp));
        // Installed before start, so that an action that ends at once already finds its waiter in
        // place.
        waitFor(newWaiter);
        // Held weakly: an end that arrives after the waiter is gone does nothing.
        start([weak = Weak(newWaiter)](Status status) {
            if (const RefPtr<quendo::WaitableStateBase> live = weak.get())
                live->end(status);
        });
    } else {
        start([](Status) {});
    }
}

// Without anything to wait for the script goes on.
Status KivTressilTree::getWaitableState()
{
    const RefPtr<quendo::WaitableStateBase> current = waiter;
    const Status state = current ? current->getRunningState() : tressil::Success;
    hasAsked = true;
    // Only success drops the waiter; with any other state it stays and is asked again at the next
    // poll.
    if (state == tressil::Success)
        waiter = nullptr;
    return state;
}

Status KivTressilTree::getTreeState()
{
    onTreeStepStart("");
    return getWaitableState();
}

}
