/*
 * Files incoming chat messages into the list that the chat shows, and keeps older messages in step
 * with newer ones. A single message comes through addByServerMsg and a stored page through
 * initByServerMsg. Both offer each message to setAside first, which diverts deletions and repeats
 * of a known index to operateMessages, where they wait until applyOperations carries them out on
 * guildMessages. The rest deals with received helps, the chat switch, leaving the guild and test
 * data.
 */
#include "src/guild/model/guild_data.h"

#include "platform/engine/file/user_defaults.h"

#include <algorithm>
#include <map>

namespace guild {

namespace {

constexpr const char* chatSwitchKey = "GuildDirectorData_canChat";

}

void GuildData::addByServerMsg(GuildMessage message)
{
    if (setAside(message))
        return;
    for (GuildMessage& earlier : guildMessages) {
        // A notice with index 20 leaves a request with index 25 alone, so one made after coming
        // back to the guild is not closed. A message with index 0 has no place in the history and
        // counts as newer than all the others.
        const bool isLater = message.msgIndex != 0 && earlier.msgIndex > message.msgIndex;
        if (earlier.senderId != message.senderId || isLater)
            continue;
        if (message.isSenderLeft && earlier.msgKind == GuildMessage::OthersLifeRequest) {
            earlier.isHelpable = false;
            earlier.isAskerGone = true;
        }
        if (message.isSenderJoined && earlier.msgKind == GuildMessage::JoinRequest)
            earlier.isApplyHandled = earlier.isApplyClosed = true;
    }
    // Both marks have done their work in the loop above, so the stored copy does not carry them.
    message.isSenderLeft = message.isSenderJoined = false;
    insert(message);
    keepLatestRequests();
}

void GuildData::initByServerMsg(const std::vector<GuildMessage>& page)
{
    for (const GuildMessage& message : page) {
        // An unclaimed gift from another member goes to the end whatever its index, while the
        // others go to their place in the order.
        if (!setAside(message))
            message.isOthersOpenGift ? guildMessages.push_back(message) : insert(message);
    }
    keepLatestRequests();
    settleRequestsByMembers();
}

// In a stored page it is the member list, not the notices, that tells who has joined and who has left. The list is empty only
// until it has been fetched.
void GuildData::settleRequestsByMembers()
{
    if (userGuildConfig.members.empty())
        return;
    for (GuildMessage& message : guildMessages) {
        if (message.msgKind != GuildMessage::OthersLifeRequest && message.msgKind != GuildMessage::JoinRequest)
            continue;
        // The two kinds need no separate branches: isShown reads the apply flags for join requests
        // only, and isHelpable for life requests only.
        if (std::ranges::any_of(userGuildConfig.members, [&](const auto& member) { return member->user_id == message.senderId; }))
            message.isApplyHandled = message.isApplyClosed = true;
        else
            message.isHelpable = false;
    }
}

// An operation whose message is not shown stays pending, since an older page may still bring it.
bool GuildData::applyOperations(const std::string& ownUserId)
{
    bool hasGotLives = false;
    for (GuildMessage& operation : operateMessages) {
        if (operation.isOperateDone)
            continue;
        // An update of anything but a life request has nothing to carry over, so it is finished
        // without looking for its target.
        if (!operation.isDeleteOp && !operation.isLifeRequest()) {
            operation.isOperateDone = operation.isCellDone = true;
            continue;
        }
        for (GuildMessage& message : guildMessages) {
            if (message.msgIndex != operation.msgIndex)
                continue;
            operation.isOperateDone = true;
            if (operation.isDeleteOp) {
                // The message is hidden but stays in the list, so setAside still knows its index
                // and a repeat cannot bring the row back.
                message.isHidden = operation.isCellDone = true;
                continue;
            }
            message.isHelpedBySelf |= operation.isHelpedBySelf;
            // This must compare before the next line raises the count. With 2 lives given, an
            // update to 3 reports a gain and stores 3; an update to 1 that comes after it changes
            // nothing.
            hasGotLives |= operation.givenCount > message.givenCount && message.askUserId == ownUserId;
            message.givenCount = std::max(message.givenCount, operation.givenCount);
        }
    }
    return hasGotLives;
}

void GuildData::clearMessages()
{
    guildMessages.clear();
    operateMessages.clear();
}

GuildMessage* GuildData::findMessage(int64_t msgIndex)
{
    // Searches from the back, so if several messages share an index, as those with 0 do, the last
    // one is found.
    const auto found = std::ranges::find(guildMessages.rbegin(), guildMessages.rend(), msgIndex, &GuildMessage::msgIndex);
    return found == guildMessages.rend() ? nullptr : &*found;
}

// The player counts as sender 5.
void GuildData::createRandomMessage(int count)
{
    for (int i = 0; i < count; ++i) {
        GuildMessage& message = guildMessages.emplace_back();
        message.sendTimestamp = static_cast<int64_t>(DorlFunc::getCurrentTime());
        message.senderId = std::to_string(DorlFunc::getRandomInt(1, 9));
        message.senderName = "user" + message.senderId;
        const bool isOwn = message.isUserSelf("5");
        // 0 and 1 make a text, 2 and 3 a life request, 4 a notice, 5 a join request, and the rest
        // a gift.
        const int shape = DorlFunc::getRandomInt(0, 7);
        if (shape <= 1) {
            message.msgKind = isOwn ? GuildMessage::OwnText : GuildMessage::OthersText;
            message.text = "I'm " + message.senderName;
        } else if (shape <= 3) {
            message.msgKind = isOwn ? GuildMessage::OwnLifeRequest : GuildMessage::OthersLifeRequest;
            message.givenCount = DorlFunc::getRandomInt(0, 4);
        } else if (shape == 4) {
            message.msgKind = GuildMessage::Notice;
            message.senderId = message.senderName = "";
            message.text = "DorlDorl Test Notify";
        } else if (shape == 5) {
            message.msgKind = GuildMessage::JoinRequest;
        } else {
            message.msgKind = isOwn ? GuildMessage::OwnGift : GuildMessage::OthersGift;
            message.giftType = static_cast<GuildMessage::GiftType>(DorlFunc::getRandomInt(0, 2));
            message.isGiftClaimed = DorlFunc::getRandomBool();
        }
    }
}

// The chat counts as on until the player has first changed the setting, so the first change stores
// false.
bool GuildData::isChatOn() { return vestra::UserDefaults::getInstance()->getBoolForKey(chatSwitchKey, true); }

void GuildData::changeChatMode() { vestra::UserDefaults::getInstance()->setBoolForKey(chatSwitchKey, !isChatOn()); }

int GuildData::userHelpCounts() const
{
    return static_cast<int>(std::ranges::count(othersHelpInfos, false, &OthersHelpInfo::isUsed));
}

std::set<std::string> GuildData::markHelpsUsed(int count)
{
    std::set<std::string> marked;
    for (OthersHelpInfo& help : othersHelpInfos) {
        // Helps already used are passed over without lowering the count: with the first of four
        // used and a count of 2, the second and third are marked. Once the count is 0, the
        // exchange is no longer reached and the remaining helps keep their state.
        if (count > 0 && !std::exchange(help.isUsed, true)) {
            marked.insert(help.eventId);
            --count;
        }
    }
    return marked;
}

void GuildData::quitCurrentGuild()
{
    userGuildConfig.quitCurrentGuild();
    requestNoticeCount = helpNoticeCount = 0;
    clearMessages();
}

void GuildData::appendRandomGuilds(std::vector<GuildConfig>& list, int count)
{
    for (int made = 0; made < count; ++made)
        list.emplace_back().createRandomGuild();
}

// Returns true for a message that gets no row of its own.
bool GuildData::setAside(const GuildMessage& message)
{
    if (message.isEmptyContent && !message.isDeleteOp) // A deletion may name only the index.
        return true;
    // Hidden messages count as well. Index 0 is shared by messages without a place in the history,
    // so it never makes a repeat.
    const bool isShown
        = message.msgIndex != 0 && std::ranges::count(guildMessages, message.msgIndex, &GuildMessage::msgIndex) > 0;
    if (message.isDeleteOp || isShown)
        operateMessages.push_back(message);
    return message.isDeleteOp || isShown;
}

void GuildData::insert(const GuildMessage& message)
{
    const auto order = message.msgIndex != 0 ? &GuildMessage::msgIndex : &GuildMessage::sendTimestamp;
    // The message goes before the first one that is not earlier, or to the end if there is none: 6
    // put into 3, 5, 8 lands before the 8. Without an index, the send time decides instead.
    const auto isLater = [&](const GuildMessage& other) { return other.*order >= message.*order; };
    guildMessages.insert(std::ranges::find_if(guildMessages, isLater), message);
}

void GuildData::keepLatestRequests()
{
    // The latest index for each asker must be known before any request is judged, hence two
    // passes. If one asker has requests 4 and 9, only 4 loses isHelpable. Nothing is set back to
    // true here, so a request closed for another reason stays closed.
    std::map<std::string, int64_t> latest;
    for (const GuildMessage& message : guildMessages) {
        if (message.isLifeRequest())
            latest[message.askUserId] = std::max(latest[message.askUserId], message.msgIndex);
    }
    for (GuildMessage& message : guildMessages) {
        if (message.isLifeRequest() && message.msgIndex < latest[message.askUserId])
            message.isHelpable = false;
    }
}

}
