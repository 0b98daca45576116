// The rules of the cauldron's puzzle. Each step hides an order of potions. The player fills a shelf, for a token a potion, and
// learns which of them stand right. Those stay for the next attempt, until all do.
//
// Every change is stored at once, together with the tokens that it costs.
#pragma once

#include "src/activity_lib/cauldron/magic_data.h"

namespace actlib {

class PotionPuzzle {
public:
    PotionPuzzle(const MagicConf& conf, MagicUserData& saved) : conf(conf), saved(saved) { }
    void open(); // Takes up the saved step. One that is new or damaged gets a new order.

    int step() const { return saved.getStepIndex(); }
    bool isTrackFinished() const { return step() > conf.getTotalSteps(); } // Then there are no shelves.
    int slots() const;
    int tokens() const { return saved.getCntResourcesGot(); }
    bool isGuided() const; // A new player's first attempt has one potion right, whatever is placed.
    void grantGuideTokens();

    const ShelfHistory& getOperates() const { return history; }
    const Potions& getCorrectSort() const { return order; }
    const Potions& getPool() const { return pool; } // The potions of this attempt, placed or not, in ascending order.
    bool isOnShelf(int colour) const;
    bool wasFoundBefore(int slot) const;

    // --- An attempt ---------------------------------------------------------------------------------------------------
    int place(int colour); // Gives the slot, or -1 when the potion cannot be placed or paid.
    void takeBack(int slot); // Returns the token.
    bool isFull() const;

    // --- A full shelf is a repeat, the solution or neither ------------------------------------------------------------
    bool isRepeat() const; // The player has tried the same order before in this step.
    bool isSolved() const { return isFull() && history.back() == order; }
    void discardRepeat(); // Its tokens stay spent.
    void beginNextAttempt(); // After a shelf that is neither a repeat nor solved.
    void finishStep(); // The caller gives the step's reward in the same batch, and opens the next step.

private:
    bool isSound() const;
    void generateCorrectSort();
    Potions rightPartOf(const Potions& attempt) const;
    Potions missingFrom(const Potions& shelf) const;
    void saveUserData();

    const MagicConf& conf;
    MagicUserData& saved;
    ShelfHistory history;
    Potions order, pool;
};

}
