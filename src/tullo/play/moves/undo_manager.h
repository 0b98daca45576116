// Takes moves back: the history, and what an undo does to the board.
#pragma once

#include "src/tullo/model/undo_model.h"
#include "src/tullo/play/container_controller.h"

namespace tullo {

class BoardListener;
class ItemPickManager;
class SortController;
class SpareAreaController;

class IUndoListener {
public:
    virtual ~IUndoListener() = default;
    virtual bool onUndoExecuted(const ItemMoveData& move) = 0; // false when the move cannot be taken back now
};

class GameUndoListener : public IUndoListener {
public:
    GameUndoListener(
        const SortController& bottles, const SpareAreaController* spareSlots, ItemPickManager& picks, BoardListener& listener)
        : bottles(bottles)
        , spareSlots(spareSlots)
        , picks(picks)
        , listener(listener)
    {
    }
    bool onUndoExecuted(const ItemMoveData& move) override;

private:
    ContainerController* getContainer(int id) const; // a bottle or a spare slot, or null

    const SortController& bottles;
    const SpareAreaController* spareSlots; // null when they are not shown
    ItemPickManager& picks;
    BoardListener& listener;
};

class UndoManager {
public:
    explicit UndoManager(UndoModel& model) : model(model) { }

    void record(const ItemMoveData& move) { model.record(move.fromId, move.toId, move.count); }
    bool canUndo() const { return model.getOperationHistorySize() > 0; }
    bool handleUndo(IUndoListener& listener); // the last recorded move
    void clear() { model.reset(); }

private:
    UndoModel& model;
};

}
