// Script steps that call other scripts and the game.

#include "src/quendo/script/kiv_tressil_tree.h"

using vestra::makeRef;
using vestra::RefPtr;

namespace kiv {

// --- Other scripts ----------------------------------------------------------------------------------------------------

void KivTressilTree::customFunc(const Text& blockId, const File& file, const Text& treeKey)
{
    onTreeStepStart(blockId);
    ZappetErrorInfo error;
    // Reported at once under this block. The step still goes on to begin(), where a null target
    // ends it as a failure.
    ZappetKivManager* target = managerOf(file, error);
    processError(blockId, error);
    begin(waiting(), [&](const Ended& done) {
        // The called script gets this script's funLocalFlags and funLocalTexts. The RefPtr holds
        // it at least until runTressilTree() has returned.
        const RefPtr<KivTressilTree> tree = target ? target->createTressilTree(treeKey, funLocalFlags, funLocalTexts) : nullptr;
        if (!tree) {
            done(tressil::Failure);
            return;
        }
        // Registered before the run, so that a script that ends inside runTressilTree() is noticed
        // as well.
        tree->whenEnded([done] { done(tressil::Success); }); // however it has ended
        tree->runTressilTree();
    });
}

void KivTressilTree::startLoop(const Text& treeKey)
{
    onTreeStepStart(treeKey);
    const auto newLoop = makeRef<quendo::LoopWaiter>(this, treeKey);
    // The wait is set before the first round, so that a loop that ends inside run() finds the
    // script already waiting on it.
    waitFor(newLoop);
    newLoop->run();
}

void KivTressilTree::onLoopEnd()
{
    // Holds the waiter during the call, because ending the loop may release the last other
    // reference to it.
    if (const RefPtr<quendo::LoopWaiter> own = loop.get())
        own->onLoopEnd();
}

float KivTressilTree::getLoopTimes() { return loop ? static_cast<float>(loop->getLoopTimes()) : 0; }

void KivTressilTree::messageSend(const Text& blockId, const Text& message, const Text& valueVar)
{
    // The message is sent as given, while valueVar is the name of a local variable whose text is
    // sent.
    step(blockId, [&](auto&) { manager->messageSend(message, getLocalTreeString(valueVar)); });
}

// --- The game ---------------------------------------------------------------------------------------------------------

void KivTressilTree::notify(
    const Text& blockId, const Text& nameVar, const Text* parameterVar, const File& file, const Text* key, bool wait)
{
    // The notifying steps below all end up here. nameVar and parameterVar are names of local
    // variables, but the key is taken literally. Without a parameterVar the delegate gets an empty
    // text, and without a key a null node.
    step(blockId, [&](auto& error) {
        const Text name = getLocalTreeString(nameVar);
        const Text parameter = parameterVar ? getLocalTreeString(*parameterVar) : "";
        // When the node is not found, the delegate is still called, with null.
        Node* node = key ? find(file, *key, error) : nullptr;
        const auto answer = makeRef<quendo::NotifyDevelopmentWaiter>(this);
        // Must come before the delegate is called, as it may answer from inside that call. The
        // waiter is set for both kinds of step; `wait` itself is only handed on to the delegate.
        waitFor(answer);
        manager->callDelegate([&](quendo::NotifyDevelopmentDelegate& delegate) {
            delegate.onNotifyDevelopment(manager.get(), answer, name, parameter, wait, node);
        });
    });
}

void KivTressilTree::notifyDevelopment(const Text& blockId, const Text& nameVar)
{
    notify(blockId, nameVar, nullptr, {}, nullptr, false);
}

void KivTressilTree::notifyDevelopmentWait(const Text& blockId, const Text& nameVar)
{
    notify(blockId, nameVar, nullptr, {}, nullptr, true);
}

void KivTressilTree::notifyDevelopmentWithParam(const Text& blockId, const Text& nameVar, const Text& parameterVar)
{
    notify(blockId, nameVar, &parameterVar, {}, nullptr, false);
}

void KivTressilTree::notifyDevelopmentWithParamWait(const Text& blockId, const Text& nameVar, const Text& parameterVar)
{
    notify(blockId, nameVar, &parameterVar, {}, nullptr, true);
}

void KivTressilTree::notifyDevelopmentWithParamAndNode(
    const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& key)
{
    // The empty file stands for the script's own, so the key is looked up there.
    notify(blockId, nameVar, &parameterVar, {}, &key, false);
}

void KivTressilTree::notifyDevelopmentWithParamAndNodeWait(
    const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& key)
{
    notify(blockId, nameVar, &parameterVar, {}, &key, true);
}

void KivTressilTree::notifyDevelopmentWithParamAndSubkivNode(
    const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& path, const Text& key)
{
    // Only the node comes from the file at the path. The name and the parameter are still read
    // from this script's local variables.
    notify(blockId, nameVar, &parameterVar, path, &key, false);
}

void KivTressilTree::notifyDevelopmentWithParamAndSubkivNodeWait(
    const Text& blockId, const Text& nameVar, const Text& parameterVar, const Text& path, const Text& key)
{
    notify(blockId, nameVar, &parameterVar, path, &key, true);
}

}
