// A set in the list from which a wild card buys: its title and prize, and places for up to three lines of cards.
#pragma once

#include "src/activity_lib/cards/parts/places.h"

namespace actlib {

// Its origin is its middle. A cell that has scrolled out of view waits in the MergeCardCache for another set.
class GroupCell : public vestra::Node {
public:
    static GroupCell* create(size_t lines);

    void show(CardContext& cards, const MergeCardGroup& group);
    vestra::Node* placeOfCard(size_t index) const { return cardPlaces[index].get(); }
    size_t getLines() const { return lines; }

private:
    size_t lines = 0;
    ScriptScene scene;
    RewardPlaces rewardPlaces;
    Places<cardsInGroup> cardPlaces;
};

}
