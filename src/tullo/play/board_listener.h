// What the parts of a board report to whoever runs it, and what they ask of the world outside.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tullo/views/board_views.h"

namespace tullo {

enum class ActionType : int { NONE = 0, MOVE = 1, ADD_BOARD_ITEM = 2, SWAP = 3, FINISHING_MOVE = 4 };

class BoardListener {
public:
    virtual void onOneAction(ActionType type) = 0;
    virtual bool onBoardItemFinishing() = 0; // a move has filled a bottle in the model; answers whether that wins the level
    virtual void onHelpEnded() = 0; // after a video or an added bottle, which may not have led out of a dead end

    virtual void addStar(int count) = 0;
    virtual void collectStar(int count, vestra::Vec2 worldPos) = 0;

    virtual void tryShowVideoAD(int place, Done rewarded, Done failed, Done noVideo) = 0;
    virtual void showAddBottleWnd(Done confirmed) = 0;

protected:
    ~BoardListener() = default;
};

}
