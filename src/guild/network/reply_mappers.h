// Copy one message of the protocol into one record. Members that the message does not carry stay as they are.
#pragma once

#include "src/guild/chat/guild_message_data.h"
#include "src/guild/records/guild_info_data.h"

namespace kiv_service {
class ChatMessage;
class GuildBasicInfo;
class GuildInfo;
class MemberInfo;
class PlayerBasicInfo;
class PlayerInfoResponse;
class RewardPack;
}

namespace guild {

void fill(PlayerData& player, const kiv_service::PlayerInfoResponse& info);
void fill(PlayerData& player, const kiv_service::MemberInfo& info);
void fill(PlayerBaseData& row, const kiv_service::PlayerBasicInfo& info);
void fill(GuildInfoData& guild, const kiv_service::GuildInfo& info);
void fill(GuildInfoData& row, const kiv_service::GuildBasicInfo& info);
void fill(GuildMessageData& record, const kiv_service::ChatMessage& message);

template <typename Record, typename Message> vestra::RefPtr<Record> recordFrom(const Message& message)
{
    const auto record = vestra::makeRef<Record>();
    fill(*record, message);
    return record;
}

std::vector<Reward> rewardsOf(const kiv_service::RewardPack& pack); // an unknown kind becomes coins

}
