// The commands for the chat and for the poll that runs while the chat is closed.

#include "src/guild/commands/guild_func.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"

#include <algorithm>
#include <map>

namespace guild {

namespace {

constexpr int historyPageSize = 50;
constexpr int secondsBetweenExtraPolls = 60;
constexpr int mostNotices = 1'000'000; // The server may send any number, and the counts are added.

}

void GuildFunc::registGuildChatNotification(const Caller& caller)
{
    listen(kEventForGuildChatNotification, Hear::Always, caller, [this](const NetWorkEndData& result) {
        using Notice = GuildChatNotificationData::NotifData;
        if (!result.isSuccess)
            return;
        std::map<int, int> counts;
        for (const Notice& notice : static_cast<const GuildChatNotificationData&>(result).notifications)
            counts[notice.kind] = std::clamp(notice.count, 0, mostNotices);
        model.requestNoticeCount = counts[Notice::CanRequest];
        model.helpNoticeCount = counts[Notice::Collectible] + counts[Notice::CanHelp];
        if (counts[Notice::Collectible] > model.userHelpCounts()) // They were given while the chat was closed.
            getRequiredEnergies({ .node = observer.backgroundNode() });
    });
    restartPoll();
    model.isNotifyOn = true;
}

void GuildFunc::getGuildChatNotification()
{
    const int64_t now = DorlFunc::getCurrentLocalTime();
    if (lastNotificationTime >= now - secondsBetweenExtraPolls)
        return;
    lastNotificationTime = now;
    centre.getGuildChatNotification();
    model.isNotifyOn = true;
}

void GuildFunc::startGuildChatNotification()
{
    lastNotificationTime = DorlFunc::getCurrentLocalTime();
    restartPoll();
    model.isNotifyOn = true;
}

void GuildFunc::stopGuildChatNotification()
{
    centre.stopGuildChatNotification();
    model.isNotifyOn = false;
}

void GuildFunc::joinGuildChat(const Caller& caller)
{
    const auto settleRequests = [this] {
        model.settleRequestsByMembers();
        observer.reloadChatCells();
    };
    listen(kEventForJoinGuildChat, Hear::Always, preceded(caller, [this, settleRequests] {
        std::vector<GuildMessage> page;
        for (const auto& record : data.chatMgr()->getNextMsgFromDB(historyPageSize))
            page.push_back(viewOf(*record));
        model.initByServerMsg(page);
        processOperateMsg();
        if (model.userGuildConfig.members.empty()) // The server was away when the game started.
            loadOwnMembers({ .node = observer.backgroundNode(), .onSuccess = settleRequests });
    }));
    model.isInChat = true;
    data.chatMgr()->leaveChatMessageView(); // A view that is open already would not report the join.
    data.chatMgr()->joinGuildChat();
}

void GuildFunc::leaveGuildChat()
{
    model.isInChat = false;
    clearChat();
    data.chatMgr()->leaveChatMessageView();
    data.chatMgr()->processLastDeleteMessage();
}

void GuildFunc::getHistoryMessage()
{
    for (const auto& record : data.chatMgr()->getNextMsgFromDB(historyPageSize))
        model.addByServerMsg(viewOf(*record));
}

void GuildFunc::sendChatMessage(const std::string& text, const Caller& caller)
{
    listen(kEventFor_sendChatMessage, Hear::Once, caller);
    data.chatMgr()->sendChatMessage(text);
}

void GuildFunc::readChatMessage(vestra::Node* node, std::function<void(uint64_t)> onMessage, std::function<void(int)> onFail)
{
    listen(
        kEventFor_readMessages, Hear::Always, { node, {}, std::move(onFail) }, [this, onMessage](const NetWorkEndData& result) {
            if (!result.isSuccess)
                return;
            const auto record = static_cast<const GuildMessageStatusData&>(result).message;
            if (record->contentKind == GuildMessageContentCaseType::LeaveChat) {
                forgetGuild();
                observer.kickedFromGuild();
            } else {
                model.addByServerMsg(viewOf(*record));
                processOperateMsg();
                if (record->contentAs<MemberChangeGuildMsg>()) // The life requests of one who is not listed would be hidden.
                    loadOwnMembers({ .node = observer.backgroundNode() });
                if (record->contentAs<RoleChange_GuildMsg>()) // It decides who may answer join requests.
                    loadOwnMembers({ .node = observer.backgroundNode(), .onSuccess = [this] { observer.reloadChatCells(); } });
            }
            onMessage(record->msgIdx);
        });
}

void GuildFunc::restartPoll()
{
    centre.stopGuildChatNotification();
    centre.registGuildChatNotification();
}

void GuildFunc::clearChat()
{
    model.clearMessages();
    observer.reloadChatCells();
}

// A message can show that its sender's profile is missing here, or that the member list is out of date. Both are then
// fetched.
GuildMessage GuildFunc::viewOf(const GuildMessageData& record)
{
    GuildMessage message;
    message.initByServerMessage(record, ownUserId());
    if (message.senderName.empty() && !message.senderId.empty())
        centre.getPlayerInfoUnlessAsked(message.senderId);
    if (record.contentAs<MemberByAdmin_GuildMsg>())
        loadOwnMembers({ .node = observer.backgroundNode() });
    return message;
}

void GuildFunc::processOperateMsg()
{
    if (model.applyOperations(ownUserId()))
        getRequiredEnergies({ .node = observer.backgroundNode() });
}

}
