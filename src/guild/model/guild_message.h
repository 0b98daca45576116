// One chat message as the chat page shows it.
#pragma once

#include "src/guild/chat/guild_message_data.h"
#include "src/guild/core/dorl_func.h"

#include <optional>

namespace guild {

class GuildMessage {
public:
    enum Kind { None, OwnText, OthersText, OwnLifeRequest, OthersLifeRequest, Notice, JoinRequest, OwnGift, OthersGift };
    enum GiftType { Gold, Silver, Bronze };

    static constexpr int64_t giftSeconds = 24 * 3600; // How long a team gift can be claimed.

    void initByServerMessage(const GuildMessageData& data, const std::string& ownUserId);
    void takeSender(const PlayerData& sender); // For a sender whose record has come after the message.

    bool isShown(bool isChatOn, int64_t now) const;
    DorlFunc::TimeParts sendTime() const { return DorlFunc::getDateTime(static_cast<uint64_t>(sendTimestamp)); }
    int avatar() const { return avatarId; }
    int frame() const { return frameId; }
    bool isUserSelf(const std::string& userId) const { return senderId == userId; }
    bool isOwn() const { return msgKind == OwnText || msgKind == OwnLifeRequest || msgKind == OwnGift; }
    bool isText() const { return msgKind == OwnText || msgKind == OthersText; }
    bool isLifeRequest() const { return msgKind == OwnLifeRequest || msgKind == OthersLifeRequest; }
    bool isFulled() const { return givenCount >= requiredCount; }
    bool isHelpful() const { return !isFulled() && !isHelpedBySelf && isHelpable; }
    std::string giftTypeStr() const { return giftType == Gold ? "黄金" : giftType == Silver ? "白银" : "青铜"; }
    int64_t giftEnd() const { return sendTimestamp + giftSeconds; }
    std::string notifyPng() const;

    std::string senderId; // For a join request, the applicant.
    int64_t sendTimestamp = 0;
    int64_t msgIndex = 0; // 0 for a message without a place in the history.
    Kind msgKind = None;
    std::string senderName = "Member";
    int avatarId = -2, frameId = 0;
    std::string text;

    // --- A life request -----------------------------------------------------------------------------------------------
    std::string askRequestId, askUserId;
    int givenCount = 0, requiredCount = 5;
    bool isHelpedBySelf = false;
    bool isHelpable = true; // It is the asker's latest request, and the asker is still a member.
    bool isAskerGone = false;

    // --- A notice -----------------------------------------------------------------------------------------------------
    int noticeIcon = 0;
    std::string adminName;
    int newRole = 0;
    bool isSenderLeft = false, isSenderJoined = false;

    // --- A join request -----------------------------------------------------------------------------------------------
    std::string applicationId;
    bool isApplyHandled = false, isApplyClosed = false;

    // --- A team gift --------------------------------------------------------------------------------------------------
    std::string giftPurchaseId;
    GiftType giftType = Bronze;
    int giftAmount = 15;
    bool isGiftClaimed = false, isOthersOpenGift = false;

    // --- Updates and deletions ----------------------------------------------------------------------------------------
    bool isDeleteOp = false, isOperateDone = false, isCellDone = false;
    bool isEmptyContent = false, isHidden = false;

    // --- Kept by the chat list ----------------------------------------------------------------------------------------
    bool isResizeMark = false; // Its next cell starts hidden, since it is about to grow in.
    std::optional<float> labelHeight; // Measured once.

private:
    void takeContent(const GuildMessageData& data, bool isOwn);
    void takeGift(const TeamGiftRewardMsg& gift, bool isOwn);
    void noteMemberChange(GuildMessageType type);
    void note(const char* key, int icon, const std::string& first, const std::string& second = {});
};

}
