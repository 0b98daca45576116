/*
 * Accepts connections on one thread and gives each its own thread, which reads a single request,
 * finds its answer and sends it. Handlers are looked up by pattern in two tables, where
 * replacements go before the usual handlers. Each request that could be read is also logged and
 * kept until it is taken. One mutex guards the tables, the decoder and the kept requests, and
 * handlers run while it is held, so they run one at a time. Waiting and sending happen outside it.
 */
#include "app/backend/http/http_server.h"

#include "app/backend/received_log.h"
#include "platform/base/log.h"

#include <cstdlib>
#include <poll.h>
#include <sstream>
#include <sys/socket.h>
#include <unistd.h>

namespace backend {

namespace {

// Checked after each read, for the buffer that holds the head and again for the body.
constexpr size_t longestRequest = 64 << 20; // bytes
constexpr size_t keptRequests = 1000;
constexpr int forEver = -1;

bool receiveMore(const Descriptor& socket, std::string& bytes)
{
    char buffer[16384];
    // A signal that interrupts the call leads to another try. A count of 0 means that the client
    // has closed its side, which ends the reading like an error does.
    const ssize_t count = TEMP_FAILURE_RETRY(recv(socket.get(), buffer, sizeof buffer, 0));
    if (count > 0)
        bytes.append(buffer, static_cast<size_t>(count));
    return count > 0 && bytes.size() <= longestRequest;
}

std::optional<Request> receiveRequest(const Descriptor& socket)
{
    constexpr std::string_view emptyLine = "\r\n\r\n";
    std::string bytes;
    while (bytes.find(emptyLine) == bytes.npos) {
        if (!receiveMore(socket, bytes))
            return {};
    }
    const size_t headSize = bytes.find(emptyLine) + emptyLine.size();
    std::optional<Request> request = Request::parseHead(bytes.substr(0, headSize));
    if (!request)
        return {};
    // The last read may have gone past the empty line, so the body starts with what is already
    // there.
    request->body = bytes.substr(headSize);
    // A missing length gives 0, so no further bytes are awaited.
    const size_t bodySize = std::strtoul(request->header("content-length").c_str(), nullptr, 10);
    while (request->body.size() < bodySize) {
        if (!receiveMore(socket, request->body))
            return {};
    }
    return request;
}

void sendAll(const Descriptor& socket, std::string_view bytes)
{
    while (!bytes.empty()) {
        // The system may take only part of the bytes, hence the loop. MSG_NOSIGNAL turns a closed
        // connection into an error instead of a signal that would end the process.
        const ssize_t count = TEMP_FAILURE_RETRY(send(socket.get(), bytes.data(), bytes.size(), MSG_NOSIGNAL));
        if (count <= 0)
            return;
        bytes.remove_prefix(static_cast<size_t>(count));
    }
}

// Ends early when the client hangs up or the server stops.
void keepWaiting(const Descriptor& socket, int milliseconds)
{
    // Ordinary input is not asked for, so further bytes from the client do not cut the wait short.
    pollfd hangUp { .fd = socket.get(), .events = POLLRDHUP };
    TEMP_FAILURE_RETRY(poll(&hangUp, 1, milliseconds));
}

HttpServer::Handler handlerAmong(const std::map<std::string, HttpServer::Handler>& table, const Request& request)
{
    // Goes from the most exact pattern to the widest. For "/a/b" with act=x these are
    // "/a/b?act=x", "/a/b", "/a/" and "/", so a pattern ending in "/" serves all that lies below
    // it.
    std::vector<std::string> patterns { request.path + "?act=" + request.field("act"), request.path };
    for (size_t end = request.path.size(); end > 0; --end) {
        if (request.path[end - 1] == '/')
            patterns.push_back(request.path.substr(0, end));
    }
    for (const std::string& pattern : patterns) {
        if (const auto found = table.find(pattern); found != table.end())
            return found->second;
    }
    return {};
}

HttpServer::Handler always(Answer answer)
{
    return [answer = std::move(answer)](const Request&) { return answer; };
}

}

// --- The tables -------------------------------------------------------------------------------------------------------

void HttpServer::serve(const std::string& pattern, Handler handler)
{
    std::lock_guard lock(mutex);
    handlers[pattern] = std::move(handler);
}

void HttpServer::serve(const std::string& pattern, Answer answer) { serve(pattern, always(std::move(answer))); }

void HttpServer::setDecoder(std::function<std::string(const std::string&)> decoder)
{
    std::lock_guard lock(mutex);
    decode = std::move(decoder);
}

void HttpServer::answerInstead(const std::string& pattern, Answer answer)
{
    std::lock_guard lock(mutex);
    replacements[pattern] = always(std::move(answer));
}

void HttpServer::answerAsUsual()
{
    std::lock_guard lock(mutex);
    replacements.clear();
}

std::vector<Request> HttpServer::takeRequests()
{
    std::lock_guard lock(mutex);
    // Empties the list, so the next call returns only requests that came after this one.
    const std::list<Request> taken = std::exchange(requests, {});
    return { taken.begin(), taken.end() };
}

// --- Connections ------------------------------------------------------------------------------------------------------

int HttpServer::listen(int port)
{
    listener = Descriptor::listenOn(SOCK_STREAM, port);
    if (listener.isOpen())
        acceptor = std::jthread([this](std::stop_token stop) { acceptConnections(stop); });
    return listener.port();
}

void HttpServer::stop()
{
    // The stop is requested before the interruption, so that the accepting loop sees it when it
    // wakes. Assigning an empty jthread then waits for the old thread to end.
    acceptor.request_stop();
    listener.interrupt();
    acceptor = {};
}

void HttpServer::acceptConnections(const std::stop_token& stop)
{
    // A list, because each thread holds a reference to its entry, which must not move when others
    // are added or removed.
    std::list<Connection> connections;
    while (!stop.stop_requested()) {
        Descriptor socket(accept4(listener.get(), nullptr, nullptr, SOCK_CLOEXEC));
        // Removing an entry joins its thread. Only ended ones are removed, so this hardly holds up
        // the accepting.
        connections.remove_if([](const Connection& connection) { return connection.ended.load(); });
        if (!socket.isOpen())
            continue;
        Connection& connection = connections.emplace_back();
        // The socket must be in place before the thread starts, since the thread reads it at once.
        connection.socket = std::move(socket);
        connection.thread = std::jthread([this, &connection] {
            converse(connection.socket);
            connection.socket.interrupt();
            connection.ended = true;
        });
    }
    // All are interrupted before the list is destroyed, because its destructor joins the threads
    // and a silent connection would otherwise wait for its client.
    for (const Connection& connection : connections)
        connection.socket.interrupt();
}

void HttpServer::converse(const Descriptor& socket)
{
    const std::optional<Request> request = receiveRequest(socket);
    const Answer reply = request ? answer(*request) : Answer { .status = 400 };
    // An ordinary delay of 0 returns at once. After a silence the answer's bytes are empty, so
    // nothing is sent.
    keepWaiting(socket, reply.form == Answer::Form::Silence ? forEver : static_cast<int>(reply.delay.count()));
    sendAll(socket, reply.bytes());
}

// --- Requests ---------------------------------------------------------------------------------------------------------

Answer HttpServer::answer(const Request& request)
{
    std::lock_guard lock(mutex);
    log.add(request.method + " " + request.path + (request.query.empty() ? "" : "?" + readable(request.query))
        + (request.body.empty() ? "" : " " + readable(request.body)));
    // Recorded before the lookup, so a request that ends in 404 can be taken as well.
    requests.push_back(request);
    if (requests.size() > keptRequests)
        requests.pop_front();

    // The replacements are searched through all patterns first, so a replacement for "/" beats
    // even a handler for the exact path.
    for (const auto* table : { &replacements, &handlers }) {
        if (const Handler handler = handlerAmong(*table, request))
            return handler(request);
    }
    os::log(os::LogWarning, "backend", "nothing answers " + request.method + " " + request.path);
    return { .status = 404 };
}

std::string HttpServer::readable(const std::string& fields) const
{
    // The decoder gets the raw text as a whole first. An empty result means that it could not read
    // it, and then each value is tried alone, after form decoding.
    if (std::string whole = decode ? decode(fields) : ""; !whole.empty())
        return whole;
    std::string line;
    std::istringstream stream(fields);
    for (std::string field; std::getline(stream, field, '&');) {
        const size_t valueStart = field.find('=') + 1; // 0 where the field has no name
        const std::string value = formDecoded(field.substr(valueStart));
        const std::string decoded = decode ? decode(value) : "";
        // A value that the decoder cannot read is shown form-decoded: "a=1&b=%41" becomes
        // "a=1&b=A".
        line += (line.empty() ? "" : "&") + field.substr(0, valueStart) + (decoded.empty() ? value : decoded);
    }
    return line;
}

}
