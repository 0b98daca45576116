// Every call of the network centre comes back as its event, once, whatever the server does.

#include "src/guild/core/dorl_func.h"
#include "src/guild/data/main_data.h"
#include "src/guild/data/team_treasure_manager.h"
#include "src/guild_sdk/call_statistics.h"
#include "src/guild_sdk/guild_client.h"
#include "tests/support/guild/guild_fixture.h"

#include <gmock/gmock.h>

namespace {

using namespace guild;
using testing::ElementsAre;

// Ties a call to the event that has to answer it and to the name under which the server records
// it. The event is held by reference, so the table copies none of them and they have to outlive
// it.
struct Call {
    const ResultEvent& event;
    const char* method;
    std::function<void(NetWorkCenter&)> start;
};

// The third argument is pasted behind `centre.`, so a row holds a call that has not been made yet,
// and its arguments are built anew at each start. The lambda captures nothing, so a row can use
// only constants. Commas inside the call are protected by its parentheses.
#define CALL(event, method, start)                                                                                               \
    Call                                                                                                                         \
    {                                                                                                                            \
        event, method, [](NetWorkCenter& centre) { centre.start; }                                                               \
    }

// The order counts. Row i belongs to `results[i]`, `answered` compares the server's record with
// this order, and `refused` picks out CreateGuild as number 6. A new row goes behind that one, or
// the index there has to move with it.
const Call calls[] = {
    CALL(kEventForDeleteAccount, "DeleteAccount", deleteAccount()),
    CALL(kEventForUpdateUserName, "UpdateUsernameInfo", updateUserName()),
    CALL(kEventForUpdateAvatar, "UpdateAvatar", updateAvatar()),
    CALL(kEventFor_UpdatePlayerInfo, "UpdatePlayerInfo", updatePlayerInfo()),
    CALL(kEventForUgetPlayerInfo, "GetPlayerInfo", getPlayerInfo("Otto")),
    CALL(kEventForUpdateGameData, "UpdateGameData", updateGameData()),
    CALL(kEventForCreateGuild, "CreateGuild", createGuild()),
    CALL(kEventForUpdateGuildSettings, "UpdateGuildSettings", updateGuildSettings()),
    CALL(kEventForListJoinRequests, "ListJoinRequests", listJoinRequests()),
    CALL(kEventForGetJoinRequestDetails, "GetJoinRequestDetails", getJoinRequestDetails("a")),
    CALL(kEventForRespondToJoinRequest, "RespondToJoinRequest", respondToJoinRequest("a", true)),
    CALL(kEventForAssignRole, "AssignRole", assignRole("Otto", RoleViceLeader)),
    CALL(kEventForRevokeRole, "RevokeRole", revokeRole("Otto")),
    CALL(kEventForRemoveMember, "RemoveMember", removeMember("Otto")),
    CALL(kEventForCheckGuildModuleStartConfig, "CheckGuildModuleStartConfig", checkGuildModuleStartConfig()),
    CALL(kEventForCheckCurrentGuild, "CheckCurrentGuild", checkCurrentGuild()),
    CALL(kEventForQuitCurrentGuild, "QuitCurrentGuild", quitCurrentGuild()),
    CALL(kEventFor_switchGuild, "SwitchGuild", switchGuild("g")),
    CALL(kEventForApplyToJoinGuild, "ApplyToJoinGuild", applyToJoinGuild("g")),
    CALL(kEventForSearchGuildsByName, "SearchGuildsByName", searchGuildsByName("g", 50)),
    CALL(kEventForGetGuildInfo, "GetGuildInfo", getGuildInfo("g")),
    CALL(kEventForGetGuildMembers, "GetGuildMembers", getMyGuildMembers()),
    CALL(kEventForGuildChatNotification, "GuildChatNotification", getGuildChatNotification()),
    CALL(kEventForRequestEnergy, "RequestEnergy", requestEnergy()),
    CALL(kEventForCheckRequestEnergyStatus, "CheckRequestEnergyStatus", checkRequestEnergyStatus()),
    CALL(kEventFor_giveEnergy, "GiveEnergy", giveEnergy("r")),
    CALL(kEventFor_getEnergyRequestsResult, "GetEnergyRequestsResult", getEnergyRequestsResult("r")),
    CALL(kEventFor_getRequiredEnergies, "GetRequiredEnergies", getRequiredEnergies()),
    CALL(kEventFor_claimEnergy, "ClaimEnergy", claimEnergy("e")),
    CALL(kEventFor_claimEnergies, "ClaimEnergies", claimEnergies(2)),
    CALL(kEventFor_getGlobalUserRank, "GetGlobalUserRank", getGlobalUserRank(9)),
    CALL(kEventFor_getRegionalUserRank, "GetRegionalUserRank", getRegionalUserRank(9)),
    CALL(kEventFor_getGlobalGuildRank, "GetGlobalGuildRank", getGlobalGuildRank(9)),
    CALL(kEventFor_getRegionalGuildRank, "GetRegionalGuildRank", getRegionalGuildRank(9)),
    CALL(kEventFor_checkGuildPackageStatus, "CheckGuildPackageStatus", checkGuildPackageStatus()),
    CALL(kEventFor_getAllPackages, "GetAllPackages", getAllPackages(true)),
    CALL(kEventFor_purchasePackage, "PurchasePackage", purchasePackage("gold")),
    CALL(kEventFor_claimTeamGiftGuildGift, "ClaimTeamGiftGuildGift", claimTeamGiftGuildGift("p")),
    CALL(kEventFor_checkTeamGiftGuildGiftStatus, "CheckTeamGiftGuildGiftStatus", checkTeamGiftGuildGiftStatus("p")),
    CALL(kEventFor_getBattleStartRequirements, "GetBattleStartRequirements", getBattleStartRequirements()),
    CALL(kEventFor_getTeamBattleStatus, "GetTeamBattleStatus", getTeamBattleStatus()),
    CALL(kEventFor_teamBattleGuildDetail, "TeamBattleGuildDetail", teamBattleGuildDetail()),
    CALL(kEventFor_teamBattleMemberDetail, "TeamBattleMemberDetail", teamBattleMemberDetail()),
    CALL(kEventFor_checkOrClaimTeamBattleRewards, "CheckOrClaimTeamBattleRewards", checkOrClaimTeamBattleRewards(true)),
    CALL(kEventFor_collectTeamBattleItem, "CollectTeamBattleItem", collectTeamBattleItem()),
    CALL(kEventFor_getTreasureStartRequirements, "GetTreasureStartRequirements", getTreasureStartRequirements()),
    CALL(kEventFor_getTeamTreasureStatus, "GetTeamTreasureStatus", getTeamTreasureStatus()),
    CALL(kEventFor_getTeamTreasureProgress, "GetTeamTreasureProgress", getTeamTreasureProgress()),
    CALL(kEventFor_claimTeamTreasureReward, "ClaimTeamTreasureReward", claimTeamTreasureReward(1, {})),
    CALL(kEventFor_getTreasureGuildMemberDetail, "GetTreasureGuildMemberDetail", getTreasureGuildMemberDetail()),
    CALL(kEventFor_collectTeamTreasureItem, "CollectTeamTreasureItem", collectTeamTreasureItem()),
    CALL(kEventFor_settleTeamTreasure, "SettleTeamTreasure", settleTeamTreasure()),
    CALL(kEventFor_getActivityStartLevel, "GetActivityStartLevel", getActivityRequireConditions()),
};

// Starts the whole table at once and checks the results list by list. SetUp hangs one listener on
// each event, a test scripts the server and calls startAll, and expectOneResultEach then waits and
// compares.
class Calls : public GuildTest {
protected:
    void SetUp() override
    {
        GuildTest::SetUp();
        joinGuild();
        // A running poll would add results to one of the lists by itself, and the lists are
        // compared by their exact size.
        centre().stopGuildChatNotification();
        data().teamTreasureMgr()->getTTInfo()->treasureId = 1;
        // Drops what joining the guild has sent, so that the record starts empty for `answered`.
        takeMethods();
        for (const Call& call : calls)
            results.push_back(&listenTo(call.event));
    }

    // Empty answers, but for one chest that stays shut: otherwise a claim would ask for the status by itself.
    void answerAll(double delay)
    {
        // Has to happen before the calls are started, because the answers are handled against this
        // list.
        data().teamTreasureMgr()->chestDetails.emplace_back();
        guildServer().script("", { .delay = delay, .response = "" });
        // The length is given because the second byte is zero: built from the literal alone, the
        // string would end after the first byte.
        guildServer().script("GetTeamTreasureProgress", { .delay = delay, .response = std::string("\x0A\x00", 2) });
    }

    // Nothing waits between two starts, so the calls are under way together and none may swallow
    // the result of another.
    void startAll()
    {
        for (const Call& call : calls)
            call.start(centre());
    }

    // The lists are never emptied within a test, so `round` is the total each must have reached:
    // in the third round of `refused`, three results per call.
    void expectOneResultEach(bool isSuccess, int code = 0, size_t round = 1)
    {
        EXPECT_TRUE(passUntil([&] { return std::ranges::all_of(results, [&](auto* list) { return list->size() >= round; }); }));
        // The wait above ends as soon as there are enough results. This extra moment gives a
        // surplus one the time to show up and break the exact comparison below.
        pass(0.05F);
        for (size_t i = 0; i < results.size(); ++i) {
            // An assertion that ends the function, because `back()` on an empty list is undefined.
            ASSERT_EQ(results[i]->size(), round) << calls[i].method;
            EXPECT_EQ(results[i]->back().isSuccess, isSuccess) << calls[i].method;
            // An event written as OkOnly carries no error code, so 0 is expected of it even when
            // the server refused with, say, 41013.
            EXPECT_EQ(results[i]->back().errorCode, calls[i].event.written == Written::OkOnly ? 0 : code) << calls[i].method;
        }
    }

    // Points to the lists that listenTo hands out, in the order of `calls`; the fixture does not
    // own them.
    std::vector<const Results*> results;
};

TEST_F(Calls, answered)
{
    answerAll(0);
    startAll();
    expectOneResultEach(true);
    Lines methods;
    for (const Call& call : calls)
        methods.push_back(call.method);
    // Compares the whole record in order, so a further call sent by the handling of an answer
    // fails here too.
    EXPECT_EQ(takeMethods(), methods);
}

TEST_F(Calls, refused)
{
    size_t round = 0;
    // Mixes codes that have a text with codes that have none. The position of a code here is also
    // its index in a result list.
    for (const int code : { 40000, 40002, 41013, 43012, 45003, 45004, 46017, 48001, 999, -1 }) {
        guildServer().script("", { .refusal = code });
        startAll();
        expectOneResultEach(false, code, ++round);
    }
    // Row 6 is CreateGuild. Its results 0, 2 and 8 belong to the codes 40000, 41013 and 999: a
    // fallback text that names the code, a proper text, and no text at all.
    const Results& founding = *results[6];
    EXPECT_EQ(founding[0].errorText, "未找到错误码:40000");
    EXPECT_EQ(founding[2].errorText, "权限不足");
    EXPECT_EQ(founding[8].errorText, "");
}

TEST_F(Calls, refusedWithEveryKnownCode)
{
    size_t round = 0;
    for (int code = 40000; code < 49000; ++code) {
        // Some calls answer these two with a further call, which the tests of a guild's life cover.
        if (DorlFunc::errCodeConv(code) == "Unknown error" || code == 40001 || code == 42001)
            continue;
        // The checks sit in a helper and name only the method, so without this a failure would not
        // tell which code was in force.
        SCOPED_TRACE(code);
        guildServer().script("", { .refusal = code });
        startAll();
        expectOneResultEach(false, code, ++round);
    }
    // Keeps the loop from passing by skipping everything. The two codes left out above are not
    // among the 42, and a newly known code in the range changes the number.
    EXPECT_EQ(round, 42U);
}

TEST_F(Calls, late)
{
    // Time has to go on although answers are still due, otherwise the moment before they arrive
    // could not be looked at.
    stopWaitingForAnswers();
    answerAll(3);
    startAll();
    // Half a second short of the delay of 3, so not a single result may be there yet.
    pass(2.5F);
    EXPECT_TRUE(std::ranges::all_of(results, &Results::empty));
    expectOneResultEach(true);
}

TEST_F(Calls, pastTheirDeadline)
{
    stopWaitingForAnswers();
    // Far longer than the limits set below, so no answer can come before a deadline.
    guildServer().script("", { .delay = 1e6 });
// The included list is expanded with this macro, which turns each entry into a statement that
// shortens the limit of that call.
#define GUILD_CALL(method, callName, Service, Remote, Request, Response) getClientPtr()->setTimeoutTimeLimit(callName, 100);
#include "src/guild_sdk/calls.def"
    getClientPtr()->setTimeoutTimeLimit("guildChatNotification", 100);
    startAll();
    // Sleeps in real time before the results are collected, so that the deadlines have run out by
    // then.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // No code is passed, so 0 is expected: the server never got to refuse anything.
    expectOneResultEach(false);
    EXPECT_THAT(GuildSDK::Helper::CallStatistics::getInstance().printStatistics(), testing::HasSubstr("Deadline Exceeded"));
}

TEST_F(Calls, withTheServerGone)
{
    guildServer().stop();
    startAll();
    expectOneResultEach(false);
}

TEST_F(Calls, aSecondOneIsDroppedButAListenerMayStartTheNext)
{
    int rounds = 0;
    // Counts the results and starts a new call only on the first. Without the count each result
    // would start another call, without end.
    listenTo<NetWorkEndData>(kEventForCheckCurrentGuild, [&](const auto&) {
        if (++rounds == 1)
            centre().checkCurrentGuild();
    });
    centre().checkCurrentGuild();
    // Dropped, because the first is still out. The one started by the listener is sent, so a call
    // must count as finished before its listeners run. That makes two on the server, not three.
    centre().checkCurrentGuild();
    pass();
    EXPECT_THAT(takeMethods(), ElementsAre("CheckCurrentGuild", "CheckCurrentGuild"));
}

TEST_F(GuildTest, registrationIsRetriedUntilItSucceeds)
{
    const Results& results = listenTo(kEventForRegisterAccount);
    guildServer().script("RegisterAccount", { .refusal = 999 });
    centre().registerAccount();
    // The retry comes after about ten seconds: at 9.9 there is still one result, at 10.4 there are
    // two.
    pass(9.9F);
    EXPECT_EQ(results.size(), 1U);
    pass(0.5F);
    EXPECT_EQ(results.size(), 2U);
    // Takes the refusal away, so the next retry, within the following 15 seconds, succeeds.
    guildServer().script("RegisterAccount", {});
    pass(15);
    ASSERT_EQ(results.size(), 3U);
    EXPECT_TRUE(results[2].isSuccess);
    EXPECT_EQ(data().getActivityConditions()->guildLevel, 5);
    EXPECT_EQ(guildServer().takeCalls().back().metadata["userid"], userId());
}

TEST_F(GuildTest, theClockIsAskedForOnceAndGoesOnInTheBackground)
{
    // Until the answer is there the time is 0. The values are unsigned, so a sum of 0 proves both
    // to be 0, and the second question must not send a second call.
    EXPECT_EQ(data().mainData()->getServerTime() + data().mainData()->getServerTime(), 0U);
    pass();
    os::clock::shiftSteady(3600);
    // The wall clock is set back to show that it has no part in the result: only the 3600 seconds
    // of the steady clock are added.
    os::clock::shiftWall(-500);
    EXPECT_EQ(data().mainData()->getServerTime(), startTime + 3600U);
    EXPECT_THAT(takeMethods(), ElementsAre("GetServerTime"));
}

TEST_F(GuildTest, thePollSurvivesARestartWhileItsFirstAnswerIsOut)
{
    const Results& polls = listenTo(kEventForGuildChatNotification);
    // Restarts the poll from within the event for joining, while an answer to its first round can
    // still be under way.
    listenTo<NetWorkEndData>(kEventForApplyToJoinGuild, [](const auto&) {
        centre().stopGuildChatNotification();
        centre().registGuildChatNotification();
    });
    joinGuild();
    const size_t before = polls.size();
    skip(20);
    skip(20);
    // Each skip is worth one poll. If the old poll lived on beside the new one, there would be
    // four more instead of two.
    EXPECT_EQ(polls.size(), before + 2);
}

}
