// A server on this machine that answers as a test likes: slowly, in pieces, wrongly or never.
#pragma once

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <mutex>
#include <poll.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

// One thread accepts connections and gives each a thread of its own, which reads one request, runs
// the handler and closes the socket. The handler can therefore run on several threads at once and
// must guard what it shares. It also has to return, because the destructor joins these threads.
class OddServer {
public:
    // One accepted connection. Writing to a peer that is gone does nothing.
    struct Peer {
        // Closed as soon as the handler returns, so a Peer is of no use after that.
        int socket;
        const std::atomic<bool>& closing;

        // MSG_NOSIGNAL turns a write to a closed connection into an error instead of a SIGPIPE,
        // which would end the test process.
        void send(const std::string& text) const { ::send(socket, text.data(), text.size(), MSG_NOSIGNAL); }
        void answer(int status, const std::string& body, const std::string& headers = {}) const
        {
            // Extra headers must each end in \r\n, since Content-Length follows them directly.
            send("HTTP/1.1 " + std::to_string(status) + " Text\r\nConnection: close\r\n" + headers
                + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
        }
        // True while the peer still waits and the test goes on.
        bool wait(int milliseconds) const
        {
            // Waiting data does not end the poll, as POLLIN is not asked for. The closing flag is
            // looked at after the timeout, so handlers should wait in short steps.
            pollfd event { socket, POLLRDHUP, 0 };
            return poll(&event, 1, milliseconds) == 0 && !closing;
        }
    };
    using Handler = std::function<void(const std::string& request, const Peer& peer)>;

    explicit OddServer(Handler handler) : handler(std::move(handler)), listener(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), length);
        // The port was left at 0, so the system picks a free one, which is read back here for
        // url().
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
        listen(listener, 20);
        acceptor = std::thread([this] { accept(); });
    }

    ~OddServer()
    {
        // The flag comes first so that handlers leave their wait loops, then the shutdown wakes
        // the blocked accept. The acceptor is joined before the loop because it may still add to
        // talks.
        closing = true;
        shutdown(listener, SHUT_RDWR);
        acceptor.join();
        for (std::thread& thread : talks)
            thread.join();
        close(listener);
    }

    std::string url(const std::string& path = "/") const { return "http://127.0.0.1:" + std::to_string(port) + path; }

private:
    void accept()
    {
        for (int peer; (peer = ::accept(listener, nullptr, nullptr)) >= 0;)
            talks.emplace_back([this, peer] {
                handler(readRequest(peer), { peer, closing });
                close(peer);
            });
    }

    std::string readRequest(int peer) const
    {
        std::string request;
        char part[4096];
        // The full length is unknown until the blank line arrives. With that line at 60 and a
        // Content-Length of 5, whole becomes 60 + 4 + 5 = 69. A length found after the blank line
        // belongs to the body and is ignored.
        for (size_t whole = std::string::npos; request.size() < whole;) {
            const ssize_t count = recv(peer, part, sizeof part, 0);
            if (count <= 0)
                break;
            request.append(part, count);
            const size_t body = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
            if (body != request.npos)
                whole = body + 4 + (length < body ? std::stoul(request.substr(length + 16)) : 0);
        }
        return request;
    }

    Handler handler;
    int listener;
    int port = 0;
    std::atomic<bool> closing = false;
    std::thread acceptor;
    std::vector<std::thread> talks;
};
