// Team battle and team treasure. Both run by themselves, one after the other with a short rest, and count points alike.

#include "app/backend/guild/rules/methods.h"
#include "src/guild_sdk/schema/debug.pb.h"
#include "src/guild_sdk/schema/team_battle.pb.h"
#include "src/guild_sdk/schema/team_treasure.pb.h"

#include <algorithm>

namespace backend::guilds {

namespace {

using Events = google::protobuf::RepeatedPtrField<TeamEvent>;

constexpr int eventSeconds = 20 * 60;
constexpr int restSeconds = 2 * 60;
// Counted for battles and treasures separately.
constexpr int keptEvents = 10;
constexpr int rewardedRanks = 3;
// Totals of a whole guild, not steps: 30 points open the first two chests.
constexpr int chestPoints[] = { 10, 30, 60 }; // the made-up players alone do not reach the third
constexpr int chestCount = std::size(chestPoints);

// Ranks and chests are counted from 1. The game knows PROMPT as its undo.
RewardPack rankReward(int rank) { return packOf({ { COIN, 50 * (rewardedRanks + 1 - rank) }, { PROMPT, 1 } }); }
// Ranks pay downwards and chests upwards: rank 1 brings 50 * (3 + 1 - 1) = 150 coins and rank 3
// brings 50, while chest 1 brings 50 and chest 3 brings 150.
RewardPack chestReward(int chest) { return packOf({ { COIN, 50 * chest }, { MAGIC_WAND, chest } }); }

// --- What both have in common -----------------------------------------------------------------------------------------

bool isRunning(const TeamEvent& event) { return now() < event.end(); }

// Looks at the last event alone, since startEvent ends the one before it. An event that is already
// over keeps its end. As isRunning compares strictly, the event is over at once and its rank
// rewards can be claimed.
void endEvent(Events& events)
{
    if (!events.empty() && isRunning(*events.rbegin()))
        events.rbegin()->set_end(now());
}

// The id counts minutes, since the client keeps only 32 bits of it. The event that has just ended is kept, so that its
// results can be looked at; an older one only if a real player had points in it.
void startEvent(World& world, Events& events)
{
    endEvent(events);
    // Ids rise even if two events start within a minute or the clock is set back. At second 600060
    // the id is 10001, and another start in that minute gets 10002.
    const int64_t id = std::max(now() / 60, events.empty() ? 1 : events.rbegin()->id() + 1);
    // The empty id is ruled out first, so that world.player is not asked for it.
    const auto isReal
        = [&](const TeamEvent::Score& score) { return !score.user_id().empty() && !world.player(score.user_id()).is_made_up(); };
    // Looks at the event before the one that has just ended. With A and B in the list, A is at 2 -
    // 2 = 0 and goes if no real player scored in it; with B alone the index is -1 and nothing is
    // removed.
    if (const int older = events.size() - 2; older >= 0 && std::ranges::none_of(events[older].scores(), isReal))
        events.DeleteSubrange(older, 1);
    // The oldest event makes room for the new one, whoever has points in it, and rewards not
    // claimed from it are gone.
    if (events.size() >= keptEvents)
        events.DeleteSubrange(0, 1);
    TeamEvent& event = *events.Add();
    event.set_id(id);
    event.set_start(now());
    event.set_end(now() + eventSeconds);
}

// The caller names the error, since battles and treasures report a missing event differently. The
// reference holds until the list changes.
TeamEvent& eventById(Events& events, int64_t id, ErrorCode whenMissing)
{
    const auto event = std::find_if(events.begin(), events.end(), [&](const TeamEvent& known) { return known.id() == id; });
    require(event != events.end(), whenMissing);
    return *event;
}

// The status names an ended event for as long as the player has a reward to claim in it. The greater id of a later event
// would make the client drop that reward.
template <typename HasReward> const TeamEvent& eventToName(const Events& events, HasReward hasReward)
{
    // Also protects the line below, as an empty list has no last element to step back to.
    require(!events.empty(), NoActivity);
    // The search leaves out the last event and returns its end when nothing fits, which is that
    // last event. So the oldest event with a reward comes first, and the latest one is the
    // fallback.
    return *std::find_if(events.begin(), events.end() - 1, hasReward);
}

// Points belong to a player within a guild. Whoever changes guilds starts from 0 in the new one,
// and finds the old points again on returning.
int pointsOf(const TeamEvent& event, const Player& member)
{
    for (const TeamEvent::Score& score : event.scores()) {
        if (score.user_id() == member.id() && score.guild_id() == member.profile().guild_id())
            return score.points();
    }
    return 0;
}

// Includes points of players who have left, since their scores still carry this guild's id. The
// sum is made in 64 bits and capped, so it cannot overflow the int.
int pointsOf(const TeamEvent& event, const std::string& guildId)
{
    int64_t points = 0;
    for (const TeamEvent::Score& score : event.scores())
        points += score.guild_id() == guildId ? score.points() : 0;
    return static_cast<int>(std::min<int64_t>(points, INT32_MAX));
}

// Takes a new total, not an increase. A lower or repeated total changes nothing, so a report that
// is sent twice counts once, and a total of 0 adds no row.
void raisePoints(TeamEvent& event, const Player& member, int total)
{
    if (total <= pointsOf(event, member))
        return;
    // One row for each pair of player and guild: the known one is raised, otherwise a new one is
    // added.
    auto& scores = *event.mutable_scores();
    const auto known = std::find_if(scores.begin(), scores.end(),
        [&](const auto& score) { return score.user_id() == member.id() && score.guild_id() == member.profile().guild_id(); });
    TeamEvent::Score& score = known == scores.end() ? *scores.Add() : *known;
    score.set_user_id(member.id());
    score.set_guild_id(member.profile().guild_id());
    score.set_points(total);
}

// Accepts null, so the result of findGuild can be passed on for a player without a guild.
bool takesPart(World& world, const Guild* guild)
{
    return guild && std::ssize(world.membersOf(*guild)) >= fewestMembersForEvents;
}

ActivityJoinedStatus partOf(const TeamEvent& event, const Player& member)
{
    // The level comes first, so a player below it is reported as unable to join whatever the
    // points are.
    if (member.profile().level() < eventStartLevel)
        return CAN_NOT_JOIN;
    return pointsOf(event, member) > 0 ? JOINED : NOT_JOINED;
}

// The way in for points reported by a client. The total is the player's own sum for this event,
// and a refusal at any of the checks leaves the scores unchanged.
void collect(World& world, TeamEvent& event, const Player& member, int total, ErrorCode whenOver)
{
    require(isRunning(event), whenOver);
    require(takesPart(world, &world.guildOf(member)), GuildNotEnoughMembers);
    require(partOf(event, member) != CAN_NOT_JOIN, UserCannotJoinActivity);
    raisePoints(event, member, total);
}

// Ranks the present members of the asker's guild. Those with equal points keep the order of
// membersOf, so 8, 5 and 5 points give ranks 1, 2 and 3, with no shared rank.
std::vector<Player*> rankedMembers(World& world, const TeamEvent& event, const Player& asker)
{
    std::vector<Player*> members = world.membersOf(world.guildOf(asker));
    std::ranges::stable_sort(members, std::greater(), [&](const Player* member) { return pointsOf(event, *member); });
    return members;
}

// 0 for a player without points.
int memberRank(World& world, const TeamEvent& event, const Player& member)
{
    if (pointsOf(event, member) == 0)
        return 0;
    const std::vector<Player*> members = rankedMembers(world, event, member);
    // Found by address, so the member must be the world's own object and not a copy.
    return static_cast<int>(std::ranges::find(members, &member) - members.begin()) + 1;
}

// The key under which a claim is recorded, such as "battle 10001". The inner brackets make a
// std::string first, as two plain character pointers cannot be added.
std::string deedOf(const char* reward, const TeamEvent& event) { return reward + (" " + std::to_string(event.id())); }

// Rank rewards wait for the end of the event, because ranks can still change until then. Rank 0,
// which stands for no rank, is refused by the lower bound.
bool waitsFor(const Player& player, const char* reward, const TeamEvent& event, int rank)
{
    return !isRunning(event) && rank >= 1 && rank <= rewardedRanks && !hasDone(player, deedOf(reward, event));
}

// Fills the fields that the battle's info and the treasure's response have in common.
template <typename Status> void describe(World& world, const TeamEvent& event, const Player& asker, Status& status)
{
    status.set_activity_status(isRunning(event) ? ACTIVITY_STARTED : ACTIVITY_ENDED);
    // Uses findGuild, so a player without a guild is described as not joined.
    status.set_guild_joined_status(takesPart(world, world.findGuild(asker.profile().guild_id())) ? JOINED : NOT_JOINED);
    status.set_player_joined_status(partOf(event, asker));
    status.mutable_start_timestamp()->set_seconds(event.start());
    status.mutable_end_timestamp()->set_seconds(event.end());
}

// The list starts with rank 1, so the reward for a rank is at index rank - 1.
template <typename Response> void addRankRewards(Response& response)
{
    for (int rank = 1; rank <= rewardedRanks; ++rank)
        *response.add_rewards() = rankReward(rank);
}

// --- Team battle ------------------------------------------------------------------------------------------------------

template <typename Request> TeamEvent& battleOf(World& world, const Request& request)
{
    return eventById(*world.state.mutable_battles(), request.team_battle_id(), CannotFindTeamBattle);
}

// Leaves out guilds with too few members, even if they have points. Equal guilds keep the world's
// order. The pointers lead into the world's list, so they are for use within a call.
std::vector<const Guild*> rankedGuilds(World& world, const TeamEvent& battle)
{
    std::vector<const Guild*> guilds;
    for (const Guild& guild : world.state.guilds()) {
        if (takesPart(world, &guild))
            guilds.push_back(&guild);
    }
    std::ranges::stable_sort(
        guilds, std::greater(), [&](const Guild* guild) { return pointsOf(battle, guild->info().guild_id()); });
    return guilds;
}

// 0 for a player without a guild and for a guild that is too small. Unlike memberRank, it also
// ranks a guild without points.
int guildRank(World& world, const TeamEvent& battle, const Player& member)
{
    const std::vector<const Guild*> guilds = rankedGuilds(world, battle);
    const auto own = std::ranges::find(guilds, world.findGuild(member.profile().guild_id()));
    return own == guilds.end() ? 0 : static_cast<int>(own - guilds.begin()) + 1;
}

AvailableRewardsResponse battleRewards(World& world, const TeamEvent& battle, const Player& member)
{
    AvailableRewardsResponse rewards;
    // The personal and the guild reward share one deed, "battle" with the id, so they are claimed
    // together and both vanish after that claim.
    if (const int rank = memberRank(world, battle, member); waitsFor(member, "battle", battle, rank))
        *rewards.mutable_personal_rewards() = rankReward(rank);
    if (const int rank = guildRank(world, battle, member);
        pointsOf(battle, member) > 0 && waitsFor(member, "battle", battle, rank))
        *rewards.mutable_guild_rewards() = rankReward(rank);
    return rewards;
}

bool holdsAny(const AvailableRewardsResponse& rewards) { return rewards.has_personal_rewards() || rewards.has_guild_rewards(); }

void getBattleStartRequirements(World&, const BattleStartRequirementsRequest&, BattleStartRequirementsResponse& response)
{
    response.set_start_level(eventStartLevel);
    response.set_member_limit(fewestMembersForEvents);
}

void getTeamBattleStatus(World& world, const GetTeamBattleStatusRequest& request, GetTeamBattleStatusResponse& response)
{
    const Player& asker = world.player(request.user_id());
    // A past battle with an unclaimed reward is named before the latest one, so the client hears
    // of the new battle after claiming.
    const TeamEvent& battle
        = eventToName(world.state.battles(), [&](const TeamEvent& past) { return holdsAny(battleRewards(world, past, asker)); });
    // Worked out again for the chosen battle, which may be the latest one and hold no reward.
    const AvailableRewardsResponse rewards = battleRewards(world, battle, asker);
    TeamBattleInfo& info = *response.mutable_team_battle_info();
    describe(world, battle, asker, info);
    info.set_team_battle_id(battle.id());
    info.set_guild_rank(guildRank(world, battle, asker));
    info.set_guild_reward_status(rewards.has_guild_rewards() ? REWARDS_AVAILABLE : NO_REWARDS);
    info.set_player_reward_status(rewards.has_personal_rewards() ? REWARDS_AVAILABLE : NO_REWARDS);
}

void teamBattleGuildDetail(World& world, const TeamBattleGuildDetailRequest& request, TeamBattleGuildDetailResponse& response)
{
    const TeamEvent& battle = battleOf(world, request);
    for (const Guild* guild : rankedGuilds(world, battle)) {
        GuildBattleInfo& row = *response.add_guild_battle_infos();
        *row.mutable_guildbasicinfo() = world.cardOf(*guild);
        row.set_points(pointsOf(battle, guild->info().guild_id()));
    }
    addRankRewards(response);
}

void teamBattleMemberDetail(World& world, const TeamBattleMemberDetailRequest& request, TeamBattleMemberDetailResponse& response)
{
    const TeamEvent& battle = battleOf(world, request);
    for (const Player* member : rankedMembers(world, battle, world.player(request.user_id()))) {
        PlayerBattleInfo& row = *response.add_player_battle_infos();
        *row.mutable_playerbasicinfo() = world.cardOf(*member);
        row.set_points(pointsOf(battle, *member));
        row.set_joined_status(partOf(battle, *member));
    }
    addRankRewards(response);
}

void checkOrClaimBattleRewards(
    World& world, const CheckOrClaimTeamBattleRewardsRequest& request, AvailableRewardsResponse& response)
{
    Player& asker = world.player(request.user_id());
    const TeamEvent& battle = battleOf(world, request);
    // Must be filled before the claim is recorded, since battleRewards finds nothing afterwards.
    // Without the claim flag the rewards are just shown.
    response = battleRewards(world, battle, asker);
    if (!request.claim())
        return;
    require(holdsAny(response), NoRewardsAvailable);
    // Records the claim and refuses a second one with the same error as a missing reward.
    doOnce(asker, deedOf("battle", battle), NoRewardsAvailable);
}

void collectTeamBattleItem(World& world, const CollectTeamBattleItemRequest& request)
{
    collect(world, battleOf(world, request), world.player(request.user_id()), request.points(), TeamBattleNotStarted);
}

// --- Team treasure ----------------------------------------------------------------------------------------------------

template <typename Request> TeamEvent& treasureOf(World& world, const Request& request)
{
    return eventById(*world.state.mutable_treasures(), request.team_treasure_id(), TeamTreasureNotFound);
}

// Adds the chest to the key, as in "chest 10001 2", so the chests of one treasure are claimed one
// by one.
std::string chestDeed(const TeamEvent& treasure, int chest) { return deedOf("chest", treasure) + " " + std::to_string(chest); }

// A claimed chest is reported first, so it stays claimed if the player changes guilds. Next comes
// the guild's total, then the member's own part. With 35 points in the guild, 4 of them the
// member's, chests 1 and 2 can be claimed and chest 3 cannot. Chests do not wait for the end of
// the treasure.
ChestClaimStatus chestStatus(const TeamEvent& treasure, const Player& member, int chest)
{
    if (hasDone(member, chestDeed(treasure, chest)))
        return CHEST_CLAIMED;
    if (pointsOf(treasure, member.profile().guild_id()) < chestPoints[chest - 1])
        return CHEST_UNAVALIABLE_POINT_REQUIREMENT_NOT_MET;
    return pointsOf(treasure, member) > 0 ? CHEST_UNCLAIMED : CHEST_UNAVALIABLE_NO_CONTRIBUTION;
}

// Goes by the member's rank within the guild; guilds are not ranked against each other in a
// treasure.
bool hasRankReward(World& world, const TeamEvent& treasure, const Player& member)
{
    return waitsFor(member, "treasure", treasure, memberRank(world, treasure, member));
}

void getTreasureStartRequirements(World&, const TreasureStartRequirementsRequest&, TreasureStartRequirementsResponse& response)
{
    response.set_start_level(eventStartLevel);
}

void getTeamTreasureStatus(World& world, const GetTeamTreasureStatusRequest& request, TeamTreasureStatusResponse& response)
{
    const Player& asker = world.player(request.user_id());
    const TeamEvent& treasure = eventToName(world.state.treasures(), [&](const TeamEvent& past) {
        // An unclaimed chest is enough to keep a past treasure named, besides a rank reward.
        for (int chest = 1; chest <= chestCount; ++chest) {
            if (chestStatus(past, asker, chest) == CHEST_UNCLAIMED)
                return true;
        }
        return hasRankReward(world, past, asker);
    });
    describe(world, treasure, asker, response);
    response.set_team_treasure_id(treasure.id());
    // Speaks of the rank reward alone; the state of the chests is told by getTeamTreasureProgress.
    response.set_player_reward_status(hasRankReward(world, treasure, asker) ? REWARDS_AVAILABLE : NO_REWARDS);
}

void getTeamTreasureProgress(World& world, const GetTreasureProgressRequest& request, TeamTreasureProgressResponse& response)
{
    const Player& asker = world.player(request.user_id());
    const TeamEvent& treasure = treasureOf(world, request);
    response.set_total_points(pointsOf(treasure, world.guildOf(asker).info().guild_id()));
    for (int chest = 1; chest <= chestCount; ++chest) {
        ChestDetail& detail = *response.add_chest_details();
        detail.set_chest_index(chest);
        detail.set_required_points(chestPoints[chest - 1]);
        detail.set_claim_status(chestStatus(treasure, asker, chest));
        *detail.mutable_chest_rewards() = chestReward(chest);
    }
}

void claimTeamTreasureReward(
    World& world, const ClaimTeamTreasureRewardRequest& request, ClaimTeamTreasureRewardResponse& response)
{
    Player& asker = world.player(request.user_id());
    const TeamEvent& treasure = treasureOf(world, request);
    if (request.reward_type() == GUILD_RANK_REWARD) {
        require(hasRankReward(world, treasure, asker), NoRewardsAvailable);
        doOnce(asker, deedOf("treasure", treasure), NoRewardsAvailable);
        *response.mutable_rewards() = rankReward(memberRank(world, treasure, asker));
        return;
    }
    const int chest = request.chest_index();
    // Must come before chestStatus, which uses the number less one as an index into chestPoints.
    require(chest >= 1 && chest <= chestCount, ChestNotFound);
    // Relies on the order of the status values. A claimed chest passes here, so that doOnce can
    // refuse it with ChestAlreadyClaimed.
    require(chestStatus(treasure, asker, chest) <= CHEST_CLAIMED, ItemNotEnough);
    doOnce(asker, chestDeed(treasure, chest), ChestAlreadyClaimed);
    *response.mutable_rewards() = chestReward(chest);
}

void getTreasureMembers(
    World& world, const GetTreasureGuildMemberDetailRequest& request, GuildTreasureMemberDetailResponse& response)
{
    const TeamEvent& treasure = treasureOf(world, request);
    for (const Player* member : rankedMembers(world, treasure, world.player(request.user_id()))) {
        PlayerTreasureInfo& row = *response.add_player_treasure_infos();
        *row.mutable_player_basic_info() = world.cardOf(*member);
        row.set_points(pointsOf(treasure, *member));
        row.set_joined_status(partOf(treasure, *member));
    }
    addRankRewards(response);
}

void collectTeamTreasureItem(World& world, const CollectTeamTreasureItemRequest& request)
{
    collect(world, treasureOf(world, request), world.player(request.user_id()), request.points(), TeamTreasureNotStarted);
}

// Claims are recorded when they are paid, so this only refuses an unknown treasure.
void settleTeamTreasure(World& world, const SettleTeamTreasureRequest& request) { treasureOf(world, request); }

// These four are served under DebugService and act at once, without regard to the rest between
// events. Starting ends an event of the same kind that is still running.
void startTeamBattle(World& world, const StartTeamBattleRequest&) { startEvent(world, *world.state.mutable_battles()); }
void endTeamBattle(World& world, const EndTeamBattleRequest&) { endEvent(*world.state.mutable_battles()); }
void startTeamTreasure(World& world, const StartTeamTreasureRequest&) { startEvent(world, *world.state.mutable_treasures()); }
void endTeamTreasure(World& world, const EndTeamTreasureRequest&) { endEvent(*world.state.mutable_treasures()); }

}

// Treats battles and treasures separately, each by its own last event. One that starts at second 0
// ends at 1200, and the next is due from 1320 on.
bool startEventsWhenDue(World& world)
{
    bool hasStarted = false;
    for (Events* events : { world.state.mutable_battles(), world.state.mutable_treasures() }) {
        // The list is checked for being empty first, because the other two conditions read its
        // last event. The last condition holds after the clock was set back before the start,
        // where the old end could be far away.
        if (events->empty() || now() >= events->rbegin()->end() + restSeconds || now() < events->rbegin()->start()) {
            startEvent(world, *events);
            hasStarted = true;
        }
    }
    return hasStarted;
}

// Adds to the points a member has, while collect takes a new total. Where collect would refuse,
// this silently skips the event. Both lists must hold an event, so startEventsWhenDue has to run
// before the first call, and the member must belong to a guild.
void addEventPoints(World& world, const Player& member, int points)
{
    for (Events* events : { world.state.mutable_battles(), world.state.mutable_treasures() }) {
        TeamEvent& event = *events->rbegin();
        if (isRunning(event) && takesPart(world, &world.guildOf(member)) && partOf(event, member) != CAN_NOT_JOIN)
            raisePoints(event, member, pointsOf(event, member) + points);
    }
}

// Names are matched exactly, so the small first letter of the four debug methods counts.
Methods eventMethods()
{
    constexpr char battle[] = "TeamBattleService";
    constexpr char treasure[] = "TeamTreasureService";
    constexpr char debug[] = "DebugService";
    return {
        { "GetBattleStartRequirements", { battle, getBattleStartRequirements } },
        { "GetTeamBattleStatus", { battle, getTeamBattleStatus } },
        { "TeamBattleGuildDetail", { battle, teamBattleGuildDetail } },
        { "TeamBattleMemberDetail", { battle, teamBattleMemberDetail } },
        { "CheckOrClaimTeamBattleRewards", { battle, checkOrClaimBattleRewards } },
        { "CollectTeamBattleItem", { battle, collectTeamBattleItem } },
        { "GetTreasureStartRequirements", { treasure, getTreasureStartRequirements } },
        { "GetTeamTreasureStatus", { treasure, getTeamTreasureStatus } },
        { "GetTeamTreasureProgress", { treasure, getTeamTreasureProgress } },
        { "ClaimTeamTreasureReward", { treasure, claimTeamTreasureReward } },
        { "GetTreasureGuildMemberDetail", { treasure, getTreasureMembers } },
        { "CollectTeamTreasureItem", { treasure, collectTeamTreasureItem } },
        { "SettleTeamTreasure", { treasure, settleTeamTreasure } },
        { "startTeamBattle", { debug, startTeamBattle } },
        { "endTeamBattle", { debug, endTeamBattle } },
        { "startTeamTreasure", { debug, startTeamTreasure } },
        { "endTeamTreasure", { debug, endTeamTreasure } },
    };
}

}
