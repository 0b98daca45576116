// Plays a level by the game's rules, without its pictures: every pour is over at once.
#pragma once

#include "src/tullo/model/game_model.h"

namespace content {

class LevelPlayer {
public:
    LevelPlayer(const tullo::GameModel& level, bool bags); // leaves the level as it is

    const tullo::BoardItems& bottles() const { return items; }
    int countToPour(int from, int to) const; // units that would move, 0 when it is not allowed
    void pour(int from, int to);
    bool isWon() const;

private:
    bool isFinished(const tullo::BoardItemModel& item) const;
    bool isPickable(const tullo::BoardItemModel& item) const;
    int countCanBePushed(const tullo::BoardItemModel& item, tullo::ColorId color) const;
    void onFinished(int index);
    void open(tullo::BoardItemModel& item);

    tullo::BoardItems items;
    const bool bags;
    bool hasHeart = false;
};

}
