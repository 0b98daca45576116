// A gRPC server with mutual TLS on 127.0.0.1 that knows no schema: every call is a stream of byte strings in both directions.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace backend {

class Keys;

// Any thread may use a call, also after its end; it then does nothing.
class GrpcCall {
public:
    enum class Ending { Ok, Refused, Unimplemented };

    virtual ~GrpcCall() = default;

    virtual void write(const std::string& message) = 0;
    virtual void finish(Ending ending, const std::string& errorMessage = {}) = 0; // after what was written
    virtual void cut() = 0; // as a broken connection would
    virtual bool isOver() const = 0;

    std::string path;
    std::map<std::string, std::string> metadata;
};

class GrpcServer {
public:
    // Both run on gRPC's threads. A call ends by itself when the client cancels it.
    struct Handlers {
        std::function<void(const std::shared_ptr<GrpcCall>&)> onStart;
        std::function<void(const std::shared_ptr<GrpcCall>&, const std::string* message)> onRead; // null after the last one
    };

    GrpcServer(const Keys& keys, Handlers handlers);
    ~GrpcServer();

    int listen(int port); // 0 for any; answers the port it got, or 0
    void stop(); // cuts the open calls

private:
    struct Running;

    const Keys& keys;
    const Handlers handlers;
    std::unique_ptr<Running> running;
};

}
