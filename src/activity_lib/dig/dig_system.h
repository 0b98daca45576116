// The dig game as its host sees it: one level at a time, and the player's pickaxes. Without a level nothing happens.
#pragma once

#include "src/activity_lib/dig/dig_game_layer.h"

namespace actlib {

class DigSystem {
public:
    void setDelegate(DigDelegate* host) { delegate = host; } // For the levels that are created from now on.

    // The level needs its parent in the same frame. Remove the earlier one first.
    void createGame(const std::string& levelFile, bool isRandomPosition, bool isCounterShown, bool isShowGuide);
    void setParentNode(vestra::Node* parent);
    void gameStart() { layer ? layer->gameStart() : void(); }
    void parentNodeRemoved();

    bool breakBricks(DigGrid grid) { return layer && layer->breakBrick(grid); } // Without spending a pickaxe.
    void breakAllBricks() { layer ? layer->breakAllBricks() : void(); }

    int getBricksLeftInLevel() const { return layer ? layer->board().getBricksLeftInLevel() : 0; }
    int getValidBricksCount() const { return layer ? layer->board().getValidBricksCount() : -1; }

    // These do not need an open level.
    bool isDigObjectCollected(const std::string& levelFile, int objectId) const
    {
        return DigModule::getInstance()->createDigLevelData(levelFile).isObjectCollected(objectId);
    }
    int getPickaxesCount() const { return DigModule::getInstance()->getPickaxesCount(); }
    void setPickaxesCount(int count);
    void reset() { DigModule::getInstance()->reset(); } // All records and all pickaxes are gone.

private:
    vestra::Weak<DigGameLayer> layer;
    DigDelegate* delegate = nullptr;
};

}
