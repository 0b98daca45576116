/*
 * Keeps a controller for each board item model it is given and finds it again by a linear search
 * over the ids. Construction needs only the models; views come with initView() or when a bottle is
 * added later. Calls that act on an id go through find(), and with an unknown id they change
 * nothing and report nothing to the listener.
 */
#include "src/tullo/play/sort_controller.h"

#include "src/tullo/assert.h"

#include <algorithm>

namespace tullo {

SortController::SortController(const BoardItems& items, BoardListener& listener) : listener(listener)
{
    for (BoardItemModel* item : items)
        controllers.push_back(vestra::makeRef<BoardItemController>(item));
}

void SortController::initView(IGameView* gameView)
{
    view = gameView->createBoardItemsView();
    for (BoardItemController* controller : controllers) {
        controller->initView(gameView);
        // A bottle without a view stays in the list and can get one later through
        // addBoardItem(id).
        if (controller->getView())
            view->addChild(controller->getView());
    }
}

BoardItemController* SortController::getController(int id) const
{
    auto found = std::find_if(controllers.begin(), controllers.end(), [&](auto& item) { return item->getId() == id; });
    return found == controllers.end() ? nullptr : found->get();
}

BoardItemController* SortController::getController(BoardItemModelType type) const
{
    auto found
        = std::find_if(controllers.begin(), controllers.end(), [&](auto& item) { return item->getModel()->getType() == type; });
    return found == controllers.end() ? nullptr : found->get();
}

BoardItemController* SortController::addBoardItem(BoardItemModel* model, IGameView* gameView)
{
    // Reported before the new controller is in the list, whereas the overload by id reports after
    // the view has been added.
    listener.onOneAction(ActionType::ADD_BOARD_ITEM);
    controllers.push_back(vestra::makeRef<BoardItemController>(model));
    BoardItemController* added = controllers.back();
    added->initView(gameView);
    // Before initView() there is no parent view, so the bottle is only listed.
    if (view && added->getView()) {
        view->addChild(added->getView());
        added->getView()->initUI();
    }
    return added;
}

void SortController::addBoardItem(int id, IGameView* gameView)
{
    BoardItemController* controller = find(id);
    if (!controller)
        return;
    // The controller is already listed, so it only gets its view here and is not appended a second
    // time.
    controller->initView(gameView);
    if (view && controller->getView())
        view->addView(controller);
    listener.onOneAction(ActionType::ADD_BOARD_ITEM);
}

void SortController::swap(int id, Done done)
{
    if (BoardItemController* controller = find(id)) {
        controller->shuttleItems(std::move(done));
        // Reported once the shuttle has been started; its end is told through `done`.
        listener.onOneAction(ActionType::SWAP);
    }
}

bool SortController::canUnlock(int id) const
{
    const BoardItemController* controller = find(id);
    return controller && controller->canUnlock();
}

void SortController::unlock(int id)
{
    if (BoardItemController* controller = find(id))
        controller->unlock();
}

void SortController::modifyNumber(int id, int change, Done done)
{
    if (BoardItemController* controller = find(id))
        controller->modifyNumber(change, std::move(done));
}

BoardItemController* SortController::find(int id) const
{
    BoardItemController* controller = getController(id);
    // The null still goes back to the caller after this check, which is why callers test the
    // result.
    tlo_assert(controller, "invalid boardItemId");
    return controller;
}

}
