// The one path of every unary call: deadline, metadata, statistics, and the thread on which the callbacks run.
#pragma once

#include "platform/base/errand.h"
#include "src/guild_sdk/guild_client.h"

#include <grpcpp/client_context.h>
#include <grpcpp/completion_queue.h>
#include <grpcpp/support/async_unary_call.h>
#include <map>
#include <mutex>
#include <set>
#include <thread>

namespace GuildSDK {

class UnaryCalls {
public:
    struct Settings {
        std::string userId;
        std::string clientVersion;
        std::map<std::string, int64_t> timeouts; // milliseconds by call name
    };

    template <typename Stub, typename Request, typename Response> using Start
        = std::unique_ptr<grpc::ClientAsyncResponseReader<Response>> (Stub::*)(
            grpc::ClientContext*, const Request&, grpc::CompletionQueue*);

    explicit UnaryCalls(std::string serviceName);
    ~UnaryCalls(); // cancels what is in flight

    void changeSettings(const std::function<void(Settings&)>& change);

    template <typename Stub, typename Request, typename Response> void asyncGrpcCall(const char* callName, Stub& stub,
        const Request& request, const Callback<Response>& callback, Start<Stub, Request, Response> start)
    {
        auto* call = new TemplateAsyncGrpcCall<Response>;
        call->callback = callback;
        prepare(*call, callName);
        (stub.*start)(&call->context, request, &completionQueue)
            ->Finish(&call->response, &call->status, static_cast<AsyncGrpcCall*>(call));
    }

private:
    // From Finish() on it belongs to the completion queue. Its response reader lives in the context's arena.
    struct AsyncGrpcCall {
        AsyncGrpcCall();
        virtual ~AsyncGrpcCall();
        virtual void processResponse() = 0;

        os::Errand errand;
        std::chrono::steady_clock::time_point startTime = std::chrono::steady_clock::now();
        std::string callName;
        grpc::ClientContext context;
        grpc::Status status;
    };

    template <typename Response> struct TemplateAsyncGrpcCall : AsyncGrpcCall {
        void processResponse() override
        {
            if (callback)
                callback(response, status);
        }

        Response response;
        Callback<Response> callback;
    };

    void prepare(AsyncGrpcCall& call, const char* callName);
    void AsyncCompleteRpc();
    bool takeBack(AsyncGrpcCall& call); // false once the teardown has begun

    const std::string serviceName;
    std::mutex mutex;
    Settings settings;
    std::set<AsyncGrpcCall*> inFlight;
    bool running = true;
    grpc::CompletionQueue completionQueue;
    std::thread completionThread;
};

}
