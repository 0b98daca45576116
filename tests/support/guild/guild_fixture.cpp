/*
 * Runs the client and the local server in step. The helpers send requests through the network
 * centre and then call pass(), which delivers the answers, shifts the clock and runs frames,
 * before they check what the client now holds. Whether pass() waits for answers depends on a flag
 * shared by the whole program, which SetUp() resets for each test.
 */
#include "tests/support/guild/guild_fixture.h"

#include "platform/base/errand.h"
#include "platform/base/singleton.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/java/jni.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild_sdk/notification_manager.h"

#include <cmath>

namespace {
constexpr float frameSeconds = 0.05F;
bool waitsForAnswers = true;
}

GuildTest::GuildTest() = default;

GuildTest::~GuildTest() = default;

void GuildTest::SetUp()
{
    SdkTest::SetUp();
    waitsForAnswers = true;
    GuildSDK::NotificationManager::setDriven(true);
    std::filesystem::copy(SOURCE_FOLDER "/content/tables/guild", folder.packaged(), std::filesystem::copy_options::recursive);
    std::filesystem::copy(servers().keys().clientFolder(), folder.packaged());
    server = &backend::GuildServer::addTo(servers());
}

void GuildTest::TearDown()
{
    // The listeners refer to entries of heard, so they must leave the dispatcher before this
    // object is destroyed.
    for (const auto& listener : listeners)
        director->getEventDispatcher()->removeEventListener(listener);
    guild::destroyClient();
    SdkTest::TearDown();
    GuildSDK::NotificationManager::setDriven(false);
}

void GuildTest::pass(float seconds)
{
    // Rounded because a float quotient such as 0.2 / 0.05 need not be exactly 4. Less than half a
    // frame, such as 0.02 seconds, runs no frame at all.
    for (long frames = std::lround(seconds / frameSeconds); frames > 0; --frames) {
        GuildSDK::NotificationManager::stepAll();
        if (waitsForAnswers) {
            // The server is stepped only after the client's errands are done. A failed assertion
            // leaves pass() alone, not the calling test.
            ASSERT_TRUE(os::Errand::awaitAll() && servers().stepToRest()) << "client and server did not come to rest";
        } else {
            servers().step();
        }
        os::clock::shift(frameSeconds);
        vestra::jni::callStatic<void>("standin/Later", "step");
        director->runFrame(frameSeconds, vestra::Director::FrameEnd::Visited);
    }
}

void GuildTest::skip(double seconds)
{
    // The whole time goes by in one jump, without frames in between; only the pass() after it lets
    // the game react.
    os::clock::shift(seconds);
    pass();
}

void GuildTest::restart()
{
    // Lets pending answers arrive while the singletons that wait for them still exist.
    pass();
    director->getEventDispatcher()->dispatchCustomEvent("appEnterBackground");
    os::resetSingletons();
}

void GuildTest::stopWaitingForAnswers()
{
    waitsForAnswers = false;
    os::Errand::setOrdered(false);
}

bool GuildTest::passUntil(const std::function<bool()>& holds)
{
    // Measured on the steady clock, because pass() shifts the game's clock much faster than real
    // time.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!holds() && std::chrono::steady_clock::now() < end) {
        pass(frameSeconds);
        if (!waitsForAnswers)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Asked once more, so that a condition fulfilled by the last frame before the deadline still
    // counts.
    return holds();
}

void GuildTest::signUp(int level, const std::string& nickname)
{
    centre().verificationServerTime();
    centre().registerAccount();
    // The user id comes with the answer to the registration, so the calls below have to wait for
    // it.
    pass();
    ASSERT_FALSE(userId().empty());
    data().finishOneLevel(level, level);
    data().getSelfLocalData()->nickname = nickname;
    data().getSelfLocalData()->avatar_id = 1;
    centre().updateGameData();
    centre().updatePlayerInfo();
    pass();
}

void GuildTest::joinGuild(const std::string& guildId)
{
    if (userId().empty())
        signUp();
    centre().applyToJoinGuild(guildId);
    pass();
    // The membership is asked for separately, so the check below rests on that state and not just
    // on the application having been sent.
    centre().checkCurrentGuild();
    pass();
    ASSERT_EQ(data().getSelfData()->guild_id, guildId);
}

void GuildTest::foundGuild(const std::string& name, bool isOpen)
{
    if (userId().empty())
        signUp();
    // createGuild() takes no arguments, so name and openness have to be in the local data before
    // it is called.
    data().guildMgr()->getGuildLocalData()->name = name;
    data().guildMgr()->getGuildLocalData()->is_open = isOpen;
    centre().createGuild();
    pass();
    centre().checkCurrentGuild();
    pass();
    ASSERT_EQ(data().guildMgr()->getGuildServerData()->name, name);
}

const GuildTest::Results& GuildTest::listenTo(const guild::ResultEvent& event)
{
    // A list keeps its elements in place as it grows, so the reference in the listener and the one
    // returned to the test stay valid after further calls.
    Results& results = heard.emplace_back();
    addListener(event, [&results](const guild::NetWorkEndData& result) { results.push_back(result); });
    return results;
}

void GuildTest::addListener(const guild::ResultEvent& event, std::function<void(const guild::NetWorkEndData&)> listener)
{
    listeners.push_back(
        director->getEventDispatcher()->addCustomEventListener(event, [listener](vestra::CustomEvent* heardEvent) {
            listener(*static_cast<guild::NetWorkEndData*>(heardEvent->getUserData()));
        }));
}

GuildTest::Lines GuildTest::takeMethods()
{
    Lines methods;
    // A path ending in "/GiveEnergy" becomes "GiveEnergy". Without a slash, rfind() gives npos,
    // which plus 1 wraps to 0, and the whole path is kept.
    for (const auto& call : server->takeCalls())
        methods.push_back(call.path.substr(call.path.rfind('/') + 1));
    return methods;
}
