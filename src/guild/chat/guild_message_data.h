// One message of the guild chat, and the kinds of its content.
#pragma once

#include "src/guild/records/player_data.h"

#include <array>
#include <memory>

namespace guild {

// The numbers are those of the protocol, and are stored.
enum class GuildMessageContentCaseType {
    None = 0,
    Normal = 7,
    AskEnergy = 8,
    MemberChange = 9,
    MemberKickOut = 10,
    RequestJoin = 12,
    RoleChange = 13,
    TeamGiftReward = 14,
    MemberAccept = 15,
    LeaveChat = 17,
};

enum class GuildMessageType {
    NormalOtherMessage = 0,
    AskEnergyMessage = 3,
    MemberJoinMessage = 4,
    MemberLeaveMessage = 5,
    MemberKickedOutMessage = 6,
    RequestJoinMessage = 7,
    RoleChangeMessage = 8,
    TeamGiftRewardMessage = 9,
    MemberInvitedJoinMessage = 10,
    LeaveChatNotification = 11,
};

// Which members of a content the columns pps1 to pps3, ppi1 to ppi3 and json hold; null where a column is unused.
struct KindColumns {
    std::array<std::string*, 3> texts {};
    std::array<int*, 3> numbers {};
    std::vector<Reward>* rewards = nullptr;
};

struct GuildMessageInterface {
    virtual ~GuildMessageInterface() = default;
    virtual KindColumns columns() { return {}; }
};

struct NormalGuildMsg : GuildMessageInterface {
    static constexpr int longestText = 1000; // In bytes.

    KindColumns columns() override { return { .texts = { &text } }; }

    std::string text;
};

struct AskEnergyGuildMsg : GuildMessageInterface {
    KindColumns columns() override { return { { &requestId, &requesterId }, { &givenCount, &neededCount, &givenByMe } }; }

    std::string requestId;
    std::string requesterId;
    int givenCount = 0;
    int neededCount = 0;
    int givenByMe = 0;
};

// The message's type tells whether the member joined or left.
struct MemberChangeGuildMsg : GuildMessageInterface {
    KindColumns columns() override { return { .texts = { &nickname } }; }

    std::string nickname;
};

struct MemberByAdmin_GuildMsg : GuildMessageInterface {
    KindColumns columns() override { return { .texts = { &nickname, &adminNickname } }; }

    std::string nickname;
    std::string adminNickname;
};
struct MemberKickOut_GuildMsg : MemberByAdmin_GuildMsg { };
struct MemberAccept_GuildMsg : MemberByAdmin_GuildMsg { };

struct RequestJoin_GuildMsg : GuildMessageInterface {
    KindColumns columns() override { return { .texts = { &userId, &nickname, &applicationId } }; }

    std::string userId;
    std::string nickname;
    std::string applicationId;
};

struct RoleChange_GuildMsg : GuildMessageInterface {
    KindColumns columns() override { return { { &nickname }, { &role } }; }

    std::string nickname;
    int role = RoleNone;
};

struct TeamGiftRewardMsg : GuildMessageInterface {
    enum Tier : int { Bronze, Silver, Gold };

    KindColumns columns() override { return { { &purchaseId }, { &claimed, &giftState }, &rewards }; }

    std::vector<Reward> rewards;
    std::string purchaseId;
    int giftState = Bronze;
    int claimed = 0;
};

// The server takes the player out of the chat. This one is never stored.
struct LeaveGuildChat_GuildMsg : GuildMessageInterface {
    static constexpr int outOfGuild = 2; // a reason

    std::string userId;
    std::string guildId;
    int reason = 0;
};

class GuildMessageData : public vestra::Ref {
public:
    enum Operation : int { Add, Delete, Update };

    // Sets the kind and makes an empty content of it; an unknown kind has none.
    void setContentKind(GuildMessageContentCaseType kind);
    template <typename Content> Content* contentAs() const { return dynamic_cast<Content*>(content.get()); } // or null
    void setSender(PlayerData* player) { sender = player; }

    int64_t msgIdx = 0;
    uint64_t sendTime = 0;
    std::string senderId;
    std::string guildId; // empty in messages from the table
    int operation = Add;
    bool extraFlag = false;
    GuildMessageContentCaseType contentKind = GuildMessageContentCaseType::None;
    GuildMessageType msgType = GuildMessageType::NormalOtherMessage;
    std::unique_ptr<GuildMessageInterface> content;
    vestra::RefPtr<PlayerData> sender;
};

}
