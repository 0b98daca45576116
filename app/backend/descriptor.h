// An open file or socket that is closed with its owner.
#pragma once

#include <utility>

namespace backend {

class Descriptor {
public:
    explicit Descriptor(int number = -1) : number(number) { }
    Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) { }
    Descriptor& operator=(Descriptor other) noexcept
    {
        std::swap(number, other.number);
        return *this;
    }
    ~Descriptor();

    // Binds a SOCK_STREAM or SOCK_DGRAM socket to 127.0.0.1; port 0 is any free one. Not open when that fails.
    static Descriptor listenOn(int type, int port);
    int port() const; // 0 when it is not open
    void interrupt() const; // wakes every thread that waits on the socket, for good

    int get() const { return number; }
    bool isOpen() const { return number >= 0; }

private:
    int number;
};

}
