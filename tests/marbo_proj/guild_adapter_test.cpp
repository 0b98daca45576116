#include "src/guild/core/result_listeners.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild/team_event/reward_table.h"
#include "src/marbo_proj/guild/guild_adapter.h"
#include "src/marbo_proj/guild/person_adapter.h"
#include "src/marbo_proj/start/game_application.h"
#include "src/zaroz/node/compo_event.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/idle_team_features.h"

namespace z5 {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

using GuildAdapter = ProjectFixture;

TEST_F(GuildAdapter, teamPrizesBecomeTheGamesOwnAssets)
{
    launch(6);
    RecordedStatistics statistics;
    z5GuildAdapter adapter;
    const int coins = adapter.getCoins();
    guild::GuildActivityReward reward { .rewards
        = { { "金币", 50 }, { "篮子", 2 }, { "刷新", 3 }, { "无限盒子(分钟)", 30 }, { "月亮", 1 } } };
    adapter.onGetBattleReward(reward);
    EXPECT_EQ(adapter.getCoins(), coins + 50);
    // The order of the lines is left open. Coins are reported as a single entry, whereas the other
    // lines carry a second entry with the amount.
    EXPECT_THAT(statistics.lines,
        UnorderedElementsAre("at 317 item 1:50", "at 317 item 10:0 7:2", "at 317 item 10:0 5:3", "at 317 item 10:0 109:1"));

    guild::RewardTable shown;
    shown.setUp();
    EXPECT_EQ(shown.getItem(4).picture, shown.getItem(7).picture) << "the fourth booster is granted as swaps";

    const int lives = adapter.getLife();
    EXPECT_EQ(adapter.addLife(-1, guild::GuildPlacementType::Spent), lives - 1);
    EXPECT_EQ(adapter.getMaxLife(), lives);

    adapter.onGetTeamGiftReward(guild::E_Reward_Resource_Type::UnlimitedLife, 30);
    // 30 minutes are 1800 seconds; the tolerance of 2 allows for time passing during the test.
    EXPECT_NEAR(feature<ILifeFeature>().getLifeSeconds(), 1800, 2) << "the guild counts in minutes";
}

TEST_F(GuildAdapter, theGuildPaysAndIsPaidInTheGamesOwnCoinsAndLives)
{
    launch(6);
    z5GuildAdapter adapter;
    const int coins = adapter.getCoins();
    EXPECT_EQ(adapter.addCoins(-100, guild::GuildPlacementType::Spent), coins - 100);
    guild::GuildActivityReward chest { .rewards = { { "金币", 30 } } };
    adapter.onGetTreasureReward(chest);
    EXPECT_EQ(adapter.getCoins(), coins - 70);
    // This call takes and returns seconds, unlike the team gift, which is given in minutes.
    EXPECT_NEAR(adapter.addFreeLifeInfinityStamp(600), 600, 2);

    // A tenth of a second passes between the payments and the kill; by then they must be stored.
    // The balance after the launch is the start less 100 plus 30.
    advance(0.1F);
    kill();
    launch();
    EXPECT_EQ(z5DataCenter::getInstance()->getCoin(), coins - 70);
    EXPECT_NEAR(feature<ILifeFeature>().getLifeSeconds(), 600, 10);
}

TEST_F(GuildAdapter, theProfileChangesCoinsAndLivesAndReadsThemWithAZero)
{
    launch(6);
    z5PersonAdaper adapter;
    auto& game = (guild::PersonalGameDelegate&)adapter; // Only this kind of cast reaches a private base.
    constexpr auto gained = guild::PersonalPlacementType::coinsGained;
    // A change by zero alters nothing and returns the current number, which is how the profile
    // reads both values.
    const int coins = game.addCoins(0, gained), lives = game.addLife(0, gained);
    EXPECT_EQ(lives, game.getMaxLife());
    EXPECT_EQ(game.addCoins(25, gained), coins + 25);
    EXPECT_EQ(game.addLife(-2, gained), lives - 2);
    EXPECT_EQ(z5DataCenter::getInstance()->getCoin(), coins + 25);
    EXPECT_EQ(feature<ILifeFeature>().getLifeCount(), lives - 2);
}

TEST_F(GuildAdapter, levelsBecomePointsAndTheRanksAreFetchedOnTheFirstVisit)
{
    struct Battle : guild::IdleTeamActivity {
        void collect(int won) override { points.push_back(won); }
        std::vector<int> points;
    };
    // Counts the fetches, since a second visit to the ranks must not cause another.
    struct Ranks : guild::IdleLeaderboards {
        void updateRankInfo() override { ++updates; }
        int updates = 0;
    };
    launch(6);
    const auto battle = std::make_shared<Battle>();
    const auto ranks = std::make_shared<Ranks>();
    guild::GuildSystemManager::getInstance()->battleSystem = battle;
    guild::GuildSystemManager::getInstance()->rankSystem = ranks;

    z5GuildAdapter adapter;
    adapter.onGameOver(true, 2);
    adapter.onGameOver(false, 3);
    // The win at 2 brings 3 points; the defeat brings 0, although its second argument was higher.
    EXPECT_THAT(battle->points, ElementsAre(3, 0));
    for (const z5NavTabType tab : { z5NavTabType::rank, z5NavTabType::home, z5NavTabType::rank })
        feature<INavigatorFeature>().jumpToTab(tab);
    EXPECT_EQ(ranks->updates, 1);
}

// Returns on the first page and on the guild's page are both passed on, which makes two. After
// GameEnter the third return is held back, so a level is not disturbed and the count stays at 2.
TEST_F(GuildAdapter, theTeamEventsHearOfAReturnFromTheBackgroundOutsideLevels)
{
    launch(6);
    int returns = 0;
    guild::ResultListeners listeners;
    listeners.onEvent(zaroz::CompoEvent::ToForegroundEvent, [&] { ++returns; });
    const auto comeBack = [] {
        vestra::Application::getInstance()->enterBackground();
        vestra::Application::getInstance()->enterForeground();
    };
    comeBack();
    feature<INavigatorFeature>().jumpToTab(z5NavTabType::guild);
    comeBack();
    EXPECT_EQ(returns, 2);
    EventBus::getInstance()->trigger(GamePlayEvent::GameEnter {});
    comeBack();
    EXPECT_EQ(returns, 2);
}

}
}
