/*
 * Closes a descriptor with its owner and opens sockets that only this machine can reach, since
 * they are bound to the loopback address.
 */
#include "app/backend/descriptor.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace backend {

Descriptor::~Descriptor()
{
    if (isOpen())
        close(number);
}

Descriptor Descriptor::listenOn(int type, int port)
{
    Descriptor bound(socket(AF_INET, type | SOCK_CLOEXEC, 0));
    // An int, as setsockopt() expects: 1 for a stream, 0 for a datagram socket, which leaves the
    // option off.
    const int isStream = type == SOCK_STREAM;
    setsockopt(bound.get(), SOL_SOCKET, SO_REUSEADDR, &isStream, sizeof isStream); // the last run's connections may linger
    const sockaddr_in address { AF_INET, htons(static_cast<uint16_t>(port)), { htonl(INADDR_LOOPBACK) } };
    // If socket() failed, bind() fails on -1, so this one test covers both; an opened socket is
    // closed as `bound` goes.
    if (bind(bound.get(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0
        || (isStream && listen(bound.get(), SOMAXCONN) != 0))
        return Descriptor();
    return bound;
}

int Descriptor::port() const
{
    // Zeroed, so that a failed getsockname() leaves port 0.
    sockaddr_in address {};
    socklen_t size = sizeof address;
    getsockname(number, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
}

void Descriptor::interrupt() const { shutdown(number, SHUT_RDWR); }

}
