// A race on its real configuration and scenes, with bots whose future a test can write.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/cart_rush/cart_system.h"
#include "src/activity_lib/socks/socks_system.h"
#include "src/activity_lib/stars_rush/stars_rush_system.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

struct RaceHost : FakeActivityHost, actlib::StarsRushDelegate, actlib::SocksDelegate, actlib::ShoppingCartRushDelegate {
    void onClaimRewards() override { events.emplace_back("onClaimRewards"); }
    void onRewardEnd() override { events.emplace_back("onRewardEnd"); }
    std::string getPictureName(int id) override { return FakeActivityHost::getPictureName(std::clamp(id, -1, 3)); }
    void triggerGameStart() override { playMetaGame(); }
};

template <typename System> class RaceTest : public ActivityTest {
protected:
    using Rewards = std::vector<std::string>;

    explicit RaceTest(std::string file) : file(std::move(file)) { }

    void SetUp() override
    {
        ActivityTest::SetUp();
        changeSetting("timeLimit", "weekly"); // In the game each race has its own days.
    }

    // As after a kill: only what was stored is left, and what a claim page still owed is paid.
    void launch()
    {
        Rewards given = host ? host->given : Rewards();
        host = nullptr;
        race = nullptr;
        pass(0.02F);
        host = vestra::makeRef<RaceHost>();
        host->given = std::move(given);
        for (const auto& [kind, count] : actlib::owed::takeAll())
            host->giveRewardSilently(kind, count);
        race = System::create(file.c_str());
        race->setDelegate(host);
        race->init(true);
    }

    void startAfresh()
    {
        host = nullptr;
        race = nullptr;
        becomeNewPlayer();
        setClock("2026-03-04 12:00");
        launch();
        ASSERT_TRUE(runtime().startANewRound());
        runtime().startupPageWanted = false;
        race->init(true);
    }

    void usePlayers(int count) { changeSetting("playersCnt", std::to_string(count)); }

    void changeSetting(const std::string& key, const std::string& value)
    {
        std::string error;
        auto conf = json11::Json::parse(vestra::FileUtils::getInstance()->getStringFromFile(file), error).object_items();
        auto global = conf["global"].object_items();
        global[key] = value;
        conf["global"] = global;
        file = writeFile("race.json", json11::Json(conf).dump());
    }

    // The first bots have these scores from so many seconds on, and the others never score.
    void scriptBots(const std::vector<int>& scores, int seconds = 1)
    {
        std::vector<actlib::ALBotData>& bots = runtime().bots->getBotsData();
        for (size_t i = 0; i < bots.size(); i++)
            bots[i].track = { { seconds, i < scores.size() ? scores[i] : 0 } };
        runtime().bots->saveBots();
    }

    void finishLevel(bool won, int tokens = 1)
    {
        race->init(true);
        race->levelFinished(100, won, false, { { "star", tokens }, { "sock", tokens } });
    }

    void openPage()
    {
        race->showDetailPage([this] { pagesClosed++; });
        pass(1);
    }

    void pressThrough(const std::vector<std::string>& buttons)
    {
        for (const std::string& button : buttons)
            press(button);
        pass(4);
    }

    // Kills the game after every number of frames that follow the tap, and then takes what is still offered.
    void expectPaidOnceDespiteKills(const actlib::Done& reachPrize, const std::string& button, const Rewards& prize)
    {
        for (int frames = 0; frames <= 24; frames++) {
            startAfresh();
            reachPrize();
            openPage();
            press(button);
            pass(static_cast<float>(frames) / 60);
            launch();
            if (runtime().isRoundRunning()) {
                openPage();
                pressThrough({ button, "reward_take" });
            }
            EXPECT_THAT(host->given, testing::UnorderedElementsAreArray(prize)) << frames;
        }
    }

    actlib::ALBaseRuntime& runtime() const { return *race->runtime; }
    actlib::ALBaseUserData& saved() const { return *runtime().userData; }

    std::string file;
    vestra::RefPtr<RaceHost> host;
    vestra::RefPtr<System> race;
    int pagesClosed = 0;
};
