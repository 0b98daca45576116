// The client against the local server, on real threads and the real clock.

#include "app/backend/guild/guild_server.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "src/guild_sdk/call_statistics.h"
#include "src/guild_sdk/guild_client.h"
#include "src/guild_sdk/notification_manager.h"
#include "src/guild_sdk/schema/account.pb.h"
#include "src/guild_sdk/schema/chat.pb.h"
#include "src/guild_sdk/schema/debug.pb.h"
#include "src/guild_sdk/schema/energy.pb.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "src/guild_sdk/schema/rank.pb.h"
#include "src/guild_sdk/schema/team_battle.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"
#include "src/guild_sdk/schema/team_treasure.pb.h"

#include <future>
#include <gmock/gmock.h>
#include <grpcpp/support/status.h>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;
using GuildSDK::GuildClient;
using GuildSDK::Helper::CallStatistics;
using testing::ElementsAre;

// Gives each test its own server and client. The folder with the keys is shared by the whole suite
// and removed after its last test.
class Client : public testing::Test {
protected:
    Client() : servers(folder, [this](backend::Backend& backend) { server = &backend::GuildServer::addTo(backend); })
    {
        servers.installRoute();
        server->pauseMadeUpPlayers(true);
        client = std::make_unique<GuildClient>(config());
        // The statistics are a singleton, so counts left by an earlier test would spoil the exact
        // numbers expected later.
        CallStatistics::getInstance().getStatisticsAndClear();
    }
    ~Client() override
    {
        // The client goes first, while the server it talks to still exists. Resetting the clock
        // undoes the shifts made by the polling test.
        client = nullptr;
        os::clock::reset();
    }
    static void TearDownTestSuite() { std::filesystem::remove_all(folder); }

    static GuildSDK::ClientConfig config(const std::filesystem::path& keys = folder / "client")
    {
        // Names under .invalid never resolve, so the client depends on the route installed in the
        // constructor to reach the local server.
        return { "guild.invalid:443", "local", os::readFile(keys / "ca-cert.pem"), os::readFile(keys / "client-cert.pem"),
            os::readFile(keys / "client-key.pem") };
    }

    static grpc::StatusCode askForTime(GuildClient& asker)
    {
        // Turns the call into a blocking one. The promise is shared because the callback runs on
        // another thread and may still be inside set_value when the waiting side returns.
        const auto code = std::make_shared<std::promise<grpc::StatusCode>>();
        asker.getServerTime([code](const auto&, const grpc::Status& status) { code->set_value(status.error_code()); });
        return code->get_future().get();
    }

    // --- What the callbacks report, from whichever thread -------------------------------------------------------------
    void note(const std::string& line)
    {
        const std::lock_guard lock(mutex);
        lines.push_back(line);
    }

    std::vector<std::string> awaitLines(size_t count)
    {
        // Lets the server work and looks for new lines about once a millisecond, for at least 20
        // seconds if they fail to come. It then returns what there is, so a missing callback shows
        // up as a failed comparison and not as a hang. More lines than asked for are returned as
        // well.
        for (int i = 0; i < 20'000; ++i) {
            servers.step();
            // The lock lives as long as the if statement, so the callbacks can add lines during
            // the sleep.
            if (const std::lock_guard lock(mutex); lines.size() >= count)
                break;
            std::this_thread::sleep_for(1ms);
        }
        const std::lock_guard lock(mutex);
        // Takes the lines away, so the next wait counts from zero.
        return std::exchange(lines, {});
    }

    bool openChat()
    {
        // Each event is noted by name, with " failed" added for a bad status. Messages are noted
        // by their text, and the end of reading as "no more", which lets the tests compare a
        // stream's whole course as plain lines.
        const auto noting = [this](std::string name) {
            return [this, name](const grpc::Status& status) { note(name + (status.ok() ? "" : " failed")); };
        };
        return client->joinGuildChat({ noting("started"), noting("closed"), noting("written"),
            [this](const kiv_service::ChatMessage& message, const grpc::Status& status) {
                note(status.ok() ? message.normalmessage().message() : "no more");
            } });
    }

    bool write(const std::string& text)
    {
        kiv_service::NormalMessageContent content;
        content.set_message(text);
        return client->sendChatMessage(content);
    }

    // The process ID keeps test runs at the same time out of each other's folders.
    static inline const std::filesystem::path folder
        = std::filesystem::temp_directory_path() / ("guild_client_test_" + std::to_string(getpid()));
    std::mutex mutex;
    std::vector<std::string> lines;
    // Must be declared before servers: the backend's constructor is given the callback that sets
    // this pointer, and a later declaration would put it back to null afterwards.
    backend::GuildServer* server = nullptr;
    backend::Backend servers;
    std::unique_ptr<GuildClient> client;
};

TEST_F(Client, everyCallTakesItsPathAndIsCountedUnderItsName)
{
    server->script("", { .response = "" });
    std::multiset<std::string> paths;
// The list of calls is included with this macro, so each entry both records the path it should
// take and makes the call with an empty request. A new entry is thus tested by itself, but the
// count of 65 below has to be raised.
#define GUILD_CALL(method, callName, Service, Remote, Request, Response)                                                         \
    paths.insert("/kiv_service." #Service "/" #Remote);                                                                          \
    client->method({}, [this](const auto&, const grpc::Status& status) { note(status.ok() ? "ok" : #Remote); });
#include "src/guild_sdk/calls.def"

    // A failed call notes its remote name in place of "ok", so the comparison shows which one it
    // was.
    EXPECT_EQ(awaitLines(65), std::vector<std::string>(65, "ok"));
    std::multiset<std::string> received;
    for (const auto& call : server->takeCalls())
        received.insert(call.path);
    EXPECT_EQ(received, paths);
    const auto statistics = CallStatistics::getInstance().getStatisticsAndClear();
    // As many names as calls means that no two calls are counted under the same name.
    EXPECT_EQ(statistics.size(), 65U);
    for (const char* oddName : { "setRole", "CollectBattleItem", "GetAvailableRewards", "GetServerTime" })
        EXPECT_TRUE(statistics.at(oddName).starts_with("OK_1_")) << oddName;
}

TEST_F(Client, sendsOnlyTheMetadataThatItHas)
{
    askForTime(*client);
    client->setUserId("u1");
    client->setClientVersion("112");
    askForTime(*client);
    // A line break is not allowed in a gRPC metadata value. The client has to leave the user ID
    // out and still make the call, which the missing userid in the third call confirms.
    client->setUserId("line\nbreak");
    EXPECT_EQ(askForTime(*client), grpc::OK);

    auto calls = server->takeCalls();
    // An assertion that stops the test, as the lines below index into the calls.
    ASSERT_EQ(calls.size(), 3U);
    EXPECT_EQ(calls[0].metadata["x-service-name"], "local");
    EXPECT_FALSE(calls[0].metadata.contains("userid") || calls[0].metadata.contains("client_version"));
    EXPECT_EQ(calls[1].metadata["userid"], "u1");
    EXPECT_EQ(calls[1].metadata["client_version"], "112");
    EXPECT_FALSE(calls[2].metadata.contains("userid"));
}

TEST_F(Client, bothEndsMustProveWhoTheyAre)
{
    const backend::Keys foreignKeys(folder / "foreign");
    foreignKeys.makeIfMissing();
    const GuildSDK::ClientConfig foreign = config(foreignKeys.clientFolder());

    // Each case starts from a working configuration and spoils one thing. The foreign client is
    // the exception: it takes the other authority's identity but the right root certificates, so
    // that it trusts the server and fails by its own certificate.
    std::map<std::string, GuildSDK::ClientConfig> cases;
    (cases["a server that another authority certified"] = config()).pemRootCerts = foreign.pemRootCerts;
    (cases["no root certificates"] = config()).pemRootCerts = "";
    (cases["a foreign client"] = foreign).pemRootCerts = config().pemRootCerts;
    (cases["a client without a certificate"] = config()).pemCertChain = "";
    (cases["no encryption"] = config()).isPlain = true;
    (cases["an address that leads nowhere"] = config()).target = "example.com:443";
    for (const auto& [name, faulty] : cases) {
        GuildClient stranger(faulty);
        EXPECT_NE(askForTime(stranger), grpc::OK) << name;
    }
    // None of the strangers got as far as a call. The last check shows that the server was up all
    // the while and that their failures came from their configurations.
    EXPECT_TRUE(server->takeCalls().empty());
    EXPECT_EQ(askForTime(*client), grpc::OK);
}

TEST_F(Client, aSilentServerEndsInTheDeadlineOfTheCallName)
{
    server->script("GetServerTime", { .delay = 1000 });
    // The limit is set under the call's name and is far shorter than the scripted delay, so the
    // deadline has to end the call.
    client->setTimeoutTimeLimit("GetServerTime", 100);
    EXPECT_EQ(askForTime(*client), grpc::DEADLINE_EXCEEDED);
}

TEST_F(Client, itsEndCancelsCallsAndStreamWithoutAWord)
{
    server->script("GetServerTime", { .delay = 1000 });
    client->getServerTime([this](const auto&, const auto&) { note("answered"); });
    ASSERT_TRUE(openChat());
    ASSERT_THAT(awaitLines(1), ElementsAre("started"));

    const auto start = std::chrono::steady_clock::now();
    // Destroying the client must cancel a pending call and an open stream without waiting for the
    // server, and without running their callbacks. "started" was taken away before, so a single
    // further line would fail the test.
    client = nullptr;
    EXPECT_LT(std::chrono::steady_clock::now() - start, 4s);
    EXPECT_TRUE(lines.empty());
}

TEST_F(Client, aLeaveWaitsForTheWriteAndIsReportedTwice)
{
    // Without callbacks a join is refused as long as none were ever given; the test of repeated
    // joins shows that it works once they have been.
    EXPECT_FALSE(client->joinGuildChat());
    EXPECT_FALSE(write("too early"));
    ASSERT_TRUE(openChat());
    ASSERT_THAT(awaitLines(1), ElementsAre("started"));

    // The leave follows while the write may still be under way. The write must be finished first
    // and be reported, while any write after the leave is refused at once.
    EXPECT_TRUE(write("last words") && client->leaveGuildChat());
    EXPECT_FALSE(write("too late"));
    // The ends of writing, reading and the stream are reported in no fixed order. "closed" comes
    // twice, once more than one might expect of a single stream.
    EXPECT_THAT(awaitLines(4), testing::UnorderedElementsAre("written", "closed", "no more", "closed"));
    EXPECT_EQ(server->takeCalls().size(), 1U);
}

TEST_F(Client, theStreamCanBeCutAndJoinedAgainAndAgain)
{
    kiv_service::JoinGuildChatRequest join;
    join.set_user_id("Maple");
    join.set_guild_id("pour-decisions");
    join.set_message_count(1);
    for (int round = 0; round < 30; ++round) {
        // The text differs in each round, and the join asks for one message, so a message left
        // from an earlier stream would be noticed.
        const std::string text = "round " + std::to_string(round);
        server->say("Otto", text);
        // The first round hands over the callbacks; the later ones join without any and must reuse
        // them.
        ASSERT_TRUE(round == 0 ? openChat() : client->joinGuildChat());
        ASSERT_THAT(awaitLines(1), ElementsAre("started"));
        ASSERT_TRUE(client->sendJoinChatRequest(join));
        ASSERT_THAT(awaitLines(2), testing::UnorderedElementsAre("written", text));
        server->cutChatStreams();
        // The order is fixed here: reading ends first, then the stream is closed with an error
        // because the server cut it.
        ASSERT_THAT(awaitLines(2), ElementsAre("no more", "closed failed"));
    }
}

TEST_F(Client, pollsRunOnTheirOwnThreadWhileTheSettingsChange)
{
    kiv_service::GetRequiredEnergiesRequest energies;
    energies.set_user_id("Maple");
    client->getRequiredEnergies(); // nothing is registered
    client->registGetRequiredEnergies(energies, [this](const auto&, const grpc::Status&) { note("energies"); });
    EXPECT_THAT(awaitLines(1), ElementsAre("energies"));

    for (int round = 0; round < 10; ++round) {
        // Makes the poll for energies due without waiting for it. Registering the chat poll wakes
        // the thread, which then has both to run. The user ID changes meanwhile, and stopping the
        // chat poll leaves it to be registered anew in the next round.
        os::clock::shiftSteady(20);
        client->registGuildChatNotification({}, [this](const auto&, const grpc::Status&) { note("chat"); }); // wakes the thread
        client->setUserId(std::to_string(round));
        client->stopGuildChatNotification();
        ASSERT_THAT(awaitLines(2), testing::UnorderedElementsAre("energies", "chat"));
    }
    // Stopping ended the repetition but not the registration, so a single request by hand still
    // gets its answer.
    client->getGuildChatNotification();
    EXPECT_THAT(awaitLines(1), ElementsAre("chat"));
}

TEST(GuildServer, keepsItsPlayersFromRunToRun)
{
    const auto folder = std::filesystem::temp_directory_path() / ("guild_server_test_" + std::to_string(getpid()));
    // Starts a whole server on the same folder for each call and takes it down again, so what the
    // second call knows of the newcomer must have come from disk.
    const auto run = [&](const std::string& method, const auto& request) {
        backend::GuildServer* server = nullptr;
        const backend::Backend servers(
            folder, [&](backend::Backend& backend) { server = &backend::GuildServer::addTo(backend); });
        return server->perform(method, request.SerializeAsString());
    };
    kiv_service::ApplyToJoinGuildRequest application;
    application.set_user_id("newcomer");
    application.set_guild_id("pour-decisions");
    run("ApplyToJoinGuild", application);

    kiv_service::UserIdRequest newcomer;
    newcomer.set_user_id("newcomer");
    EXPECT_THAT(run("GetPlayerInfo", newcomer), testing::HasSubstr("Pour Decisions"));
    std::filesystem::remove_all(folder);
}

TEST(NotificationManager, aTaskMayStopItselfAndTheOthersGoOn)
{
    std::promise<int> done;
    int firstRuns = 0, secondRuns = 0;
    // Declared after the promise and the counters, so it is destroyed before them and its tasks
    // never touch dead variables.
    GuildSDK::NotificationManager manager;
    manager.addNotification("a", 1, [&] {
        // The task stops itself from within its own run, which must neither lock up nor hold back
        // the other. By the fifth run of "b" it must have run exactly once.
        ++firstRuns;
        manager.stopNotification("a");
    });
    manager.addNotification("b", 2, [&] {
        // Compares with ==, since setting a promise a second time would throw.
        if (++secondRuns == 5)
            done.set_value(firstRuns);
    });
    EXPECT_EQ(done.get_future().get(), 1);
}

TEST(NotificationManager, aTaskRunsAtOnceOnRequestAndSoonerWithANewInterval)
{
    std::promise<void> ranAgain;
    std::atomic<int> runs = 0;
    GuildSDK::NotificationManager manager;
    // The interval is far too long to elapse during the test, so the first run has to come from
    // the trigger and the second from the new interval.
    manager.addNotification("a", 3'600'000, [&] {
        if (++runs == 2)
            ranAgain.set_value();
    });
    // An unknown name is ignored. The run of "a" is complete when the trigger returns, which is
    // why the count can be checked on the next line.
    manager.triggerNotificationNow("unknown");
    manager.triggerNotificationNow("a");
    EXPECT_EQ(runs, 1);
    manager.resetNotificationTimer("a", 1);
    EXPECT_EQ(ranAgain.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);
}

TEST(CallStatistics, timesAreTruncatedAtEachStep)
{
    CallStatistics statistics;
    // A call that is logged without a result still appears, with nothing after its name.
    statistics.logCall("open");
    for (const double latency : { 100.9, 200.2, 300.7 })
        statistics.logResult("call", "OK", latency);
    statistics.logResult("call", "Deadline Exceeded", 0.4);
    // The latencies count as 100, 200 and 300, so the average is 600 / 3 = 200. Printing leaves
    // the figures in place for the next check.
    EXPECT_THAT(statistics.printStatistics(), testing::HasSubstr("    OK: 3 times, avg: 200ms, min: 100ms, max: 300ms\nopen:\n"));
    // The fields after the status are count, average, minimum and maximum: the failed call's 0.4
    // becomes 0 throughout. Reading them this way also clears them, as the last line confirms.
    EXPECT_THAT(statistics.getStatisticsAndClear(),
        ElementsAre(std::pair("call", "Deadline Exceeded_1_0_0_0___OK_3_200_100_300"), std::pair("open", "")));
    EXPECT_TRUE(statistics.getStatisticsAndClear().empty());
}

}
