/*
 * Tries the ranking tab with worlds of players served by the test server: what a tap on a row
 * leads to, when the player's own row is pinned, and how the list takes new, failed or late
 * answers. A test serves a world, opens the tab and refreshes to fetch the next world. Rows are
 * tapped by their place on the screen, since a row is reused for other players as the list
 * scrolls.
 */
#include "src/guild/ranks/rank_data.h"
#include "tests/support/guild/ranks_fixture.h"

namespace {

using namespace guild;

class Ranks : public RanksTest {
protected:
    void openTab()
    {
        launch();
        manager().onEnterRankView();
        // Gives the lists time to arrive and the tab time to settle before rows are tapped.
        pass(0.6F);
    }

    void refresh()
    {
        manager().refreshRankView();
        pass();
    }

    void dragUp()
    {
        // Thirteen steps of 0.02 seconds, because a list recognises a drag by movement over
        // several frames.
        for (int step = 0; step <= 12; ++step) {
            dragStep(step, 12);
            pass(0.02F);
        }
    }

    void tapAt(vestra::Vec2 point)
    {
        const int64_t finger = 1;
        for (const Phase phase : { Phase::Began, Phase::Ended }) {
            director->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &point);
            // The finger rests for a moment between down and up, and the longer pause after it
            // lets the list hand the tap to its row.
            pass(0.05F);
        }
        pass(0.4F);
    }

    vestra::Node* find(const std::string& name) const
    {
        vestra::Node* found = nullptr;
        scene->enumerateChildren(
            "//.*", [&](vestra::Node* node) { return node->getName() == name && (found = node) != nullptr; });
        return found;
    }

    // The pinned row may exist and be hidden, so finding it is not enough.
    bool isPinned() const { return find("机主条目") && find("机主条目")->isVisible(); }

    static constexpr const char* bubble = "公会系统_公会信息界面_成员管理.quendo";
    static constexpr vestra::Vec2 firstRow { 600, 1500 }, lowestRow { 600, 310 };
};

TEST_F(Ranks, theRowsLeadToAPlayerAndToATeam)
{
    joinGuild();
    openTab();
    EXPECT_TRUE(shows("Maple"));
    tapAt(firstRow);
    press("team_profile");
    pass(1);
    EXPECT_FALSE(find(bubble));
    EXPECT_EQ(std::ranges::count(takeMethods(), "GetPlayerInfo"), 1);
    press("关闭按钮");
    pass(1);

    press("ranks_teams");
    EXPECT_TRUE(shows("Cork Club") && shows("ranks_score") && closes("Maple")); // Three teams leave room for a note.
    tapAt(firstRow);
    press("team_view");
    pass(1);
    EXPECT_TRUE(shows("公会系统_公会信息界面_成员信息"));
}

TEST_F(Ranks, theOwnRowStaysPinnedUntilItsPlaceIsInView)
{
    // Among 3000 players the own place is 2500, far below the first screen. The full stop after a
    // number keeps "Player 1." from matching "Player 10." and the like.
    serveWorld(3000, 2500, 7);
    openTab();
    EXPECT_TRUE(isPinned() && shows("Player 2500.") && shows("Player 1."));

    // The pinned row covers the lowest place. A tap on it scrolls to the own place instead of
    // opening a bubble, and the row is no longer pinned once that place is in view.
    tapAt(lowestRow);
    EXPECT_FALSE(find(bubble));
    pass(0.5F);
    EXPECT_FALSE(isPinned());
    EXPECT_TRUE(shows("Player 2499.") && shows("Player 2500.") && shows("Player 2501."));

    press("点击Bottom按钮");
    pass(1.2F);
    EXPECT_TRUE(shows("Player 2999."));
    press("点击Top按钮");
    pass(0.7F);
    EXPECT_TRUE(isPinned() && shows("Player 1."));

    // A place of 0 means that the player is not ranked, so there is nothing to pin.
    serveWorld(3000, 0);
    refresh();
    EXPECT_FALSE(isPinned());
}

TEST_F(Ranks, aReusedRowStandsForThePlayerThatItShowsNow)
{
    serveWorld(200, 0);
    openTab();
    tapAt(firstRow);
    refresh(); // An answer that changes nothing leaves the list alone.
    EXPECT_TRUE(find(bubble));
    dragUp();
    EXPECT_FALSE(find(bubble));
    pass(0.5F);
    press("点击Bottom按钮");
    pass(1.2F);
    tapAt(lowestRow);
    // Drops the calls made so far, so that only the request for the tapped row is searched. It has
    // to ask for the last of 200 players, not for one the row showed earlier.
    guildServer().takeCalls();
    press("team_profile");
    pass();
    const auto calls = guildServer().takeCalls();
    EXPECT_TRUE(std::ranges::any_of(calls, [](const auto& call) { return call.request.find("id-200") != std::string::npos; }));
}

TEST_F(Ranks, aListThatArrivesGrowsOrShrinksStaysAtItsTop)
{
    serveWorld(0, 0);
    openTab();
    EXPECT_TRUE(shows("ranks_empty"));
    // The steps shrink the list from 200 to 2 and grow it again. Place 2 is in view at the top
    // each time, so the own row must not be pinned.
    for (const int count : { 200, 2, 50, 60 }) {
        serveWorld(count, 2);
        refresh();
        EXPECT_TRUE(shows("Player 1.") && shows("Player 2.") && closes("ranks_empty")) << count;
        EXPECT_FALSE(isPinned()) << count;
    }
    // A refused refresh must keep the last list instead of emptying it.
    guildServer().script("GetGlobalUserRank", { .refusal = 1 });
    refresh();
    EXPECT_TRUE(shows("Player 1."));
}

TEST_F(Ranks, whatArrivesDuringALevelIsShownAfterIt)
{
    serveWorld(2, 1);
    openTab();
    tapAt(firstRow);
    // The rows are gone during a level, so the answer to the refresh has to be kept until the tab
    // is entered again.
    manager().onExitProjScene();
    EXPECT_FALSE(find("playerCell"));
    serveWorld(5, 5);
    refresh();
    manager().onEnterRankView();
    EXPECT_TRUE(shows("Player 5."));
}

TEST_F(Ranks, listsThatTheServerHasFailedToSendAreAskedForUntilTheyCome)
{
    guildServer().script("GetGlobalUserRank", { .refusal = 999 });
    openTab();
    EXPECT_TRUE(shows("ranks_empty"));
    serveWorld(2, 1);
    // No refresh and no new visit here: the game has to ask again by itself within these 15
    // seconds.
    pass(15);
    EXPECT_TRUE(shows("Player 2."));

    guildServer().script("GetGlobalUserRank", { .refusal = 999 });
    refresh();
    serveWorld(3, 1);
    manager().onEnterRankView();
    pass();
    EXPECT_TRUE(shows("Player 3."));

    // With the lists in place, another visit must not ask for them again.
    takeMethods();
    manager().onEnterRankView();
    pass();
    EXPECT_THAT(takeMethods(), testing::Not(testing::Contains("GetGlobalUserRank")));
}

TEST_F(Ranks, theRegionHasItsCountrysName)
{
    // No code gives the general name, two codes may mean the same country, and an unknown code is
    // shown as it is.
    const std::pair<const char*, const char*> cases[] = { { "", "Local" }, { "CN", "China" }, { "JP", "Japan" },
        { "JA", "Japan" }, { "GB", "United Kingdom" }, { "BR", "BR" } };
    for (const auto& [code, name] : cases)
        EXPECT_EQ(regionName(code), name);
}

}
