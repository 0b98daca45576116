// Steps the actions of all nodes once a frame, in the order in which they were run.
#pragma once

#include "platform/engine/action/action.h"

#include <memory>

namespace vestra {

class ActionManager {
public:
    ActionManager();
    ~ActionManager();

    void addAction(Action* action, Node* target, bool paused);
    void removeAction(Action* action);
    void removeActionByTag(int tag, Node* target); // the first one
    void removeAllActionsFromTarget(Node* target);

    Action* getActionByTag(int tag, Node* target) const;
    RefVector<Action> getActions(Node* target) const;
    RefVector<Action> getActions(Node* target, int tag) const;

    void pauseTarget(Node* target);
    void resumeTarget(Node* target);

    void update(float dt);

private:
    struct Running;
    std::unique_ptr<Running> running;
};

}
