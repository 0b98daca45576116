#include "platform/base/route.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <mutex>

namespace os {

namespace {

struct InstalledRoute {
    std::mutex mutex;
    Route route;
};

// Never destroyed: threads may connect while the process ends.
InstalledRoute& installedRoute()
{
    static auto* instance = new InstalledRoute;
    return *instance;
}

}

std::optional<Address> Address::parse(std::string_view text)
{
    Address address;
    if (const size_t mark = text.find("://"); mark < text.find_first_of("/?#")) {
        address.scheme = text.substr(0, mark);
        text.remove_prefix(mark + 3);
    }
    const std::string_view server = text.substr(0, text.find_first_of("/?#"));
    address.rest = text.substr(server.size());
    address.host = server.substr(0, server.find(':'));
    if (address.host.empty())
        return {};
    if (address.host.size() == server.size())
        return address;

    // Only digits may follow the colon: in "127.0.0.1:80@name" the host would be the name.
    uint16_t port = 0;
    const auto [end, error] = std::from_chars(server.begin() + address.host.size() + 1, server.end(), port);
    if (error != std::errc() || end != server.end() || port == 0)
        return {};
    address.port = port;
    return address;
}

std::string Address::text() const
{
    return (scheme.empty() ? "" : scheme + "://") + host + (port ? ":" + std::to_string(port) : "") + rest;
}

std::optional<std::string> route(std::string_view address)
{
    std::optional<Address> target = Address::parse(address);
    if (!target)
        return {};
    std::lock_guard lock(installedRoute().mutex); // held during the call, so that a route that was replaced runs no more
    if (installedRoute().route)
        target = installedRoute().route(*target);
    else if (target->host != loopback)
        return {};
    return target ? std::optional(target->text()) : std::nullopt;
}

void setRoute(Route route)
{
    std::lock_guard lock(installedRoute().mutex);
    installedRoute().route = std::move(route);
}

}
