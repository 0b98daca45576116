// A fresh installation with the local guild server behind real TLS, for tests of all that stands on the network centre.
//
//     joinGuild("pour-decisions");                        // registered at level 20, member, clock and start levels known
//     const auto& results = listenTo(guild::kEventFor_giveEnergy);
//     guildServer().script("GiveEnergy", { .refusal = 45004 });
//     centre().giveEnergy("request-1");
//     pass();
//
// Every answer arrives inside pass(), always in the same frame. The made-up players act as time passes, unless paused; the
// server's header names them and their guilds. The test program needs game_test_with_application_layer() in CMake.
#pragma once

#include "app/backend/guild/guild_server.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "tests/support/sdk_fixture.h"

#include <list>

namespace vestra {
class CustomEventListener;
}

class GuildTest : public SdkTest {
protected:
    using Results = std::vector<guild::NetWorkEndData>;

    GuildTest();
    ~GuildTest() override;
    void SetUp() override;
    void TearDown() override;

    void pass(float seconds = 0.2F); // as SdkTest's; it also waits for the chat stream and runs the polls
    void skip(double seconds); // moves the clocks of game and server at once, then passes a moment
    void restart();

    // A script with a delay needs this: frames then no longer wait for answers, and passUntil() waits in real time.
    static void stopWaitingForAnswers();
    bool passUntil(const std::function<bool()>& holds); // false after twenty real seconds

    void signUp(int level = 20, const std::string& nickname = "Tester");
    void joinGuild(const std::string& guildId = "pour-decisions"); // an open one; signs up first if need be
    void foundGuild(const std::string& name = "Testers", bool isOpen = true);

    const Results& listenTo(const guild::ResultEvent& event); // copies of all further results
    template <typename Record> void listenTo(const guild::ResultEvent& event, std::function<void(const Record&)> listener)
    {
        addListener(event, [listener](const guild::NetWorkEndData& result) { listener(static_cast<const Record&>(result)); });
    }
    Lines takeMethods(); // the names of the methods that the server was called with since the last take

    backend::GuildServer& guildServer() { return *server; }
    static guild::NetWorkCenter& centre() { return *guild::NetWorkCenter::getInstance(); }
    static guild::DataManager& data() { return *guild::DataManager::getInstance(); }
    static const std::string& userId() { return data().getSelfData()->user_id; }

private:
    void addListener(const guild::ResultEvent& event, std::function<void(const guild::NetWorkEndData&)> listener);

    backend::GuildServer* server = nullptr;
    std::list<Results> heard;
    vestra::RefVector<vestra::CustomEventListener> listeners;
};
