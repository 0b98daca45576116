// The whole game in a team, killed while it asks the team's server. What members give is there afterwards, and only once.
#include "app/backend/guild/guild_server.h"
#include "app/screen_reader.h"
#include "platform/base/errand.h"
#include "platform/engine/file/file_utils.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/system/guild_profile_ui.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild_sdk/notification_manager.h"
#include "src/guild_sdk/schema/energy.pb.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {
namespace {

// Each test plays against a team server that runs inside the test and keeps its state while the
// game is killed and launched again. Whatever differs after a kill therefore comes from what the
// game had stored or from which requests had got through.
class GivenGoods : public PlayedProject {
protected:
    using Step = std::function<void()>;

    GivenGoods()
    {
        vestra::FileUtils::getInstance()->addSearchPath(servers.keys().clientFolder());
        servers.installRoute();
        GuildSDK::NotificationManager::setDriven(true);
        server->pauseMadeUpPlayers(true);
        launch(20);
        player.wait(1);
        guild::NetWorkCenter::getInstance()->applyToJoinGuild("pour-decisions");
        player.wait(1);
        kill();
        launch(); // The members are fetched at the start.
        player.wait(2);
    }

    ~GivenGoods() override
    {
        kill();
        GuildSDK::NotificationManager::setDriven(false);
    }

    // The server is stepped only when no errand is left waiting, because a false from awaitAll
    // ends the expression early.
    bool settle() override
    {
        GuildSDK::NotificationManager::stepAll();
        return os::Errand::awaitAll() && servers.stepToRest();
    }

    static std::string ownId() { return guild::DataManager::getInstance()->getSelfData()->user_id; }
    static guild::GuildProfileUI& pages() { return *guild::GuildDirector::getDirector()->profileUI; }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static int lives() { return feature<ILifeFeature>().getLifeCount(); }
    static int waitingLives() { return guild::GuildSystemManager::getInstance()->helpReceiveCounts(); }

    // Speaks to the server directly, so the game itself neither sends this request nor sees its
    // answer. The returned id is what giveLife needs to answer it.
    std::string askForLives(const std::string& member)
    {
        player.skip(301); // Nobody may ask more often.
        kiv_service::RequestEnergyRequest request;
        request.set_user_id(member);
        kiv_service::RequestEnergyResponse response;
        response.ParseFromString(server->perform("RequestEnergy", request.SerializeAsString()));
        return response.ask_energy_request_id();
    }

    void giveLife(const std::string& member, const std::string& requestId)
    {
        kiv_service::GiveEnergyRequest life;
        life.set_user_id(member);
        life.set_ask_energy_request_id(requestId);
        server->perform("GiveEnergy", life.SerializeAsString());
    }

    // The button is looked up a second time for the tap, since it may have moved during the half
    // second after it first appeared.
    void pressNext(const std::string& name)
    {
        player.waitUntil([&] { return screen_reader::findButton(name).has_value(); }, name + " does not come");
        player.wait(0.5F);
        tap(*screen_reader::findButton(name)); // No frame runs after it.
    }

    // Kills the game in the frame in which the player gets something or the server is asked for it, and in the next two. The
    // request reaches the server, or is lost on its way.
    void killAround(const std::string& method, const Step& prepare, const Step& take, const Step& check)
    {
        // Six rounds: the request arrives or is lost, each with 0, 1 and 2 further frames before
        // the kill. Every round starts with its own prepare, so check must leave the game on a
        // page from which prepare can begin again.
        for (const bool isLost : { false, true }) {
            for (int framesLeft = 0; framesLeft < 3; ++framesLeft) {
                SCOPED_TRACE(testing::Message() << method << (isLost ? " is lost, " : " arrives, ") << framesLeft);
                prepare();
                // The earlier coins and lives are captured here, before take presses anything.
                // Captured later, they could already contain the gain, and the wait would miss it.
                const auto isUnderWay = [&, earlier = std::pair(coins(), lives())] {
                    return std::pair(coins(), lives()) != earlier
                        || std::ranges::any_of(
                            server->takeCalls(), [&](const auto& call) { return call.path.ends_with("/" + method); });
                };
                // A delay of 1e9 outlasts the round, which makes the request as good as lost; 0
                // lets it through without waiting.
                server->script(method, { .delay = isLost ? 1e9 : 0 });
                take();
                os::Errand::setOrdered(!isLost); // Otherwise the next frame would wait for the answer.
                player.waitUntil(isUnderWay, "nothing happens");
                for (int frame = 0; frame < framesLeft; ++frame)
                    player.runLongFrame(0.02F);
                kill();
                os::Errand::setOrdered(true);
                // Order and script are restored after the kill but before the launch, so the new
                // run can reach the server normally and repeat what was lost.
                server->script(method, {});
                launch();
                player.wait(2);
                check();
            }
        }
    }

    // Has to stay above servers, whose callback fills it. Members are initialised in the order of
    // declaration, so further down the nullptr could overwrite the pointer already set.
    backend::GuildServer* server = nullptr;
    // Also has to stay above servers: the path must exist when they are built, and members are
    // destroyed in reverse, so the folder is removed only after the servers are gone. The process
    // id keeps test processes running side by side apart.
    const struct ServersFolder {
        ~ServersFolder() { std::filesystem::remove_all(path); }
        const std::string path = testing::TempDir() + "given_goods_" + std::to_string(getpid());
    } folder;
    backend::Backend servers { folder.path, [this](auto& backend) { server = &backend::GuildServer::addTo(backend); } };
};

TEST_F(GivenGoods, helpingAMemberPaysFiveCoins)
{
    int coinsAtFirst = 0;
    const auto prepare = [&] {
        askForLives("Otto");
        coinsAtFirst = coins();
        pressNext("点公会");
    };
    const auto check = [&] {
        pressNext("点公会");
        player.wait(2);
        // The button is still there if the help did not get through before the kill. It is then
        // pressed again, and both ways must end at five coins more: not zero, not ten.
        if (pressIfThere({ "按下绿色帮助按钮" }))
            player.wait(2);
        EXPECT_FALSE(screen_reader::findButton("按下绿色帮助按钮"));
        EXPECT_EQ(coins(), coinsAtFirst + 5);
        pressNext("点主页");
    };
    killAround(
        "GiveEnergy", prepare, [&] { pressNext("按下绿色帮助按钮"); }, check);
}

TEST_F(GivenGoods, noGivenLifeIsLostInAnyOfTheWindowsForThem)
{
    // Four ways to claim the same waiting lives. The first two go through the buttons a player
    // would press; the other two open their window by a direct call and press only its last
    // button.
    const Step windows[] {
        [&] {
            pressNext("主页生命栏被点击");
            pressNext("游戏外免费生命按钮被点击");
        },
        [&] {
            pressNext("关卡进入按钮点击");
            pressNext("有剩余免费次数按钮");
        },
        [&] {
            pages().lifeHelp._refillEnergyList();
            pressNext("按下获取体力按钮");
        },
        [&] {
            pages().lifeHelp.isInGameRefill = true;
            pages().lifeHelp._refillEnergy();
            pressNext("点击了免费获取按钮");
        },
    };
    int given = 0;
    const auto prepare = [&] {
        const std::string request = askForLives(ownId());
        // Two members answer one request, so at least two lives wait at the server; the game
        // learns of them through getRequiredEnergies below.
        for (const char* giver : { "Otto", "Maple" })
            giveLife(giver, request);
        pages().commands.getRequiredEnergies({ .node = &pages() });
        player.wait(1);
        // Starts from no lives, with the next one due at 1e12, so that none comes back by itself
        // and the sum in the check consists of gifts alone.
        z5DataCenter::getInstance()->lifeData->initWithData(R"({"currentCounts": 0, "nextLifeTime": 1e12})");
        // Read instead of assumed to be two, because lives left unclaimed by an earlier round may
        // still be waiting.
        given = waitingLives();
        EXPECT_GE(given, 2);
    };
    for (const Step& take : windows) {
        // The reference points into the array, so the difference is the index of the window, 0 to
        // 3.
        SCOPED_TRACE(&take - windows);
        // A claim only moves lives from waiting to owned. With two given, 0 + 2, 1 + 1 and 2 + 0
        // are all right; a sum of 1 means a lost life, 3 a doubled one.
        killAround("ClaimEnergy", prepare, take, [&] { EXPECT_EQ(lives() + waitingLives(), given); });
    }
}

}
}
