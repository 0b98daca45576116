// The team battle: won levels bring points for the guild, guilds and members are ranked, and the first of both are paid.
#pragma once

#include "src/guild/team_battle/battle_page.h"
#include "src/guild/team_battle/battle_rules.h"
#include "src/guild/team_event/event_debug_panel.h"
#include "src/guild/team_event/event_reward_popup.h"

namespace guild {

// Supplies what is special to the team battle through the overrides below, while the shared course
// of a team event stays in TeamEventSystem. The page works directly on the public store, memory
// and rules, so a change to these also affects what it draws.
class BattleSystem : public TeamEventSystem {
public:
    BattleSystem(DataManager& data, NetWorkCenter& centre, GuildPages& guildPages);

    std::set<std::string> getImageRes() override { return { "guild_team_ui.plist", "guild_battle_ui.plist" }; }
    // The warning is given only during a running battle in which the guild's part counts for this
    // player. After the end the key is empty, even if a reward is still unclaimed.
    std::string getWarnKeyWhenChangeGuild() override { return rules.isRunning() && rules.isGuildInBattle() ? "Key151" : ""; }
    bool hasUnclaimedPrize() const override { return rules.hasUnclaimedReward(); }

    // --- For the page ---------------------------------------------------------------------------------------------------
    void refreshStatus() override;
    void settleOnClose() override;
    void createStartLayer(const std::string& pageType, const std::string& textKey) override;
    // One claim pays for both ranks. The two differ in which reward is shown first.
    void claimAll() { claimRewards(true); }
    void claimPersonal() { claimRewards(false); }

    TeamBattleManager& store;
    BattleData memory;
    // It is built from the status inside store, so it must stay below store. Being const does not
    // freeze it: it holds references and follows each new status.
    const BattleRules rules;

private:
    const TeamEventRules& eventRules() const override { return rules; }
    TeamEventMemory& eventMemory() override { return memory; }
    void listenToServer() override;
    void takeConditions() override;
    void updateLocalData() override;

    void fillEntry() override;
    void tickEntry() override;
    void onEntryTapped() override;
    void playCollectAni() override { entryButton.run("收集"); }
    // The new status is requested only after the animation has ended, not while it is playing.
    void onCollectAniEnded() override { refreshStatus(); }

    std::set<std::string> refreshAll() override;
    void openMainLayer() override { battlePage.open(); }
    Page& mainLayer() override { return battlePage.page; }

    void claimRewards(bool showsGuildFirst);
    std::vector<Reward> rewardsByRanks() const;
    void sendClaim(int chestId, ClaimCallback onAnswer) override;
    // A battle has a single claim for both ranks, so the chest id plays no part. Once the battle
    // has ended and neither reward is available, an earlier claim counts as paid.
    bool hasServerPaid(int) const override { return rules.isEnded() && !rules.hasUnclaimedReward(); }
    // The answer is taken by value, because each step removes what it shows.
    void showRewards(ClaimAnswer unshown, bool showsGuildFirst);

    // These are in battle_debug.cpp.
    enum class Generation { Off, Points, Teams };
    void showDebugOnRoot() override;
    void switchGeneration(Generation wanted);
    void generateForFetchedMembers();

    // The page receives this object while it is still being built. It may keep the reference, and
    // the members above are ready, but those below are not.
    BattlePage battlePage { *this };
    EventRewardPopup rewardPopup;
    EventDebugPanel debugPanel { *this };
    Generation generation = Generation::Off;
    // Counts confirmed reports, not requests, and restarts when Teams is switched on.
    int generatedTeamCount = 0;
};

}
