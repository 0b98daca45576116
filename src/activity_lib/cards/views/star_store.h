// Trades duplicate cards, by their stars, for one of three chests.
#pragma once

#include "src/activity_lib/cards/parts/places.h"

namespace actlib {

class MergeCardStarStore : public CardScreen {
public:
    using CardScreen::CardScreen;

    void show(vestra::Node* parent);

private:
    void showStars() const;
    void _popupStarExchangeLayer(const StarStoreChest& chest);
    void buy(const StarStoreChest& chest, const ConsumeResult& payment);
    void _popupRewardTips(vestra::Node* anchor, const MergeCardRewards& rewards);
    void closeTip();

    // Read from the scene script's text; it spaces the rows and columns of the confirmation's
    // list.
    vestra::Size cardSlotSize;
    // Weak because the node tree owns the bubble, so closing one that has gone does nothing.
    vestra::Weak<vestra::Node> tip;
};

}
