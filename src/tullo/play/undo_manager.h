// Takes moves back: the history, and what an undo does to the board.
#pragma once

#include "src/tullo/model/undo_model.h"
#include "src/tullo/play/container_controller.h"

namespace tullo {

class GameController;

class IUndoListener {
public:
    virtual ~IUndoListener() = default;
    virtual bool onUndoExecuted(const ItemMoveData& move) = 0; // false when the move cannot be taken back now
};

class GameUndoListener : public IUndoListener {
public:
    explicit GameUndoListener(GameController& game) : game(game) { }
    bool onUndoExecuted(const ItemMoveData& move) override;

private:
    GameController& game;
};

class UndoManager {
public:
    UndoManager(UndoModel& model, IUndoListener& listener) : model(model), listener(listener) { }

    void record(const ItemMoveData& move) { model.record(move.fromId, move.toId, move.count); }
    bool canUndo() const { return model.getOperationHistorySize() > 0; }
    bool handleUndo(); // the last recorded move
    void clear() { model.reset(); }

private:
    UndoModel& model;
    IUndoListener& listener;
};

}
