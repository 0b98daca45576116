/*
 * Runs the team treasure from the server's status to the paid reward. Answers land in the store,
 * the rules are asked about them, and the entry, the start page and the main page show the result.
 * Claims pass through the shared claim function, which comes back to sendClaim for the request and
 * to hasServerPaid for its outcome. Once the treasure has ended and nothing is left to claim,
 * settleOnClose closes it, and only then is the status requested that may bring the next one.
 */
#include "src/guild/team_treasure/team_treasure_system.h"

#include "src/guild/core/guild_text.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/network/net_work_center.h"

#include <algorithm>

namespace guild {

namespace {

constexpr TeamEventSystem::Kind treasureKind {
    .name = "TeamTreasure",
    .entryFile = "宝藏活动_图标入口.quendo",
    .collectEnded = "收集动画结束",
    .sheet = "guild_treasure_ui.plist",
    .statusEvent = kEventFor_getTeamTreasureStatus,
    .collectEvent = kEventFor_collectTeamTreasureItem,
    .reportPoints = &NetWorkCenter::collectTeamTreasureItem,
    .onEntryVisibleChange = &GuildSystemDelegate::onTreasureEntryVisibleChange,
    .onGetReward = &GuildSystemDelegate::onGetTreasureReward,
    .startGame = &GuildSystemDelegate::startGameFromTreasure,
};

constexpr const char* chestPopupFiles[]
    = { "宝藏活动_奖励结算_一级宝箱.quendo", "宝藏活动_奖励结算_二级宝箱.quendo", "宝藏活动_奖励结算_三级宝箱.quendo" };

}

// Members are initialised in the order in which the class declares them: the rules are built from
// store and memory, and treasureOfChests is read through the rules. Reordering the declarations
// would read members before they exist.
TeamTreasureSystem::TeamTreasureSystem(DataManager& data, NetWorkCenter& centre, GuildPages& guildPages)
    : TeamEventSystem(treasureKind, data, centre, guildPages, *data.teamTreasureMgr())
    , store(*data.teamTreasureMgr())
    , rules(*store.getTTInfo(), store.chestDetails, store.guildProgress, memory, *data.guildMgr()->getGuildServerData())
    , treasureOfChests(rules.activityID())
{
}

// Gives a key only while the treasure runs and the player has already claimed the first chest;
// otherwise the key is empty.
std::string TeamTreasureSystem::getWarnKeyWhenChangeGuild()
{
    return rules.isInActivity() && rules.isRunning() && rules.isFirstChestClaimed() ? "Key179" : "";
}

// --- The status -------------------------------------------------------------------------------------------------------

void TeamTreasureSystem::listenToServer()
{
    // When the status names a new treasure, the progress requested together with it belongs to the previous one, or was not
    // requested for want of a treasure. So it is requested again.
    listeners.onSuccess(kEventFor_getTeamTreasureStatus, [this] {
        // The exchange stores the current ID in either case and yields the previous one. If 7 is
        // followed by 7 and chests are stored, nothing is done; 7 followed by 8, or by 7 without
        // chests, drops the stored progress.
        if (std::exchange(treasureOfChests, rules.activityID()) == rules.activityID() && !store.chestDetails.empty())
            return;
        store.chestDetails.clear();
        store.guildProgress = 0;
        // The next progress answer may still be the one requested for the previous treasure, so
        // onProgress is told to ask once more after it.
        asksForProgressAgain = true;
        centre.getTeamTreasureProgress();
    });
    TeamEventSystem::listenToServer();
    listeners.onResult(kEventFor_getTeamTreasureProgress, [this](const NetWorkEndData& result) { onProgress(result.isSuccess); });
    listeners.onResult(kEventFor_settleTeamTreasure, [this](const NetWorkEndData& result) {
        // A failure with error code 0 leaves the treasure unsettled, so settleOnClose can send the
        // request again. The check for the end keeps a late answer from settling a treasure that
        // is still running.
        if ((result.isSuccess || result.errorCode != 0) && rules.isEnded()) // A refusal would only be repeated.
            markSettled();
    });
    hearForPage(kEventFor_getTeamTreasureProgress);
    hearForPage(kEventFor_getTreasureGuildMemberDetail);
}

void TeamTreasureSystem::refreshStatus()
{
    centre.getTeamTreasureStatus();
    centre.getTeamTreasureProgress();
}

// Returns the names of the results that belong to this refresh. The progress is requested in any
// case, but it is named only while chests can still be opened.
std::set<std::string> TeamTreasureSystem::refreshAll()
{
    refreshStatus();
    centre.getTreasureGuildMemberDetail();
    std::set<std::string> results { kEventFor_getTeamTreasureStatus, kEventFor_getTreasureGuildMemberDetail };
    if (!rules.isChestOpeningOver())
        results.insert(kEventFor_getTeamTreasureProgress);
    return results;
}

void TeamTreasureSystem::onProgress(bool isSuccess)
{
    // Stands before the check for success, so a failed answer also leads to the repeated request.
    // The exchange clears the flag, which limits this to one repeat.
    if (std::exchange(asksForProgressAgain, false))
        centre.getTeamTreasureProgress();
    if (!isSuccess)
        return;
    grantUnansweredClaims();
    if (!rules.isQualified())
        memory.updateClaimCount(rules.getReachableChestCount());
    updateEntryButton();
}

void TeamTreasureSystem::takeConditions()
{
    // Default conditions are skipped, so they cannot overwrite a level remembered from real ones.
    if (const ActivityConditions& conditions = *data.getActivityConditions(); !conditions.isDefault)
        memory.updateRequireLevel(conditions.treasureLevel);
}

void TeamTreasureSystem::updateLocalData()
{
    const auto id = static_cast<int>(rules.activityID());
    if (rules.isRunning() && !rules.isUnqualified())
        memory.updateTreasureID(id);
    if (!rules.isJoinedGuild())
        memory.updateLevelID(game().getLevelID(), memory.requireLevelID);
    if (!rules.isEnded())
        return;
    // The dot is raised for the end only if no chest is left to open.
    memory.updateEndedTreasureID(id, !rules.hasOpenableChest());
    // Outside the activity or without a guild the player has nothing more to do here, so the
    // treasure is settled at once.
    if (!rules.isInActivity() || !rules.isJoinedGuild()) {
        settleOnClose();
        memory.setDelayComplete();
    }
}

// Can be called after every popup: it does nothing before the end, or while a guild member still
// has a reward to claim. A player who has left the guild does not hold it up.
void TeamTreasureSystem::settleOnClose()
{
    if (!rules.isEnded() || (rules.hasRewardToClaim() && rules.isJoinedGuild()))
        return;
    startPauseAfterSettling();
    if (store.isActivitySettled())
        return;
    // A qualified player is settled by the server, and the answer leads to markSettled. For others
    // no request is needed and the mark is set directly.
    if (rules.isQualified())
        centre.settleTeamTreasure();
    else
        markSettled();
}

void TeamTreasureSystem::markSettled()
{
    store.setActivitySettled(true);
    refreshStatus(); // Now a later treasure can be adopted.
}

// --- The entry and the start page -------------------------------------------------------------------------------------

void TeamTreasureSystem::fillEntry()
{
    entryButton.set("P-可开启宝箱个数", rules.chestCountToShow());
    entryButton.set("P-是否结束", rules.isEnded());
    entryButton.set("P-是否Complete", rules.isComplete());
    entryButton.set("P-是否Open", rules.isOpen());
}

void TeamTreasureSystem::tickEntry()
{
    entryButton.set("P-倒计时", getCountdownText());
    entryButton.run("刷新倒计时");
}

// Without a guild the player is invited to join. Inside the activity the first tap explains the
// event and later ones open the main page, which an ended treasure does at once. Outside it the
// main page opens only for a reward left after the end.
void TeamTreasureSystem::onEntryTapped()
{
    memory.setGreenComplete();
    if (!rules.isJoinedGuild()) {
        createStartLayer("加入公会", "Key165");
    } else if (rules.isInActivity() ? memory.isFirstOpenComplete || rules.isEnded() : rules.isEndedWithReward()) {
        return createMainLayer();
    } else if (!rules.isInActivity()) {
        createStartLayer("关卡开始", "Key167");
    } else {
        memory.setFirstOpenComplete();
        createStartLayer("活动开始", "Key163");
    }
    refreshStatus();
}

void TeamTreasureSystem::onLevelWon(int points)
{
    if (rules.isEnded() && rules.isJoinedGuild())
        memory.updateGuildID(rules.ownGuild.guild_id);
    // Kept until the collect animation plays, which may show a chest as ready only if the points
    // are confirmed too.
    hasReachedNewChest = rules.reachesNewChest(points);
}

void TeamTreasureSystem::playCollectAni()
{
    entryButton.set("P-收集后可打开宝箱", cache.confirmed && hasReachedNewChest);
    entryButton.run("收集");
}

void TeamTreasureSystem::onCollectAniEnded()
{
    if (rules.isEndedWithReward() && !mainLayer())
        createMainLayer();
    updateLocalData();
    refreshStatus();
}

void TeamTreasureSystem::createStartLayer(const std::string& pageType, const std::string& descriptionKey)
{
    startPage.open(popupNode(), "宝藏活动_活动开始界面.quendo",
        {
            { reportNodes, "倒计时",
                [this](const ScriptCall& call) { showTimeLeftOn(ScriptScene::of(call.node), "刷新倒计时"); } },
            { "点击加入公会按钮", [this] { joinGuildFromStartLayer(); } },
            { "点击关卡开始按钮", [this] { playFromStartLayer(); } },
            { "点击关闭按钮", [this] { closeStartLayer(); } },
            { "点击继续按钮", [this] { continueFromStartLayer(); } },
        });
    startPage.run(reportNodes);
    startPage.set("P-页面类型", pageType);
    startPage.set("P-活动描述", guildText(descriptionKey));
    startPage.run("展示页面");
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

void TeamTreasureSystem::openChest(std::vector<size_t> indexes)
{
    // Drops indexes out of range and chests that cannot be opened now. The filter runs again for
    // each remaining list, so a chest that changed while a popup was open is judged by its new
    // state.
    std::erase_if(indexes, [this](size_t index) { return index >= chestCount || rules.getOpenableChestID(index) < 1; });
    if (indexes.empty()) {
        if (rules.canClaimPersonalReward())
            openPersonReward();
        return;
    }
    const size_t index = indexes.front();
    // With {0, 1, 2} the first popup keeps {1, 2} for later, the next keeps {2}, and the last
    // leaves an empty list, which leads to the personal reward.
    const auto onLeft = [this, rest = std::vector(indexes.begin() + 1, indexes.end())] {
        openChest(rest);
        settleOnClose();
        refreshStatus();
    };
    const auto onPaid = [=, this](int, const ClaimAnswer& answer) {
        // The main page goes away only once the chest is paid, so a failed claim can leave the
        // player on it.
        destoryMainLayer();
        rewardPopup.open(popupNode(), chestPopupFiles[index], inChestOrder(answer.rewards, index), rewardTable, onLeft);
    };
    claim({ { rules.chests[index].chestId, rules.chests[index].rewards } }, onPaid, [this] { onClaimFailed(); });
}

void TeamTreasureSystem::openChestNotJump()
{
    std::vector<Claim> claims;
    // The answers name a chest by its ID, while the page knows it by its position, so the way back
    // is kept here.
    std::map<int, size_t> indexById;
    for (size_t index = 0; index < chestCount; ++index) {
        if (const int id = rules.getOpenableChestID(index); id >= 1) {
            claims.push_back({ id, rules.chests[index].rewards });
            indexById[id] = index;
        }
    }
    const auto onPaid = [this, indexById](int id, const ClaimAnswer& answer) {
        treasurePage.fillChestRewardNoJump(indexById.at(id), answer.rewards);
    };
    claim(claims, onPaid, [this] { onClaimFailed(); });
}

void TeamTreasureSystem::openPersonReward()
{
    // The reward depends on the player's own rank in the stored member rows, as they stand when
    // the claim is made.
    const MemberRows members(store, data.getSelfData()->user_id);
    const auto onLeft = [this] {
        settleOnClose();
        refreshStatus();
    };
    const auto onPaid = [this, onLeft](int, const ClaimAnswer& answer) {
        destoryMainLayer();
        rewardPopup.open(popupNode(), "宝藏活动_奖励结算_个人奖励.quendo", answer.rewards, rewardTable, onLeft);
    };
    claim({ { Claim::forRank, rewardsOfRank(store.playerRankRewards, members.ownRank()) } }, onPaid, [this] { onClaimFailed(); });
}

std::vector<Reward> TeamTreasureSystem::inChestOrder(std::vector<Reward> rewards, size_t index) const
{
    // The sorting counts chests from 1, so index 0 is passed as 1.
    rewardTable.sortRewardsByOrder(rewards, static_cast<int>(index) + 1);
    return rewards;
}

void TeamTreasureSystem::sendClaim(int chestId, ClaimCallback onAnswer)
{
    if (chestId == Claim::forRank)
        claimPersonalReward(onAnswer);
    else
        claimChestReward(chestId, onAnswer);
}

void TeamTreasureSystem::claimChestReward(int chestId, const ClaimCallback& onAnswer)
{
    centre.claimTeamTreasureReward(chestId, EGuildTeamTreasureRewardType::Chest, onAnswer);
}

void TeamTreasureSystem::claimPersonalReward(const ClaimCallback& onAnswer)
{
    centre.claimTeamTreasureReward(Claim::forRank, EGuildTeamTreasureRewardType::GuildRank,
        life.guard([this, onAnswer, id = rules.activityID()](const ClaimAnswer& answer) {
            if (answer.isPaid && id == rules.activityID())
                store.getTTInfo()->attr5 = NoRewards;
            onAnswer(answer);
        }));
}

// Judges by the stored state: a personal reward that is no longer ready counts as paid, and a
// chest that is not in the list counts as unpaid.
bool TeamTreasureSystem::hasServerPaid(int chestId) const
{
    if (chestId == Claim::forRank)
        return !rules.isPersonalRewardReady();
    const auto chest = std::ranges::find(rules.chests, chestId, &TT_ChestDetail::chestId);
    return chest != rules.chests.end() && chest->chestState == TT_ChestDetail::Claimed;
}

// A page without a close button would hold the player until the server is back.
void TeamTreasureSystem::onClaimFailed()
{
    if (!rules.isShowCloseButton())
        destoryMainLayer();
}

}
