// A player who has paid for the season pass and collects cards, and who now and then sets the date ahead.
#include "platform/engine/scene/application.h"
#include "src/activity_lib/tile_pass/tile_pass_data.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {
namespace {

class WrongDates : public PlayedProject {
protected:
    static constexpr double noonOfFirstMarch = 1772366400; // In 2026.

    // Days past 31 simply run on, one day each: 18 adds 17 days to the first of March, and 17 +
    // 365 is 17 March of 2027.
    static void setNoonOf(int dayOfMarch) { os::clock::freeze(noonOfFirstMarch + (dayOfMarch - 1.0) * actlib::secondsPerDay); }

    // Only online there is a race too.
    void launchOn(int dayOfMarch, bool isOnline)
    {
        kill();
        setNoonOf(dayOfMarch);
        allowsOffers = true;
        const std::string race = isOnline ? R"("LavaTreasure": {"side": "left"}, )" : "";
        // The part for the race ends in its own comma, so the text stays valid JSON with or
        // without it.
        replaceFile("actConf.json", '{' + race + R"("TilePass": {"side": "left", "order": "8"}})");
        launch(z5CardTab::unlockLevel);
        // The answers are set after the launch and hold a copy of isOnline, because they are
        // called long after this method has returned.
        actlib::ActivityPlatform::get().isDateConfirmed = [=] { return isOnline; };
        actlib::ActivityPlatform::get().isNetworkAvailable = [=] { return isOnline; };
    }

    // The launch leads to the pass when its season seems over.
    void lookAtPassAndAlbum()
    {
        // Which pages come depends on the day, so each of the three rounds closes one if it is
        // there.
        for (int page = 0; page < 3; page++) {
            pass(2);
            pressIfThere({ "关闭按钮", "reward_take" });
        }
        feature<INavigatorFeature>().jumpToTab(z5NavTabType::cards);
        pass(0.6F);
    }

    static bool hasPass() { return ActivityManager::getInstance()->isTilePassActivated(); }
    static int cards() { return actlib::MergeCardUserData(z5CardTab::files.userData).getCardCount(1, 1); }
};

TEST_F(WrongDates, twoVisitsWithTheDateAheadTakeNothingIfItProvedWrongMeanwhile)
{
    constexpr int year = 365;
    // Each proof runs between the two visits with the date ahead, and each shows the game in
    // another way that this date was wrong.
    const std::pair<const char*, std::function<void()>> proofs[] {
        { "a race led into a level before the launch came to the pass",
            [this] {
                launchOn(18, true);
                for (const char* button : { "点击start", "continue", "lava_goal" })
                    press(button);
            } },
        { "she came back to the album, where no activity is checked",
            [] {
                // The clock goes back while the game is running, and only the return to the
                // foreground gives it a chance to notice.
                setNoonOf(18);
                vestra::Application::getInstance()->enterBackground();
                vestra::Application::getInstance()->enterForeground();
            } },
        { "a time server answered only after she had looked, and she left",
            [] {
                os::clock::shiftWall(actlib::secondsPerMinute);
                actlib::ActivityPlatform::get().isDateRefuted = [] { return true; };
                // She leaves and does not come back, so the refusal has to be taken in on the way
                // to the background.
                vestra::Application::getInstance()->enterBackground();
            } },
    };
    for (const auto& [name, prove] : proofs) {
        SCOPED_TRACE(name);
        becomeNewPlayer();
        // Both guides are marked as done before the launch, so that they do not stand in the way
        // of the pages.
        actlib::TPUserData("TilePass").setTutorialFinished();
        actlib::MergeCardUserData(z5CardTab::files.userData).setShowFirstGuidance(true);
        launchOn(1, false);
        lookAtPassAndAlbum();
        actlib::TPUserData("TilePass").setPassActivated();
        dynamic_cast<z5CardTab&>(feature<ICardFeature>()).getCardSystem().addSomeCards(1, 1);

        // By the wrong clock the two visits are seven days apart. Without the proof in between,
        // the second could confirm the first and end the season.
        launchOn(17 + year, false);
        lookAtPassAndAlbum();
        prove();
        launchOn(24 + year, false);
        lookAtPassAndAlbum();
        // The true date is only 25 March of the first year, so the pass and the single card from
        // day 1 must still be there.
        launchOn(25, true);
        ActivityManager::getInstance()->checkUpdateActivitys(); // If the season had ended, the next one would begin.
        EXPECT_TRUE(hasPass());
        EXPECT_EQ(cards(), 1);
    }
}

}
}
