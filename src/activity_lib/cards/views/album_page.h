// The nine cards of one group. A card that is tapped flies to the middle of the screen, and back again.
#pragma once

#include "src/activity_lib/cards/parts/places.h"

namespace actlib {

class MergeCardAlbumPage : public vestra::Ref {
public:
    MergeCardAlbumPage(CardContext& cards, const MergeCardGroup& group, vestra::Node* popupParent);

    void show(vestra::Node* frame, vestra::Vec2 middle);
    void showPageCardBlinkAnim() const;
    void refreshPageCardNewTag() const;
    void obtainPremiumCardView(int slot) const; // Then shows the rewards that the new card has made due.

private:
    void _onShowCardClick(size_t index);

    CardContext& cards;
    const MergeCardGroup& group;
    vestra::Weak<vestra::Node> popupParent;
    ScriptScene scene;
    GroupProgress progress;
    RewardPlaces rewardPlaces;
    Places<cardsInGroup> slotPlaces, slotButtons;
    std::array<CardAlbumLoader, cardsInGroup> slots;
    vestra::Weak<ActivityPage> display;
};

}
