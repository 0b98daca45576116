/*
 * Runs the team battle for the player: it requests the status and rankings, updates what the
 * device remembers, fills the entry and start page, and claims the rewards. The rules refer to the
 * store's status, the memory and the own guild, so a change in any of them shows at once in the
 * entry, the page and the claims. A claim goes from claimRewards() through sendClaim() to
 * showRewards(), which opens one popup after the other and then settles the battle. Settling comes
 * last because it makes room for the next battle, and it waits while a guild member still has
 * something to claim.
 */
#include "src/guild/team_battle/battle_system.h"

#include "src/guild/core/guild_text.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

namespace {

constexpr TeamEventSystem::Kind battleKind {
    .name = "TeamBattle",
    .entryFile = "竞赛活动_图标入口.quendo",
    .collectEnded = "收集完成",
    .sheet = "guild_battle_ui.plist",
    .statusEvent = kEventFor_getTeamBattleStatus,
    .collectEvent = kEventFor_collectTeamBattleItem,
    .reportPoints = &NetWorkCenter::collectTeamBattleItem,
    .onEntryVisibleChange = &GuildSystemDelegate::onBattleEntryVisibleChange,
    .onGetReward = &GuildSystemDelegate::onGetBattleReward,
    .startGame = &GuildSystemDelegate::startGameFromBattle,
};

}

BattleSystem::BattleSystem(DataManager& data, NetWorkCenter& centre, GuildPages& guildPages)
    : TeamEventSystem(battleKind, data, centre, guildPages, *data.teamBattleMgr())
    , store(*data.teamBattleMgr())
    , rules(*store.teamBattleInf(), memory, *data.guildMgr()->getGuildServerData())
{
}

// --- The status -------------------------------------------------------------------------------------------------------

void BattleSystem::listenToServer()
{
    TeamEventSystem::listenToServer();
    hearForPage(kEventFor_teamBattleGuildDetail);
    hearForPage(kEventFor_teamBattleMemberDetail);
}

void BattleSystem::refreshStatus() { centre.getTeamBattleStatus(); }

std::set<std::string> BattleSystem::refreshAll()
{
    store.guildRewards.clear(); // They may be those of an earlier battle.
    store.personalRewards.clear();
    centre.checkOrClaimTeamBattleRewards(false);
    centre.getTeamBattleStatus();
    centre.teamBattleGuildDetail();
    centre.teamBattleMemberDetail();
    // The reward check is sent too, but it has no event in this set.
    return { kEventFor_getTeamBattleStatus, kEventFor_teamBattleGuildDetail, kEventFor_teamBattleMemberDetail };
}

void BattleSystem::takeConditions()
{
    // Conditions still marked as default are not passed to memory, so they cannot be remembered as
    // this battle's level and member limit.
    if (const ActivityConditions& conditions = *data.getActivityConditions(); !conditions.isDefault) {
        memory.updateRequireLevel(conditions.battleLevel);
        memory.updateMemberLimit(conditions.battleMemberLimit);
    }
}

void BattleSystem::updateLocalData()
{
    const auto id = static_cast<int>(rules.activityID());
    const bool endedOnServer = store.teamBattleInf()->endedOnServer;
    if (!rules.isJoinedGuild())
        memory.updateLevelID(game().getLevelID(), memory.requireLevelID);
    // Only a battle that is still open to the guild is adopted. One that has ended or shuts the
    // guild out must not become the remembered activity, as that could reset the member limit.
    if (!endedOnServer && !rules.isGuildOut() && !rules.isEnded())
        memory.updateActivityID(id);
    if (!rules.isEnded())
        return;
    memory.updateEndedActivityID(id);
    if (rules.canClaimReward()) // The entry's text already says so, and needs no red dot.
        memory.setRedComplete();
    // A player who is not in the battle has no result to look at, so the battle is settled here
    // instead of when a page closes. settleOnClose() may still refuse if a reward is waiting.
    if (endedOnServer && !rules.isPlayerInBattle()) {
        settleOnClose();
        memory.setDelayComplete();
    }
}

void BattleSystem::settleOnClose()
{
    // An unclaimed reward holds the settling back only for a player in a guild. Without a guild,
    // the battle is settled although the reward is still marked as available.
    if (!rules.isEnded() || (rules.hasUnclaimedReward() && rules.isJoinedGuild()))
        return;
    startPauseAfterSettling();
    if (store.isActivitySettled())
        return;
    // This is set before the new request goes out, so a repeated call returns at the check above
    // and does not send another.
    store.setActivitySettled(true);
    memory.setSettled();
    refreshStatus(); // The store takes over a later battle only after this one is settled.
}

// --- The entry and the start page -------------------------------------------------------------------------------------

void BattleSystem::fillEntry()
{
    entryButton.set("P-排名", rules.getGuildRank());
    entryButton.set("P-玩家是否在公会", rules.isPlayerInBattle());
}

void BattleSystem::tickEntry()
{
    entryButton.set("P-倒计时", getCountdownText());
    entryButton.set("P-状态", rules.entryState());
    entryButton.run("更新倒计时");
}

void BattleSystem::onEntryTapped()
{
    // After the end, a guild that has become too small can still claim its rewards.
    const bool hasEnoughMembers = rules.isMemberCountValid() || rules.isEnded();
    if (!rules.isJoinedGuild()) {
        createStartLayer("加入公会", "Key141");
    } else if (!hasEnoughMembers) {
        createStartLayer("继续按钮", "Key142");
    } else if (rules.isPlayerInBattle() ? memory.isFirstOpenComplete || rules.isEnded() : rules.hasUnclaimedReward()) {
        return createMainLayer();
    } else {
        memory.setFirstOpenComplete();
        createStartLayer(rules.isPlayerInBattle() ? "活动开始" : "开始按钮", "Key140");
    }
    refreshStatus();
}

void BattleSystem::createStartLayer(const std::string& pageType, const std::string& textKey)
{
    // The value is empty without a guild, which also decides the "有" or "无" below. The handler
    // copies it, since it runs after this function may have returned.
    const std::optional<int> logo = rules.isJoinedGuild() ? std::optional(rules.ownGuild.logo_id) : std::nullopt;
    startPage.open(popupNode(), "竞赛活动_活动开始界面.quendo",
        {
            { reportNodes, "倒计时",
                [this](const ScriptCall& call) { showTimeLeftOn(ScriptScene::of(call.node), "更新倒计时"); } },
            { reportNodes, "公会系统_公会按钮", [logo](const ScriptCall& call) { paintGuildIcon(call.node, logo); } },
            { "点击继续按钮", [this] { destoryStartLayer(); } },
            { "点击关闭界面按钮", [this] { closeStartLayer(); } },
            { "点击活动开始按钮", [this] { continueFromStartLayer(); } },
            { "点击加入公会按钮", [this] { joinGuildFromStartLayer(); } },
            { "点击关卡开始按钮", [this] { playFromStartLayer(); } },
        });
    startPage.run(reportNodes);
    startPage.set("P-页面类型", pageType);
    startPage.set("P-有无公会", logo ? "有" : "无");
    startPage.set("P-活动描述", guildText(textKey, std::to_string(memory.memberLimit), std::to_string(memory.memberLimit)));
    startPage.run("展示页面");
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

void BattleSystem::claimRewards(bool showsGuildFirst)
{
    // Nothing is left to claim, so the button just closes the page.
    if (!rules.hasUnclaimedReward())
        return destoryMainLayer();
    Claim both { .offered = store.guildRewards };
    both.offered.insert(both.offered.end(), store.personalRewards.begin(), store.personalRewards.end());
    // The two lists may not have arrived yet, or may have been cleared by refreshAll().
    if (both.offered.empty())
        both.offered = rewardsByRanks();
    const auto onPaid = [this, showsGuildFirst](int, const ClaimAnswer& answer) {
        destoryMainLayer();
        showRewards(answer, showsGuildFirst);
    };
    claim({ both }, onPaid, [this] { destoryMainLayer(); });
}

// What the page shows. It stands in for the server's own list while that is not there.
std::vector<Reward> BattleSystem::rewardsByRanks() const
{
    std::vector<Reward> rewards;
    // The two halves have separate flags. If attr4 is available and attr5 is not, a guild at rank
    // 2 gives only the guild rewards of rank 2, and the player's own rank is not looked up.
    if (store.teamBattleInf()->attr4 == RewardsAvailable)
        rewards = rewardsOfRank(store.guildRankRewards, rules.getGuildRank());
    if (rules.canClaimReward()) {
        const MemberRows members(store, data.getSelfData()->user_id);
        const std::vector<Reward> own = rewardsOfRank(store.playerRankRewards, members.ownRank());
        rewards.insert(rewards.end(), own.begin(), own.end());
    }
    return rewards;
}

void BattleSystem::sendClaim(int, ClaimCallback onAnswer)
{
    // The id is taken when the claim is sent. If the store has moved on to another battle by the
    // time of the answer, that battle's flags are left alone.
    centre.checkOrClaimTeamBattleRewards(true, life.guard([this, onAnswer, id = rules.activityID()](const ClaimAnswer& answer) {
        if (answer.isPaid && id == rules.activityID())
            store.teamBattleInf()->attr4 = store.teamBattleInf()->attr5 = NoRewards;
        // This has to follow the clearing of the flags: showRewards() ends in settleOnClose(),
        // which would refuse while a reward still counts as unclaimed.
        onAnswer(answer);
    }));
}

// Shows one part, then calls itself from the popup with the rest. If both parts are filled and
// showsGuildFirst is false, the first call shows the personal rewards, the second the guild's, and
// the third finds nothing and settles the battle.
void BattleSystem::showRewards(ClaimAnswer unshown, bool showsGuildFirst)
{
    const bool isGuildsTurn = !unshown.guildRewards.empty() && (showsGuildFirst || unshown.rewards.empty());
    // The exchange empties the part that is about to be shown. Without it the same popup would
    // open again and again.
    const std::vector<Reward> rewards = std::exchange(isGuildsTurn ? unshown.guildRewards : unshown.rewards, {});
    if (rewards.empty()) {
        settleOnClose();
        return refreshStatus();
    }
    rewardPopup.open(popupNode(), isGuildsTurn ? "竞赛活动_奖励结算_公会界面.quendo" : "竞赛活动_奖励结算_个人界面.quendo",
        rewards, rewardTable, [=, this] { showRewards(unshown, showsGuildFirst); });
}

}
