/*
 * Keeps the state of work that scripts wait for, and repeats a tree turn by turn. An end is
 * recorded once and then steps the father tree, if it still exists. In a loop, the body tree
 * reports its end by calling run() again, and getRunningState() starts a turn that is due.
 */
#include "src/quendo/script/waiters.h"

#include "src/quendo/script/kiv_tressil_tree.h"
#include "src/quendo/script/zappet_kiv_manager.h"

using kiv::KivTressilTree;
using vestra::RefPtr;
using vestra::Weak;

namespace quendo {

AsyncWaiter::~AsyncWaiter()
{
    if (runningState == tressil::Running && giveUp)
        giveUp();
}

WaitableStateBase::WaitableStateBase(KivTressilTree* father, std::function<void()> giveUp)
    : AsyncWaiter(std::move(giveUp))
    , father(father)
{
}

void WaitableStateBase::end(Status status)
{
    if (runningState != tressil::Running)
        return;
    // Set before the father is stepped, because the father asks for this state.
    runningState = status;
    if (RefPtr<KivTressilTree> tree = father.get())
        tree->updateBySubTree();
}

LoopWaiter::LoopWaiter(KivTressilTree* father, std::string treeKey)
    : WaitableStateBase(father)
    , treeKey(std::move(treeKey))
    , flags(father->functionFlags())
    , texts(father->functionTexts())
{
}

// A turn that ends within its first step calls this function again while the loop below is still running.
void LoopWaiter::run()
{
    bodyEnded = true;
    if (turning)
        return;
    // A body may drop the last reference to this loop, so one is held until the flags are written.
    const RefPtr<LoopWaiter> stillHere = this;
    turning = true;
    // When bodies end at once, this stops after 1000 turns with bodyEnded still true, and the next
    // getRunningState() goes on from there.
    for (int turn = 0; turn < turnsAtOnce && bodyEnded && runningState == tressil::Running; turn++) {
        bodyEnded = false;
        if (!startBody())
            onFailureEnd();
    }
    turning = false;
}

bool LoopWaiter::startBody()
{
    loopCount++;
    ZappetKivManager* manager = father ? father->getManager() : nullptr;
    const RefPtr<KivTressilTree> body = manager ? manager->createTressilTree(treeKey, flags, texts) : nullptr;
    if (!body)
        return false;
    body->setLoop(this);
    body->whenEnded([self = Weak<LoopWaiter>(this)] {
        if (self)
            self->run();
    });
    body->runTressilTree();
    return true;
}

void LoopWaiter::onLoopEnd() { onSuccessEnd(); }

Status LoopWaiter::getRunningState()
{
    if (bodyEnded && runningState == tressil::Running)
        run();
    return runningState;
}

}
