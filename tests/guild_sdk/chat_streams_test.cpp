/*
 * Checks when chat streams count as at rest: with one message written, they are busy until the
 * first stream has taken it, while the guest's stream, which takes nothing, does not hold them up.
 */
#include "app/backend/guild/chat_streams.h"
#include "src/guild_sdk/chat_traffic.h"

#include <gtest/gtest.h>

namespace {

struct OpenCall : backend::GrpcCall {
    void write(const std::string&) override { }
    void finish(Ending, const std::string&) override { }
    void cut() override { }
    bool isOver() const override { return false; }
};

TEST(ChatStreams, aScriptWaitsForItsOwnStreamAndNotForThatOfAGuest)
{
    backend::guilds::World world;
    backend::guilds::ChatStreams streams(world);
    const auto own = std::make_shared<OpenCall>(), guest = std::make_shared<OpenCall>();
    streams.open(own);
    streams.open(guest);
    GuildSDK::chatTraffic.isLive = true;
    GuildSDK::chatTraffic.written = 1;
    EXPECT_FALSE(streams.isAtRest());

    streams.take(*own, {});
    EXPECT_TRUE(streams.isAtRest());
    // The traffic record is global and outlives the test, so the live mark is taken back.
    GuildSDK::chatTraffic.isLive = false;
}

}
