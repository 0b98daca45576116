// The stand-in's HTTP server. Paths alone tell the game's servers apart, and a connection carries one request.
//
// Handlers run on the server's threads, one at a time. In a scripted run they must not use the game's random numbers.
#pragma once

#include "app/backend/descriptor.h"
#include "app/backend/http/http_messages.h"

#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <thread>
#include <vector>

namespace backend {

class ReceivedLog;

class HttpServer {
public:
    using Handler = std::function<Answer(const Request&)>;

    explicit HttpServer(ReceivedLog& log) : log(log) { }
    ~HttpServer() { stop(); }

    // A pattern is a path, a path with an act ("/report/gateway.php?act=501"), or a folder with all in it ("/files/").
    // The narrowest one that fits answers, and without one the answer is 404. A later handler replaces an earlier one.
    void serve(const std::string& pattern, Handler handler);
    void serve(const std::string& pattern, Answer answer);

    // Makes encoded bodies and fields readable in the log of requests; it answers nothing for any other text.
    void setDecoder(std::function<std::string(const std::string&)> decoder);

    int listen(int port); // 0 asks for any port; answers the one it got, or 0
    void stop();

    // --- For tests --------------------------------------------------------------------------------------------------
    void answerInstead(const std::string& pattern, Answer answer); // comes before all that is served
    void answerAsUsual();
    std::vector<Request> takeRequests(); // since the last take, in their order; at most the last thousand

private:
    struct Connection {
        Descriptor socket;
        std::atomic<bool> ended = false;
        std::jthread thread;
    };

    void acceptConnections(const std::stop_token& stop);
    void converse(const Descriptor& socket);
    Answer answer(const Request& request);
    std::string readable(const std::string& fields) const;

    ReceivedLog& log;
    std::recursive_mutex mutex; // for the next four; a handler may change the tables
    std::map<std::string, Handler> handlers, replacements;
    std::function<std::string(const std::string&)> decode;
    std::list<Request> requests;

    Descriptor listener;
    std::jthread acceptor;
};

}
