// The network centre's calls for the leaderboards, the team battle and the team treasure.

#include "src/guild/data/rank_data_manager.h"
#include "src/guild/data/team_battle_manager.h"
#include "src/guild/data/team_treasure_manager.h"
#include "src/guild/network/call_path.h"
#include "src/guild/network/reply_mappers.h"
#include "src/guild_sdk/schema/rank.pb.h"
#include "src/guild_sdk/schema/team_battle.pb.h"
#include "src/guild_sdk/schema/team_treasure.pb.h"

#include <algorithm>

namespace guild {

namespace {

// The choice is made at compile time by what the reply type offers. A type that had both fields
// would give user_rank.
template <typename Reply> int ownRankIn(const Reply& reply)
{
    if constexpr (requires { reply.user_rank(); })
        return reply.user_rank();
    else
        return reply.guild_rank();
}

// Takes the battle id that the store holds at the moment of the call. getTeamBattleStatus is what
// hands the store a new one, so it should have been answered before the other battle calls are
// made.
template <typename Request> Request withBattle(Request request, DataManager& data)
{
    request.set_team_battle_id(data.teamBattleMgr()->teamBattleInf()->battleId);
    return request;
}

// Does the same for the treasure, whose id reaches the store through getTeamTreasureStatus.
template <typename Request> Request withTreasure(Request request, DataManager& data)
{
    request.set_team_treasure_id(data.teamTreasureMgr()->getTTInfo()->treasureId);
    return request;
}

// Fills only what battle and treasure have in common. The caller must add the id and the remaining
// attributes, whose meaning differs between the two. Times are kept in whole seconds.
template <typename Status> void fillEvent(TeamEventInfo& event, const Status& status)
{
    event.state = status.activity_status();
    event.attr2 = status.guild_joined_status();
    event.attr3 = status.player_joined_status();
    event.attr5 = status.player_reward_status();
    event.startTime = status.start_timestamp().seconds();
    event.endTime = status.end_timestamp().seconds();
}

// The order of the packs is kept, so index 0 holds the rewards of the first pack. No packs give an
// empty list.
template <typename Packs> std::vector<RewardPackage> rewardsByRank(const Packs& packs)
{
    std::vector<RewardPackage> packages;
    for (const kiv_service::RewardPack& pack : packs)
        packages.push_back({ .rewards = rewardsOf(pack) });
    return packages;
}

// Two overloads hide that the two row types spell this accessor differently, so takeTeamMembers
// can serve both.
const kiv_service::PlayerBasicInfo& playerIn(const kiv_service::PlayerBattleInfo& row) { return row.playerbasicinfo(); }
const kiv_service::PlayerBasicInfo& playerIn(const kiv_service::PlayerTreasureInfo& row) { return row.player_basic_info(); }

// Replaces the whole member list, so a repeated answer does not add members twice. is_self can be
// set only after fill, because the comparison needs the member's user_id.
template <typename Rows> void takeTeamMembers(TeamEventStore& store, const Rows& rows, const std::string& ownUserId)
{
    store.clearPlayerInfoArr();
    for (const auto& row : rows) {
        TeamMemberInfo member;
        fill(member, playerIn(row));
        member.points = row.points();
        member.joinState = row.joined_status();
        member.is_self = member.user_id == ownUserId;
        store.addMember(member);
    }
}

}

// --- Leaderboards -----------------------------------------------------------------------------------------------------

// An empty answer changes nothing. Positions outside 1 to the number of entries are skipped.
template <typename Method, typename Row>
void NetWorkCenter::askForRanks(const ResultEvent& event, Method method, int count, RankList<Row>& list)
{
    // Returns without a report, so a listener gets no event until the player has an id.
    if (serverSelf.user_id.empty())
        return;
    auto request = ownRequest<kiv_service::RankRequest>();
    request.set_limit(count);
    call(event, method, request, [this, &list](const auto& reply) {
        // The old list stays, yet call still reports the event as a success.
        if (reply.rankings().empty())
            return;
        list.clear();
        list.ownRank = ownRankIn(reply);
        // The rankings are a map keyed by position, and a protobuf map has no fixed order, so the
        // loop counts upwards and looks each position up. With the keys 1, 2 and 5 the size is 3:
        // positions 1 and 2 are added, 3 is not found and 5 is never reached.
        for (int rank = 1; rank <= static_cast<int>(reply.rankings().size()); ++rank) {
            if (const auto entry = reply.rankings().find(rank); entry != reply.rankings().end())
                fill(list.addRow(rank), entry->second);
        }
        data.rankMgr()->saveData();
    });
}

// Each of the four boards has its own event. As call allows one call in flight per event, the
// boards can load side by side, while a second request for the same board is dropped.
void NetWorkCenter::getGlobalUserRank(int count)
{
    askForRanks(kEventFor_getGlobalUserRank, &GuildClient::getGlobalUserRank, count, data.rankMgr()->globalUserRankList);
}

void NetWorkCenter::getRegionalUserRank(int count)
{
    askForRanks(kEventFor_getRegionalUserRank, &GuildClient::getRegionalUserRank, count, data.rankMgr()->regionalUserRankList);
}

void NetWorkCenter::getGlobalGuildRank(int count)
{
    askForRanks(kEventFor_getGlobalGuildRank, &GuildClient::getGlobalGuildRank, count, data.rankMgr()->globalGuildRankList);
}

void NetWorkCenter::getRegionalGuildRank(int count)
{
    askForRanks(kEventFor_getRegionalGuildRank, &GuildClient::getRegionalGuildRank, count, data.rankMgr()->regionalGuildRankList);
}

// --- Team battle ------------------------------------------------------------------------------------------------------

void NetWorkCenter::getBattleStartRequirements()
{
    const kiv_service::BattleStartRequirementsRequest request;
    // The step takes only the reply, so it does not run after a failure and the stored
    // requirements stay as they were.
    call(kEventFor_getBattleStartRequirements, &GuildClient::getBattleStartRequirements, request, [this](const auto& reply) {
        TeamBattleManager& store = *data.teamBattleMgr();
        store.battleRequirement1 = reply.start_level();
        store.battleRequirement2 = reply.member_limit();
        store.saveData();
    });
}

void NetWorkCenter::getTeamBattleStatus()
{
    if (serverSelf.user_id.empty())
        return;
    const auto request = ownRequest<kiv_service::GetTeamBattleStatusRequest>();
    call(kEventFor_getTeamBattleStatus, &GuildClient::getTeamBattleStatus, request, [this](const auto& reply) {
        // The answer is put into a separate object and handed to follow, instead of being written
        // over the stored one field by field. totalPoints is not set here, so what becomes of the
        // stored value is up to follow.
        const kiv_service::TeamBattleInfo& info = reply.team_battle_info();
        TeamBattleInfo status;
        fillEvent(status, info);
        status.battleId = info.team_battle_id();
        status.attr4 = info.guild_reward_status();
        status.attr9 = info.guild_rank();
        data.teamBattleMgr()->teamBattleInf()->follow(status);
    });
}

void NetWorkCenter::teamBattleGuildDetail()
{
    const auto request = withBattle(ownRequest<kiv_service::TeamBattleGuildDetailRequest>(), data);
    call(kEventFor_teamBattleGuildDetail, &GuildClient::teamBattleGuildDetail, request, [this](const auto& reply) {
        TeamBattleManager& store = *data.teamBattleMgr();
        // The list is rebuilt from each answer. The row reference is good only until the next
        // emplace_back, so it must not be kept beyond its turn of the loop.
        store.guildInfoArr.clear();
        for (const kiv_service::GuildBattleInfo& info : reply.guild_battle_infos()) {
            GuildBattleInfo& row = store.guildInfoArr.emplace_back();
            fill(row, info.guildbasicinfo());
            row.points = info.points();
            // Must come after fill, since nothing else here sets the row's guild_id.
            row.isSelfGuild = row.guild_id == serverGuild.guild_id;
        }
        store.guildRankRewards = rewardsByRank(reply.rewards());
    });
}

void NetWorkCenter::teamBattleMemberDetail()
{
    const auto request = withBattle(ownRequest<kiv_service::TeamBattleMemberDetailRequest>(), data);
    // Members and rank rewards are replaced together, so the two come from the same answer.
    call(kEventFor_teamBattleMemberDetail, &GuildClient::teamBattleMemberDetail, request, [this](const auto& reply) {
        takeTeamMembers(*data.teamBattleMgr(), reply.player_battle_infos(), serverSelf.user_id);
        data.teamBattleMgr()->playerRankRewards = rewardsByRank(reply.rewards());
    });
}

// Check and claim use the same server method and differ in the claim flag. Nothing is paid out
// here: the rewards are stored and handed to onAnswer, which may be empty. If the same event is
// already in flight, call drops the request and onAnswer is not called.
void NetWorkCenter::checkOrClaimTeamBattleRewards(bool claim, ClaimCallback onAnswer)
{
    auto request = withBattle(ownRequest<kiv_service::CheckOrClaimTeamBattleRewardsRequest>(), data);
    request.set_claim(claim);
    const auto step = [this, onAnswer](const kiv_service::AvailableRewardsResponse& reply, const Outcome& outcome) {
        // The step takes the Outcome and so runs after a failure too. The reply is empty then, and
        // the answer carries the error code with no rewards.
        const ClaimAnswer answer { outcome.ok, outcome.code(), rewardsOf(reply.personal_rewards()),
            rewardsOf(reply.guild_rewards()) };
        // Without this test, a failed call would wipe the stored rewards with the empty ones of
        // the answer.
        if (outcome.ok) {
            data.teamBattleMgr()->personalRewards = answer.rewards;
            data.teamBattleMgr()->guildRewards = answer.guildRewards;
        }
        if (onAnswer)
            onAnswer(answer);
    };
    // With two events, a check that is still in flight does not block a claim.
    call(claim ? kEventFor_claimTeamBattleRewards : kEventFor_checkOrClaimTeamBattleRewards,
        &GuildClient::checkOrClaimTeamBattleRewards, request, step);
}

// Sends totalPoints as it stands at the moment of the call. A call made while another is in flight
// is dropped, but the next one sends the total reached by then. There is no step, so the result
// shows only in the event.
void NetWorkCenter::collectTeamBattleItem()
{
    auto request = withBattle(ownRequest<kiv_service::CollectTeamBattleItemRequest>(), data);
    request.set_points(data.teamBattleMgr()->teamBattleInf()->totalPoints);
    call(kEventFor_collectTeamBattleItem, &GuildClient::collectTeamBattleItem, request);
}

// --- Team treasure ----------------------------------------------------------------------------------------------------

void NetWorkCenter::getTreasureStartRequirements()
{
    const auto request = ownRequest<kiv_service::TreasureStartRequirementsRequest>();
    call(kEventFor_getTreasureStartRequirements, &GuildClient::getTreasureStartRequirements, request, [this](const auto& reply) {
        data.teamTreasureMgr()->treasureRequirement = reply.start_level();
        data.teamTreasureMgr()->saveData();
    });
}

void NetWorkCenter::getTeamTreasureStatus()
{
    if (serverSelf.user_id.empty())
        return;
    const auto request = ownRequest<kiv_service::GetTeamTreasureStatusRequest>();
    // Here the status fields sit in the reply itself, not in an inner message as for the battle.
    // attr9 holds whether collecting is closed, while in the battle it holds the guild's rank, so
    // shared code must not read it the same way.
    call(kEventFor_getTeamTreasureStatus, &GuildClient::getTeamTreasureStatus, request, [this](const auto& reply) {
        TeamTreasureInfo status;
        fillEvent(status, reply);
        status.treasureId = reply.team_treasure_id();
        status.attr9 = reply.collect_closed();
        data.teamTreasureMgr()->getTTInfo()->follow(status);
        data.teamTreasureMgr()->saveData();
    });
}

void NetWorkCenter::getTeamTreasureProgress()
{
    // The request is built before the test because the treasure id is read back from it. An id of
    // 0 means that no treasure is known yet, and nothing is sent or reported.
    const auto request = withTreasure(ownRequest<kiv_service::GetTreasureProgressRequest>(), data);
    if (serverSelf.user_id.empty() || serverSelf.guild_id.empty() || request.team_treasure_id() == 0)
        return;
    call(kEventFor_getTeamTreasureProgress, &GuildClient::getTeamTreasureProgress, request, [this](const auto& reply) {
        TeamTreasureManager& store = *data.teamTreasureMgr();
        store.guildProgress = reply.total_points();
        // The chests are rebuilt from the server's state, which replaces any state that
        // claimTeamTreasureReward has set locally.
        store.chestDetails.clear();
        for (const kiv_service::ChestDetail& detail : reply.chest_details()) {
            TT_ChestDetail& chest = store.chestDetails.emplace_back();
            chest.chestId = detail.chest_index();
            chest.requiredProgress = detail.required_points();
            chest.chestState = detail.claim_status();
            chest.rewards = rewardsOf(detail.chest_rewards());
        }
    });
}

void NetWorkCenter::claimTeamTreasureReward(int chestId, EGuildTeamTreasureRewardType type, ClaimCallback onAnswer)
{
    // Every type except GuildRank is sent as a chest reward. For GuildRank the chest index is sent
    // as well, but no local chest is marked.
    const bool isChest = type != EGuildTeamTreasureRewardType::GuildRank;
    auto request = withTreasure(ownRequest<kiv_service::ClaimTeamTreasureRewardRequest>(), data);
    request.set_reward_type(isChest ? kiv_service::CHEST_REWARD : kiv_service::GUILD_RANK_REWARD);
    request.set_chest_index(chestId);
    // Runs only after a success. The chest is marked locally at once, so that the store is right
    // without asking for the progress again.
    const auto notePayment = [this, chestId, isChest](const kiv_service::ClaimTeamTreasureRewardResponse& reply) {
        std::vector<TT_ChestDetail>& chests = data.teamTreasureMgr()->chestDetails;
        for (TT_ChestDetail& chest : chests) {
            if (isChest && chest.chestId == chestId)
                chest.chestState = TT_ChestDetail::Claimed;
        }
        getRewards(reply.rewards(), E_Player_GetRewardType::TeamTreasure);
        // Counts after the marking. If chests 1 and 2 are claimed and 3 has just been paid, the
        // count is 0 and the status is fetched anew; with one more unclaimed chest it is 1 and
        // nothing is asked. An empty list also counts 0.
        if (std::ranges::count(chests, TT_ChestDetail::Unclaimed, &TT_ChestDetail::chestState) == 0)
            getTeamTreasureStatus();
    };
    // onAnswer runs after a failure too. After a success it comes last, so the caller already
    // finds the chest marked and the rewards given.
    const auto step = [notePayment, onAnswer](const kiv_service::ClaimTeamTreasureRewardResponse& reply, const Outcome& outcome) {
        if (outcome.ok)
            notePayment(reply);
        if (onAnswer)
            onAnswer({ outcome.ok, outcome.code(), rewardsOf(reply.rewards()) });
    };
    neverDrop(kEventFor_claimTeamTreasureReward);
    call(kEventFor_claimTeamTreasureReward, &GuildClient::claimTeamTreasureReward, request, step);
}

void NetWorkCenter::getTreasureGuildMemberDetail()
{
    const auto request = withTreasure(ownRequest<kiv_service::GetTreasureGuildMemberDetailRequest>(), data);
    // Shares takeTeamMembers with the battle, so a change there affects both member lists.
    call(kEventFor_getTreasureGuildMemberDetail, &GuildClient::getTreasureGuildMemberDetail, request, [this](const auto& reply) {
        takeTeamMembers(*data.teamTreasureMgr(), reply.player_treasure_infos(), serverSelf.user_id);
        data.teamTreasureMgr()->playerRankRewards = rewardsByRank(reply.rewards());
    });
}

// Works like collectTeamBattleItem, with the points and the id from the treasure's store.
void NetWorkCenter::collectTeamTreasureItem()
{
    auto request = withTreasure(ownRequest<kiv_service::CollectTeamTreasureItemRequest>(), data);
    request.set_points(data.teamTreasureMgr()->getTTInfo()->totalPoints);
    call(kEventFor_collectTeamTreasureItem, &GuildClient::collectTeamTreasureItem, request);
}

// Success changes nothing in the store by itself. A caller that needs the settled state has to ask
// for the status afterwards.
void NetWorkCenter::settleTeamTreasure()
{
    const auto request = withTreasure(ownRequest<kiv_service::SettleTeamTreasureRequest>(), data);
    call(kEventFor_settleTeamTreasure, &GuildClient::settleTeamTreasure, request);
}

}
