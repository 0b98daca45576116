/*
 * Saves board changes strictly in the order they were made. A change enters the queue with
 * snapshots of its bottles and leaves it from the front, once its id is marked finished and
 * nothing older remains. A finished bottle keeps its change open while curtains count down and a
 * bag packs; both paths meet in finishUnlessWaiting(), which leads to finishTransaction() and
 * commit(). Commit updates the undo history first and the serializer second. An undo drops the
 * newest queued change if there is one, and otherwise takes the last step from the history and
 * saves the result.
 */
#include "src/tullo/play/transaction_manager.h"

#include "src/kiv_core/callbacks.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/game_controller.h"

#include <algorithm>

namespace tullo {

void TransactionManager::Transaction::snapshot(const BoardItemController* bottle)
{
    // A later snapshot of the same bottle replaces the earlier one, so only its latest state is
    // saved.
    snapshots.insert_or_assign(bottle->getId(), BoardItemDataWithItems(*bottle->getModel()));
}

TransactionManager::TransactionManager(GameController& game)
    : game(game)
    , undoListener(game)
    , undoManager(game.getGameModel().getUndoModel(), undoListener)
{
    if (game.getPackageBagAreaController())
        unusedColorsForPackageBags = game.getGameModel().getPackageBagAreaModel()->getUnusedColorsForPackageBags();
}

// --- What happened --------------------------------------------------------------------------------------------------

void TransactionManager::addTransaction(int id, ContainerController* from, ContainerController* to, int count, bool finished)
{
    Transaction transaction { .id = id, .finished = finished };
    for (ContainerController* container : { from, to }) {
        if (const auto* bottle = asBottle(container))
            transaction.snapshot(bottle);
        else
            transaction.spareItems = Serializer::spareItemsOf(game.getGameModel().getSpareSlots());
    }
    // The casts hold ids up to 65535 and counts up to 255. For a move into a spare slot, `move`
    // keeps its default value.
    if (asBottle(to)) // a unit in a spare slot stays there until the player takes it
        transaction.move
            = { static_cast<uint16_t>(from->getId()), static_cast<uint16_t>(to->getId()), static_cast<uint8_t>(count) };
    // Queued before it is finished: finishTransaction() marks the id and then saves from the front
    // of the queue, so in the other order this entry would stay until another one ends.
    pending.push_back(std::move(transaction));
    if (!finished)
        finishTransaction(id);
}

void TransactionManager::addTransaction(int id, BoardItemController* bottle, ButtonClickEvent prop, bool deferred, bool fromSwap)
{
    Transaction transaction { .id = id, .finished = bottle->isFinished(), .fromSwap = fromSwap };
    transaction.snapshot(bottle);
    // Called before the transaction is queued, so only older changes decide whether the prop
    // counts as open.
    useProp(transaction, prop);
    pending.push_back(std::move(transaction));
    if (!deferred)
        finishTransaction(id);
}

void TransactionManager::addTransaction(int id, BoardItemController* added, const BoardItemControllers& bottles)
{
    // `added` also marks where a new bottle begins under its id, which finishTransaction(bag)
    // relies on.
    Transaction transaction { .id = id, .added = added };
    for (const BoardItemController* bottle : bottles)
        transaction.snapshot(bottle);
    useProp(transaction, ButtonClickEvent::ADD_BOTTLE);
    pending.push_back(std::move(transaction));
    finishTransaction(id);
}

void TransactionManager::addTransaction(int id, PackageBagController* bag)
{
    // Has no snapshots yet; finishTransaction(bag) takes them when the packing is over.
    pending.push_back({ .id = id, .packageBag = bag });
    waitingForBags.insert(id);
}

// While older changes wait to be saved, a game that is killed loses this one too: the player then gets the prop back.
void TransactionManager::useProp(Transaction& transaction, ButtonClickEvent prop)
{
    if (prop == ButtonClickEvent::NONE || !isInPackagingMode())
        return;
    // Remembered so that commit() can take back with -1 the use added here with +1.
    transaction.prop = static_cast<int>(prop);
    if (Serializer* saved = game.getSerializer())
        saved->addPropUsage(transaction.prop, 1, true);
}

// --- A bottle is finished -------------------------------------------------------------------------------------------

void TransactionManager::onBoardItemFinished(BoardItemController* bottle, int id)
{
    Transaction* transaction = find(id);
    if (!transaction)
        return game.getItemPickManager()->endAction(id, true);

    const ColorId color = bottle->getModel()->getTopItemColor();
    if (bottle->getModel()->getType() == BoardItemModelType::CLAY)
        unlock(bottle, id);
    for (const BoardItemModel* neighbour : game.getLayout()->getAdjacentBoardItems(bottle->getModel()))
        if (neighbour->getType() == BoardItemModelType::PLASTER)
            unlock(game.getSortController()->getController(neighbour->getId()), id);

    auto* bags = game.getPackageBagAreaController();
    const vestra::RefPtr<PackageBagController> bag(bags ? bags->tryPackage(bottle) : nullptr);
    if (bag) {
        transaction->packageBag = bag;
        // Entered before the curtains are counted, so that their callback, however early it comes,
        // leaves the transaction open for the bag.
        waitingForBags.insert(id);
    }
    // The action ends with the curtains and does not wait for the bag; only the saving does.
    countCurtainsDown(color, id, game.guard([this, id] {
        finishUnlessWaiting(id);
        game.getItemPickManager()->endAction(id, true);
    }));
    // Packing starts last. By now the id is in waitingForCurtains if a curtain is counting, so a
    // bag that is done at once does not get the transaction saved too early.
    if (bag)
        bags->package(bag, bottle);
}

void TransactionManager::unlock(BoardItemController* bottle, int id)
{
    // Unlocked first, so that the snapshot shows the bottle open.
    game.getSortController()->unlock(bottle->getId());
    snapshotAgain(bottle, id);
}

void TransactionManager::snapshotAgain(const BoardItemController* bottle, int id)
{
    // If 5 opens bottle 3 and 7 already holds a snapshot of bottle 3, both get the new state; 6,
    // which does not hold that bottle, is left alone.
    for (Transaction& transaction : pending) // a younger one would take it back
        if (transaction.id == id || (transaction.id > id && transaction.snapshots.contains(bottle->getId())))
            transaction.snapshot(bottle);
}

// In bag mode a matching curtain has its number lowered by one and opens when it can; otherwise a
// curtain of the finished colour opens at once.
void TransactionManager::countCurtainsDown(ColorId color, int id, Done done)
{
    const bool count = GameConfigLoader::getInstance().isBagMode();
    std::vector<int> curtains;
    for (const auto& bottle : game.getSortController()->getBoardItemControllers()) {
        const BoardItemModel* model = bottle->getModel();
        if (model->getType() != BoardItemModelType::CURTAIN)
            continue;
        if (!count && model->getColor() == color)
            unlock(bottle, id);
        // A curtain without a colour counts for any finished bottle; one whose number has reached
        // 0 is left out.
        if (count && model->getNumber() > 0 && (model->getColor() == color || model->getColor() == NO_COLOR))
            curtains.push_back(model->getId());
    }
    // The wait is entered before the first countdown starts, as a countdown may end the whole
    // group.
    if (!curtains.empty())
        waitingForCurtains.insert(id);
    const Done one = kivcore::afterAll(static_cast<int>(curtains.size()), [this, id, done = std::move(done)] {
        waitingForCurtains.erase(id);
        done();
    });
    for (int curtain : curtains)
        game.getSortController()->modifyNumber(curtain, -1, game.guard([this, id, curtain, one] {
            BoardItemController* bottle = game.getSortController()->getController(curtain);
            if (bottle->canUnlock())
                unlock(bottle, id);
            else
                snapshotAgain(bottle, id);
            // Must follow the snapshot: with three curtains the third call runs `done`, which may
            // save the transaction.
            one();
        }));
}

void TransactionManager::finishTransaction(PackageBagController* bag)
{
    auto transaction = std::ranges::find_if(pending, [&](const Transaction& entry) { return entry.packageBag == bag; });
    if (transaction == pending.end())
        return;
    waitingForBags.erase(transaction->id);
    bool first = true;
    for (const auto& [color, bottle] : bag->getBoardItemControllersPackaged()) {
        transaction->snapshot(bottle);
        // The first bottle's colour is skipped, and the colour the bag has now is counted after
        // the loop. Bottles of red, blue and blue in a bag that is now green use up blue twice and
        // green once.
        if (!std::exchange(first, false))
            useColor(color);
        // Younger changes of this bottle are over, up to a new bottle under its id.
        for (auto younger = transaction + 1; younger != pending.end(); ++younger) {
            // If bottle 4 was packed and 8 and 9 both hold it, but 9 added a new bottle 4, the
            // snapshot in 8 is erased and the one in 9 stays.
            if (younger->added && younger->added->getId() == bottle->getId())
                break;
            younger->snapshots.erase(bottle->getId());
        }
    }
    if (bag->getModel()->getColor() != NO_COLOR)
        useColor(bag->getModel()->getColor());
    finishUnlessWaiting(transaction->id);
}

void TransactionManager::useColor(ColorId color)
{
    // A colour not in the map starts at 0 here, so it is logged and the count does not go below
    // zero.
    int& count = unusedColorsForPackageBags[color];
    if (count < 1)
        kivcore::log(kivcore::LogLevel::Error, LOG_TAG, "[{}] unusedColorsForPackageBags[{}] = {}", color, count);
    else
        --count;
}

void TransactionManager::onPackageBagUnlocked(const PackageBagController* bag)
{
    if (bag->getModel()->getColor() != NO_COLOR)
        useColor(bag->getModel()->getColor());
    Serializer* saved = game.getSerializer();
    if (!saved)
        return;
    saved->onPackageBagChanged(bag->getModel());
    saved->onPackageAreaChanged(unusedColorsForPackageBags);
    // While changes are queued, the commit is left to them.
    if (pending.empty())
        saved->commit();
}

// --- Saving, in order -----------------------------------------------------------------------------------------------

void TransactionManager::finishUnlessWaiting(int id)
{
    // Curtains and bag may end in either order; whichever is last gets past this test.
    if (!waitingForCurtains.contains(id) && !waitingForBags.contains(id))
        finishTransaction(id);
}

void TransactionManager::finishTransaction(int id)
{
    finishedIds.insert(id);
    // With 5, 6 and 7 queued, finishing 6 and 7 saves nothing; finishing 5 then lets the loop go
    // on to the others.
    while (!pending.empty() && finishedIds.contains(pending.front().id)) {
        const bool youngerBagWaits = std::any_of(pending.begin() + 1, pending.end(),
            [this](const Transaction& younger) { return younger.packageBag && waitingForBags.contains(younger.id); });
        // A bag's change at the front is held while a younger one still waits for its bag. The id
        // stays marked, so the loop takes it up again when that one finishes.
        if (pending.front().packageBag && youngerBagWaits)
            return;
        const Transaction oldest = std::move(pending.front());
        // Out of the queue before commit() runs, so the queue then holds only what is still
        // unsaved.
        pending.pop_front();
        commit(oldest);
    }
}

void TransactionManager::commit(const Transaction& transaction)
{
    const bool bagMode = GameConfigLoader::getInstance().isBagMode();
    // In bag mode a finished bottle or a swap ends the history: earlier moves can no longer be
    // undone.
    if (bagMode && (transaction.finished || transaction.fromSwap))
        undoManager.clear();
    else if (transaction.move.isMove())
        undoManager.record(transaction.move);

    Serializer* saved = game.getSerializer();
    // The history is already updated, so undo works in a level that is not saved.
    if (!saved)
        return;
    // A new bottle is reported before the snapshots, which may include it.
    if (transaction.added)
        saved->onBoardItemAdded(transaction.added->getModel());
    saved->onBoardItemsChanged(transaction.snapshots);
    if (transaction.spareItems)
        saved->onSpareItemsChanged(*transaction.spareItems);
    if (transaction.packageBag) {
        saved->onPackageBagChanged(transaction.packageBag->getModel());
        saved->onPackageAreaChanged(unusedColorsForPackageBags);
    }
    if (transaction.prop >= 0)
        saved->addPropUsage(transaction.prop, -1, false);
    saved->commit();
}

// --- Undo -----------------------------------------------------------------------------------------------------------

bool TransactionManager::canUndo() const
{
    if (pending.empty())
        return undoManager.canUndo();
    // With changes queued, the newest one decides: in bag mode it cannot be undone once it has
    // finished a bottle.
    return !GameConfigLoader::getInstance().isBagMode() || !pending.back().finished;
}

ItemMoveData TransactionManager::getLastMove() const
{
    return pending.empty() ? game.getGameModel().getUndoModel().getLastStepOperations() : pending.back().move;
}

bool TransactionManager::handleUndo()
{
    // Read before the undo, which removes the step from the history; saveUndone() still needs it.
    const ItemMoveData move = getLastMove();
    if (pending.empty()) {
        if (!undoManager.handleUndo())
            return false;
        saveUndone(move);
        return true;
    }

    // The newest move is not saved yet, so there is nothing to save for its undo either.
    if (!undoListener.onUndoExecuted(move))
        return false;
    // Reached only when the board has really been changed back; until then the queued change and
    // its action stay.
    game.getItemPickManager()->forgetAction(pending.back().id);
    pending.pop_back();
    if (isInPackagingMode()) {
        // Carries nothing but the prop use, so that the undo counts as open until the older
        // changes are saved.
        Transaction undo { .id = game.getItemPickManager()->getLastActionId() };
        useProp(undo, ButtonClickEvent::UNDO);
        pending.push_back(std::move(undo));
        finishTransaction(pending.back().id);
    }
    return true;
}

void TransactionManager::saveUndone(const ItemMoveData& move)
{
    Serializer* saved = game.getSerializer();
    if (!saved)
        return;
    for (int id : { move.fromId, move.toId })
        if (const BoardItemController* bottle = game.getSortController()->getController(id))
            saved->onBoardItemsChanged({ bottle->getModel() });
    saved->onSpareItemsChanged(Serializer::spareItemsOf(game.getGameModel().getSpareSlots()));
    saved->commit();
}

bool TransactionManager::isInPackagingMode() const
{
    return std::ranges::any_of(
        pending, [](const Transaction& transaction) { return transaction.packageBag || transaction.finished; });
}

TransactionManager::Transaction* TransactionManager::find(int id)
{
    // The pointer stays valid while others are appended, since a deque keeps its references on
    // push_back, but not once this entry is taken out.
    auto found = std::ranges::find_if(pending, [id](const Transaction& transaction) { return transaction.id == id; });
    return found == pending.end() ? nullptr : &*found;
}

}
