// The network centre's calls for finding, joining, leaving and running a guild.

#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/data/main_data.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/network/call_path.h"
#include "src/guild/network/reply_mappers.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"

#include <algorithm>

namespace guild {

namespace {

// An answer to checkCurrentGuild() with this code is the only failure there that clears the stored
// guild; a lost connection must not do so.
constexpr int notInGuildCode = 40001;
constexpr int alreadyInGuildCode = 42001;
constexpr int applicationNotFoundCode = 43013;
constexpr uint64_t recommendationSeconds = 1800;

// The request is taken by value, so a caller can hand over a fresh temporary or keep its own copy
// unchanged.
template <typename Request> Request withGuild(Request request, const std::string& guildId)
{
    request.set_guild_id(guildId);
    return request;
}

// Creating and updating share this, so both send the same three settings. Name and logo are sent
// by createGuild() alone.
template <typename Request> void setSettings(Request& request, const GuildInfoData& guild)
{
    request.set_required_level(guild.required_level);
    request.set_is_open(guild.is_open);
    request.set_description(guild.description);
}

}

// --- Finding ----------------------------------------------------------------------------------------------------------

void NetWorkCenter::checkGuildModuleStartConfig()
{
    const auto request = ownRequest<kiv_service::CheckGuildModuleStartConfigRequest>();
    call(kEventForCheckGuildModuleStartConfig, &GuildClient::checkGuildModuleStartConfig, request,
        [this](const auto& reply, const Outcome& outcome) {
            data.guildMgr()->saveData();
            // A failed call leaves the local required level as it was.
            if (outcome.ok)
                localGuild.required_level = reply.start_level();
        });
}

void NetWorkCenter::checkCurrentGuild()
{
    const auto request = ownRequest<kiv_service::CheckCurrentGuildRequest>();
    // This brings the stores in line with the server. A reply with a guild overwrites the server
    // record, the not-in-guild code clears a guild still held here, and other failures change
    // nothing, so being offline does not cost the player the stored guild.
    call(kEventForCheckCurrentGuild, &GuildClient::checkCurrentGuild, request, [this](const auto& reply, const Outcome& outcome) {
        if (reply.has_guild_info()) {
            const std::string& guildId = reply.guild_info().guild_id();
            // This must come before fill(), which overwrites the old id and would make the two
            // look equal. With A stored and B in the reply, the switch to B runs first and then
            // B's details are filled in. With no stored guild there is nothing to switch from.
            if (!serverGuild.guild_id.empty() && serverGuild.guild_id != guildId) // The answer to a switch was lost.
                data.switchGuild(guildId);
            fill(serverGuild, reply.guild_info());
            serverSelf.guild_id = serverGuild.guild_id;
            serverSelf.saveData();
            data.guildMgr()->saveData();
        } else if (!outcome.ok && outcome.code() == notInGuildCode
            && !(serverSelf.guild_id.empty() && serverGuild.guild_id.empty())) {
            // Reached only if at least one of the two records still names a guild, so a player
            // without one does not go through leaving again at each check.
            data.quitCurrentGuild();
        }
    });
}

void NetWorkCenter::searchGuildsByName(const std::string& name, int number)
{
    // Only a search without a name can be answered from the store. With recommendations fetched at
    // 10000, a call at 11799 gives 1799 and uses them, while one at 11800 gives 1800 and asks the
    // server. The subtraction is unsigned, so a fetch time ahead of the clock gives a huge number
    // and also asks again.
    if (const uint64_t now = data.mainData()->getServerTime();
        name.empty() && now - data.guildMgr()->recommendationTime < recommendationSeconds) {
        // The stored answer is reported after a delay, so the event comes after this method has
        // returned, as it does with a real call. A server time of 0 is reported as a failure.
        later(
            storedAnswerDelay, "searchGuildsByName", [this, now] { delegate.report(kEventForSearchGuildsByName, { now != 0 }); });
        return;
    }
    auto request = ownRequest<kiv_service::SearchGuildsByNameRequest>();
    request.set_search_name(name);
    request.set_limit(number);
    // The name is captured by copy because the answer arrives after the caller's string may be
    // gone. It decides which of the two lists is replaced.
    call(kEventForSearchGuildsByName, &GuildClient::searchGuildsByName, request, [this, name](const auto& reply) {
        GuildDataManager& guilds = *data.guildMgr();
        // The half hour counts from the answer. A search by name leaves it alone, as it does not
        // renew the recommendations.
        if (name.empty())
            guilds.recommendationTime = data.mainData()->getServerTime();
        auto& list = name.empty() ? guilds.recommendedGuilds : guilds.searchResults;
        list.clear();
        for (const kiv_service::GuildInfo& info : reply.guilds())
            list.push_back(recordFrom<GuildInfoData>(info));
    });
}

void NetWorkCenter::getGuildInfo(const std::string& guildId)
{
    const auto request = withGuild(ownRequest<kiv_service::GetGuildInfoRequest>(), guildId);
    call(kEventForGetGuildInfo, &GuildClient::getGuildInfo, request, [this](const auto& reply, const Outcome& outcome) {
        // Asking for the record here, before the report, makes it a GuildInfoEndData. Had report()
        // been first, it would have made a plain NetWorkEndData and this cast would be invalid.
        auto& record = delegate.recordOf<GuildInfoEndData>(kEventForGetGuildInfo).guildInfo;
        // The record is reused for each answer, so a failure sets it to null; otherwise listeners
        // would find the guild of an earlier call.
        record = outcome.ok ? recordFrom<GuildInfoData>(reply.guild_info()) : nullptr;
        data.guildMgr()->addGuildInfData(record);
    });
}

void NetWorkCenter::getGuildMembers(const std::string& guildId, bool guarded)
{
    // Forgetting the call in flight lets this one through. Two answers may then arrive, and the
    // later one replaces the member list.
    if (!guarded)
        neverDrop(kEventForGetGuildMembers);
    call(kEventForGetGuildMembers, &GuildClient::getGuildMembers, withGuild(kiv_service::GetGuildMembersRequest(), guildId),
        [this, guildId](const auto& reply) { takeMembers(guildId, reply); });
}

void NetWorkCenter::getMyGuildMembers()
{
    // Without a guild nothing is sent, and so no event follows.
    if (!serverSelf.guild_id.empty())
        getGuildMembers(serverSelf.guild_id, true);
}

// Only the own guild's list says who has left or joined; a look at another guild must not touch the chat.
void NetWorkCenter::takeMembers(const std::string& guildId, const kiv_service::GetGuildMembersResponse& reply)
{
    PlayersManager& players = *data.playersMgr();
    // There is one member list for whichever guild was asked about last, so the guild's id is kept
    // beside it.
    players.membersGuildId = guildId;
    players.guildMemberIds.clear();
    for (const kiv_service::MemberInfo& member : reply.members()) {
        players.guildMemberIds.push_back(member.user_id());
        players.addPlayer(recordFrom<PlayerData>(member), true);
    }
    if (guildId != serverSelf.guild_id)
        return;

    // The previous set is taken out and the new one put in its place in one step. If the previous
    // set is empty, as before the first list, every member counts as joined.
    const auto before = std::exchange(ownGuildMembers, { players.guildMemberIds.begin(), players.guildMemberIds.end() });
    std::vector<std::string> left, joined;
    // set_difference needs sorted input, which std::set provides. From {A, B, C} to {B, C, D}, the
    // first call yields A as left and the second D as joined.
    std::ranges::set_difference(before, ownGuildMembers, std::back_inserter(left));
    std::ranges::set_difference(ownGuildMembers, before, std::back_inserter(joined));
    data.chatMgr()->proccessMsgByPlayers(left, joined);
}

// --- Joining and leaving ----------------------------------------------------------------------------------------------

void NetWorkCenter::applyToJoinGuild(const std::string& guildId)
{
    const auto request = withGuild(ownRequest<kiv_service::ApplyToJoinGuildRequest>(), guildId);
    call(kEventForApplyToJoinGuild, &GuildClient::applyToJoinGuild, request, [this](const auto& reply, const Outcome& outcome) {
        // Written before the outcome is looked at, so listeners get the join result of a failed
        // application too.
        delegate.recordOf<ApplyToJoinGuildEndData>(kEventForApplyToJoinGuild).replyValue = reply.join_result();
        if (outcome.ok) {
            // The comparison needs the old id, so it comes before the new one is stored. Applying
            // again to the guild already held does not count as leaving it.
            if (!serverGuild.guild_id.empty() && serverGuild.guild_id != reply.guild_id()) // The player was removed from it.
                data.quitCurrentGuild();
            serverGuild.guild_id = localGuild.guild_id = reply.guild_id();
            data.guildMgr()->saveData();
            // The poll needs a guild, so it starts after the id has been stored.
            registGuildChatNotification();
        } else if (outcome.code() == alreadyInGuildCode) {
            // The server knows of a guild that the application did not expect, so it is asked
            // which one, and the records are corrected from that answer.
            checkCurrentGuild();
        }
    });
}

void NetWorkCenter::switchGuild(const std::string& guildId)
{
    // The stores move to the guild named in the reply, not to the one asked for. If this answer is
    // lost, checkCurrentGuild() makes up for it.
    call(kEventFor_switchGuild, &GuildClient::switchGuild, withGuild(ownRequest<kiv_service::SwitchGuildRequest>(), guildId),
        [this](const auto& reply) { data.switchGuild(reply.guild_id()); });
}

void NetWorkCenter::quitCurrentGuild()
{
    // The stored guild is given up in the answer's step and not when the request is sent, so the
    // player stays a member here until then.
    call(kEventForQuitCurrentGuild, &GuildClient::quitCurrentGuild, ownRequest<kiv_service::QuitGuildRequest>(),
        [this](const auto&) { data.quitCurrentGuild(); });
}

// --- Running a guild --------------------------------------------------------------------------------------------------

void NetWorkCenter::createGuild()
{
    // The local guild record serves as the form: its logo, name and settings must be filled in
    // before this is called.
    auto request = ownRequest<kiv_service::CreateGuildRequest>();
    request.set_avatar_id(localGuild.logo_id);
    request.set_guild_name(localGuild.name);
    setSettings(request, localGuild);
    call(kEventForCreateGuild, &GuildClient::createGuild, request, [this](const auto& reply) {
        if (reply.spend_resource().resource_type() == kiv_service::COIN) {
            // The price arrives as a positive amount and is booked as a negative reward. Negating
            // it as an unsigned number is defined for every value: 500 becomes 2^64 - 500, which
            // converts to -500 as an int.
            const Reward cost { coinRewardType, static_cast<int>(0 - static_cast<uint64_t>(reply.spend_resource().amount())) };
            // Both own records are charged, so that their coin counts move together.
            serverSelf.addReward(cost);
            localSelf.addReward(cost);
        }
        serverGuild.guild_id = reply.guild_id();
        data.guildMgr()->saveData();
        localSelf.saveData();
    });
}

void NetWorkCenter::updateGuildSettings()
{
    auto request = withGuild(ownRequest<kiv_service::UpdateGuildSettingsRequest>(), serverGuild.guild_id);
    setSettings(request, localGuild);
    call(kEventForUpdateGuildSettings, &GuildClient::updateGuildSettings, request, [this](const auto&) {
        // The local record holds the edited settings and the server record the accepted ones. Only
        // the three that setSettings() sends are taken over.
        serverGuild.required_level = localGuild.required_level;
        serverGuild.is_open = localGuild.is_open;
        serverGuild.description = localGuild.description;
        data.guildMgr()->saveData();
    });
}

void NetWorkCenter::listJoinRequests()
{
    const auto request = withGuild(ownRequest<kiv_service::ListJoinRequestsRequest>(), serverGuild.guild_id);
    call(kEventForListJoinRequests, &GuildClient::listJoinRequests, request, [this](const auto& reply) {
        // The ids are added to those already held; one that is absent from the new list is not
        // removed here.
        data.guildMgr()->joinRequestIds.insert(reply.application_ids().begin(), reply.application_ids().end());
    });
}

void NetWorkCenter::getJoinRequestDetails(const std::string& applicationId)
{
    auto request = withGuild(ownRequest<kiv_service::GetJoinRequestDetailsRequest>(), serverGuild.guild_id);
    request.set_application_id(applicationId);
    call(kEventForGetJoinRequestDetails, &GuildClient::getJoinRequestDetails, request, [this, applicationId](const auto& reply) {
        const auto details = vestra::makeRef<JoinRequestDetails>();
        details->applicantUserId = reply.applicant_user_id();
        details->requestTime = reply.request_time().seconds();
        // The id comes from the captured argument and ties these details to the id that
        // listJoinRequests() stored.
        details->applicationId = applicationId;
        data.guildMgr()->addJoinRequestDetails(details);
    });
}

void NetWorkCenter::respondToJoinRequest(const std::string& applicationId, bool accept)
{
    auto request = withGuild(ownRequest<kiv_service::RespondToJoinRequestRequest>(), serverGuild.guild_id);
    request.set_application_id(applicationId);
    request.set_accept(accept);
    call(kEventForRespondToJoinRequest, &GuildClient::respondToJoinRequest, request,
        [this, applicationId](const auto&, const Outcome& outcome) {
            // The details go whatever the outcome. If the server no longer knows the application,
            // the chat has to forget its message about it as well.
            data.guildMgr()->removeJoinRequestDetails(applicationId);
            if (outcome.code() == applicationNotFoundCode)
                data.chatMgr()->forgetJoinRequest(applicationId);
        });
}

void NetWorkCenter::assignRole(const std::string& userId, GuildPlayerRole role)
{
    auto request = withGuild(ownRequest<kiv_service::AssignRoleRequest>(), serverGuild.guild_id);
    request.set_target_user_id(userId);
    // The cast carries the number over unchanged, so both enums must give the same role the same
    // value.
    request.set_role(static_cast<kiv_service::Role>(role));
    // Nothing is stored from the answer. The new role reaches the player record with the next
    // member list, through takeMembers().
    call(kEventForAssignRole, &GuildClient::assignRole, request);
}

void NetWorkCenter::revokeRole(const std::string& userId)
{
    auto request = withGuild(ownRequest<kiv_service::RevokeRoleRequest>(), serverGuild.guild_id);
    request.set_target_user_id(userId);
    call(kEventForRevokeRole, &GuildClient::revokeRole, request);
}

void NetWorkCenter::removeMember(const std::string& userId)
{
    auto request = withGuild(ownRequest<kiv_service::RemoveMemberRequest>(), serverGuild.guild_id);
    request.set_target_user_id(userId);
    // ownGuildMembers is left as it is, so the next list of the own guild still reports this
    // player to the chat as having left.
    call(kEventForRemoveMember, &GuildClient::removeMember, request,
        [this, userId](const auto&) { data.playersMgr()->removePlayer(userId); });
}

}
