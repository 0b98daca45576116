/*
 * Translates the server's messages into the game's records, one fill() for each pair of types. For
 * a chat message the common fields are copied first, then the kind of content is set, and only
 * then is the content filled in, since the record must already hold the matching content object.
 * Kinds that this code does not know are given a default or leave the record's value alone.
 */
#include "src/guild/network/reply_mappers.h"

#include "platform/base/unicode.h"
#include "src/guild_sdk/schema/account.pb.h"
#include "src/guild_sdk/schema/chat.pb.h"
#include "src/guild_sdk/schema/guild.pb.h"

namespace guild {

namespace {

// A package type other than gold and silver counts as bronze, including one that is unknown, so a
// gift always has a tier to show.
int tierOf(int packageType)
{
    switch (packageType) {
    case kiv_service::GOLDEN_PACKAGE: return TeamGiftRewardMsg::Gold;
    case kiv_service::SILVER_PACKAGE: return TeamGiftRewardMsg::Silver;
    default: return TeamGiftRewardMsg::Bronze;
    }
}

// The record's content object decides which part of the message is read, and at most one branch
// runs. If the content is of none of these classes, nothing is copied and the common fields remain
// usable.
void fillContent(GuildMessageData& record, const kiv_service::ChatMessage& message)
{
    if (auto* normal = record.contentAs<NormalGuildMsg>()) {
        // The text is shortened before it is stored, so the record does not keep more than
        // longestText allows.
        normal->text = os::cutToWholeCharacters(message.normalmessage().message(), NormalGuildMsg::longestText);
    } else if (auto* ask = record.contentAs<AskEnergyGuildMsg>()) {
        ask->requestId = message.askenergymessage().ask_energy_request_id();
        ask->requesterId = message.askenergymessage().ask_energy_user_id();
        ask->givenCount = message.askenergymessage().current_progress();
        ask->neededCount = message.askenergymessage().total_progress();
    } else if (auto* change = record.contentAs<MemberChangeGuildMsg>()) {
        change->nickname = message.memberchangemessage().user_nick_name();
    } else if (auto* kick = record.contentAs<MemberKickOut_GuildMsg>()) {
        kick->nickname = message.memberkickoutmessage().user_nick_name();
        kick->adminNickname = message.memberkickoutmessage().admin_nick_name();
    } else if (auto* application = record.contentAs<RequestJoin_GuildMsg>()) {
        application->userId = message.requestjoinmessage().user_id();
        application->nickname = message.requestjoinmessage().user_nick_name();
        application->applicationId = message.requestjoinmessage().application_id();
    } else if (auto* role = record.contentAs<RoleChange_GuildMsg>()) {
        role->nickname = message.rolechangemessage().user_nick_name();
        role->role = message.rolechangemessage().role();
    } else if (auto* gift = record.contentAs<TeamGiftRewardMsg>()) {
        gift->rewards = rewardsOf(message.teamgiftrewardmessage().reward_pack());
        gift->purchaseId = message.teamgiftrewardmessage().giftofferpurchaseid();
        gift->giftState = tierOf(message.teamgiftrewardmessage().package_type());
    } else if (auto* accept = record.contentAs<MemberAccept_GuildMsg>()) {
        accept->nickname = message.memberacceptmessage().user_nick_name();
        accept->adminNickname = message.memberacceptmessage().admin_nick_name();
    } else if (auto* leave = record.contentAs<LeaveGuildChat_GuildMsg>()) {
        leave->userId = message.leavechatnotification().user_id();
        leave->guildId = message.leavechatnotification().guild_id();
        leave->reason = message.leavechatnotification().reason();
    }
}

}

// The profile's user id is not copied, so the caller must set it. The role is not touched either;
// it comes with the member list.
void fill(PlayerData& player, const kiv_service::PlayerInfoResponse& info)
{
    player.nickname = info.nickname();
    player.country = info.country_name();
    player.guild_name = info.guildname();
    player.guild_id = info.guild_id();
    player.level = info.level();
    player.avatar_id = info.avatar_id();
    player.avatar_frame_id = info.avatar_frame_id();
    player.first_try_win = info.first_try_win();
    player.change_name_times_left = info.change_name_times_left();
    player.helps_made = info.helps_made();
    player.helps_received = info.helps_received();
    player.theme_id = info.theme_id();
    player.guild_avatar_id = info.guild_avatar_id();
    player.join_game_timestamp = info.join_game_timestamp().seconds();
}

// Unlike the profile, this sets the user id and role but no guild, country or received helps. A
// record made from it alone has those at their initial values.
void fill(PlayerData& player, const kiv_service::MemberInfo& info)
{
    player.user_id = info.user_id();
    player.nickname = info.nickname();
    player.level = info.level();
    player.avatar_id = info.avatar_id();
    player.avatar_frame_id = info.avatar_frame_id();
    player.helps_made = info.helps_made();
    player.theme_id = info.theme_id();
    player.join_game_timestamp = info.user_join_time().seconds();
    player.role = info.role();
}

// The guild's name and logo go into the members meant for the rank rows.
void fill(PlayerBaseData& row, const kiv_service::PlayerBasicInfo& info)
{
    row.user_id = info.user_id();
    row.nickname = info.nick_name();
    row.guild_id = info.guild_id();
    row.level = info.level();
    row.avatar_id = info.avatar_id();
    row.avatar_frame_id = info.avatar_frame_id();
    row.theme_id = info.theme_id();
    row.rank_guild_name = info.guild_name();
    row.rank_guild_logo_id = info.guild_avatar_id();
}

// This is the full form of a guild, used for search results, guild details and the own guild.
void fill(GuildInfoData& guild, const kiv_service::GuildInfo& info)
{
    guild.guild_id = info.guild_id();
    guild.logo_id = info.avatar_id();
    guild.name = info.name();
    guild.required_level = info.required_level();
    guild.is_open = info.is_open();
    guild.description = info.description();
    guild.member_limit = info.max_members();
    guild.member_count = info.member_count();
    guild.score = info.total_score();
    guild.activity = info.activity_level();
    guild.guild_state = info.apply_status();
}

// The short form brings no required level, openness, description, activity or application state,
// so a row filled from it must not be used to judge whether a player can join.
void fill(GuildInfoData& row, const kiv_service::GuildBasicInfo& info)
{
    row.guild_id = info.guild_id();
    row.logo_id = info.avatar_id();
    row.name = info.name();
    row.member_limit = info.max_members();
    row.member_count = info.member_count();
    row.score = info.total_score();
}

void fill(GuildMessageData& record, const kiv_service::ChatMessage& message)
{
    record.senderId = message.sender_id();
    record.sendTime = message.message_send_time().seconds();
    record.guildId = message.guild_id();
    record.msgIdx = message.message_idx();
    record.operation = message.operation();
    record.extraFlag = message.flag_5();
    // A type outside the schema is not cast, as the result could be a value that no code handles;
    // the record keeps the type it had.
    if (kiv_service::MessageType_IsValid(message.message_type()))
        record.msgType = static_cast<GuildMessageType>(message.message_type());
    // The cast relies on both enums numbering the kinds alike. It must precede fillContent(),
    // which finds its branch by the content object chosen here.
    record.setContentKind(static_cast<GuildMessageContentCaseType>(message.messageContent_case()));
    fillContent(record, message);
}

// Order and repeated kinds are kept: two coin rewards stay two entries, and an empty pack gives an
// empty list.
std::vector<Reward> rewardsOf(const kiv_service::RewardPack& pack)
{
    std::vector<Reward> rewards;
    for (const kiv_service::Rewards& reward : pack.rewards()) {
        const int type = reward.resource_type();
        // The kind is checked so that an unknown one still pays out: an unknown kind with amount
        // 50 becomes 50 coins.
        rewards.push_back({ kiv_service::ResourceType_IsValid(type) ? type : coinRewardType, static_cast<int>(reward.amount()) });
    }
    return rewards;
}

}
