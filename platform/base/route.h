// Decides where a connection really goes. Everything that connects asks first, so the host knows of all traffic.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace os {

inline constexpr std::string_view loopback = "127.0.0.1";

// The parts of "scheme://host:port/rest". All but the host may be missing.
struct Address {
    std::string scheme;
    std::string host;
    int port = 0; // 0 when the address names none
    std::string rest; // path and query

    static std::optional<Address> parse(std::string_view text);
    std::string text() const;
};

// Where to connect in place of "https://name/path", "ntp://name:123" or, for gRPC, "name:443"; the answer has the same form.
// Without an answer the attempt must fail at once, and the name must not be looked up. Any thread may ask.
std::optional<std::string> route(std::string_view address);

// Until a host installs its route, and again after it installs an empty one, only 127.0.0.1 passes.
using Route = std::function<std::optional<Address>(Address)>;
void setRoute(Route route);

}
