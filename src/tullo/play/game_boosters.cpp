// The boosters of a running level: undo, swap, add a bottle.
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/rules/level_generator.h"

#include <algorithm>

namespace tullo {

// Refuses a boost while input is locked or moves are running. For a swap, true means only that it
// has started; `result` then tells how it ended.
bool GameController::useBoostInGame(ButtonClickEvent boost, Result result, Done finished)
{
    // An empty callback is replaced, so the handlers below can call it without a check.
    if (!result)
        result = [](bool) {};
    if (guideDelegate)
        guideDelegate->cancelTips();
    if (!itemPickManager || !GameInputManager::getInstance().canInput() || itemPickManager->hasActions()) {
        result(false);
        return false;
    }
    switch (boost) {
    case ButtonClickEvent::UNDO: return _onUndo(result);
    case ButtonClickEvent::SWAP: return _onSwap(result, finished);
    case ButtonClickEvent::ADD_BOTTLE: return _onAddBoardItem(result);
    default: return false;
    }
}

bool GameController::_onUndo(const Result& result)
{
    const bool possible = transactionManager->canUndo();
    if (possible)
        itemPickManager->stopAllActions(true);
    // Read before the undo, because afterwards this move is no longer the last one. onUndone()
    // needs its source.
    const ItemMoveData move = transactionManager->getLastMove();
    GameUndoListener undoer(*sortController, spareAreaController.get(), *itemPickManager, *this);
    const bool undone = possible && transactionManager->handleUndo(undoer);
    if (undone)
        onUndone(move);
    else if (possible)
        judgeBoard(Judge::Depth::anyMove); // The stopped moves would have ended in this call.
    result(undone);
    return undone;
}

void GameController::onUndone(const ItemMoveData& move)
{
    // Hidden units that the move had uncovered may match the ones that came back.
    BoardItemController* source = sortController->getController(move.fromId);
    // No pour will finish this bottle, so it has to be done here. The source is null if fromId
    // belongs to no bottle.
    if (source && source->isFinished())
        finishByItself(source);
    if (!isTutorialLevel()) {
        delegate->setPropLocked(ButtonClickEvent::UNDO, !transactionManager->canUndo());
        // Makes the next move count as new in onOneAction(), which skips a MOVE that follows a
        // MOVE.
        lastActionType = ActionType::NONE;
    }
}

void GameController::finishByItself(BoardItemController* bottle)
{
    const int actionId = actions->createId();
    // An open action keeps judgeBoard() from giving a verdict until this bottle is through.
    actions->open(actionId, true);
    transactionManager->addTransaction(actionId, bottle, ButtonClickEvent::NONE, true);
    bottle->getView()->onFinished(true);
    finishWithoutPour(bottle, actionId);
}

void GameController::finishWithoutPour(BoardItemController* bottle, int actionId)
{
    // This mark also keeps findBottleWithoutBag() from choosing the same bottle again at the next
    // judging.
    bottle->setCanBePacked(true);
    collectStar(1, bottle->getView()->getStarStartWorldPos());
    transactionManager->onBoardItemFinished(bottle, actionId);
}

bool GameController::_onSwap(const Result& result, const Done& finished)
{
    if (!swapManager->hasSwappableBoardItem()) {
        result(false);
        return false;
    }
    itemPickManager->stopAllActions(true);
    // Shared by both callbacks: onSwapped creates the id, and onEnded needs it later to close the
    // same action.
    const auto actionId = std::make_shared<int>(0);
    auto onSwapped = life.guard([this, actionId, finished](BoardItemController* bottle) {
        *actionId = actions->createId();
        actions->open(*actionId, true);
        transactionManager->addTransaction(*actionId, bottle, ButtonClickEvent::SWAP, bottle->isFinished(), true);
        if (finished)
            finished();
    });
    auto onEnded = life.guard([this, actionId, result](BoardItemController* bottle) {
        // Without a bottle there is no action to close, so the board is judged directly.
        if (!bottle) {
            judgeBoard(Judge::Depth::nextBottle); // a bottle may have been finished meanwhile
            return result(false);
        }
        StatManager::getInstance().onAction(levelId, ButtonClickEvent::SWAP);
        // A swap can leave a bottle full of one colour. It then goes the way of a finished bottle,
        // and otherwise the action ends here.
        if (bottle->isFinished())
            finishWithoutPour(bottle, *actionId);
        else
            actions->end(*actionId, true);
        result(true);
    });
    swapManager->startSwap(view->getSwapEffectLayer(), view->getSwapLabel(), onEnded, onSwapped);
    return true;
}

bool GameController::_onAddBoardItem(const Result& result)
{
    // The strategy gets a function and not a bottle, so a new one is made only if it asks. An id
    // of 0 or less means that nothing was added.
    const int id = _canAddBoardItem() ? addStrategy->add(*layout, [this] { return createBottle(); }) : 0;
    if (id <= 0) {
        result(false);
        return false;
    }
    itemPickManager->stopAllActions(true);
    const int actionId = actions->createId();
    BoardItemController* bottle = sortController->getController(id);
    // There are three cases: an ad bottle on the board becomes a plain one, a bottle that already
    // has a controller is brought in by its id, and one known only to the model gets a controller
    // first.
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::AD_BOTTLE) {
        bottle->changeType(BoardItemModelType::BOTTLE);
        transactionManager->addTransaction(actionId, bottle, ButtonClickEvent::ADD_BOTTLE);
    } else {
        BoardItemController* added = nullptr;
        if (bottle)
            sortController->addBoardItem(id, view);
        else
            added = sortController->addBoardItem(gameModel.getBoardItem(id), view);
        transactionManager->addTransaction(actionId, added, sortController->getBoardItemControllers());
        StatManager::getInstance().onAction(levelId, ButtonClickEvent::ADD_BOARD_ITEM);
        sortController->getView()->playRearrangeAnimation(sortController->getBoardItemControllers(), id);
    }
    result(true);
    updateAddBottleLock();
    onHelpEnded();
    return true;
}

BoardItemModel* GameController::createBottle()
{
    int id = firstAddedId;
    // The new id lies above all those in use and is at least firstAddedId. If firstAddedId is
    // lower, a highest id of 14 gives 15.
    for (const BoardItemModel* item : gameModel.getBoardItems())
        id = std::max(id, item->getId() + 1);
    BoardItemModel* bottle = createPlainBottle(fullCount);
    bottle->setId(id);
    gameModel.addBoardItem(bottle);
    return bottle;
}

}
