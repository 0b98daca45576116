/*
 * Queues the changes of the board by age and passes them to the undo history and the save in that
 * order, even when their animations end in another. addTransaction() appends an entry to `pending`
 * with snapshots of the bottles it touches, if any. A plain move is complete at once; a finished
 * bottle goes through onBoardItemFinished() and may wait for curtains and a bag.
 * finishTransaction() marks an id as complete and commits from the front up to the first entry
 * that is not. Ids have to grow with age, since snapshotAgain() relies on it.
 */
#include "src/tullo/play/moves/transaction_manager.h"

#include "platform/base/completion.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/rules/settled_board.h"

#include <algorithm>

namespace tullo {

void TransactionManager::Transaction::snapshot(const BoardItemController* bottle)
{
    // A second snapshot of the same bottle replaces the first, so an entry holds one state for
    // each bottle.
    snapshots.insert_or_assign(bottle->getId(), BoardItemDataWithItems(*bottle->getModel()));
}

TransactionManager::TransactionManager(const Parts& parts)
    : model(parts.model)
    , layout(parts.layout)
    , bottles(parts.bottles)
    , bags(parts.bags)
    , serializer(parts.serializer)
    , actions(parts.actions)
    , life(parts.life)
    , undoManager(model.getUndoModel())
{
    if (bags)
        unusedColorsForPackageBags = model.getPackageBagAreaModel()->getUnusedColorsForPackageBags();
}

// --- What happened --------------------------------------------------------------------------------------------------

void TransactionManager::addTransaction(int id, ContainerController* from, ContainerController* to, int count, bool finished)
{
    // An id in `bottleToReport` means that the finished bottle has not been handled yet.
    // onBoardItemFinished() sets it to 0, and saveEverything() handles those that are still set.
    Transaction transaction { .id = id, .finished = finished, .bottleToReport = finished ? to->getId() : 0 };
    for (ContainerController* container : { from, to }) {
        if (const auto* bottle = asBottle(container))
            transaction.snapshot(bottle);
        else
            transaction.spareItems = Serializer::spareItemsOf(model.getSpareSlots());
    }
    // Ids must fit into 16 bits and the count into 8, so at most 255 units.
    if (asBottle(to)) // a unit in a spare slot stays there until the player takes it
        transaction.move
            = { static_cast<uint16_t>(from->getId()), static_cast<uint16_t>(to->getId()), static_cast<uint8_t>(count) };
    pending.push_back(std::move(transaction));
    // A finishing move stays open until its bottle has been reported, and holds back the younger
    // entries until then.
    if (!finished)
        finishTransaction(id);
}

void TransactionManager::addTransaction(int id, BoardItemController* bottle, ButtonClickEvent prop, bool deferred, bool fromSwap)
{
    Transaction transaction { .id = id, .finished = bottle->isFinished(), .fromSwap = fromSwap };
    transaction.bottleToReport = transaction.finished ? bottle->getId() : 0;
    transaction.snapshot(bottle);
    // Must come before the push: useProp() looks through `pending`, and a finished bottle in this
    // very entry would count as an older change.
    useProp(transaction, prop);
    pending.push_back(std::move(transaction));
    if (!deferred)
        finishTransaction(id);
}

void TransactionManager::addTransaction(int id, BoardItemController* added, const BoardItemControllers& all)
{
    Transaction transaction { .id = id, .added = added };
    for (const BoardItemController* bottle : all)
        transaction.snapshot(bottle);
    useProp(transaction, ButtonClickEvent::ADD_BOTTLE);
    pending.push_back(std::move(transaction));
    finishTransaction(id);
}

void TransactionManager::addTransaction(int id, PackageBagController* bag)
{
    pending.push_back({ .id = id, .packageBag = bag });
    // The entry stays open until finishTransaction() is called for the bag, which finds it through
    // this set.
    waitingForBags.insert(id);
}

// While older changes wait to be saved, a game that is killed loses this one too: the player then gets the prop back.
void TransactionManager::useProp(Transaction& transaction, ButtonClickEvent prop)
{
    if (prop == ButtonClickEvent::NONE || !isInPackagingMode())
        return;
    // The usage is added by one now and taken back by one in commit(), so the two cancel out once
    // the entry is saved.
    transaction.prop = static_cast<int>(prop);
    if (serializer)
        serializer->addPropUsage(transaction.prop, 1, true);
}

// --- A bottle is finished -------------------------------------------------------------------------------------------

void TransactionManager::onBoardItemFinished(BoardItemController* bottle, int id)
{
    Transaction* transaction = find(id);
    // The entry can be gone, for instance after an undo; then only the action is left to end.
    if (!transaction)
        return actions.end(id, true);

    transaction->bottleToReport = 0;
    const ColorId color = bottle->getModel()->getTopItemColor();
    if (bottle->getModel()->getType() == BoardItemModelType::CLAY)
        unlock(bottle, id);
    for (const int plaster : plastersBeside(*bottle->getModel(), layout))
        unlock(bottles.getController(plaster), id);

    // The bag is registered before the curtains are counted, because countCurtainsDown() may call
    // back before it returns. The entry would then be saved while the bottle is still on its way
    // into the bag.
    const vestra::RefPtr<PackageBagController> bag(bags ? bags->tryPackage(bottle) : nullptr);
    if (bag) {
        transaction->packageBag = bag;
        waitingForBags.insert(id);
    }
    // The callback can commit the entry and remove it from the queue, so `transaction` must not be
    // used after this call.
    countCurtainsDown(color, id, life.guard([this, id] {
        finishUnlessWaiting(id);
        actions.end(id, true);
    }));
    if (bag)
        bags->package(bag, bottle);
}

void TransactionManager::unlock(BoardItemController* bottle, int id)
{
    // Unlock first, or the new snapshot would still show the locked bottle.
    bottles.unlock(bottle->getId());
    snapshotAgain(bottle, id);
}

void TransactionManager::snapshotAgain(const BoardItemController* bottle, int id)
{
    // If change 3 unlocks bottle 7, entry 3 gets a snapshot of it, and so does entry 5 if it
    // already has one. Entry 5 needs none otherwise, and entries older than 3 keep the state of
    // their time.
    for (Transaction& transaction : pending) // an old snapshot in a later transaction would undo the change
        if (transaction.id == id || (transaction.id > id && transaction.snapshots.contains(bottle->getId())))
            transaction.snapshot(bottle);
}

void TransactionManager::countCurtainsDown(ColorId color, int id, Done done)
{
    const bool counts = GameConfigLoader::getInstance().isBagMode();
    const std::vector<int> curtains = curtainsWaitingFor(color, model, counts);
    // Without bags there is no counting: the curtains found are opened at once, and `done` runs
    // before the method returns.
    if (!counts) {
        for (const int curtain : curtains)
            unlock(bottles.getController(curtain), id);
        return done();
    }
    if (!curtains.empty())
        waitingForCurtains.insert(id);
    // The id leaves the set before done() runs, because finishUnlessWaiting() would otherwise
    // still see it waiting.
    const Done one = os::afterAll(static_cast<int>(curtains.size()), [this, id, done = std::move(done)] {
        waitingForCurtains.erase(id);
        done();
    });
    countingCurtains.insert(curtains.begin(), curtains.end());
    for (int curtain : curtains)
        bottles.modifyNumber(curtain, -1, life.guard([this, id, curtain, one] {
            // Given a key, extract() removes a single entry, where erase() would remove all equal
            // ones, including another count of the same curtain that is still running.
            countingCurtains.extract(curtain);
            BoardItemController* bottle = bottles.getController(curtain);
            // A curtain that stays closed still has a new number, which the snapshots must show.
            if (bottle->canUnlock())
                unlock(bottle, id);
            else
                snapshotAgain(bottle, id);
            one();
        }));
}

void TransactionManager::finishTransaction(PackageBagController* bag)
{
    // An older bottle of the same bag may still wait to be saved.
    auto transaction = std::ranges::find_if(
        pending, [&](const Transaction& entry) { return entry.packageBag == bag && waitingForBags.contains(entry.id); });
    if (transaction == pending.end())
        return;
    waitingForBags.erase(transaction->id);
    bool first = true;
    for (const auto& [color, bottle] : bag->getBoardItemControllersPackaged()) {
        transaction->snapshot(bottle);
        // The colour of the first bottle is skipped: three packed bottles use two colours here.
        // The bag's present colour, if it has one, is counted separately below.
        if (!std::exchange(first, false))
            useColor(color);
        // Later snapshots of this bottle are dropped, up to the transaction that adds a new bottle with the same id.
        for (auto younger = transaction + 1; younger != pending.end(); ++younger) {
            if (younger->added && younger->added->getId() == bottle->getId())
                break;
            // Commits follow the order of age, so a younger snapshot would overwrite the state of
            // the packed bottle taken here.
            younger->snapshots.erase(bottle->getId());
        }
    }
    if (bag->getModel()->getColor() != noColor)
        useColor(bag->getModel()->getColor());
    // The bag is done, but the same entry may still be waiting for curtains.
    finishUnlessWaiting(transaction->id);
}

void TransactionManager::useColor(ColorId color)
{
    // A colour not yet in the map is created with 0. The count is then logged and left alone, so
    // it does not fall below zero.
    int& count = unusedColorsForPackageBags[color];
    if (count < 1)
        kivcore::log(kivcore::LogLevel::Error, logTag, "[{}] unusedColorsForPackageBags[{}] = {}", color, count);
    else
        --count;
}

void TransactionManager::onPackageBagUnlocked(const PackageBagController* bag)
{
    if (bag->getModel()->getColor() != noColor)
        useColor(bag->getModel()->getColor());
    if (!serializer)
        return;
    serializer->onPackageBagChanged(bag->getModel());
    serializer->onPackageAreaChanged(unusedColorsForPackageBags);
    // With entries still queued, these changes stay with the serializer until the next commit().
    if (pending.empty())
        serializer->commit();
}

// --- Saving, in order -----------------------------------------------------------------------------------------------

void TransactionManager::finishUnlessWaiting(int id)
{
    // Called when either wait ends; whichever ends last gets through.
    if (!waitingForCurtains.contains(id) && !waitingForBags.contains(id))
        finishTransaction(id);
}

void TransactionManager::finishTransaction(int id)
{
    finishedIds.insert(id);
    // With 4, 5 and 6 pending, finishing 5 first saves nothing. When 4 is finished, both are
    // committed and 6 stays.
    while (!pending.empty() && finishedIds.contains(pending.front().id)) {
        // commit() writes the bag and the unused colours as they are now, not as they were at the
        // time of the entry. A bag entry therefore waits while a younger one is still being
        // packed; its id stays marked, and the call for the younger one picks it up.
        const bool youngerBagWaits = std::any_of(pending.begin() + 1, pending.end(),
            [this](const Transaction& younger) { return younger.packageBag && waitingForBags.contains(younger.id); });
        if (pending.front().packageBag && youngerBagWaits)
            return;
        const Transaction oldest = std::move(pending.front());
        pending.pop_front();
        commit(oldest);
    }
}

void TransactionManager::commit(const Transaction& transaction)
{
    addToHistory(transaction, undoManager);
    if (!serializer)
        return;
    // A new bottle is made known before the snapshots, which may contain it.
    if (transaction.added)
        serializer->onBoardItemAdded(transaction.added->getModel());
    serializer->onBoardItemsChanged(transaction.snapshots);
    if (transaction.spareItems)
        serializer->onSpareItemsChanged(*transaction.spareItems);
    if (transaction.packageBag) {
        serializer->onPackageBagChanged(transaction.packageBag->getModel());
        serializer->onPackageAreaChanged(unusedColorsForPackageBags);
    }
    if (transaction.prop >= 0)
        serializer->addPropUsage(transaction.prop, -1, false);
    serializer->commit();
}

void TransactionManager::addToHistory(const Transaction& transaction, UndoManager history)
{
    // With bags, a finished bottle or a swap empties the history, so no undo reaches back past it.
    // Entries without a move, such as those into a spare slot, are not recorded.
    if (GameConfigLoader::getInstance().isBagMode() && (transaction.finished || transaction.fromSwap))
        history.clear();
    else if (transaction.move.isMove())
        history.record(transaction.move);
}

void TransactionManager::saveEverything()
{
    if (!serializer)
        return;
    // A board whose last bottle has left is won, and nothing could be continued from it.
    if (pending.empty()
        || std::ranges::all_of(model.getBoardItems(), &BoardItemModel::isEmpty, &vestra::RefPtr<BoardItemModel>::get))
        return serializer->flush();

    // The open entries are played to their end on a separate board, in order of age. `pending` is
    // only read, so the running game can go on and commit them as usual.
    SettledBoard settled(model);
    int stars = serializer->getStarCount();
    for (const int curtain : countingCurtains)
        settled.openIfCountedDown(curtain);
    for (const Transaction& transaction : pending) {
        addToHistory(transaction, UndoManager(settled.getModel().getUndoModel()));
        if (transaction.bottleToReport) {
            settled.finish(transaction.bottleToReport, layout, GameConfigLoader::getInstance().isBagMode());
            // Each bottle not yet reported earns its star ahead of time: 5 saved stars and two
            // such bottles are stored as 7.
            ++stars;
        }
    }
    serializer->storeAhead(settled.getModel(), stars);
}

// --- Undo -----------------------------------------------------------------------------------------------------------

const TransactionManager::Transaction* TransactionManager::findNewestChange() const
{
    // Undo entries are skipped, since they only account for the prop and change no bottle.
    const auto newest = std::find_if_not(pending.rbegin(), pending.rend(), std::mem_fn(&Transaction::isUndo));
    return newest == pending.rend() ? nullptr : &*newest;
}

bool TransactionManager::canUndo() const
{
    const Transaction* newest = findNewestChange();
    if (!newest)
        return undoManager.canUndo();
    // An open change can be taken back, except a finished bottle when there are bags. The saved
    // history is not asked, because it lacks this change.
    return !GameConfigLoader::getInstance().isBagMode() || !newest->finished;
}

ItemMoveData TransactionManager::getLastMove() const
{
    const Transaction* newest = findNewestChange();
    return newest ? newest->move : model.getUndoModel().getLastStepOperations();
}

bool TransactionManager::handleUndo(IUndoListener& listener)
{
    const Transaction* newest = findNewestChange();
    // Read before the undo, which takes the step from the history; saveUndone() needs its ids
    // afterwards.
    const ItemMoveData move = getLastMove();
    if (!newest) {
        if (!undoManager.handleUndo(listener))
            return false;
        saveUndone(move);
        return true;
    }

    // The newest move is not saved yet, so there is nothing to save for its undo either.
    const int id = newest->id;
    if (!listener.onUndoExecuted(move))
        return false;
    actions.forget(id);
    // An undo entry carries the last id given out, which can equal this one, so undo entries are
    // spared here.
    std::erase_if(pending, [id](const Transaction& entry) { return entry.id == id && !entry.isUndo(); });
    // The undone change was never saved, but the use of the prop must be, and it has to keep its
    // place behind the older entries.
    if (isInPackagingMode()) {
        Transaction undo { .id = actions.getLastId() };
        useProp(undo, ButtonClickEvent::UNDO);
        pending.push_back(std::move(undo));
        finishTransaction(pending.back().id);
    }
    return true;
}

void TransactionManager::saveUndone(const ItemMoveData& move)
{
    if (!serializer)
        return;
    // An id that belongs to no bottle is skipped; the spare slots are saved as a whole below.
    for (int id : { move.fromId, move.toId })
        if (const BoardItemController* bottle = bottles.getController(id))
            serializer->onBoardItemsChanged({ bottle->getModel() });
    serializer->onSpareItemsChanged(Serializer::spareItemsOf(model.getSpareSlots()));
    serializer->commit();
}

bool TransactionManager::isInPackagingMode() const
{
    // True while a finished bottle or a bag is still in the queue, which is when younger changes
    // can be held back.
    return std::ranges::any_of(
        pending, [](const Transaction& transaction) { return transaction.packageBag || transaction.finished; });
}

TransactionManager::Transaction* TransactionManager::find(int id)
{
    // Returns the oldest match. The pointer holds only until the entry leaves the queue.
    auto found = std::ranges::find_if(pending, [id](const Transaction& transaction) { return transaction.id == id; });
    return found == pending.end() ? nullptr : &*found;
}

}
