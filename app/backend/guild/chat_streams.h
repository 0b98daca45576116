// The server's ends of the chat streams. What clients write is only collected as it arrives; step() handles and answers it,
// so that a scripted run repeats exactly. It takes no lock.
#pragma once

#include "app/backend/guild/grpc_server.h"
#include "app/backend/guild/rules/world.h"

namespace backend::guilds {

class ChatStreams {
public:
    explicit ChatStreams(World& world) : world(world) { }

    void open(std::shared_ptr<GrpcCall> call);
    bool take(const GrpcCall& call, const std::string& message); // false when the stream has ended
    bool step(); // whether a chat has changed
    void cutAll();

    bool isAtRest() const; // judged by the client of this process

private:
    struct Stream {
        void send(const ChatMessage& message);

        std::shared_ptr<GrpcCall> call;
        std::string userId;
        std::string guildId; // empty until a member has joined
        std::vector<SendChatMessageRequest> inbox;
        int taken = 0;
        int sent = 0;
    };

    void deliverOutbox();
    void handle(Stream& stream, const SendChatMessageRequest& request);
    const Guild* guildOf(const Stream& stream); // null unless its player is a member

    World& world;
    std::vector<Stream> streams; // oldest first
};

}
