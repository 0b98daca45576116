// The card collection, as the game sees it. Packs are stashed with DrawCardHelper and opened here.
//
// Before loadFileConfig(), and with a card set that cannot be used, it opens nothing and calls callbacks at once.
#pragma once

#include "src/activity_lib/cards/model/draw_card_helper.h"
#include "src/activity_lib/cards/parts/card_context.h"

namespace actlib {

class MergeCardMainView;

class MergeCardSystem {
public:
    explicit MergeCardSystem(MergeCardDelegate& delegate);
    ~MergeCardSystem();

    void loadFileConfig(const MergeCardCfgFile& files);
    void setTopLayer(vestra::Node* node) { topLayer = node; } // For all that opens from the main page.

    // --- The main page ------------------------------------------------------------------------------------------------
    void popupCardMainLayer(vestra::Node* parent, Done closed); // A page that is still open shows what has come since.
    void updateCardMainView();
    void removeCardMainView();
    void preloadCardRes() const; // In the background, since decoding the pictures takes longer than a frame.
    void removeCardRes(); // Also closes whatever is still open. Callbacks that wait are called.

    // --- Packs and wild cards -----------------------------------------------------------------------------------------
    // Shows rewards that are due, all waiting packs and new wild cards. A call meanwhile only adds its callback.
    void popupStashCard(vestra::Node* parent, Done done);
    void afterOpenPrizes(Done done); // Opens none. Without any that is open it calls back at once.
    void popupStashPremiumCard(vestra::Node* parent, Done done) { popupStashCard(parent, std::move(done)); }
    void stashPremiumCard(int count);
    int getStashPremiumCardCounts() const; // The wild cards held, or 0 if the player has been told of them.
    void popupPremiumCardLayer(vestra::Node* parent);

    bool getShowFirstGuidance() const { return cards && cards->userData.getShowFirstGuidance(); }
    int getActivityRemainingTime() const { return cards ? std::max(cards->model.getCardRoundLeftTime(), 0) : 0; }
    std::string getActivityRemainingTimeLabel() const { return cards ? cards->model.getCardRoundLeftTimeLabel() : ""; }

    // --- For testers --------------------------------------------------------------------------------------------------
    const MergeCardUserData* getUserData() const { return cards ? &cards->userData : nullptr; }
    void addSomeCards(int groupId, int cardId);
    void popupGroupRewardLayer(int groupId);
    void popupAlbumRewardLayer();
    void resetUserData();
    void clearUserData();

private:
    bool isUsable() const { return cards && !cards->model.getCardSet().empty(); }
    void checkSeason();
    void showNextPrize();
    void finishPrizes();

    MergeCardDelegate& delegate;
    std::unique_ptr<CardContext> cards;
    vestra::Weak<vestra::Node> topLayer, prizeParent;
    vestra::Weak<MergeCardMainView> mainView;
    vestra::Once<void()> mainViewClosed;
    std::vector<Done> afterPrizes; // Not empty while they are being shown.
};

}
