/*
 * Checks which addresses os::route lets through while no host has set a route, and how a host's
 * answer then takes the place of the address.
 */
#include "platform/base/route.h"

#include <gtest/gtest.h>

TEST(Route, onlyLoopbackPassesUntilAHostDecides)
{
    for (const char* address : { "127.0.0.1", "127.0.0.1:443", "http://127.0.0.1:80/a?b=http://c", "ntp://127.0.0.1:123" })
        EXPECT_EQ(os::route(address), address);
    // Near misses: loopback as the start of a longer name or as the user before "@", an empty
    // port, and 65536, one above the highest port.
    for (const char* address :
        { "", "https://example.org", "localhost:80", "http://127.0.0.1.example.org", "http://127.0.0.1:80@example.org",
            "http://127.0.0.1@example.org", "example.org/http://127.0.0.1", "127.0.0.1:", "127.0.0.1:65536", "dns:///127.0.0.1" })
        EXPECT_EQ(os::route(address), std::nullopt) << address;
}

TEST(Route, theHostsRouteReplacesTheServerAndKeepsThePath)
{
    os::setRoute([](os::Address address) -> std::optional<os::Address> {
        if (address.host != "a.invalid")
            return {};
        return os::Address { "http", "127.0.0.1", 81, address.rest };
    });
    EXPECT_EQ(os::route("https://a.invalid:8981/b?c"), "http://127.0.0.1:81/b?c");
    EXPECT_EQ(os::route("http://127.0.0.1"), std::nullopt);
    // The route outlives the test unless it is cleared.
    os::setRoute({});
    EXPECT_EQ(os::route("https://a.invalid"), std::nullopt);
}
