// The bytes on the wire, written by hand: the cases are those where field numbers have gaps or change places.

#include "src/guild_sdk/schema/account.pb.h"
#include "src/guild_sdk/schema/chat.pb.h"
#include "src/guild_sdk/schema/debug.pb.h"
#include "src/guild_sdk/schema/energy.pb.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "src/guild_sdk/schema/rank.pb.h"
#include "src/guild_sdk/schema/team_battle.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"
#include "src/guild_sdk/schema/team_treasure.pb.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

using namespace kiv_service;

// Parses the bytes, and expects that they come out the same.
template <typename Message> Message parsed(const char* hex)
{
    // The stream takes one hex word at a time and the loop ends at the first read that fails, so
    // "AC 02" gives two bytes in the order of the text.
    std::string bytes;
    std::istringstream words(hex);
    // An int takes a whole word such as FF, where a char would take a single character; the cast
    // then keeps the low eight bits.
    for (int byte = 0; words >> std::hex >> byte;)
        bytes += static_cast<char>(byte);
    // The parser keeps unknown fields and writes them again, so equal bytes alone do not prove
    // that the message knows a field number; the caller's condition does that. Equality also needs
    // fields in rising order and the shortest varints, as the serializer writes them.
    Message message;
    EXPECT_TRUE(message.ParseFromString(bytes)) << hex;
    EXPECT_EQ(message.SerializeAsString(), bytes) << hex;
    return message;
}

// The braces give each use its own m, which the condition may name, so one test can hold many
// cases.
#define EXPECT_WIRE(Message, hex, holds)                                                                                         \
    {                                                                                                                            \
        const auto m = parsed<Message>(hex);                                                                                     \
        EXPECT_TRUE(holds);                                                                                                      \
    }

TEST(Schema, accountsAndGuilds)
{
    EXPECT_WIRE(RegisterAccountResponse, "12 02 75 31", m.user_id() == "u1");
    // A tag is the field number times eight plus the wire type: 12 is field 2 with a length, and
    // 20 is field 4 as a varint, so number 3 is skipped.
    EXPECT_WIRE(PlayerInfoRequest, "0A 02 75 31 12 02 42 6F 20 03 28 01 30 02",
        m.nickname() == "Bo" && m.avatar_id() == 3 && m.avatar_frame_id() == 1 && m.theme_id() == 2);
    // The seconds are stored seven bits at a time, lowest first: 80 E2 CF AA 06 is 0 + 98 * 128 +
    // 79 * 16384 + 42 * 2097152 + 6 * 268435456 = 1700000000.
    EXPECT_WIRE(GameDataRequest, "0A 02 75 31 10 2A 18 28 22 06 08 80 E2 CF AA 06 28 32 38 05",
        m.level() == 42 && m.last_login_timestamp().seconds() == 1'700'000'000 && m.weighted_level() == 50
            && m.level_weight() == 5);
    // A negative int32 is widened to 64 bits before it is written, so -1 takes ten bytes and not
    // five.
    EXPECT_WIRE(PlayerInfoResponse, "10 FF FF FF FF FF FF FF FF FF 01", m.level() == -1);
    EXPECT_WIRE(
        GuildInfo, "30 01 50 64 58 02", m.is_open() && m.activity_level() == HIGH && m.apply_status() == GuildInfo::Applied);
    EXPECT_WIRE(ApplyToJoinGuildResponse, "10 01 1A 02 67 37", m.join_result() == 1 && m.guild_id() == "g7");
    EXPECT_WIRE(CheckCurrentGuildResponse, "0A 00", m.has_guild_info());
    // The join time is a nested message of three bytes, in which AC 02 is 44 + 2 * 128 = 300.
    EXPECT_WIRE(MemberInfo, "0A 02 75 31 12 02 61 62 18 64 22 03 08 AC 02 28 19 30 03 38 02 40 01 48 04",
        m.role() == LEADER && m.user_join_time().seconds() == 300 && m.level() == 25 && m.helps_made() == 3 && m.theme_id() == 4);
    EXPECT_WIRE(CreateGuildRequest, "0A 01 75 18 05 22 01 47 28 14 30 01 3A 01 64",
        m.avatar_id() == 5 && m.guild_name() == "G" && m.required_level() == 20 && m.is_open() && m.description() == "d");
    EXPECT_WIRE(
        RespondToJoinRequestRequest, "0A 01 61 12 01 62 1A 01 63 20 01", m.user_id() == "a" && m.guild_id() == "b" && m.accept());
    // The guild comes before the user here, unlike in the request above. Swapped numbers would
    // still parse, as both are texts, so the values must differ.
    EXPECT_WIRE(AssignRoleRequest, "0A 01 67 12 01 75 1A 01 74 20 32",
        m.guild_id() == "g" && m.user_id() == "u" && m.role() == VICE_LEADER);
    EXPECT_WIRE(ListJoinRequestsResponse, "12 02 69 31 12 02 69 32", m.application_ids_size() == 2);
}

TEST(Schema, chat)
{
    EXPECT_WIRE(SendChatMessageRequest, "0A 02 20 64", m.joinguildchatrequest().message_count() == 100);
    // Repeated numbers are packed under one tag: the length 3 covers 01 and AC 02.
    EXPECT_WIRE(AskSpecialMessageRequest, "0A 03 01 AC 02", m.message_idx_size() == 2 && m.message_idx(1) == 300);
    // Field numbers from 16 on need a tag of two bytes: 82 01 is 2 + 128 = 130, field 16 with a
    // length, and 8A 01 is field 17.
    EXPECT_WIRE(ChatMessage, "20 01 28 01 58 0B 82 01 01 67 8A 01 02 18 03",
        m.operation() == DELETE && m.flag_5() && m.message_type() == LeaveChatNotification && m.guild_id() == "g"
            && m.leavechatnotification().reason() == LeaveChatNotificationContent::TIMEOUT);
    EXPECT_WIRE(GuildChatNotificationResponse, "0A 04 0A 02 08 02 0A 04 1A 02 08 03",
        m.notifications_size() == 2 && m.notifications(1).canhelp().can_help_count() == 3);
}

TEST(Schema, teamEvents)
{
    // A map travels as repeated entries with the key in field 1 and the value in field 2. A single
    // entry keeps the bytes independent of the order in which a map is written.
    EXPECT_WIRE(UserRegionalRankResponse, "0A 07 08 01 12 03 0A 01 61 10 01 1A 01 72",
        m.rankings().at(1).user_id() == "a" && m.user_rank() == 1 && m.region_name() == "r");
    EXPECT_WIRE(CheckOrClaimTeamBattleRewardsRequest, "0A 02 75 31 10 01 18 07", m.claim() && m.team_battle_id() == 7);
    EXPECT_WIRE(TeamBattleInfo, "08 07 10 01 18 01 30 01 42 06 08 80 E2 CF AA 06 48 03",
        m.activity_status() == ACTIVITY_STARTED && m.end_timestamp().seconds() == 1'700'000'000 && m.guild_rank() == 3);
    EXPECT_WIRE(GetTreasureGuildMemberDetailRequest, "0A 02 75 31 18 07", m.team_treasure_id() == 7);
    EXPECT_WIRE(TeamTreasureStatusResponse, "08 07 28 01 30 02 48 01",
        m.player_reward_status() == REWARDS_AVAILABLE && m.activity_status() == ACTIVITY_ENDED && m.collect_closed());
    EXPECT_WIRE(TeamTreasureProgressResponse, "0A 07 08 01 10 F4 03 18 01 10 FA 01",
        m.total_points() == 250 && m.chest_details_size() == 1 && m.chest_details(0).claim_status() == CHEST_CLAIMED);
    EXPECT_WIRE(
        RequestEnergyResponse, "0A 02 72 31 1A 06 08 80 E2 CF AA 06", m.ask_energy_ready_timestamp().seconds() == 1'700'000'000);
    EXPECT_WIRE(ClaimEnergyResponse, "12 00", m.has_reward());
    // 2D is field 5 with four fixed bytes, lowest first: 409FAE14 is the float nearest to 4.99,
    // hence the F in the comparison.
    EXPECT_WIRE(GetAllPackagesResponse,
        "0A 13 0A 04 67 6F 6C 64 12 0B 1A 02 67 31 20 01 2D 14 AE 9F 40 12 08 0A 04 67 6F 6C 64 10 01",
        m.packages().at("gold").price() == 4.99F && m.purchase_status().at("gold") == PURCHASED);
    EXPECT_WIRE(TestSetGuildRoleRequest, "0A 02 75 31 10 32", m.role() == 50);
}

}
