/*
 * Answers NTP packets over UDP on a thread of its own. listen opens the socket and starts the
 * thread, serve replies to each question with the time from tellTime, and the StateFile carries
 * the latest time told over to the next run.
 */
#include "app/backend/time_server.h"

#include "app/backend/true_time.h"

#include <algorithm>
#include <cstdlib>
#include <netinet/in.h>
#include <sys/socket.h>

namespace backend {

namespace {

// All numbers are big-endian; a time is seconds since 1900 and their fraction.
struct TimePacket {
    uint8_t flags;
    uint8_t stratum;
    uint8_t unused[22];
    uint32_t asked[2], received[2], sent[2];
};
// The first three fields take 24 bytes, so the times need no padding: 24 + 3 * 8 = 48.
static_assert(sizeof(TimePacket) == 48);

// Version 3 stands above the three bits of the mode, and mode 4 is a server: 24 + 4 = 28.
constexpr uint8_t serverOfVersion3 = 3 << 3 | 4;
// 70 years with 17 leap days are 25567 days of 86400 seconds.
constexpr int64_t epochSince1900 = 2'208'988'800;

}

TimeServer::TimeServer(StateFile& state) : state(state)
{
    const auto load = [this](const std::string& text) {
        latest = std::atoll(text.c_str());
        return true;
    };
    state.keep("time", load, [this] { return std::to_string(latest); });
}

TimeServer::~TimeServer()
{
    thread.request_stop();
    socket.interrupt();
}

int TimeServer::listen(int port)
{
    socket = Descriptor::listenOn(SOCK_DGRAM, port);
    if (socket.isOpen())
        thread = std::jthread([this](std::stop_token stop) { serve(stop); });
    return socket.port();
}

int64_t TimeServer::tellTime()
{
    // If 1000 was told before and the clock now says 900, the answer is 1000 again.
    latest = std::max<int64_t>(latest, trueSeconds());
    state.markChanged();
    return latest;
}

void TimeServer::serve(const std::stop_token& stop)
{
    while (!stop.stop_requested()) {
        TimePacket question {};
        sockaddr asker {};
        socklen_t askerSize = sizeof asker;
        if (recvfrom(socket.get(), &question, sizeof question, 0, &asker, &askerSize) != sizeof question)
            continue;
        const uint32_t now = htonl(static_cast<uint32_t>(tellTime() + epochSince1900));
        // The asker's own sending time goes back to it, so that it can match the answer to its
        // question.
        const TimePacket answer { .flags = serverOfVersion3,
            .stratum = 1,
            .asked = { question.sent[0], question.sent[1] },
            .received = { now },
            .sent = { now } };
        sendto(socket.get(), &answer, sizeof answer, MSG_NOSIGNAL, &asker, askerSize);
    }
}

}
