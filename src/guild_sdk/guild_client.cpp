/*
 * Puts the guild client together from one channel, the stubs of its services, the chat stream, the
 * unary calls and two repeating polls. The unary methods are generated by GUILD_CALL from the
 * entries in calls.def, and each hands its stub and request to asyncGrpcCall. Chat methods go to
 * ChatGroup. A poll is registered first, which calls it at once and then at intervals; it can then
 * be called in between or stopped. Parts owns everything, and its member order decides what is
 * torn down first.
 */
#include "src/guild_sdk/guild_client.h"

#include "platform/base/log.h"
#include "platform/base/route.h"
#include "src/guild_sdk/chat_group.h"
#include "src/guild_sdk/notification_manager.h"
#include "src/guild_sdk/schema/account.grpc.pb.h"
#include "src/guild_sdk/schema/debug.grpc.pb.h"
#include "src/guild_sdk/schema/energy.grpc.pb.h"
#include "src/guild_sdk/schema/guild.grpc.pb.h"
#include "src/guild_sdk/schema/guild_management.grpc.pb.h"
#include "src/guild_sdk/schema/rank.grpc.pb.h"
#include "src/guild_sdk/schema/team_battle.grpc.pb.h"
#include "src/guild_sdk/schema/team_gift.grpc.pb.h"
#include "src/guild_sdk/schema/team_treasure.grpc.pb.h"
#include "src/guild_sdk/schema/utils.grpc.pb.h"
#include "src/guild_sdk/unary_calls.h"

#include <algorithm>
#include <grpcpp/create_channel.h>
#include <grpcpp/security/credentials.h>

namespace GuildSDK {

namespace {

constexpr int pollIntervalMs = 20'000;
// Each name serves both as the poll's key and as the call name given to asyncGrpcCall, so the two
// must differ from each other.
constexpr char chatPoll[] = "guildChatNotification";
constexpr char energyPoll[] = "getRequiredEnergies";
constexpr char unreachableTarget[] = "unix:/dev/null"; // Calls fail at once, and no network socket is opened.

std::shared_ptr<grpc::Channel> _initChannel(const ClientConfig& config)
{
    // A target without a route does not stop the client from being built; its calls then end in
    // errors.
    const std::string target = os::route(config.target).value_or(unreachableTarget);
    if (config.isPlain)
        return grpc::CreateChannel(target, grpc::InsecureChannelCredentials());
    if (config.pemRootCerts.empty())
        os::log(os::LogWarning, "guild", "there are no root certificates of the guild server; the system's are used");

    grpc::SslCredentialsOptions options { .pem_root_certs = config.pemRootCerts };
    // With only one half given, neither is set, and the client presents no certificate of its own.
    if (!config.pemPrivateKey.empty() && !config.pemCertChain.empty()) { // gRPC aborts on half a pair
        options.pem_private_key = config.pemPrivateKey;
        options.pem_cert_chain = config.pemCertChain;
    }
    return grpc::CreateChannel(target, grpc::SslCredentials(options));
}

// gRPC aborts on a header value that is not printable ASCII, and the user id comes from outside.
std::string asHeaderValue(const std::string& text)
{
    // A single letter outside the range from space to tilde, such as a tab or a byte of a UTF-8
    // character, empties the whole value instead of being cut out.
    return std::ranges::all_of(text, [](char letter) { return letter >= ' ' && letter <= '~'; }) ? text : std::string();
}

// Holds one stub for each listed service, all on the same channel.
template <typename... Services> class Stubs {
public:
    explicit Stubs(const std::shared_ptr<grpc::Channel>& channel) : stubs(Services::NewStub(channel)...) { }

    // The stub is found by its type at compile time, so a service that is not listed, or is listed
    // twice, does not compile.
    template <typename Service> typename Service::Stub& of() { return *std::get<std::unique_ptr<typename Service::Stub>>(stubs); }

private:
    std::tuple<std::unique_ptr<typename Services::Stub>...> stubs;
};

}

// In this order, so that the polls end first and the stubs last.
struct GuildClient::Parts {
    explicit Parts(const ClientConfig& config)
        : stubs(_initChannel(config))
        , chatGroup(stubs.of<kiv_service::GuildChatService>(), asHeaderValue(config.serviceName))
        , calls(asHeaderValue(config.serviceName))
    {
    }

    // Registers the call, ends an earlier poll of that name, calls once and only then starts the
    // repetition, so the first request goes out without waiting 20 seconds.
    void startPoll(const char* name, std::function<void()> call)
    {
        {
            // Covers the map only; the call itself runs without the lock.
            const std::lock_guard lock(pollMutex);
            polls[name] = call;
        }
        notificationManager.stopNotification(name);
        call();
        // The last use of call here, so it may be moved; polls keeps its own copy for pollNow.
        notificationManager.addNotification(name, pollIntervalMs, std::move(call));
    }

    void pollNow(const char* name)
    {
        // Copies the function and unlocks before calling it, so a new registration on another
        // thread cannot destroy it while it runs, and a slow call does not block the map. For a
        // name never registered the map yields an empty function, and nothing is called.
        std::unique_lock lock(pollMutex);
        const std::function<void()> call = polls[name];
        lock.unlock();
        if (call)
            call();
    }

    Stubs<kiv_service::GuildService, kiv_service::UserAccountService, kiv_service::GuildManagementService,
        kiv_service::GuildGiveEnergyService, kiv_service::GuildChatService, kiv_service::GameRankService,
        kiv_service::TeamBattleService, kiv_service::TeamTreasureService, kiv_service::TeamGiftOfferService,
        kiv_service::UtilsService, kiv_service::DebugService>
        stubs;
    // Keeps a reference to a stub in stubs, which therefore has to be declared above it.
    ChatGroup chatGroup;
    UnaryCalls calls;
    std::mutex pollMutex;
    std::map<std::string, std::function<void()>> polls; // the last registration of each
    NotificationManager notificationManager;
};

GuildClient::GuildClient(const ClientConfig& config) : parts(std::make_unique<Parts>(config)) { }

// Defined here because destroying parts needs the complete type of Parts.
GuildClient::~GuildClient() = default;

// An id with a letter that a header cannot carry is stored as empty, not refused.
void GuildClient::setUserId(const std::string& userId)
{
    parts->calls.changeSettings([&](UnaryCalls::Settings& settings) { settings.userId = asHeaderValue(userId); });
}

void GuildClient::setClientVersion(const std::string& version)
{
    parts->calls.changeSettings([&](UnaryCalls::Settings& settings) { settings.clientVersion = asHeaderValue(version); });
}

// A second limit for the same name replaces the first; the number is passed on unchecked.
void GuildClient::setTimeoutTimeLimit(const std::string& callName, int64_t milliseconds)
{
    parts->calls.changeSettings([&](UnaryCalls::Settings& settings) { settings.timeouts[callName] = milliseconds; });
}

// --- Unary calls ------------------------------------------------------------------------------------------------------

#define GUILD_CALL(method, callName, Service, Remote, Request, Response)                                                         \
    void GuildClient::method(const kiv_service::Request& request, const Callback<kiv_service::Response>& callback)               \
    {                                                                                                                            \
        auto& stub = parts->stubs.of<kiv_service::Service>();                                                                    \
        parts->calls.asyncGrpcCall(callName, stub, request, callback, &kiv_service::Service::Stub::Async##Remote);               \
    }
#include "src/guild_sdk/calls.def"

// Sends a default request through the overload that takes one.
void GuildClient::getServerTime(const Callback<kiv_service::Timestamp>& callback) { getServerTime({}, callback); }

// --- The chat stream --------------------------------------------------------------------------------------------------

bool GuildClient::joinGuildChat(ChatCallbacks callbacks) { return parts->chatGroup.joinChat(std::move(callbacks)); }

// Uses the callbacks of the last join, and answers false if there has been none.
bool GuildClient::joinGuildChat() { return parts->chatGroup.rejoinChat(); }

// The stream carries a single request type, so the join request travels inside it like a chat
// message. It can be sent only once the stream is Open; before that the answer is false.
bool GuildClient::sendJoinChatRequest(const kiv_service::JoinGuildChatRequest& request)
{
    kiv_service::SendChatMessageRequest envelope;
    *envelope.mutable_joinguildchatrequest() = request;
    return sendMessage(envelope);
}

bool GuildClient::sendChatMessage(const kiv_service::NormalMessageContent& content)
{
    kiv_service::SendChatMessageRequest envelope;
    *envelope.mutable_chatmessage() = content;
    return sendMessage(envelope);
}

// The two senders above end here, so the limit of one write at a time holds for them together.
bool GuildClient::sendMessage(const kiv_service::SendChatMessageRequest& request)
{
    return parts->chatGroup.sendMessage(request);
}

bool GuildClient::leaveGuildChat() { return parts->chatGroup.leaveChat(); }

// --- Polls ------------------------------------------------------------------------------------------------------------

void GuildClient::registGuildChatNotification(const kiv_service::GuildChatNotificationRequest& request,
    const Callback<kiv_service::GuildChatNotificationResponse>& callback)
{
    using Service = kiv_service::GuildChatService;
    // The poll outlives this method, so request and callback are captured as copies. calls and
    // stub are captured by reference, which holds because Parts destroys notificationManager
    // before them.
    parts->startPoll(chatPoll, [&calls = parts->calls, &stub = parts->stubs.of<Service>(), request, callback] {
        // Each round sends the request given at registration; a changed one needs a new
        // registration.
        calls.asyncGrpcCall(chatPoll, stub, request, callback, &Service::Stub::AsyncGuildChatNotification);
    });
}

// An extra call that leaves the poll's interval untouched.
void GuildClient::getGuildChatNotification() { parts->pollNow(chatPoll); }

// Ends the repetition only. The registration stays in polls, so getGuildChatNotification still
// sends a request afterwards.
void GuildClient::stopGuildChatNotification() { parts->notificationManager.stopNotification(chatPoll); }

void GuildClient::registGetRequiredEnergies(
    const kiv_service::GetRequiredEnergiesRequest& request, const Callback<kiv_service::GetRequiredEnergiesResponse>& callback)
{
    using Service = kiv_service::GuildGiveEnergyService;
    // Has its own key, so it starts and stops independently of the chat poll.
    parts->startPoll(energyPoll, [&calls = parts->calls, &stub = parts->stubs.of<Service>(), request, callback] {
        calls.asyncGrpcCall(energyPoll, stub, request, callback, &Service::Stub::AsyncGetRequiredEnergies);
    });
}

void GuildClient::getRequiredEnergies() { parts->pollNow(energyPoll); }

// As with the chat poll, getRequiredEnergies without arguments still works after this.
void GuildClient::stopGetRequiredEnergies() { parts->notificationManager.stopNotification(energyPoll); }

}
