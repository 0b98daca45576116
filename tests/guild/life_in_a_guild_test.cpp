// The stores and the local server's rules together, as a player meets them.

#include "platform/base/singleton.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/energy_manager.h"
#include "src/guild/data/gift_offer_config.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/data/rank_data_manager.h"
#include "src/guild/data/team_battle_manager.h"
#include "src/guild/data/team_treasure_manager.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "src/guild_sdk/schema/rank.pb.h"
#include "tests/support/guild/guild_fixture.h"

#include <gmock/gmock.h>

namespace {

using namespace guild;
using testing::ElementsAre;

// Adds a record of incoming chat messages to the guild fixture. Tests that read it through
// newest() call openChat() first, or fill arrived from the stored history.
class GuildLife : public GuildTest {
protected:
    // The listener is registered before the chat is joined, so messages that come with the joining
    // are recorded too.
    void openChat()
    {
        listenTo<GuildMessageStatusData>(
            kEventFor_readMessages, [this](const auto& result) { arrived.push_back(result.message); });
        data().chatMgr()->joinGuildChat();
        pass(0.5F);
    }

    // Searches from the latest message back and gives the first whose content has the wanted type,
    // or nullptr if there is none. The message stays owned by arrived, so fetch the pointer anew
    // after arrived has been replaced.
    template <typename Content> const Content* newest() const
    {
        for (auto message = arrived.rbegin(); message != arrived.rend(); ++message) {
            if (const Content* content = (*message)->template contentAs<Content>())
                return content;
        }
        return nullptr;
    }

    // Lets time go by in several steps instead of one jump: wait(6, 5) makes six skips of 5
    // seconds, 30 in all.
    void wait(int times, double seconds)
    {
        for (; times > 0; --times)
            skip(seconds);
    }

    vestra::RefVector<GuildMessageData> arrived;
};

TEST_F(GuildLife, aClosedGuildAcceptsAfterAWhileAndTheMembershipIsKept)
{
    signUp();
    centre().searchGuildsByName("", 50);
    centre().applyToJoinGuild("cork-club");
    pass();
    EXPECT_EQ(data().guildMgr()->recommendedGuilds.size(), 3U);
    EXPECT_FALSE(data().guildMgr()->isJoinedGuild());
    // Capitals must not matter: "CORK" has to find the closed guild, now marked as applied for.
    // at(0) throws if the search came back empty, which also fails the test.
    centre().searchGuildsByName("CORK", 50);
    pass();
    EXPECT_EQ(data().guildMgr()->searchResults.at(0)->guild_state, GuildInfoData::applied);

    skip(10);
    centre().applyToJoinGuild("pour-decisions"); // the refusal makes the client catch up
    restart();
    // Read after a restart, so these values must have outlived the running stores.
    EXPECT_EQ(data().getSelfData()->guild_id, "cork-club");
    EXPECT_EQ(data().getSelfData()->nickname, "Tester");
    EXPECT_EQ(data().guildMgr()->getGuildServerData()->member_count, 7);
}

// Until the first check, only the guild's own record names it.
TEST_F(GuildLife, aGuildThatIsLostBeforeItsFirstCheckIsForgotten)
{
    signUp();
    centre().applyToJoinGuild("pour-decisions");
    pass();
    // The removal is performed on the server directly, behind the client's back; only the check
    // that follows can tell the client that it no longer belongs to the guild.
    kiv_service::QuitGuildRequest removal;
    removal.set_user_id(userId());
    guildServer().perform("QuitCurrentGuild", removal.SerializeAsString());
    centre().checkCurrentGuild();
    pass();
    EXPECT_FALSE(data().guildMgr()->isJoinedGuild());
}

TEST_F(GuildLife, recommendationsAreKeptForHalfAnHour)
{
    signUp();
    const Results& results = listenTo(kEventForSearchGuildsByName);
    takeMethods();
    // The second search comes about 1790 seconds after the first, within the 1800 for which the
    // list is kept. Another 20 seconds put the third past that limit. Hence three results but two
    // calls.
    for (const int seconds : { 1790, 20, 0 }) {
        centre().searchGuildsByName("", 50);
        pass(0.6F);
        skip(seconds);
    }
    EXPECT_EQ(results.size(), 3U);
    EXPECT_EQ(std::ranges::count(takeMethods(), "SearchGuildsByName"), 2);
}

TEST_F(GuildLife, aFounderRunsTheGuild)
{
    foundGuild("Testers", false);
    // Founding costs 100 coins, booked here as a negative count.
    EXPECT_EQ(data().getSelfLocalData()->reward_counts[coinRewardType], -100);
    skip(10);
    centre().listJoinRequests();
    pass();
    ASSERT_EQ(data().guildMgr()->joinRequestIds.size(), 2U);
    for (const std::string& id : data().guildMgr()->joinRequestIds) {
        centre().respondToJoinRequest(id, true);
        pass();
    }
    // Three requests go out without a pass() between them. The member list is asked for last and
    // must already reflect both the new role and the removal.
    centre().assignRole("Clover", RoleViceLeader);
    centre().removeMember("Bento");
    centre().getMyGuildMembers();
    pass();
    EXPECT_THAT(data().playersMgr()->guildMemberIds, ElementsAre(userId(), "Clover"));
    // The role is read after a restart, which shows that it was stored.
    restart();
    EXPECT_EQ(data().playersMgr()->getPlayer("Clover")->role, RoleViceLeader);
}

TEST_F(GuildLife, aMemberCannotRemoveOthersButHearsOfTheOwnRemoval)
{
    joinGuild();
    openChat();
    const Results& removals = listenTo(kEventForRemoveMember);
    // An ordinary member gets a refusal with a code of its own, and Otto stays out of the matter
    // from here on.
    centre().removeMember("Otto");
    pass();
    EXPECT_EQ(removals.at(0).errorCode, backend::guilds::AuthorityNotEnough);

    // The same request in Maple's name succeeds. The client did not send it and learns of it
    // through the chat, whereupon membership and stored messages must both be gone.
    kiv_service::RemoveMemberRequest removal;
    removal.set_guild_id("pour-decisions");
    removal.set_user_id("Maple");
    removal.set_target_user_id(userId());
    guildServer().perform("RemoveMember", removal.SerializeAsString());
    pass();
    EXPECT_TRUE(newest<LeaveGuildChat_GuildMsg>());
    EXPECT_FALSE(data().guildMgr()->isJoinedGuild());
    EXPECT_TRUE(data().chatMgr()->getNextMsgFromDB(50).empty());
}

TEST_F(GuildLife, livesAreAskedForAndClaimedOneAtATimeAcrossARestart)
{
    joinGuild();
    openChat();
    centre().requestEnergy();
    pass();
    // Half a minute in six steps, by the end of which five lives have been given.
    wait(6, 5);
    EXPECT_EQ(newest<AskEnergyGuildMsg>()->givenCount, 5);
    centre().getRequiredEnergies();
    pass();
    // The claims below need five gifts, so the test stops here if there are fewer.
    ASSERT_EQ(data().energyMgr()->receivedGifts.size(), 5U);

    // Index 0 is used each time, and five different gifts are expected to be claimed by it: five
    // calls and five lives at the end.
    for (int i = 0; i < 5; ++i)
        data().energyMgr()->claimedEnergy(0);
    // The claims have not been sent yet. Saving them before the singletons go is what lets the new
    // stores send them.
    data().energyMgr()->saveData();
    takeMethods();
    os::resetSingletons(); // before a frame has sent any
    data();
    pass(1);
    // One call for each gift, not one for the five together; emptying the log before the reset
    // keeps earlier calls out.
    EXPECT_EQ(takeMethods(), Lines(5, "ClaimEnergy"));
    EXPECT_EQ(data().getSelfData()->reward_counts[1], 5);
}

TEST_F(GuildLife, helpAndGiftsAreGivenOnceAndMarkedInTheHistory)
{
    joinGuild();
    openChat();
    skip(121);
    // Both messages are dereferenced below, so the test cannot go on without them.
    ASSERT_TRUE(newest<AskEnergyGuildMsg>() && newest<TeamGiftRewardMsg>());
    const Results& gives = listenTo(kEventFor_giveEnergy);
    const Results& claims = listenTo(kEventFor_claimTeamGiftGuildGift);
    // The first round must succeed and the second be refused, for the life as well as for the
    // gift.
    for (int attempt = 0; attempt < 2; ++attempt) {
        centre().giveEnergy(newest<AskEnergyGuildMsg>()->requestId);
        centre().claimTeamGiftGuildGift(newest<TeamGiftRewardMsg>()->purchaseId);
        pass();
        EXPECT_EQ(gives.back().isSuccess, attempt == 0);
        EXPECT_EQ(claims.back().isSuccess, attempt == 0);
    }
    restart();
    // Replacing arrived with messages from the database makes newest() read the stored history,
    // not the objects that were changed live. A count of 1 there shows that the refused second
    // attempt added nothing.
    arrived = data().chatMgr()->getNextMsgFromDB(50);
    EXPECT_EQ(newest<AskEnergyGuildMsg>()->givenByMe, 1);
    EXPECT_EQ(newest<AskEnergyGuildMsg>()->givenCount, 1);
    EXPECT_EQ(newest<TeamGiftRewardMsg>()->claimed, 1);
    EXPECT_THAT(newest<TeamGiftRewardMsg>()->rewards, ElementsAre(Reward { 12, 15 }));
}

TEST_F(GuildLife, theOfferIsAnsweredFromTheStoreWhileItIsCurrent)
{
    joinGuild();
    takeMethods();
    // Two runs with a restart between them make one call per method in total: the second run finds
    // the offer in the store.
    for (int run = 0; run < 2; ++run) {
        centre().verificationServerTime();
        pass();
        centre().checkGuildPackageStatus();
        pass();
        centre().getAllPackages(false);
        restart();
    }
    EXPECT_THAT(takeMethods(), ElementsAre("CheckGuildPackageStatus", "GetAllPackages", "GetServerTime"));
    EXPECT_EQ(data().giftOfferConfig()->packages.at("silver").price, 9.99F);
}

TEST_F(GuildLife, leaderboardsAreKeptAndOddPositionsSkipped)
{
    signUp(100);
    centre().getGlobalUserRank(1000);
    kiv_service::GuildGlobalRankResponse odd;
    // Of these positions only 2 can be used. A negative one has no place in a list, and one of a
    // million must not stretch it; the single remaining entry shows that both were skipped.
    for (const int position : { -5, 2, 1'000'000 })
        (*odd.mutable_rankings())[position].set_name("guild " + std::to_string(position));
    guildServer().script("GetGlobalGuildRank", { .response = odd.SerializeAsString() });
    centre().getGlobalGuildRank(1000);
    restart();

    const RankDataManager& ranks = *data().rankMgr();
    EXPECT_EQ(ranks.getGlobalUserRankRealSize(), 21);
    // Ranks count from 1 and the list from 0, so rank 3 is found at index 2.
    EXPECT_EQ(ranks.getGlobalUserRank(), 3);
    EXPECT_TRUE(ranks.globalUserRankList[2]->is_self);
    EXPECT_EQ(ranks.globalUserRankList[0]->rank_guild_name, "Cork Club");
    ASSERT_EQ(ranks.globalGuildRankList.size(), 1U);
    EXPECT_EQ(ranks.globalGuildRankList[0]->name, "guild 2");
}

TEST_F(GuildLife, aBattlesRewardWaitsAndTheNextBeginsOnlyAfterSettling)
{
    joinGuild();
    TeamBattleManager& store = *data().teamBattleMgr();
    // Both references point into the running stores. The test relies on refreshes changing the
    // battle in place and makes no restart, after which they could not be relied on.
    const TeamBattleInfo& battle = *store.teamBattleInf();
    const auto refresh = [&] {
        centre().getTeamBattleStatus();
        pass();
    };
    refresh();
    const int64_t first = battle.battleId;
    store.levelFinishAndGotPoint(9);
    centre().teamBattleMemberDetail();
    centre().teamBattleGuildDetail();
    wait(2, 23 * 60);
    EXPECT_TRUE(store.playerInfoArr.at(0).is_self && store.guildInfoArr.at(0).isSelfGuild);
    EXPECT_EQ(store.playerInfoArrCannotJoin.at(0).nickname, "Sprout");
    refresh();
    // Time is up, yet the finished battle keeps its place while its reward waits.
    EXPECT_TRUE(battle.battleId == first && battle.state == EventEnded && battle.attr5 == RewardsAvailable);

    centre().checkOrClaimTeamBattleRewards(true);
    // Claiming alone does not bring the next battle: the id is still the first one. Only
    // setActivitySettled(true) before a refresh lets a later id in, with its points back at 0.
    refresh();
    EXPECT_EQ(store.personalRewards.at(0).count, 150);
    EXPECT_TRUE(battle.battleId == first && battle.endedOnServer && battle.attr5 == NoRewards);
    store.setActivitySettled(true);
    refresh();
    EXPECT_TRUE(battle.battleId > first && battle.state == EventRunning && battle.totalPoints == 0);
}

TEST_F(GuildLife, theThirdChestNeedsARealPlayer)
{
    joinGuild();
    TeamTreasureManager& store = *data().teamTreasureMgr();
    const auto chestStates = [&] {
        centre().getTeamTreasureProgress();
        pass();
        std::vector<int> states;
        for (const TT_ChestDetail& chest : store.chestDetails)
            states.push_back(chest.chestState);
        return states;
    };
    centre().getTeamTreasureStatus();
    // 39 steps of 30 seconds make 19.5 minutes, in which the other members fill the first two
    // chests but not the third. Without points of the player's own, those two cannot be claimed
    // either.
    wait(39, 30);
    using enum TT_ChestDetail::State;
    EXPECT_THAT(chestStates(), ElementsAre(NoContribution, NoContribution, TooFewPoints));
    // The player's 25 points complete the third chest and count as a contribution to the first
    // two. The claim names chest 3, which is index 2 in the list.
    store.levelFinishAndGotPoint(25);
    centre().claimTeamTreasureReward(3, EGuildTeamTreasureRewardType::Chest);
    EXPECT_THAT(chestStates(), ElementsAre(Unclaimed, Unclaimed, Claimed));

    skip(60);
    // The rank reward is claimed with number 0. Giving a chest that same id checks that the reward
    // type is compared too, and that the chest is not marked as claimed by mistake.
    store.chestDetails[0].chestId = 0;
    const Results& claims = listenTo(kEventFor_claimTeamTreasureReward);
    centre().claimTeamTreasureReward(0, EGuildTeamTreasureRewardType::GuildRank);
    pass();
    EXPECT_TRUE(claims.at(0).isSuccess);
    EXPECT_EQ(store.chestDetails[0].chestState, Unclaimed);
}

TEST_F(GuildLife, documentsKeepTheirKeysAndSurviveWrongTypes)
{
    // Written before the stores are first used here, so that they find the documents on loading.
    // The values have wrong types or do not fit: 7 where text belongs, 1e300 for an integer, 5
    // where a gift object belongs, and text for a number.
    TemporaryFolder::write(folder.writable() + "guild_energy_data_20240523.json", R"({"0": 7, "1": 1e300, "2": [5], "3": "x"})");
    TemporaryFolder::write(folder.writable() + "guild_team_battle_data_20240511.json", R"({"1": {"0": 9, "9": 4}})");
    EnergyManager& energy = *data().energyMgr();
    ASSERT_EQ(energy.receivedGifts.size(), 1U);
    energy.receivedGifts[0].give_energy_user_name = "Ace";
    energy.saveData();
    // Unusable values have become empty text or 0 under unchanged keys, and the 5 has become a
    // gift with default fields. The name set above appears under the gift's key "3".
    EXPECT_EQ(energy.dumpString(), R"({"0": "", "1": 0, "2": [{"0": "", "1": "", "2": 0, "3": "Ace"}], "3": 0})");
    EXPECT_EQ(data().teamBattleMgr()->teamBattleInf()->totalPoints, 4);
    EXPECT_TRUE(data().teamBattleMgr()->isActivitySettled());
}

}
