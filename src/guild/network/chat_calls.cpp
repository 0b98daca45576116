// The network centre's part in the chat: the poll and the stream.

#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/network/call_path.h"
#include "src/guild/network/reply_mappers.h"
#include "src/guild_sdk/schema/chat.pb.h"

namespace guild {

namespace {

using NotifData = GuildChatNotificationData::NotifData;

// Passed to the server as message_count in each join request. Older messages are asked for
// separately through askMoreMessage.
constexpr int messagesAtJoin = 100;
// Counted from the call of joinGuildChat, not from the moment the client begins to connect.
constexpr float joinWatchdogSeconds = 5;

// The first kind that is present wins, in the order of the tests. A notification with none of the
// three still gives a default entry, so the poll's list is as long as the server's.
NotifData notifDataOf(const kiv_service::GuildChatNotification& notification)
{
    if (notification.has_collectible())
        return { NotifData::Collectible, notification.collectible().collectible_count() };
    // This kind carries no number of its own, so a present one counts as 1.
    if (notification.has_canrequest())
        return { NotifData::CanRequest, 1 };
    if (notification.has_canhelp())
        return { NotifData::CanHelp, notification.canhelp().can_help_count() };
    return {};
}

}

// --- The poll ---------------------------------------------------------------------------------------------------------

void NetWorkCenter::registGuildChatNotification()
{
    // The guild id is tested first, so a call made without a guild does not set isPollRegistered
    // and a later call can still register.
    if (serverGuild.guild_id.empty() || std::exchange(isPollRegistered, true))
        return;
    auto request = ownRequest<kiv_service::GuildChatNotificationRequest>();
    request.set_guild_id(serverGuild.guild_id);
    // This step does not go through call, because one registration may bring many answers and
    // inFlight is made for a single one. It therefore reports the event itself. After a failed
    // poll the reply is empty, so the list is cleared and the failure is reported.
    const auto step = [this](const kiv_service::GuildChatNotificationResponse& reply, const Outcome& outcome) {
        auto& list = delegate.recordOf<GuildChatNotificationData>(kEventForGuildChatNotification).notifications;
        list.clear();
        for (const auto& notification : reply.notifications())
            list.push_back(notifDataOf(notification));
        delegate.report(kEventForGuildChatNotification, outcome);
    };
    getClientPtr()->registGuildChatNotification(request, onEngineThread<kiv_service::GuildChatNotificationResponse>(step));
}

void NetWorkCenter::getGuildChatNotification() { getClientPtr()->getGuildChatNotification(); }

// Clearing the flag is what lets registGuildChatNotification register again. Without it the next
// registration would return at its first test.
void NetWorkCenter::stopGuildChatNotification()
{
    isPollRegistered = false;
    getClientPtr()->stopGuildChatNotification();
}

// --- The stream -------------------------------------------------------------------------------------------------------

bool NetWorkCenter::joinGuildChat()
{
    ChatConnection& connection = data.chatMgr()->connection;
    // The timer is armed before the client is asked, so it also covers a join that the client
    // turns down at once. It reports a failure only if onStarted has not set isJoinAnswered by
    // then.
    later(joinWatchdogSeconds, "joinGuildChat", [this, &connection] {
        if (!isJoinAnswered)
            connection.joinGuildChatEnd(false);
    });
    // The client gets the callbacks with the first join only. Later joins take the short form and
    // rely on the same callbacks, which is why these must not capture anything that belongs to a
    // single join.
    if (std::exchange(areChatCallbacksGiven, true))
        return getClientPtr()->joinGuildChat();

    // Turns a step that takes a bool into a callback that takes a gRPC status. Only the ok flag
    // reaches the engine thread; the error message is dropped.
    const auto withSuccess = [this](std::function<void(bool)> step) {
        return [post = life.guardOnEngineThread(std::move(step))](const grpc::Status& status) { post(status.ok()); };
    };
    return getClientPtr()->joinGuildChat({
        .onStarted = withSuccess([this, &connection](bool success) {
            // Set before the connection is told, so that the watchdog stays silent from here on.
            isJoinAnswered = true;
            connection.joinGuildChatEnd(success);
        }),
        .onClosed = withSuccess([&connection](bool success) { connection.leaveGuildChatEnd(success); }),
        .onWriteDone = withSuccess([&connection](bool success) { connection.sendMessageEnd(success); }),
        .onMessage = onEngineThread<kiv_service::ChatMessage>([this](const auto& message, const Outcome& outcome) {
            // A failed status comes with an empty message, which must not enter the chat as if a
            // member had written it.
            if (outcome.ok)
                takeChatMessage(message);
        }),
    });
}

// Runs on the engine thread for each message of the stream. The sender is attached before the chat
// manager sees the record, so processOneMessage can already use it. If that returns false,
// listeners hear nothing.
void NetWorkCenter::takeChatMessage(const kiv_service::ChatMessage& message)
{
    const auto record = recordFrom<GuildMessageData>(message);
    record->setSender(data.playersMgr()->getPlayer(record->senderId));
    if (!data.chatMgr()->processOneMessage(record))
        return;
    // The record must be in place before the report, because the report itself carries only the
    // outcome.
    delegate.recordOf<GuildMessageStatusData>(kEventFor_readMessages).message = record;
    delegate.report(kEventFor_readMessages, { .ok = true });
}

// The guild id comes from serverSelf through chatGuildId, while the poll uses serverGuild. The
// returned bool is the client's own; no event is reported here.
bool NetWorkCenter::sendJoinGuildChatRequest()
{
    auto request = ownRequest<kiv_service::JoinGuildChatRequest>();
    request.set_guild_id(chatGuildId());
    request.set_message_count(messagesAtJoin);
    request.set_last_message_idx(data.chatMgr()->getLastMsgIdx());
    return getClientPtr()->sendJoinChatRequest(request);
}

bool NetWorkCenter::sendChatMessage(const std::string& text)
{
    kiv_service::NormalMessageContent content;
    content.set_message(text);
    return getClientPtr()->sendChatMessage(content);
}

// The mutable accessor creates the inner request, and that alone marks which kind of request this
// is. Neither user nor guild is set.
bool NetWorkCenter::askMoreMessage(int64_t msgIdx, int count)
{
    kiv_service::SendChatMessageRequest request;
    request.mutable_askmoremessagerequest()->set_message_idx(msgIdx);
    request.mutable_askmoremessagerequest()->set_message_count(count);
    return getClientPtr()->sendMessage(request);
}

// Asks for particular messages by index, where askMoreMessage asks for a number of them from one
// index.
bool NetWorkCenter::updateEnergyChatMessage(const std::vector<int64_t>& indexes)
{
    kiv_service::SendChatMessageRequest request;
    request.mutable_askspecialmessagerequest()->mutable_message_idx()->Add(indexes.begin(), indexes.end());
    return getClientPtr()->sendMessage(request);
}

bool NetWorkCenter::leaveGuildChat() { return getClientPtr()->leaveGuildChat(); }

std::string NetWorkCenter::chatGuildId() const { return serverSelf.guild_id; }

}
