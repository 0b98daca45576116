// The bottles of a board, by their ids.
#pragma once

#include "src/tullo/play/board_item_controller.h"
#include "src/tullo/play/board_listener.h"

namespace tullo {

class SortController {
public:
    SortController(const BoardItems& items, BoardListener& listener);
    void initView(IGameView* gameView);
    IBoardItemsView* getView() const { return view.get(); }

    const BoardItemControllers& getBoardItemControllers() const { return controllers; }
    BoardItemController* getController(int id) const; // both return null when there is none
    BoardItemController* getController(BoardItemModelType type) const; // the first of its kind

    // A bottle comes into play: a new one, or a backup bottle that had no view.
    BoardItemController* addBoardItem(BoardItemModel* model, IGameView* gameView);
    void addBoardItem(int id, IGameView* gameView);

    void swap(int id, Done done);
    bool canUnlock(int id) const;
    void unlock(int id);
    void modifyNumber(int id, int change, Done done);

private:
    BoardItemController* find(int id) const; // logs when there is none

    BoardListener& listener;
    BoardItemControllers controllers; // in the order of the model
    vestra::Weak<IBoardItemsView> view;
};

}
