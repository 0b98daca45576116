/*
 * Runs a TLS server that takes calls to any method and leaves their meaning to the handlers.
 * CreateReactor() makes a ServedCall, which reports its start and its incoming messages, while
 * write(), finish() and cut() may come from other threads. These record a message or an ending;
 * proceed() then starts the next operation, and a completed write leads back to it. The mutex
 * guards that shared state.
 */
#include "app/backend/guild/grpc_server.h"

#include "app/backend/keys.h"

#include <deque>
#include <grpcpp/generic/async_generic_service.h>
#include <grpcpp/security/server_credentials.h>
#include <grpcpp/server.h>
#include <grpcpp/server_builder.h>
#include <mutex>
#include <optional>

namespace backend {

namespace {

// gRPC allows one write at a time, and nothing after the finish.
class ServedCall : public GrpcCall, public grpc::ServerGenericBidiReactor {
public:
    static ServedCall* start(grpc::GenericCallbackServerContext& context, const GrpcServer::Handlers& handlers)
    {
        // The call holds a pointer to itself, since gRPC keeps only a raw one; OnDone() lets it
        // go.
        const auto call = std::make_shared<ServedCall>(context, handlers);
        call->self = call;
        call->StartRead(&call->incoming);
        // gRPC holds back operations until it has been given the reactor, so onStart comes before
        // the first onRead.
        handlers.onStart(call);
        return call.get();
    }

    ServedCall(grpc::GenericCallbackServerContext& context, const GrpcServer::Handlers& handlers)
        : context(context)
        , handlers(handlers)
    {
        path = context.method();
        for (const auto& [key, value] : context.client_metadata())
            metadata[{ key.data(), key.size() }] = { value.data(), value.size() };
    }

    void write(const std::string& message) override
    {
        const std::lock_guard lock(mutex);
        if (status)
            return;
        const grpc::Slice slice(message);
        // The buffer stays in the queue until OnWriteDone(), because gRPC needs it during the
        // write.
        outgoing.emplace_back(&slice, 1);
        proceed();
    }

    void finish(Ending ending, const std::string& errorMessage) override
    {
        // Indexed by the value of Ending, so the order here must follow that enumeration.
        constexpr grpc::StatusCode codes[] = { grpc::OK, grpc::FAILED_PRECONDITION, grpc::UNIMPLEMENTED };
        endWith({ codes[static_cast<int>(ending)], errorMessage });
    }

    void cut() override
    {
        const std::lock_guard lock(mutex);
        // The context is gone after OnDone(), which follows Finish(), though a handler may still
        // keep the call.
        if (!isFinished)
            context.TryCancel();
        endWith(grpc::Status::CANCELLED);
    }

    bool isOver() const override
    {
        const std::lock_guard lock(mutex);
        return status.has_value();
    }

private:
    void endWith(const grpc::Status& ending)
    {
        const std::lock_guard lock(mutex);
        // The first ending stands: a cancellation after finish() does not replace its status.
        if (!status)
            status = ending;
        proceed();
    }

    void proceed()
    {
        if (isWriting || isFinished)
            return;
        // Queued messages go before the ending, so two writes and a finish() are carried out in
        // that order.
        if (!outgoing.empty()) {
            isWriting = true;
            StartWrite(&outgoing.front());
        } else if (status) {
            isFinished = true;
            Finish(*status);
        }
    }

    void OnReadDone(bool ok) override
    {
        std::string message;
        if (grpc::Slice slice; ok && incoming.DumpToSingleSlice(&slice).ok())
            message.assign(slice.begin(), slice.end());
        // Called without the mutex, so other threads can use the call meanwhile; null means that
        // no more messages will come.
        handlers.onRead(self, ok ? &message : nullptr);
        const std::lock_guard lock(mutex);
        if (ok && !isFinished)
            StartRead(&incoming);
    }

    void OnWriteDone(bool ok) override
    {
        const std::lock_guard lock(mutex);
        isWriting = false;
        outgoing.pop_front();
        if (ok) {
            proceed();
            return;
        }
        // Otherwise proceed() would start the next write on a broken stream instead of finishing.
        outgoing.clear();
        endWith(grpc::Status::CANCELLED);
    }

    void OnCancel() override { endWith(grpc::Status::CANCELLED); }

    void OnDone() override
    {
        std::shared_ptr<ServedCall> last; // destroyed after the lock, whose mutex is a member of the call
        const std::lock_guard lock(mutex);
        last.swap(self);
    }

    grpc::GenericCallbackServerContext& context;
    const GrpcServer::Handlers& handlers;
    std::shared_ptr<ServedCall> self; // until gRPC has done with the call
    // Recursive, because cut() and OnWriteDone() hold it when they call endWith().
    mutable std::recursive_mutex mutex;
    grpc::ByteBuffer incoming;
    std::deque<grpc::ByteBuffer> outgoing;
    std::optional<grpc::Status> status;
    bool isWriting = false;
    bool isFinished = false;
};

}

struct GrpcServer::Running : grpc::CallbackGenericService {
    explicit Running(const Handlers& handlers) : handlers(handlers) { }

    grpc::ServerGenericBidiReactor* CreateReactor(grpc::GenericCallbackServerContext* context) override
    {
        return ServedCall::start(*context, handlers);
    }

    const Handlers& handlers;
    // As a member it is destroyed before the base class, the service that it is registered with.
    std::unique_ptr<grpc::Server> server;
};

GrpcServer::GrpcServer(const Keys& keys, Handlers handlers) : keys(keys), handlers(std::move(handlers)) { }

GrpcServer::~GrpcServer() { stop(); }

int GrpcServer::listen(int port)
{
    grpc::SslServerCredentialsOptions tls(GRPC_SSL_REQUEST_AND_REQUIRE_CLIENT_CERTIFICATE_AND_VERIFY);
    tls.pem_root_certs = keys.authorityCertificate();
    tls.pem_key_cert_pairs.push_back({ keys.serverKey(), keys.serverCertificate() });

    stop();
    running = std::make_unique<Running>(handlers);
    int boundPort = 0;
    grpc::ServerBuilder builder;
    builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0); // or two servers would share a port unnoticed
    builder.AddListeningPort("127.0.0.1:" + std::to_string(port), grpc::SslServerCredentials(tls), &boundPort);
    builder.RegisterCallbackGenericService(running.get());
    running->server = builder.BuildAndStart();
    // A server that could not start gives 0, which lets the caller try another port.
    return running->server ? boundPort : 0;
}

// Without a deadline, the shutdown would wait for ever for an open chat stream.
void GrpcServer::stop()
{
    if (running && running->server)
        running->server->Shutdown(std::chrono::system_clock::now());
    running = nullptr;
}

}
