// The card tab's page: how much is collected, the album's reward, the groups, and the ways to store, wild cards and upgrade.
#pragma once

#include "src/activity_lib/cards/parts/card_list.h"
#include "src/activity_lib/cards/parts/group_item.h"

namespace actlib {

class MergeCardMainView : public CardScreen {
public:
    using CardScreen::CardScreen;

    void show(vestra::Node* parent, vestra::Node* popupParent);
    void refresh();
    void revisit(); // The player has come back to the page.

private:
    void listGroups();
    void greet();
    void explainUpgradeOnce();
    void showRules(int page, Done closed);
    void showUpgrade();
    void usePremiumCard();

    vestra::Weak<vestra::Node> popups, area;
    bool hasGreeted = false;
    RewardPlaces albumRewards;
    CardList list { cards.cache };
    std::map<int, vestra::Weak<MergerCardListItem>> groups; // Those in view, by their ids.
};

}
