/*
 * Sends unary calls with their deadline and metadata and delivers the results on one completion
 * thread. prepare() fills a call's context and notes it as in flight; the completion queue later
 * returns the same object as its tag, and AsyncCompleteRpc() takes it back, records the outcome,
 * runs the callback and deletes it. One mutex guards the settings, the in-flight set and the
 * running flag.
 */
#include "src/guild_sdk/unary_calls.h"

#include "src/guild_sdk/call_statistics.h"

namespace GuildSDK {

namespace {
constexpr int64_t defaultTimeoutMs = 8000;
}

UnaryCalls::AsyncGrpcCall::AsyncGrpcCall() = default;

UnaryCalls::AsyncGrpcCall::~AsyncGrpcCall() = default;

UnaryCalls::UnaryCalls(std::string serviceName)
    : serviceName(std::move(serviceName))
    , completionThread([this] { AsyncCompleteRpc(); })
{
}

UnaryCalls::~UnaryCalls()
{
    {
        const std::lock_guard lock(mutex);
        running = false;
        // The lock keeps these pointers valid: a finished call must pass takeBack(), under the
        // same mutex, before it is deleted.
        for (AsyncGrpcCall* call : inFlight)
            call->context.TryCancel();
    }
    // After this, Next() still hands out the cancelled calls and returns false only when the queue
    // is empty, so the join waits until each has been deleted.
    completionQueue.Shutdown();
    completionThread.join();
}

void UnaryCalls::changeSettings(const std::function<void(Settings&)>& change)
{
    const std::lock_guard lock(mutex);
    change(settings);
}

void UnaryCalls::prepare(AsyncGrpcCall& call, const char* callName)
{
    call.callName = callName;
    Helper::CallStatistics::getInstance().logCall(call.callName);

    const std::lock_guard lock(mutex);
    const auto timeout = settings.timeouts.find(call.callName);
    const std::chrono::milliseconds limit(timeout == settings.timeouts.end() ? defaultTimeoutMs : timeout->second);
    if (!os::Errand::isOrdered()) // gRPC knows only the real clock.
        call.context.set_deadline(std::chrono::system_clock::now() + limit);
    if (!settings.userId.empty())
        call.context.AddMetadata("userid", settings.userId);
    if (!settings.clientVersion.empty())
        call.context.AddMetadata("client_version", settings.clientVersion);
    call.context.AddMetadata("x-service-name", serviceName);
    // Must come before Finish(), after which the completion thread may take the call back at any
    // moment.
    inFlight.insert(&call);
}

void UnaryCalls::AsyncCompleteRpc()
{
    void* tag = nullptr;
    bool ok = false;
    while (completionQueue.Next(&tag, &ok)) {
        // Takes ownership first, so a call skipped during teardown is deleted too.
        const std::unique_ptr<AsyncGrpcCall> call(static_cast<AsyncGrpcCall*>(tag));
        if (!takeBack(*call) || !ok)
            continue;
        call->errand.adopt();
        const std::chrono::duration<double, std::milli> latency = std::chrono::steady_clock::now() - call->startTime;
        const std::string result = call->status.ok() ? "OK" : call->status.error_message();
        Helper::CallStatistics::getInstance().logResult(call->callName, result, latency.count());
        call->processResponse();
    }
}

bool UnaryCalls::takeBack(AsyncGrpcCall& call)
{
    const std::lock_guard lock(mutex);
    inFlight.erase(&call);
    return running;
}

}
