// Finding, founding, joining, leaving and running guilds.

#include "app/backend/guild/rules/methods.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"

#include <algorithm>

namespace backend::guilds {

namespace {

// Named in the answer to createGuild, which neither checks nor changes a balance.
constexpr int foundingCost = 100; // coins
constexpr int mostViceLeaders = 3;
// The size of the UTF-8 text is compared, so a name of two-byte letters can have 32 of them.
constexpr size_t longestGuildName = 64; // bytes
constexpr size_t longestDescription = 1000;

// Finds the guild through the member, so it must be called after joining and before leaving.
void announceChange(World& world, const Player& member, MessageType type)
{
    world.post(world.guildOf(member), member, type,
        [&](ChatMessage& message) { message.mutable_memberchangemessage()->set_user_nick_name(member.profile().nickname()); });
}

// --- Finding ----------------------------------------------------------------------------------------------------------

void checkCurrentGuild(World& world, const CheckCurrentGuildRequest& request, CheckCurrentGuildResponse& response)
{
    *response.mutable_guild_info() = world.infoOf(world.guildOf(world.player(request.user_id())), request.user_id());
}

// An empty name asks for suggestions: guilds with room other than the asker's own. A given name is
// looked for anywhere in the guild's name, regardless of case, and then full guilds and the
// asker's own are found too.
void searchGuildsByName(World& world, const SearchGuildsByNameRequest& request, SearchGuildsByNameResponse& response)
{
    const Player& asker = world.player(request.user_id());
    // Takes an unsigned char because std::tolower is undefined for negative values, which bytes of
    // non-English letters can have as plain char. It works byte by byte, so "tidy" finds "Tidy
    // Potions".
    const auto lowerCase = [](unsigned char letter) { return std::tolower(letter); };
    for (const Guild& guild : world.state.guilds()) {
        const GuildInfo info = world.infoOf(guild, asker.id());
        const bool fits = request.search_name().empty()
            ? info.member_count() < mostMembers && info.guild_id() != asker.profile().guild_id()
            : !std::ranges::search(info.name(), request.search_name(), {}, lowerCase, lowerCase).empty();
        // A limit of 0 or less gives an empty list.
        if (fits && response.guilds_size() < request.limit())
            *response.add_guilds() = info;
    }
}

void getGuildInfo(World& world, const GetGuildInfoRequest& request, GetGuildInfoResponse& response)
{
    *response.mutable_guild_info() = world.infoOf(world.guild(request.guild_id()), request.user_id());
}

void getGuildMembers(World& world, const GetGuildMembersRequest& request, GetGuildMembersResponse& response)
{
    std::vector<Player*> members = world.membersOf(world.guild(request.guild_id()));
    // Highest level first; members of equal level keep the order of membersOf.
    std::ranges::stable_sort(members, std::greater(), [](const Player* member) { return member->profile().level(); });
    for (const Player* member : members) {
        const PlayerInfoResponse& profile = member->profile();
        MemberInfo& info = *response.add_members();
        info.set_user_id(member->id());
        info.set_nickname(profile.nickname());
        info.set_role(member->role());
        info.mutable_user_join_time()->set_seconds(member->joined_guild_at());
        info.set_level(profile.level());
        info.set_helps_made(profile.helps_made());
        info.set_avatar_id(profile.avatar_id());
        info.set_avatar_frame_id(profile.avatar_frame_id());
        info.set_theme_id(profile.theme_id());
    }
}

// --- Joining and leaving ----------------------------------------------------------------------------------------------

void requireAdmissible(World& world, const Player& player, const Guild& guild)
{
    // Read for this player, since the application status in it depends on who asks. This check
    // changes nothing, so callers run it before they touch the world.
    const GuildInfo info = world.infoOf(guild, player.id());
    require(player.profile().level() >= info.required_level(), UserLevelNotEnough);
    require(info.member_count() < mostMembers, GuildIsFull);
    // A pending application matters only to a closed guild; if the guild has been opened since,
    // the player can simply join.
    require(info.is_open() || info.apply_status() != GuildInfo::Applied, GuildApplicationExists);
}

void joinOrApply(World& world, Player& player, Guild& guild)
{
    if (guild.info().is_open()) {
        world.join(player, guild);
        announceChange(world, player, MemberJoinMessage);
        return;
    }
    // The application exists only as this chat message. listJoinRequests and applicationOf find it
    // there by its id, and refusing it means deleting the message. The player stays without a
    // guild for now.
    world.post(guild, player, RequestJoinMessage, [&](ChatMessage& message) {
        RequestJoinMessageContent& application = *message.mutable_requestjoinmessage();
        application.set_user_id(player.id());
        application.set_user_nick_name(player.profile().nickname());
        application.set_application_id(world.newId("application"));
    });
}

void applyToJoinGuild(World& world, const ApplyToJoinGuildRequest& request, ApplyToJoinGuildResponse& response)
{
    Player& player = world.player(request.user_id());
    Guild& guild = world.guild(request.guild_id());
    require(player.profile().guild_id().empty(), UserAlreadyInGuild);
    requireAdmissible(world, player, guild);
    joinOrApply(world, player, guild);
    // joinOrApply does not touch the openness, so it still tells which way was taken. The guild id
    // below is read from the player and stays empty when only a request was sent.
    response.set_join_result(guild.info().is_open() ? GuildJoined : RequestSent);
    response.set_guild_id(player.profile().guild_id());
}

void quit(World& world, Player& member)
{
    // Must come first, since the message is posted to the guild the member is about to leave.
    announceChange(world, member, MemberLeaveMessage);
    world.leave(member);
}

void quitCurrentGuild(World& world, const QuitGuildRequest& request) { quit(world, world.player(request.user_id())); }

// A closed guild is refused, since the player would be left without one until it accepts.
void switchGuild(World& world, const SwitchGuildRequest& request, SwitchGuildResponse& response)
{
    Player& player = world.player(request.user_id());
    Guild& guild = world.guild(request.guild_id());
    require(player.profile().guild_id() != request.guild_id(), UserAlreadyInGuild);
    require(guild.info().is_open(), AuthorityNotEnough);
    // All checks come before quit, so a refused switch leaves the player in the old guild.
    requireAdmissible(world, player, guild);
    quit(world, player);
    world.join(player, guild);
    announceChange(world, player, MemberJoinMessage);
    response.set_guild_id(player.profile().guild_id());
}

// --- Founding and running ---------------------------------------------------------------------------------------------

template <typename Request> void takeSettings(GuildInfo& info, const Request& request)
{
    // Both checks come before the first write, so refused settings leave the guild as it was. The
    // name and avatar are not touched, which is why createGuild sets them itself.
    require(request.required_level() >= 0, InvalidMinimumLevel);
    require(request.description().size() <= longestDescription, InvalidGuildDescription);
    info.set_required_level(request.required_level());
    info.set_is_open(request.is_open());
    info.set_description(request.description());
}

void createGuild(World& world, const CreateGuildRequest& request, CreateGuildResponse& response)
{
    Player& founder = world.player(request.user_id());
    require(founder.profile().guild_id().empty(), UserAlreadyInGuild);
    require(!request.guild_name().empty() && request.guild_name().size() <= longestGuildName, InvalidGuildName);
    // The founder has to meet the guild's own bar: at level 20, a required level of 20 is accepted
    // and 21 refused.
    require(request.required_level() <= founder.profile().level(), InvalidMinimumLevel);
    // Filled apart from the world, so that a refusal in takeSettings leaves no half-made guild
    // behind.
    GuildInfo info;
    takeSettings(info, request);
    info.set_guild_id(world.newId("guild"));
    info.set_name(request.guild_name());
    info.set_avatar_id(request.avatar_id());

    Guild& guild = *world.state.add_guilds();
    *guild.mutable_info() = info;
    guild.set_country(founder.profile().country_name());
    // Starts the wait after which made-up players court the guild; is_courted is left unset for
    // them.
    guild.set_founded_at(now());
    world.join(founder, guild, LEADER);
    response.set_guild_id(info.guild_id());
    // Tells the client what to spend.
    response.mutable_spend_resource()->set_amount(foundingCost);
}

// The gate for methods that need a role. The guild comes from the asker and must match the one in
// the request, so a role in one guild gives no rights in another.
template <typename Request> Guild& managedGuild(World& world, const Request& request, Role leastRole)
{
    const Player& asker = world.player(request.user_id());
    Guild& guild = world.guildOf(asker);
    // The comparison relies on the roles' values rising with their authority.
    require(guild.info().guild_id() == request.guild_id() && asker.role() >= leastRole, AuthorityNotEnough);
    return guild;
}

// Only a member of a lower role can be acted on.
template <typename Request> Player& subordinate(World& world, const Request& request, Role leastRole)
{
    // Called for its checks; the guild it returns is not needed.
    managedGuild(world, request, leastRole);
    Player* target = world.findPlayer(request.target_user_id());
    // An unknown player and a member of another guild are refused alike.
    require(target && target->profile().guild_id() == request.guild_id(), UserProfileNotFound);
    // Strictly lower, so a vice leader cannot act on another one, and nobody on themselves.
    require(target->role() < world.player(request.user_id()).role(), AuthorityNotEnough);
    return *target;
}

void updateGuildSettings(World& world, const UpdateGuildSettingsRequest& request)
{
    // managedGuild refuses before takeSettings gets to read or write anything.
    takeSettings(*managedGuild(world, request, VICE_LEADER).mutable_info(), request);
}

void listJoinRequests(World& world, const ListJoinRequestsRequest& request, ListJoinRequestsResponse& response)
{
    for (const ChatMessage& message : managedGuild(world, request, VICE_LEADER).chat()) {
        if (message.has_requestjoinmessage())
            response.add_application_ids(message.requestjoinmessage().application_id());
    }
}

// Returns a copy, because callers go on to change the chat, which could leave a reference to the
// message dangling. The asker must be at least a vice leader.
template <typename Request> ChatMessage applicationOf(World& world, const Request& request)
{
    for (const ChatMessage& message : managedGuild(world, request, VICE_LEADER).chat()) {
        if (message.has_requestjoinmessage() && message.requestjoinmessage().application_id() == request.application_id())
            return message;
    }
    throw Refusal { ApplicationNotFound };
}

void getJoinRequestDetails(World& world, const GetJoinRequestDetailsRequest& request, GetJoinRequestDetailsResponse& response)
{
    const ChatMessage application = applicationOf(world, request);
    // joinOrApply posts the application in the applicant's name, so the sender is the applicant.
    response.set_applicant_user_id(application.sender_id());
    *response.mutable_request_time() = application.message_send_time();
}

void respondToJoinRequest(World& world, const RespondToJoinRequestRequest& request)
{
    const ChatMessage application = applicationOf(world, request);
    Guild& guild = world.guild(request.guild_id());
    if (!request.accept()) {
        // The index singles out this one message. Nothing is posted about the refusal, and the
        // applicant may apply again.
        world.deleteMessages(
            guild, [&](const ChatMessage& message) { return message.message_idx() == application.message_idx(); });
        return;
    }
    // Checked again, since others may have joined after the application was sent.
    require(std::ssize(world.membersOf(guild)) < mostMembers, GuildIsFull);
    Player& applicant = world.player(application.sender_id());
    world.join(applicant, guild);
    // Posted after the join, in the name of the new member, and also names the one who accepted.
    world.post(guild, applicant, MemberInvitedJoinMessage, [&](ChatMessage& message) {
        message.mutable_memberacceptmessage()->set_user_nick_name(applicant.profile().nickname());
        message.mutable_memberacceptmessage()->set_admin_nick_name(world.player(request.user_id()).profile().nickname());
    });
}

// Only the leader gets past subordinate here, and the target can be a member or a vice leader of
// the same guild.
void assignRole(World& world, const AssignRoleRequest& request)
{
    Player& target = subordinate(world, request, LEADER);
    require(request.role() == MEMBER || request.role() == VICE_LEADER || request.role() == LEADER, TargetHasNoRole);
    // Counted before the change: with two vice leaders a third can be named, with three the
    // request is refused.
    const auto viceLeaders = std::ranges::count(world.membersOf(world.guildOf(target)), VICE_LEADER, &Player::role);
    require(request.role() != VICE_LEADER || viceLeaders < mostViceLeaders, RoleLimitExceeded);
    // Handing over the lead makes the old leader a plain member. This happens first, so the guild
    // does not have two leaders in between.
    if (request.role() == LEADER)
        world.setRole(world.player(request.user_id()), MEMBER);
    world.setRole(target, request.role());
}

void revokeRole(World& world, const RevokeRoleRequest& request)
{
    Player& target = subordinate(world, request, LEADER);
    // The leader is already ruled out by subordinate, so this refuses those who hold no role to
    // lose.
    require(target.role() == VICE_LEADER, TargetHasNoRole);
    world.setRole(target, MEMBER);
}

void removeMember(World& world, const RemoveMemberRequest& request)
{
    Player& target = subordinate(world, request, VICE_LEADER);
    // Posted while the target still belongs to the guild, since guildOf depends on it.
    world.post(world.guildOf(target), target, MemberKickedOutMessage, [&](ChatMessage& message) {
        message.mutable_memberkickoutmessage()->set_user_nick_name(target.profile().nickname());
        message.mutable_memberkickoutmessage()->set_admin_nick_name(world.player(request.user_id()).profile().nickname());
    });
    world.leave(target);

    // The removed player is told separately: this message goes to the outbox under their id and is
    // not added to the guild's chat.
    ChatMessage farewell;
    farewell.set_guild_id(request.guild_id());
    farewell.set_message_type(LeaveChatNotification);
    LeaveChatNotificationContent& content = *farewell.mutable_leavechatnotification();
    content.set_user_id(target.id());
    content.set_guild_id(request.guild_id());
    content.set_reason(LeaveChatNotificationContent::LEAVE_GUILD);
    world.outbox.push_back({ farewell, target.id() });
}

}

// The keys are the names by which methods are looked up, also by the made-up players, so renaming
// "ApplyToJoinGuild" or "RespondToJoinRequest" must be done there too. Whether a method sends back
// a filled response or an empty string follows from its function's signature.
Methods membershipMethods()
{
    constexpr char guild[] = "GuildService";
    constexpr char management[] = "GuildManagementService";
    return {
        { "CheckCurrentGuild", { guild, checkCurrentGuild } },
        { "SearchGuildsByName", { guild, searchGuildsByName } },
        { "GetGuildInfo", { guild, getGuildInfo } },
        { "GetGuildMembers", { guild, getGuildMembers } },
        { "ApplyToJoinGuild", { guild, applyToJoinGuild } },
        { "QuitCurrentGuild", { guild, quitCurrentGuild } },
        { "SwitchGuild", { guild, switchGuild } },
        { "CreateGuild", { management, createGuild } },
        { "UpdateGuildSettings", { management, updateGuildSettings } },
        { "ListJoinRequests", { management, listJoinRequests } },
        { "GetJoinRequestDetails", { management, getJoinRequestDetails } },
        { "RespondToJoinRequest", { management, respondToJoinRequest } },
        { "AssignRole", { management, assignRole } },
        { "RevokeRole", { management, revokeRole } },
        { "RemoveMember", { management, removeMember } },
    };
}

}
