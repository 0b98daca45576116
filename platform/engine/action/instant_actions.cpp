/*
 * Creates the instant actions and carries out their effects in update(). ActionInstant::step()
 * calls that once per run; inside a Sequence or Spawn the composite calls it directly. Show, Hide
 * and RemoveSelf do nothing when their node is gone.
 */
#include "platform/engine/action/instant_actions.h"

#include "platform/engine/scene/node.h"

namespace vestra {

CallFunc* CallFunc::create(std::function<void()> function)
{
    auto* action = makeAction<CallFunc>();
    action->function = std::move(function);
    return action;
}

void CallFunc::update(float)
{
    if (function)
        function();
}

CallFuncN* CallFuncN::create(std::function<void(Node*)> function)
{
    auto* action = makeAction<CallFuncN>();
    action->function = std::move(function);
    return action;
}

void CallFuncN::update(float)
{
    // Passes on whatever getTarget() gives, so the function has to expect null.
    if (function)
        function(getTarget());
}

Show* Show::create() { return makeAction<Show>(); }

void Show::update(float)
{
    if (Node* node = getTarget())
        node->setVisible(true);
}

Hide* Hide::create() { return makeAction<Hide>(); }

void Hide::update(float)
{
    if (Node* node = getTarget())
        node->setVisible(false);
}

RemoveSelf* RemoveSelf::create(bool cleanup)
{
    auto* action = makeAction<RemoveSelf>();
    action->cleanup = cleanup;
    return action;
}

void RemoveSelf::update(float)
{
    // The pointer is not used after this call, which may release the node.
    if (Node* node = getTarget())
        node->removeFromParentAndCleanup(cleanup);
}

}
