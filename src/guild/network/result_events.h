// How a call of the network centre ends: as a custom event of the engine, whose user data is a result record.
//
//     dispatcher->addCustomEventListener(kEventForCreateGuild, [](vestra::CustomEvent* event) {
//         const auto* result = static_cast<NetWorkEndData*>(event->getUserData());
//
// The stores are up to date by then. A record is reused for the next result of its call, so read it in the listener.
#pragma once

#include "src/guild/chat/guild_message_data.h"
#include "src/guild/records/guild_info_data.h"

#include <functional>

namespace guild {

// What a call writes into its record. The rest stays 0 or empty.
enum class Written { OkOnly, OkAndCode, Full, WithMessage };

struct ResultEvent {
    operator std::string() const { return name; }

    const char* name;
    Written written;
};

// Without an answer (0), or after a fault of the server's (999), a call may have had its effect all the same.
constexpr bool leavesEffectOpen(int errorCode) { return errorCode == 0 || errorCode == 999; }

// --- The records ------------------------------------------------------------------------------------------------------

struct NetWorkEndData : vestra::Ref {
    bool isSuccess = false;
    int errorCode = 0; // the server's; 0 also when it could not be reached
    std::string serverMessage;
    std::string errorText;
};

struct PlayerInfoEndData : NetWorkEndData {
    std::string userId; // who was asked for
    vestra::RefPtr<PlayerData> playerData; // null after a failure
};

struct ApplyToJoinGuildEndData : NetWorkEndData {
    int replyValue = 0;
};

struct GuildInfoEndData : NetWorkEndData {
    vestra::RefPtr<GuildInfoData> guildInfo; // null after a failure
};

struct GuildChatNotificationData : NetWorkEndData {
    struct NotifData {
        enum Kind : int { None, Collectible, CanRequest, CanHelp };

        bool operator==(const NotifData&) const = default;

        int kind = None;
        int count = 0;
    };

    std::vector<NotifData> notifications;
};

struct GuildMessageStatusData : NetWorkEndData {
    vestra::RefPtr<GuildMessageData> message;
};

struct GuildRequestEnergyData : NetWorkEndData {
    uint64_t requestTime = 0; // from when on the player may ask again
};

struct GuildCheckRequstEnergyData : NetWorkEndData {
    enum E_RequestEnergyStatus : int { ColdDown, ReadyForRequest };

    uint64_t requestTime = 0;
    E_RequestEnergyStatus status = ColdDown;
};

struct CheckGuildPackageStatusData : NetWorkEndData {
    bool packageFlag = false; // the offer is open
};

// The answer to one claim of a team event. Several claims can be out at once, so each has a callback beside the event.
struct ClaimAnswer {
    bool isPaid = false;
    int errorCode = 0;
    std::vector<Reward> rewards {};
    std::vector<Reward> guildRewards {}; // What a team battle pays for the guild's rank.
};
using ClaimCallback = std::function<void(const ClaimAnswer&)>;

// --- The events; a comment names the record where it is not a plain NetWorkEndData ------------------------------------

inline constexpr ResultEvent kEventForRegisterAccount { "kEventForRegisterAccount", Written::Full };
inline constexpr ResultEvent kEventForDeleteAccount { "kEventForDeleteAccount", Written::Full };
inline constexpr ResultEvent kEventForUpdateUserName { "kEventForUpdateUserName", Written::Full };
inline constexpr ResultEvent kEventForUpdateAvatar { "kEventForUpdateAvatar", Written::Full };
inline constexpr ResultEvent kEventFor_UpdatePlayerInfo { "kEventFor_UpdatePlayerInfo", Written::Full };
inline constexpr ResultEvent kEventForUgetPlayerInfo { "kEventForUgetPlayerInfo", Written::Full }; // PlayerInfoEndData
inline constexpr ResultEvent kEventForUpdateGameData { "kEventForUpdateGameData", Written::Full };

inline constexpr ResultEvent kEventForCreateGuild { "kEventForCreateGuild", Written::Full };
inline constexpr ResultEvent kEventForUpdateGuildSettings { "kEventForUpdateGuildSettings", Written::Full };
inline constexpr ResultEvent kEventForListJoinRequests { "kEventForListJoinRequests", Written::Full };
inline constexpr ResultEvent kEventForGetJoinRequestDetails { "kEventForGetJoinRequestDetails", Written::Full };
inline constexpr ResultEvent kEventForRespondToJoinRequest { "kEventForRespondToJoinRequest", Written::Full };
inline constexpr ResultEvent kEventForAssignRole { "kEventForAssignRole", Written::Full };
inline constexpr ResultEvent kEventForRevokeRole { "kEventForRevokeRole", Written::Full };
inline constexpr ResultEvent kEventForRemoveMember { "kEventForRemoveMember", Written::Full };

inline constexpr ResultEvent kEventForCheckGuildModuleStartConfig { "kEventForCheckGuildModuleStartConfig", Written::Full };
inline constexpr ResultEvent kEventForCheckCurrentGuild { "kEventForCheckCurrentGuild", Written::Full };
inline constexpr ResultEvent kEventForQuitCurrentGuild { "kEventForQuitCurrentGuild", Written::Full };
inline constexpr ResultEvent kEventFor_switchGuild { "kEventFor_switchGuild", Written::Full };
inline constexpr ResultEvent kEventForApplyToJoinGuild { "kEventForApplyToJoinGuild", Written::Full }; // ApplyToJoinGuildEndData
inline constexpr ResultEvent kEventForSearchGuildsByName { "kEventForSearchGuildsByName", Written::Full };
inline constexpr ResultEvent kEventForGetGuildInfo { "kEventForGetGuildInfo", Written::Full }; // GuildInfoEndData
inline constexpr ResultEvent kEventForGetGuildMembers { "kEventForGetGuildMembers", Written::Full };

// GuildChatNotificationData:
inline constexpr ResultEvent kEventForGuildChatNotification { "kEventForGuildChatNotification", Written::Full };
inline constexpr ResultEvent kEventForJoinGuildChat { "kEventForJoinGuildChat", Written::OkOnly };
inline constexpr ResultEvent kEventFor_sendChatMessage { "kEventFor_sendChatMessage", Written::OkOnly };
inline constexpr ResultEvent kEventFor_readMessages { "kEventFor_readMessages", Written::OkOnly }; // GuildMessageStatusData

inline constexpr ResultEvent kEventForRequestEnergy { "kEventForRequestEnergy", Written::OkOnly }; // GuildRequestEnergyData
// GuildCheckRequstEnergyData:
inline constexpr ResultEvent kEventForCheckRequestEnergyStatus { "kEventForCheckRequestEnergyStatus", Written::Full };
inline constexpr ResultEvent kEventFor_giveEnergy { "kEventFor_giveEnergy", Written::OkAndCode };
inline constexpr ResultEvent kEventFor_getEnergyRequestsResult { "kEventFor_getEnergyRequestsResult", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getRequiredEnergies { "kEventFor_getRequiredEnergies", Written::OkOnly };
// This one shares its name with the event above.
inline constexpr ResultEvent kEventFor_getGiveEnergyDetail { "kEventFor_getRequiredEnergies", Written::OkOnly };
inline constexpr ResultEvent kEventFor_claimEnergy { "kEventFor_claimEnergy", Written::OkOnly };
inline constexpr ResultEvent kEventFor_claimEnergies { "kEventFor_claimEnergies", Written::OkOnly };

inline constexpr ResultEvent kEventFor_getGlobalUserRank { "kEventFor_getGlobalUserRank", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getRegionalUserRank { "kEventFor_getRegionalUserRank", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getGlobalGuildRank { "kEventFor_getGlobalGuildRank", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getRegionalGuildRank { "kEventFor_getRegionalGuildRank", Written::OkOnly };

// CheckGuildPackageStatusData:
inline constexpr ResultEvent kEventFor_checkGuildPackageStatus { "kEventFor_checkGuildPackageStatus", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getAllPackages { "kEventFor_getAllPackages", Written::OkOnly };
inline constexpr ResultEvent kEventFor_purchasePackage { "kEventFor_purchasePackage", Written::OkAndCode };
inline constexpr ResultEvent kEventFor_claimTeamGiftGuildGift { "kEventFor_claimTeamGiftGuildGift", Written::OkOnly };
inline constexpr ResultEvent kEventFor_checkTeamGiftGuildGiftStatus { "kEventFor_checkTeamGiftGuildGiftStatus", Written::OkOnly };

inline constexpr ResultEvent kEventFor_getBattleStartRequirements { "kEventFor_getBattleStartRequirements", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getTeamBattleStatus { "kEventFor_getTeamBattleStatus", Written::WithMessage };
inline constexpr ResultEvent kEventFor_teamBattleGuildDetail { "kEventFor_teamBattleGuildDetail", Written::OkOnly };
inline constexpr ResultEvent kEventFor_teamBattleMemberDetail { "kEventFor_teamBattleMemberDetail", Written::OkOnly };
inline constexpr ResultEvent kEventFor_checkOrClaimTeamBattleRewards { "kEventFor_checkOrClaimTeamBattleRewards",
    Written::OkAndCode };
// A claim shares its name with the check above, but is not dropped while a check is in flight.
inline constexpr ResultEvent kEventFor_claimTeamBattleRewards = kEventFor_checkOrClaimTeamBattleRewards;
inline constexpr ResultEvent kEventFor_collectTeamBattleItem { "kEventFor_collectTeamBattleItem", Written::OkOnly };

inline constexpr ResultEvent kEventFor_getTreasureStartRequirements { "kEventFor_getTreasureStartRequirements", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getTeamTreasureStatus { "kEventFor_getTeamTreasureStatus", Written::WithMessage };
inline constexpr ResultEvent kEventFor_getTeamTreasureProgress { "kEventFor_getTeamTreasureProgress", Written::OkAndCode };
inline constexpr ResultEvent kEventFor_claimTeamTreasureReward { "kEventFor_claimTeamTreasureReward", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getTreasureGuildMemberDetail { "kEventFor_getTreasureGuildMemberDetail", Written::OkOnly };
inline constexpr ResultEvent kEventFor_getAllAvailableTreasureRewards { "kEventFor_getAllAvailableTreasureRewards",
    Written::OkOnly };
inline constexpr ResultEvent kEventFor_collectTeamTreasureItem { "kEventFor_collectTeamTreasureItem", Written::OkOnly };
inline constexpr ResultEvent kEventFor_settleTeamTreasure { "kEventFor_settleTeamTreasure", Written::OkAndCode };

inline constexpr ResultEvent kEventFor_getActivityStartLevel { "kEventFor_getActivityStartLevel", Written::OkOnly };

}
