// A copy of a board as it will stand when its animations have ended. It is what gets stored when the game may not see their end.
#pragma once

#include "src/tullo/model/game_model.h"

namespace tullo {

class BoardItemLayout;

// What finishing a bottle opens, apart from the bottle's own clay.
std::vector<int> plastersBeside(const BoardItemModel& finished, const BoardItemLayout& layout);
std::vector<int> curtainsWaitingFor(ColorId color, const GameModel& model, bool bagMode); // with bags they count down instead

class SettledBoard {
public:
    explicit SettledBoard(const GameModel& running);

    void finish(int bottleId, const BoardItemLayout& layout, bool bagMode); // opens what that bottle is about to open
    void openIfCountedDown(int curtainId);
    GameModel& getModel() { return model; }

private:
    void open(int id) { model.getBoardItem(id)->setType(BoardItemModelType::BOTTLE); }

    const GameModel& running;
    GameModel model;
};

}
