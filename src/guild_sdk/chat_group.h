// The client's end of the guild chat: one bidirectional stream at a time, with a completion queue and a thread of its own.
//
// One write may be under way; nothing is queued and nothing is retried here. The callbacks run with the group's lock held,
// mostly on its thread, so they only copy their arguments and pass them on.
#pragma once

#include "platform/base/errand.h"
#include "src/guild_sdk/guild_client.h"
#include "src/guild_sdk/schema/chat.grpc.pb.h"

#include <mutex>
#include <optional>
#include <thread>

namespace GuildSDK {

class ChatGroup {
public:
    ChatGroup(kiv_service::GuildChatService::Stub& stub, std::string serviceName);
    ~ChatGroup(); // cancels the streams, which then report nothing

    // Each answers false, and calls nothing, when the stream's state does not allow it.
    bool joinChat(ChatCallbacks callbacks);
    bool rejoinChat(); // with the callbacks given before
    bool sendMessage(const kiv_service::SendChatMessageRequest& request); // during another write: onWriteDone(CANCELLED)
    bool leaveChat(); // after the write that is under way

private:
    enum class Operation { Start, Write, Read, WritesDone, Finish };
    struct Stream;
    struct Tag;

    bool _initStream(const os::Errand& errand);
    Tag* tagFor(Operation operation, std::optional<os::Errand> errand = {}) const;
    void continueAfterWrite(const std::optional<os::Errand>& errand = {});

    void processEvents();
    void handleCompletion(const Tag& tag, bool ok);
    void handleStart(bool ok);
    void handleRead(bool ok);

    kiv_service::GuildChatService::Stub& stub;
    const std::string serviceName;
    std::mutex chatMutex;
    std::optional<ChatCallbacks> callbacks;
    std::shared_ptr<Stream> stream;
    std::vector<std::weak_ptr<Stream>> allStreams; // a replaced stream lives until its last operation has completed
    grpc::CompletionQueue chatQueue;
    std::thread eventThread;
};

}
