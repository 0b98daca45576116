/*
 * Takes a move back: its units leave the container that received them and return to the one they
 * came from, in the controllers first and then in the views. UndoManager hands the newest step of
 * the history to a listener and drops it only when the listener reports success. GameUndoListener
 * makes its checks before its first change, so a refused undo leaves board and history alone.
 */
#include "src/tullo/play/moves/undo_manager.h"

#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/moves/item_pick_manager.h"
#include "src/tullo/rules/stat_manager.h"

namespace tullo {
namespace {

bool drainsLikeItFills(const BoardItemModel* bottle)
{
    const UiVersion::Drain drains = GameConfigLoader::getInstance().ui().undoDrains;
    return drains == UiVersion::Drain::allBottles
        || (drains == UiVersion::Drain::plainBottles && bottle->getType() == BoardItemModelType::BOTTLE);
}

bool isBusy(const ContainerController* container)
{
    const BoardItemController* bottle = asBottle(container);
    return bottle && bottle->isBusy();
}

void showUnitsLeaving(BoardItemModel* bottle, IBoardItemView* view, ColorId color, int count)
{
    if (drainsLikeItFills(bottle))
        return view->playRollbackAnimation(color, -count, nullptr);
    if (bottle->getType() != BoardItemModelType::COMPLICATED)
        return view->playPopAnimation(count, nullptr);
    // Set before the animation starts, since its callback clears the flag; the callback holds the
    // model by reference so that it still exists then.
    bottle->setComplicatedPopping(true);
    view->playPopAnimation(count, [model = vestra::RefPtr<BoardItemModel>(bottle)] { model->setComplicatedPopping(false); });
}

}

bool GameUndoListener::onUndoExecuted(const ItemMoveData& move)
{
    ContainerController* from = getContainer(move.fromId);
    BoardItemController* to = bottles.getController(move.toId);
    if (!from || !from->getContainerView() || !to || !to->getView() || isBusy(from) || isBusy(to))
        return false;
    const ContainerModel* source = from->getBaseModel();
    const int room = source->getFullCount() - static_cast<int>(source->getItems().size());
    const int unitsOnTop = static_cast<int>(to->pickItems().size()); // of one colour, unless a swap has buried them
    // With 3 of 4 places taken in the source, room is 1 and a move of 2 is refused; so is a count
    // of 0.
    if (!move.count || move.count > unitsOnTop || move.count > room)
        return false;

    picks.cancelPick();
    // State and colour are read before the pop, which can change both.
    const bool wasFinished = to->isFinished();
    const ColorId color = to->getModel()->getTopItemColor();
    from->push(to->pop(move.count));
    picks.removeAction(from, to);

    from->getContainerView()->push(to->getView()->pop(move.count));
    showUnitsLeaving(to->getModel(), to->getView(), color, move.count);
    if (const int revealed = to->showTopUnknownItems())
        to->getView()->showTopUnknownItems(revealed);
    if (wasFinished) {
        to->getView()->onFinished(false);
        to->setCanBePacked(false);
        listener.addStar(-1);
        listener.collectStar(-1, {});
    }
    from->getContainerView()->playRollbackAnimation(color, move.count, nullptr);
    return true;
}

ContainerController* GameUndoListener::getContainer(int id) const
{
    // Spare slots are asked first, so a slot would win over a bottle with the same id.
    if (ContainerController* slot = spareSlots ? spareSlots->getController(id) : nullptr)
        return slot;
    return bottles.getController(id);
}

bool UndoManager::handleUndo(IUndoListener& listener)
{
    // The order matters: the listener is not asked when the history is empty.
    if (!canUndo() || !listener.onUndoExecuted(model.getLastStepOperations()))
        return false;
    model.popLastStepOperations();
    StatManager::getInstance().onAction(-1, ButtonClickEvent::UNDO);
    return true;
}

}
