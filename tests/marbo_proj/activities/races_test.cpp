// The races in the whole game: real levels feed them, and their prizes reach the player.
#include "src/guild/profile/personal_system.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "tests/marbo_proj/support/racing_project.h"

using namespace z5;

namespace {

class RacesInTheGame : public RacingProject {
protected:
    // Takes the coins of a claim page, and gives how many they were.
    int collectCoins()
    {
        // The page needs time to come before the balance is read. The gain is a difference of
        // balances, so other coins that arrive within the four seconds would count too.
        pass(1.5F);
        const int before = z5DataCenter::getInstance()->getCoin();
        press("reward_take");
        pass(4);
        return z5DataCenter::getInstance()->getCoin() - before;
    }
};

TEST_F(RacesInTheGame, theStarsOfWonLevelsWinTheStarsRush)
{
    launchWith("StarsRush");
    press("race_join");
    press("race_go_on");
    goOnTo(39);
    solve();
    // A solved level can end on either of two win pages, and pressing the button of one is what
    // ends the wait.
    player.waitUntil([&] { return pressIfThere({ "完成", "领取按钮" }); }, "neither kind of win page comes");
    pass(3);
    // Checked before settleWins, so that only the level that was really solved can have brought
    // these stars.
    EXPECT_GT(stored().getIntegerForKey("starsRush.resource.got"), 0);
    settleWins(40);
    comeBackAfter(2 * actlib::secondsPerHour);
    pass(3);
    pressIfThere({ "reward_take" }); // The clover track pays first.
    pass(4);
    pressIfThere({ "Finished" }); // Unless the page has come by itself.
    press("race_collect");
    EXPECT_EQ(collectCoins(), 200);
}

TEST_F(RacesInTheGame, theCardsOfAPrizeAreSeenBeforeTheNextPageOpens)
{
    for (const bool isLevelBegunInstead : { false, true }) {
        SCOPED_TRACE(isLevelBegunInstead);
        // Each way of going on needs a new player, or the race and the cards of the first pass
        // would still be there in the second.
        becomeNewPlayer();
        launchWith("StarsRush");
        feature<IGamePlayFeature>().setLevelID(z5CardTab::unlockLevel);
        press("race_join");
        press("race_go_on");
        settleWins(40);
        comeBackAfter(2 * actlib::secondsPerHour);
        bool isNextPageOpen = false;
        Tasks tasks = manager().getGameLaunchTaskList(false);
        // The added task stands last in the launch list and only sets a flag, which shows whether
        // the chain has got past the pages before it.
        tasks.push_back(instantTask("next", [&] { isNextPageOpen = true; }));
        settlementChain.run(tasks, [] {});
        press("race_collect");
        collectCoins();
        // The coins are taken but the cards are still unseen, so the chain has to be waiting here.
        EXPECT_FALSE(isNextPageOpen);
        // Either beginning a level or opening the pack must let the chain go on; if neither did,
        // the later pages of a launch would never come.
        isLevelBegunInstead ? feature<IGamePlayFeature>().tryEnterGame() : openPack();
        pass(1);
        EXPECT_TRUE(isNextPageOpen);
    }
}

TEST_F(RacesInTheGame, collectingThePrizeOfTheSockRaceAlsoOpensTheBoxesThatAreLeft)
{
    launchWith("Socks");
    press("race_join");
    press("race_go_on");
    settleWins(100);
    comeBackAfter(actlib::secondsPerDay);
    pass(3);
    pressIfThere({ "Finished" }); // Unless the page has come by itself.
    press("race_collect");
    // The first page adds the three boxes that were left to the coins of the prize, 200 + 30 + 60
    // + 100 = 390. The 500 come on a page of their own.
    EXPECT_EQ(collectCoins(), 200 + 30 + 60 + 100);
    EXPECT_EQ(collectCoins(), 500);
}

TEST_F(RacesInTheGame, theRankingShowsTheNameOfTheProfile)
{
    launchWith("StarsRush");
    guild::PersonalSystem::getInstance()->generateRandomNameAndAvatar();
    const std::string name = guild::PersonalSystem::getInstance()->getPlayerName();
    ASSERT_FALSE(name.empty());
    press("race_join");
    // At most ten bytes of the name are looked for; a shorter name is looked for whole.
    EXPECT_TRUE(shows(name.substr(0, 10)));
}

TEST_F(RacesInTheGame, aCartRaceThatWasLostShowsItsPageWithoutAnEntry)
{
    launchWith("ShoppingCartRush");
    press("race_join");
    press("去闯关");
    goOnTo(39);
    settleWins(3);
    EXPECT_EQ(stored().getIntegerForKey("shoppingCartRush.resource.got"), 3);
    comeBackAfter(2 * actlib::secondsPerDay);
    ActBaseDelegateImpl& carts = *manager().adapterOf(ActivityType::shoppingCartRush);
    // The race is no longer active, yet its round is still kept. The page is therefore asked for
    // directly through popup, and leaving it is what ends the round.
    EXPECT_FALSE(carts.isActive());
    carts.popup([](actlib::CallBackType) {});
    EXPECT_TRUE(shows("cart_lost"));
    press("race_go_on");
    pass(1);
    EXPECT_FALSE(carts.hasRunningRound());
}

}
