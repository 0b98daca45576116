// The team treasure: the points of all members fill one bar with three chests, which each member opens.
#pragma once

#include "src/guild/team_event/event_debug_panel.h"
#include "src/guild/team_event/event_reward_popup.h"
#include "src/guild/team_treasure/treasure_data.h"
#include "src/guild/team_treasure/treasure_page.h"
#include "src/guild/team_treasure/treasure_rules.h"

namespace guild {

class TeamTreasureSystem : public TeamEventSystem {
public:
    TeamTreasureSystem(DataManager& data, NetWorkCenter& centre, GuildPages& guildPages);

    std::set<std::string> getImageRes() override { return { "guild_team_ui.plist" }; }
    std::string getWarnKeyWhenChangeGuild() override;
    bool hasUnclaimedPrize() const override { return rules.hasRewardToClaim(); }

    // --- For the page ---------------------------------------------------------------------------------------------------
    void refreshStatus() override; // Also asks for the progress.
    void settleOnClose() override;
    void createStartLayer(const std::string& pageType, const std::string& descriptionKey) override;
    void openChest(std::vector<size_t> indexes); // One popup after the other; the personal reward comes last.
    void openChestNotJump(); // All at once, on the main page.
    void openPersonReward();
    std::vector<Reward> inChestOrder(std::vector<Reward> rewards, size_t index) const;

    TeamTreasureManager& store;
    TreasureData memory;
    const TreasureRules rules;

private:
    const TeamEventRules& eventRules() const override { return rules; }
    TeamEventMemory& eventMemory() override { return memory; }
    void listenToServer() override;
    void onProgress(bool isSuccess);
    void takeConditions() override;
    void updateLocalData() override;
    void markSettled();

    void fillEntry() override;
    void tickEntry() override;
    void onEntryTapped() override;
    void onLevelWon(int points) override;
    void playCollectAni() override;
    void onCollectAniEnded() override;

    std::set<std::string> refreshAll() override;
    void openMainLayer() override { treasurePage.open(); }
    Page& mainLayer() override { return treasurePage.page; }

    void sendClaim(int chestId, ClaimCallback onAnswer) override;
    void claimChestReward(int chestId, const ClaimCallback& onAnswer);
    void claimPersonalReward(const ClaimCallback& onAnswer);
    bool hasServerPaid(int chestId) const override;
    void onClaimFailed();

    void showDebugOnRoot() override; // In treasure_debug.cpp.

    int64_t treasureOfChests; // To which the stored chests belong.
    bool asksForProgressAgain = false;
    bool hasReachedNewChest = false; // By the last won level.
    TreasurePage treasurePage { *this };
    EventRewardPopup rewardPopup;
    EventDebugPanel debugPanel { *this };
    bool generatesPoints = false;
};

}
