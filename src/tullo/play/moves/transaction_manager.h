// Keeps the saved board consistent with what the player sees. Every change of the board is a transaction: it remembers the
// bottles as they were right after it, waits for what its animations still change, and is saved behind all older ones.
#pragma once

#include "src/tullo/play/bags/package_bag_area_controller.h"
#include "src/tullo/play/moves/undo_manager.h"
#include "src/tullo/play/open_actions.h"
#include "src/tullo/play/sort_controller.h"
#include "src/tullo/rules/serializer.h"

#include <deque>
#include <optional>
#include <set>

namespace tullo {

class BoardItemLayout;

class TransactionManager {
public:
    struct Parts {
        GameModel& model;
        const BoardItemLayout& layout;
        SortController& bottles;
        PackageBagAreaController* bags; // null without bags
        Serializer* serializer; // null when the level is not saved
        OpenActions& actions;
        const vestra::Lifetime& life;
    };

    explicit TransactionManager(const Parts& parts);

    // A move. If it finishes its target, the transaction stays open until onBoardItemFinished().
    void addTransaction(int id, ContainerController* from, ContainerController* to, int count, bool finished);
    // A prop has changed one bottle. A deferred transaction stays open until onBoardItemFinished().
    void addTransaction(int id, BoardItemController* bottle, ButtonClickEvent prop, bool deferred = false, bool fromSwap = false);
    // A new bottle, and those that made room for it.
    void addTransaction(int id, BoardItemController* added, const BoardItemControllers& bottles);
    // A bag begins to pack a bottle that had been waiting for one.
    void addTransaction(int id, PackageBagController* bag);

    void onBoardItemFinished(BoardItemController* bottle, int id); // unlocks what waits for it, and has it packed
    void finishTransaction(PackageBagController* bag); // it has packed its bottles
    void finishTransaction(int id);
    void onPackageBagUnlocked(const PackageBagController* bag); // after the video, when the bag has its colour

    bool canUndo() const;
    ItemMoveData getLastMove() const; // the one that an undo would take back
    bool handleUndo(IUndoListener& listener);
    bool isInPackagingMode() const; // a finished bottle is not saved yet

    // Stores at once what all changes so far will lead to, without disturbing them.
    void saveEverything();

private:
    struct Transaction {
        int id = 0;
        ItemMoveData move {};
        bool finished = false; // it has finished a bottle
        int bottleToReport = 0; // the finished bottle, until it has unlocked what waits for it
        bool fromSwap = false;
        vestra::RefPtr<BoardItemController> added {};
        vestra::RefPtr<PackageBagController> packageBag {};
        std::map<int, BoardItemDataWithItems> snapshots {}; // by bottle id
        std::optional<std::vector<SpareItemData>> spareItems {};
        int prop = -1; // its use counts as open until the transaction is saved

        bool isUndo() const { return prop == static_cast<int>(ButtonClickEvent::UNDO); } // it only counts the prop
        void snapshot(const BoardItemController* bottle);
    };

    Transaction* find(int id);
    const Transaction* findNewestChange() const; // that is not saved yet; null when all are
    void useProp(Transaction& transaction, ButtonClickEvent prop);
    void unlock(BoardItemController* bottle, int id);
    void snapshotAgain(const BoardItemController* bottle, int id); // what transaction `id` has opened or counted down
    void countCurtainsDown(ColorId color, int id, Done done);
    void finishUnlessWaiting(int id);
    void commit(const Transaction& transaction);
    static void addToHistory(const Transaction& transaction, UndoManager history);
    void saveUndone(const ItemMoveData& move);
    void useColor(ColorId color);

    GameModel& model;
    const BoardItemLayout& layout;
    SortController& bottles;
    PackageBagAreaController* const bags;
    Serializer* const serializer;
    OpenActions& actions;
    const vestra::Lifetime& life;

    UndoManager undoManager;
    std::deque<Transaction> pending; // oldest first
    std::set<int> finishedIds; // may be saved
    std::set<int> waitingForCurtains, waitingForBags;
    std::multiset<int> countingCurtains; // by bottle id
    ColorCounts unusedColorsForPackageBags; // as saved; the running one may be ahead
};

}
