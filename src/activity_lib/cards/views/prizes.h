// The screens on which the player gets something. Each calls `next` once, when it has closed.
#pragma once

#include "src/activity_lib/cards/parts/places.h"

namespace actlib {

// A closed pack. A tap tears it open, and its cards turn over one by one.
class MergeCardPackView : public CardScreen {
public:
    using CardScreen::CardScreen;

    void show(vestra::Node* parent, const MergeCardPackage& pack, std::vector<DrawnCard> drawn, Done next);

private:
    enum class Step { closed, opening, open };

    void tearOpen();

    Step step = Step::closed;
    std::vector<DrawnCard> contents;
    Places<6> places;
};

// A reward is given before it is noted as claimed, so that a kill in between loses nothing.
class MergeCardRewardView : public CardScreen {
public:
    using CardScreen::CardScreen;

    void popupGroupCompletedLayer(vestra::Node* parent, const MergeCardGroup& group, Done next);
    void popupCardAlbumCompeletedLayer(vestra::Node* parent, Done next);

private:
    bool offer(vestra::Node* parent, const std::string& file, const MergeCardRewards& rewards, Done claimed);

    RewardPlaces places;
    vestra::Weak<vestra::Node> groupNode;
};

void showPremiumCardNotice(CardContext& cards, vestra::Node* parent, Done next);

}
