/*
 * Passes guild chat between the world and the open streams. take() finds a stream by its call and
 * queues the request; step() then works through the queues, where a join sets the stream's user
 * and guild, a line goes to world.say(), and history goes straight back to the stream that asked.
 * What the world puts into its outbox is sent on to the streams it is meant for. The counts of
 * messages taken and sent let isAtRest() compare this end with the client's.
 */
#include "app/backend/guild/chat_streams.h"

#include "src/guild_sdk/chat_traffic.h"

#include <algorithm>

namespace backend::guilds {

namespace {

constexpr size_t longestLine = 1000; // bytes

ChatMessage deletionOf(const Guild& guild, int64_t index)
{
    ChatMessage message;
    message.set_message_idx(index);
    message.set_guild_id(guild.info().guild_id());
    message.set_operation(DELETE);
    return message;
}

}

void ChatStreams::Stream::send(const ChatMessage& message)
{
    ++sent;
    call->write(message.SerializeAsString());
}

void ChatStreams::open(std::shared_ptr<GrpcCall> call) { streams.push_back({ .call = std::move(call) }); }

bool ChatStreams::take(const GrpcCall& call, const std::string& message)
{
    const auto stream = std::ranges::find(streams, &call, [](const Stream& known) { return known.call.get(); });
    if (stream == streams.end())
        return false;
    // Counted even if it does not parse, because isAtRest() compares this with the number the
    // client has written.
    ++stream->taken;
    if (SendChatMessageRequest request; request.ParseFromString(message))
        stream->inbox.push_back(std::move(request));
    return true;
}

bool ChatStreams::step()
{
    const auto hasInput = [](const Stream& stream) { return !stream.inbox.empty(); };
    // Noted before the queues are emptied; a mere question for history counts as a possible change
    // too.
    const bool mayChange = std::ranges::any_of(streams, hasInput);
    // Waiting messages go out before a join is handled, or the new stream could get them twice,
    // from the history and from the outbox.
    deliverOutbox();
    for (Stream& stream : streams) {
        for (const SendChatMessageRequest& request : std::exchange(stream.inbox, {})) {
            handle(stream, request);
            deliverOutbox();
        }
    }
    std::erase_if(streams, [](const Stream& stream) { return stream.call->isOver(); });
    return mayChange;
}

void ChatStreams::cutAll()
{
    for (const Stream& stream : streams)
        stream.call->cut();
}

// The stream of this process's client is recognised by its message counts alone. A guest's stream may happen to have the same
// counts; the wait then ends early, which does no harm, since a run with guests does not repeat exactly anyway.
bool ChatStreams::isAtRest() const
{
    const GuildSDK::ChatTraffic& client = GuildSDK::chatTraffic;
    if (!client.isLive)
        return true;
    return !client.isLeaving && std::ranges::any_of(streams, [&](const Stream& stream) {
        return !stream.call->isOver() && stream.taken == client.written && stream.sent == client.read;
    });
}

void ChatStreams::deliverOutbox()
{
    for (const World::Delivery& delivery : std::exchange(world.outbox, {})) {
        for (Stream& stream : streams) {
            // A delivery to one player skips the membership test, so it still reaches somebody who
            // has just left, as long as the stream joined that guild.
            const bool isAddressed = delivery.onlyTo.empty() ? guildOf(stream) != nullptr : stream.userId == delivery.onlyTo;
            if (isAddressed && stream.guildId == delivery.message.guild_id())
                stream.send(delivery.message);
        }
    }
}

// Answers are in ascending order. The stream of somebody who is no member stays open and silent.
void ChatStreams::handle(Stream& stream, const SendChatMessageRequest& request)
{
    // A part that the request lacks reads as protobuf defaults, so its index and count are 0 and
    // it selects nothing below.
    const JoinGuildChatRequest& join = request.joinguildchatrequest();
    if (request.has_joinguildchatrequest()) {
        stream.userId = join.user_id();
        stream.guildId = join.guild_id();
    }
    const Guild* guild = guildOf(stream);
    if (!guild)
        return;
    if (request.has_chatmessage()) {
        if (request.chatmessage().message().size() <= longestLine)
            world.say(world.player(stream.userId), request.chatmessage().message());
        return;
    }

    const AskMoreMessageRequest& more = request.askmoremessagerequest();
    const auto& again = request.askspecialmessagerequest().message_idx();
    for (int i = 0; i < guild->chat_size(); ++i) {
        ChatMessage message = guild->chat(i);
        const int64_t index = message.message_idx();
        // With messages 1 to 50, a join that has seen 40 and wants 5 gets 46 to 50.
        const bool isNew = index > join.last_message_idx() && guild->chat_size() - i <= join.message_count();
        // Asking for 10 from 30 gives 21 to 30, the named one included.
        const bool isOlder = index <= more.message_idx() && more.message_idx() - index < more.message_count();
        const bool isAskedAgain = std::count(again.begin(), again.end(), index) > 0;
        if (isAskedAgain)
            message.set_operation(UPDATE);
        if (isNew || isOlder || isAskedAgain)
            stream.send(message);
    }
    for (const int64_t index : again) {
        // An index that is no longer in the chat is answered with a deletion; one above the last
        // index gets nothing.
        if (index <= guild->last_index() && std::ranges::count(guild->chat(), index, &ChatMessage::message_idx) == 0)
            stream.send(deletionOf(*guild, index));
    }
}

const Guild* ChatStreams::guildOf(const Stream& stream)
{
    const Player* player = world.findPlayer(stream.userId);
    return player && player->profile().guild_id() == stream.guildId ? world.findGuild(stream.guildId) : nullptr;
}

}
