/*
 * Flattens a server record into the fields that the chat page reads. initByServerMessage copies
 * the general part and the sender, then takeContent picks the kind from the type of the content
 * and fills the fields of that kind. Content of an unknown type leaves the kind at None, which
 * isShown never shows.
 */
#include "src/guild/model/guild_message.h"

#include "platform/base/unicode.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/model/guild_config.h"

namespace guild {

void GuildMessage::initByServerMessage(const GuildMessageData& data, const std::string& ownUserId)
{
    senderId = data.senderId;
    sendTimestamp = static_cast<int64_t>(data.sendTime);
    msgIndex = data.msgIdx;
    isDeleteOp = data.operation == GuildMessageData::Delete;
    // This has to come before takeContent, since several contents replace the sender's name with
    // the one they carry.
    if (data.sender)
        takeSender(*data.sender);
    isEmptyContent = !data.content;
    takeContent(data, isUserSelf(ownUserId));
}

void GuildMessage::takeSender(const PlayerData& sender)
{
    senderName = sender.nickname;
    avatarId = sender.avatar_id;
    frameId = sender.avatar_frame_id;
}

bool GuildMessage::isShown(bool isChatOn, int64_t now) const
{
    // The chat switch affects texts and notices only; requests and gifts follow their own state.
    if (isHidden || isDeleteOp)
        return false;
    switch (msgKind) {
    case OwnText:
    case OthersText:
    case Notice: return isChatOn;
    case OwnLifeRequest:
    case OthersLifeRequest: return !isFulled() && isHelpable;
    case JoinRequest: return !isApplyHandled && !isApplyClosed;
    case OwnGift:
    // Claimed or not, a gift stays until its time is up: one sent at 1000 is gone from 87400 on.
    case OthersGift: return now < giftEnd();
    default: return false;
    }
}

std::string GuildMessage::notifyPng() const
{
    // Icon 1 gives tu_notice_2.png, and a number outside 0 to 2 falls back to tu_notice_1.png.
    return "tu_notice_" + std::to_string(0 <= noticeIcon && noticeIcon <= 2 ? noticeIcon + 1 : 1) + ".png";
}

void GuildMessage::takeContent(const GuildMessageData& data, bool isOwn)
{
    if (const auto* normal = data.contentAs<NormalGuildMsg>()) {
        msgKind = isOwn ? OwnText : OthersText;
        text = os::cutToWholeCharacters(normal->text, NormalGuildMsg::longestText); // An older row may hold more.
    } else if (const auto* request = data.contentAs<AskEnergyGuildMsg>()) {
        msgKind = isOwn ? OwnLifeRequest : OthersLifeRequest;
        askUserId = request->requesterId;
        askRequestId = request->requestId;
        givenCount = request->givenCount;
        requiredCount = request->neededCount;
        isHelpedBySelf = request->givenByMe != 0;
    } else if (const auto* change = data.contentAs<MemberChangeGuildMsg>()) {
        senderName = change->nickname;
        noteMemberChange(data.msgType);
    } else if (const auto* accepted = data.contentAs<MemberAccept_GuildMsg>()) {
        senderName = accepted->nickname;
        adminName = accepted->adminNickname;
        // The names must be set before this call, which builds the notice's text from them.
        noteMemberChange(data.msgType);
    } else if (const auto* removed = data.contentAs<MemberKickOut_GuildMsg>()) {
        senderName = removed->nickname;
        adminName = removed->adminNickname;
        isSenderLeft = true;
        note("key89", 1, adminName, senderName);
    } else if (const auto* application = data.contentAs<RequestJoin_GuildMsg>()) {
        msgKind = JoinRequest;
        applicationId = application->applicationId;
        // The applicant replaces the sender, so that GuildData can match the request with the
        // member list and with later join messages.
        senderId = application->userId;
        senderName = application->nickname;
    } else if (const auto* role = data.contentAs<RoleChange_GuildMsg>()) {
        senderName = role->nickname;
        newRole = GuildConfig::convRoleToDataCenter(static_cast<GuildPlayerRole>(role->role));
        note(role->role == RoleViceLeader ? "key91" : "key90", 1, senderName);
    } else if (const auto* gift = data.contentAs<TeamGiftRewardMsg>()) {
        takeGift(*gift, isOwn);
    } else if (data.contentAs<LeaveGuildChat_GuildMsg>()) {
        msgKind = Notice;
    }
}

void GuildMessage::takeGift(const TeamGiftRewardMsg& gift, bool isOwn)
{
    msgKind = isOwn ? OwnGift : OthersGift;
    giftPurchaseId = gift.purchaseId;
    // Only the first reward counts. Without any, the default amount stays.
    if (!gift.rewards.empty())
        giftAmount = gift.rewards.front().count;
    // Any state other than gold or silver counts as bronze.
    giftType = gift.giftState == TeamGiftRewardMsg::Gold ? Gold : gift.giftState == TeamGiftRewardMsg::Silver ? Silver : Bronze;
    isGiftClaimed = gift.claimed == 1;
    // GuildData::initByServerMsg puts messages with this mark at the end of the chat.
    isOthersOpenGift = !isOwn && !isGiftClaimed;
}

void GuildMessage::noteMemberChange(GuildMessageType type)
{
    isSenderLeft = type == GuildMessageType::MemberLeaveMessage;
    // Every type but MemberLeaveMessage counts as joining, so an accepted application gets here
    // the same way as other joins.
    isSenderJoined = !isSenderLeft;
    if (isSenderLeft)
        note("key87", 1, senderName);
    else if (type == GuildMessageType::MemberInvitedJoinMessage)
        note("key86", 0, senderName, adminName);
    else
        note("key88", 0, senderName);
}

void GuildMessage::note(const char* key, int icon, const std::string& first, const std::string& second)
{
    msgKind = Notice;
    noticeIcon = icon;
    text = guildText(key, first, second);
}

}
