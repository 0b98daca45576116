/*
 * Gives a message a fresh, empty content object that matches its kind, ready to be filled through
 * columns() or contentAs().
 */
#include "src/guild/chat/guild_message_data.h"

namespace guild {

void GuildMessageData::setContentKind(GuildMessageContentCaseType kind)
{
    using enum GuildMessageContentCaseType;
    // Replacing the content destroys the old one, so pointers taken from its columns() become
    // invalid.
    contentKind = kind;
    switch (kind) {
    case Normal: content = std::make_unique<NormalGuildMsg>(); break;
    case AskEnergy: content = std::make_unique<AskEnergyGuildMsg>(); break;
    case MemberChange: content = std::make_unique<MemberChangeGuildMsg>(); break;
    case MemberKickOut: content = std::make_unique<MemberKickOut_GuildMsg>(); break;
    case RequestJoin: content = std::make_unique<RequestJoin_GuildMsg>(); break;
    case RoleChange: content = std::make_unique<RoleChange_GuildMsg>(); break;
    case TeamGiftReward: content = std::make_unique<TeamGiftRewardMsg>(); break;
    case MemberAccept: content = std::make_unique<MemberAccept_GuildMsg>(); break;
    case LeaveChat: content = std::make_unique<LeaveGuildChat_GuildMsg>(); break;
    // None and unlisted numbers keep their kind but have no content: contentAs() then gives null,
    // and the table stores empty columns.
    default: content = nullptr;
    }
}

}
