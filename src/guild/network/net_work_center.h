// The game's one door to the guild server. Everything here runs on the engine thread.
//
// A method builds its request from the stores and returns. When the answer comes, the stores are updated, and then the call's
// event of result_events.h is dispatched, after a failure too. While a call is in flight, a second one of its kind is dropped
// without an event; so is a call that lacks what its comment asks for.
#pragma once

#include "src/guild/data/server_calls.h"
#include "src/guild/network/net_work_center_delegate.h"
#include "src/guild/network/server_connection.h"

#include <set>

namespace kiv_service {
class ChatMessage;
class GetGuildMembersResponse;
class PlayerInfoResponse;
class RewardPack;
}

namespace guild {

class DataManager;
class SelfData;
template <typename Row> struct RankList;

enum class EGuildTeamTreasureRewardType { Chest = 0, GuildRank = 1 };

class NetWorkCenter : public ServerCalls {
public:
    static NetWorkCenter* getInstance();
    explicit NetWorkCenter(DataManager& data);

    void setDebugMode(bool debug) { debugMode = debug; } // chooses the test server, if set before the first call
    bool isDebugMode() const { return debugMode; }
    GuildSDK::GuildClient* getGuildClient() { return getClientPtr(); } // for the debug calls

    // --- The account ------------------------------------------------------------------------------------------------
    void verificationServerTime() override; // sets the guild's clock, from the device if need be; no event
    void registerAccount(); // retries by itself; with a user id it is getPlayerInfo() of that id
    void deleteAccount();
    void getActivityRequireConditions(); // retries by itself; kEventFor_getActivityStartLevel
    void getPlayerInfo(const std::string& userId); // never dropped, but for the own id before there is a nickname
    void getPlayerInfoUnlessAsked(const std::string& userId) override; // dropped while a call for this player is in flight

    // These send what the local own record holds.
    void updateUserName();
    void updateAvatar();
    void updatePlayerInfo();
    void updateGameData(); // needs a user id

    // --- Finding, joining and leaving guilds --------------------------------------------------------------------------
    void checkGuildModuleStartConfig();
    void checkCurrentGuild();
    void searchGuildsByName(const std::string& name, int number); // without a name: recommendations, kept for half an hour
    void getGuildInfo(const std::string& guildId);
    void getGuildMembers(const std::string& guildId, bool guarded); // an unguarded call is never dropped
    void getMyGuildMembers(); // needs a guild
    void applyToJoinGuild(const std::string& guildId); // the own record learns of the guild with checkCurrentGuild()
    void switchGuild(const std::string& guildId);
    void quitCurrentGuild();

    // --- Running a guild; the first two send the local guild record -----------------------------------------------------
    void createGuild();
    void updateGuildSettings();
    void listJoinRequests();
    void getJoinRequestDetails(const std::string& applicationId);
    void respondToJoinRequest(const std::string& applicationId, bool accept);
    void assignRole(const std::string& userId, GuildPlayerRole role);
    void revokeRole(const std::string& userId);
    void removeMember(const std::string& userId);

    // --- The poll for what waits in the chat ----------------------------------------------------------------------------
    void registGuildChatNotification(); // needs a guild; now and every 20 seconds
    void getGuildChatNotification(); // once more, now
    void stopGuildChatNotification();

    // --- Lives --------------------------------------------------------------------------------------------------------
    void requestEnergy();
    void checkRequestEnergyStatus(); // needs a guild
    void giveEnergy(const std::string& requestId);
    void getEnergyRequestsResult(const std::string& requestId);
    void getRequiredEnergies(); // needs a user id
    void getGiveEnergyDetail(const std::string& eventId);
    void claimEnergy(const std::string& eventId) override; // pages go through EnergyManager::claimedEnergy()
    void claimEnergies(int count);

    // --- Leaderboards; they need a user id ------------------------------------------------------------------------------
    void getGlobalUserRank(int count);
    void getRegionalUserRank(int count);
    void getGlobalGuildRank(int count);
    void getRegionalGuildRank(int count);

    // --- Team gifts; the first two answer from the store while it is current ----------------------------------------------
    void checkGuildPackageStatus(); // needs a user id
    void getAllPackages(bool force); // needs a guild
    void purchasePackage(const std::string& packageId);
    void claimTeamGiftGuildGift(const std::string& purchaseId, bool followsUnanswered = false);
    void checkTeamGiftGuildGiftStatus(const std::string& purchaseId);

    // --- Team battle --------------------------------------------------------------------------------------------------
    void getBattleStartRequirements();
    void getTeamBattleStatus(); // needs a user id
    void teamBattleGuildDetail();
    void teamBattleMemberDetail();
    void checkOrClaimTeamBattleRewards(bool claim, ClaimCallback onAnswer = {});
    void collectTeamBattleItem() override;

    // --- Team treasure ------------------------------------------------------------------------------------------------
    void getTreasureStartRequirements();
    void getTeamTreasureStatus(); // needs a user id
    void getTeamTreasureProgress(); // needs a guild and a treasure
    void claimTeamTreasureReward(int chestId, EGuildTeamTreasureRewardType type, ClaimCallback onAnswer = {}); // never dropped
    void getTreasureGuildMemberDetail();
    void collectTeamTreasureItem() override;
    void settleTeamTreasure();

    // --- The chat stream; pages go through the ChatDataManager ----------------------------------------------------------
    bool joinGuildChat() override;
    bool sendJoinGuildChatRequest() override;
    bool sendChatMessage(const std::string& text) override;
    bool askMoreMessage(int64_t msgIdx, int count) override;
    bool updateEnergyChatMessage(const std::vector<int64_t>& indexes) override;
    bool leaveGuildChat() override;
    std::string chatGuildId() const override;
    void __joinGuildChatEnd(bool success) override { delegate.report(kEventForJoinGuildChat, { success }); }
    void __sendChatMessageEnd(bool success) override { delegate.report(kEventFor_sendChatMessage, { success }); }

private:
    // The templates are in call_path.h.
    template <typename Request> Request ownRequest() const;
    template <typename Response, typename Step> auto onEngineThread(Step step);
    template <typename Method, typename Request, typename Step>
    void call(const ResultEvent& event, Method method, const Request& request, Step step);
    template <typename Method, typename Request> void call(const ResultEvent& event, Method method, const Request& request);
    template <typename Method, typename Row>
    void askForRanks(const ResultEvent& event, Method method, int count, RankList<Row>& list);

    bool isInFlight(const ResultEvent& event) const { return inFlight.contains(&event); }
    void neverDrop(const ResultEvent& event) { inFlight.erase(&event); }
    void later(float seconds, const std::string& debugText, std::function<void()> function);
    void getRewards(const kiv_service::RewardPack& pack, E_Player_GetRewardType source);

    void setSynced(std::initializer_list<int SelfData::*> flags, int value);
    void takeOwnProfile(const kiv_service::PlayerInfoResponse& profile);
    void takeLocalLooks();
    void takeMembers(const std::string& guildId, const kiv_service::GetGuildMembersResponse& reply);
    void takeChatMessage(const kiv_service::ChatMessage& message);

    DataManager& data;
    SelfData& serverSelf;
    SelfData& localSelf;
    SelfGuildInfoData& serverGuild;
    SelfGuildInfoData& localGuild;
    NetWorkCenterdelegate delegate;
    bool debugMode = false;
    std::set<const ResultEvent*> inFlight;
    std::set<std::string> playersAskedFor;
    std::set<std::string> ownGuildMembers; // of the last list
    bool isServerTimeAsked = false;
    bool isPollRegistered = false;
    bool areChatCallbacksGiven = false;
    bool isJoinAnswered = false;
    int registrationRetries = 0;
    int startLevelRetries = 0;
    vestra::Lifetime life;
};

}
