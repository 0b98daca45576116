// The path that all calls of the network centre take. Only its own sources include this.
#pragma once

#include "platform/engine/action/scheduler.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild_sdk/guild_client.h"

#include <grpcpp/support/status.h>

namespace guild {

using GuildSDK::GuildClient;

inline constexpr float storedAnswerDelay = 0.5F; // seconds until a result that needs no server

inline Outcome outcomeOf(const grpc::Status& status) { return { .ok = status.ok(), .message = status.error_message() }; }

// Declared only, to name the response of a client's method.
template <typename Request, typename Response>
Response responseOf(void (GuildClient::*)(const Request&, const GuildSDK::Callback<Response>&));

template <typename Request> Request NetWorkCenter::ownRequest() const
{
    Request request;
    request.set_user_id(serverSelf.user_id);
    return request;
}

// A callback for the client's threads, which only copies what it gets. After a failure the step sees an empty reply.
template <typename Response, typename Step> auto NetWorkCenter::onEngineThread(Step step)
{
    return [step = life.guard(std::move(step))](const Response& reply, const grpc::Status& status) {
        vestra::runOnEngineThread(
            [step, reply = status.ok() ? reply : Response(), outcome = outcomeOf(status)] { step(reply, outcome); });
    };
}

// A step that takes only the reply runs after a success; one that also takes the Outcome runs in any case, and may change it.
// Before that, the call is removed from inFlight, so that a listener can make the same call again.
template <typename Method, typename Request, typename Step>
void NetWorkCenter::call(const ResultEvent& event, Method method, const Request& request, Step step)
{
    using Response = decltype(responseOf(method));
    if (!inFlight.insert(&event).second)
        return;
    const auto complete = [this, &event, step](const Response& reply, Outcome outcome) {
        inFlight.erase(&event);
        if constexpr (std::invocable<Step, Response, Outcome&>)
            step(reply, outcome);
        else if (outcome.ok)
            step(reply);
        delegate.report(event, outcome);
    };
    (getClientPtr()->*method)(request, onEngineThread<Response>(complete));
}

template <typename Method, typename Request>
void NetWorkCenter::call(const ResultEvent& event, Method method, const Request& request)
{
    call(event, method, request, [](const auto&) {});
}

}
