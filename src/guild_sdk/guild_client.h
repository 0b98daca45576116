// The game's client of the guild server: one channel, a method for each call of calls.def, the chat stream and two polls.
//
//     client.getGuildInfo(request, [](const kiv_service::GetGuildInfoResponse& reply, const grpc::Status& status) { … });
//
// A call never refuses and never retries. Its callback runs once, on the client's completion thread. This header only
// declares the messages; a caller includes those it uses from "src/guild_sdk/schema/".
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace grpc {
class Status;
}

namespace kiv_service {
class ChatMessage;
class GuildChatNotificationRequest;
class GuildChatNotificationResponse;
class JoinGuildChatRequest;
class NormalMessageContent;
class SendChatMessageRequest;
#define GUILD_CALL(method, callName, Service, Remote, Request, Response)                                                         \
    class Request;                                                                                                               \
    class Response;
#include "src/guild_sdk/calls.def"
}

namespace GuildSDK {

struct ClientConfig {
    std::string target;
    std::string serviceName;
    std::string pemRootCerts; // empty: the system's roots
    std::string pemCertChain;
    std::string pemPrivateKey;
    bool isPlain = false; // an unencrypted channel to an unchecked server, for tests
};

template <typename Response> using Callback = std::function<void(const Response&, const grpc::Status&)>;
using StatusCallback = std::function<void(const grpc::Status&)>;

// A failed operation reports CANCELLED; the server's own status comes only with onClosed.
struct ChatCallbacks {
    StatusCallback onStarted;
    StatusCallback onClosed; // after a leave twice: for the half-close, then with the final status
    StatusCallback onWriteDone;
    Callback<kiv_service::ChatMessage> onMessage;
};

class GuildClient {
public:
    explicit GuildClient(const ClientConfig& config);
    ~GuildClient(); // Calls in flight are cancelled, and their callbacks do not run.

    // For the calls that start afterwards; from any thread.
    void setUserId(const std::string& userId);
    void setClientVersion(const std::string& version);
    void setTimeoutTimeLimit(const std::string& callName, int64_t milliseconds); // 8000 unless set

    // --- Unary calls ----------------------------------------------------------------------------------------------
#define GUILD_CALL(method, callName, Service, Remote, Request, Response)                                                         \
    void method(const kiv_service::Request& request, const Callback<kiv_service::Response>& callback);
#include "src/guild_sdk/calls.def"
    void getServerTime(const Callback<kiv_service::Timestamp>& callback);

    // --- The chat stream: false when refused ------------------------------------------------------------------------
    bool joinGuildChat(ChatCallbacks callbacks);
    bool joinGuildChat(); // again, with the same callbacks
    bool sendJoinChatRequest(const kiv_service::JoinGuildChatRequest& request);
    bool sendChatMessage(const kiv_service::NormalMessageContent& content);
    bool sendMessage(const kiv_service::SendChatMessageRequest& request);
    bool leaveGuildChat();

    // --- Polls: one call at once, then one every 20 seconds. The getters make one more, also after the stop. ----------
    void registGuildChatNotification(const kiv_service::GuildChatNotificationRequest& request,
        const Callback<kiv_service::GuildChatNotificationResponse>& callback);
    void getGuildChatNotification();
    void stopGuildChatNotification();

    void registGetRequiredEnergies(const kiv_service::GetRequiredEnergiesRequest& request,
        const Callback<kiv_service::GetRequiredEnergiesResponse>& callback);
    void getRequiredEnergies();
    void stopGetRequiredEnergies();

private:
    struct Parts;
    const std::unique_ptr<Parts> parts;
};

}
