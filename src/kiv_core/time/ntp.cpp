/*
 * Asks a time server once over UDP: a 48-byte request goes out, and the seconds are read from the
 * transmit timestamp of the answer. The server's address passes through os::route() before its
 * name is looked up. The wait is cut into short polls so that a stop request is noticed soon.
 * `time` is written only after the answer has passed its checks.
 */
#include "src/kiv_core/time/ntp.h"

#include "platform/base/route.h"
#include "src/kiv_core/log.h"

#include <array>
#include <cerrno>
#include <cstring>
#include <iostream>
#include <memory>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace kivcore {

namespace {

constexpr char ntpTag[] = "KivTime";
constexpr uint32_t secondsFrom1900To1970 = 2'208'988'800;
constexpr size_t packetLength = 48;
constexpr size_t transmitTimestamp = 40;
// In bits 00 011 011: no leap warning, version 3, mode 3 for a client. A server answers with mode
// 4 in the same low three bits.
constexpr uint8_t clientVersion3 = 0x1B;
constexpr uint8_t modeBits = 0x07, serverMode = 4;
constexpr int longestWait = 100; // milliseconds between two looks at the stop token

struct Socket {
    explicit Socket(int descriptor) : descriptor(descriptor) { }
    ~Socket()
    {
        if (descriptor >= 0)
            close(descriptor);
    }
    // A copy would close the same descriptor a second time.
    Socket(const Socket&) = delete;
    const int descriptor;
};

// Connected, so that nobody else can answer.
bool connectToServer(int socket)
{
    const addrinfo hints { .ai_family = AF_INET, .ai_socktype = SOCK_DGRAM };
    addrinfo* found = nullptr;
    // An address that does not parse skips the lookup and is reported like an unknown host.
    const auto server = os::Address::parse(os::route(os::Address { "ntp", NTP_SERVER, NTP_PORT }.text()).value_or(""));
    const int result
        = server ? getaddrinfo(server->host.c_str(), std::to_string(server->port).c_str(), &hints, &found) : EAI_NONAME;
    if (result != 0) {
        log(LogLevel::Error, ntpTag, "[{}] NTP 服务器域名解析失败: {}", gai_strerror(result));
        return false;
    }
    // Frees the whole list on return; just its first address is tried.
    std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, &freeaddrinfo);
    return connect(socket, found->ai_addr, found->ai_addrlen) == 0;
}

bool waitForAnswer(int socket, const std::stop_token& stop)
{
    // Counts polls, not measured time: a timeout of 5000 allows 50 polls of 100 ms, and one cut
    // short by a signal counts in full.
    for (int waited = 0; !stop.stop_requested(); waited += longestWait) {
        if (waited >= NTP_TIMEOUT) {
            std::cerr << "接收 NTP 响应超时" << std::endl;
            return false;
        }
        pollfd readable { .fd = socket, .events = POLLIN };
        int ready = poll(&readable, 1, longestWait);
        // An error on the socket also makes it ready; recv() then reports it.
        if (ready > 0)
            return true;
        if (ready < 0 && errno != EINTR) {
            std::cerr << "poll 调用失败: " << std::strerror(errno) << std::endl;
            return false;
        }
    }
    return false;
}

}

bool queryNtpTime(int64_t& time, std::stop_token stop)
{
    Socket socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    if (socket.descriptor < 0) {
        log(LogLevel::Error, ntpTag, "[{}] NTP socket 创建失败: {}", std::strerror(errno));
        return false;
    }
    // The bytes after the first are zero.
    std::array<uint8_t, packetLength> packet { clientVersion3 };
    if (!connectToServer(socket.descriptor) || send(socket.descriptor, packet.data(), packet.size(), 0) < 0
        || !waitForAnswer(socket.descriptor, stop))
        return false;

    ssize_t length = recv(socket.descriptor, packet.data(), packet.size(), 0);
    if (length < 0) {
        log(LogLevel::Error, ntpTag, "[{}] 接收 NTP 响应失败: {}", std::strerror(errno));
        return false;
    }
    // The buffer still holds the request, so a short answer would leave old bytes where the time
    // is read.
    if (length < static_cast<ssize_t>(packet.size())) {
        log(LogLevel::Error, ntpTag, "[{}] 接收到的 NTP 响应不完整，字节数: {}", length);
        return false;
    }
    // The seconds arrive with the highest byte first: 83 AA 7E 80 becomes 2208988800, the start of
    // 1970.
    uint32_t since1900 = 0;
    for (size_t i = 0; i < sizeof since1900; ++i)
        since1900 = since1900 << 8 | packet[transmitTimestamp + i];
    if ((packet[0] & modeBits) != serverMode || since1900 == 0) { // no server, or one that does not know the time
        log(LogLevel::Error, ntpTag, "[{}] NTP 响应没有时间");
        return false;
    }
    // The subtraction wraps at 32 bits: a count of 1 after the new beginning gives 2085978497, not
    // a negative time.
    time = static_cast<uint32_t>(since1900 - secondsFrom1900To1970); // goes on after 2036, when the seconds begin anew
    log(LogLevel::Info, ntpTag, "[{}] 成功获取 NTP 时间: {}", time);
    return true;
}

}
