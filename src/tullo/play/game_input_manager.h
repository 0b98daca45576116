// Whether the player may touch the board. Every part that closes the input has to open it again.
#pragma once

#include <set>

namespace tullo {

enum class GameInputType : int {
    LEVEL_START = 0,
    BOARD_ANIMATION = 1, // bottles move to their places, or the level is lost or won
    SWAP = 3, // the player chooses a bottle
    LEVEL_OVER = 5, // until the next level
};

class GameInputManager {
public:
    static GameInputManager& getInstance();

    void reset() { closed.clear(); }
    void enableInput(bool enable, GameInputType type);
    bool isOpen() const { return closed.empty(); }
    bool canInput() const; // like isOpen(), but logs a refusal
    bool isInState(GameInputType type) const { return closed.contains(type); }

private:
    std::multiset<GameInputType> closed;
};

}
