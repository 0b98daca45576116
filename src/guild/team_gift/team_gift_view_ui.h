// The popups of the team gift offer: the three packs, the thanks after a purchase, and then what the pack held.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/guild/screen/page.h"
#include "src/guild/team_gift/team_gift_data.h"

namespace guild {

class TeamGiftController;

class TeamGiftViewUI {
public:
    explicit TeamGiftViewUI(TeamGiftController& offer) : offer(offer) { }

    void _createZappet(vestra::Node* parent);
    void onClose() const { root.dismiss(); }
    void showSuccessPurchaseView(const Gift& gift); // Only after the packs have been shown.

private:
    void fillPack(vestra::Node* node, GIFT_TYPE grade);
    void fillGuildPart(vestra::Node* node, const char* gradeName) const;
    void countOfferDown(vestra::Node* node) const;
    void showRewards(const Gift& gift);

    TeamGiftController& offer;
    vestra::Weak<vestra::Node> popupParent;
    Page root, success, rewards;
    std::vector<ScriptScene> rewardSlots;
};

}
