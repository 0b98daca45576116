// The card tab: a locked background, and from level 41 on the collection. It also takes the packs that others give.
#pragma once

#include "src/activity_lib/cards/merge_card_system.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

class z5CardTab : public z5Module, public ICardFeature, private actlib::MergeCardDelegate {
public:
    static constexpr int unlockLevel = 41;
    static const actlib::MergeCardCfgFile files;

    void createSubSystems(bool replayMode) override;
    void setUp() override;
    void setPosNodes(const z5PosNodes& nodes) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // --- ICardFeature. Groups with another board template have no cards, and their packs are dropped -------------------
    void popupDrawCardPack(z5GameAssetType type, int count) override;
    void addCardPack(z5GameAssetType type, int count) override;
    void popupStashCardPack(Done done) override;
    void afterOpenCardPacks(Done done) override { cards.afterOpenPrizes(std::move(done)); }
    std::optional<Task> createCardGuidance() override;
    std::optional<Task> createCardPreview(bool isAllowed) override;
    bool isCardActivityActive() override;

    void addWildCard() { cards.popupPremiumCardLayer(popupNode.get()); } // Opens the choice for one that the player holds.
    void updateCardView() { cards.updateCardMainView(); }
    bool isCardActivityAlreadyActive() const; // From the level after the one that unlocks it.
    bool isGuidanceStage() const;
    actlib::MergeCardSystem& getCardSystem() { return cards; }

private:
    // --- MergeCardDelegate --------------------------------------------------------------------------------------------
    void showRewardInfo(const std::string&) override { }
    void distributeCardReward(const Items& items, actlib::Done done) override;
    std::pair<std::string, std::string> getPropPlistAndPic(const std::string& name) override;
    int getRemainingTime() override { return cards.getActivityRemainingTime(); }
    void jumpToCardPage() override { feature<INavigatorFeature>().jumpToTab(z5NavTabType::cards); }

    void createOrUpdateBackground();
    void showPopupGuidance();
    void showMainPageGuidance();

    bool isEnabled = true;
    actlib::MergeCardSystem cards { *this };
    vestra::Weak<vestra::Node> pageNode, popupNode;
    kivutils::ScriptScene background, guidance;
    vestra::Lifetime lifetime;
};

}
