/*
 * Plays whole levels as a player would, by tapping what the screen shows, and checks the screen,
 * the board and the calls that reached the host. The helpers of LevelScreens work as a chain:
 * startWithAPour makes a first move, standing turns the board into a string, and expectEffect
 * compares a later string with that earlier one. The parameterised suites repeat a scenario for
 * several boosters, groups or numbers of lives. RandomTaps instead mixes seeded random taps, video
 * endings, wins and dead ends, then checks that the game can still go on and that the wins,
 * settlements and level number agree.
 */
#include "app/screen_reader.h"
#include "platform/base/random.h"
#include "platform/engine/file/file_utils.h"
#include "src/audio/kiv_wise.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/play/game_controller.h"
#include "tests/marbo_game/support/played_level.h"

namespace z5 {
namespace {

class LevelScreens : public PlayedLevel {
protected:
    // Spends one booster, which must be in stock or have just been bought, and checks that the board has changed.
    void expectEffect(ItemType type, const std::string& before)
    {
        pass(1);
        // Of the three types tested here, the magic bar is the one that still needs a bottle to be
        // picked after its button was tapped.
        if (type == ItemType::MagicBar)
            tapBottle(2);
        pass(2);
        EXPECT_NE(standing(), before);
    }

    // A snapshot for comparison only. It joins the text of bottles() with the number of visible
    // items, so a change in either makes two snapshots differ.
    std::string standing() const
    {
        const auto& all = board().getGameModel().getBoardItems();
        return bottles() + std::to_string(std::ranges::count_if(all, [](const auto& bottle) { return bottle->isVisible(); }));
    }

    // The hammer needs a move that it can take back, so a board without any move would make the
    // booster tests fail for the wrong reason.
    void startWithAPour()
    {
        enter(4);
        playSolution(0, 1);
    }
};

class BoosterScreens : public LevelScreens, public testing::WithParamInterface<ItemType> { };

TEST_P(BoosterScreens, areUsedFromStockForCoinsAndForAVideo)
{
    const Booster& booster = boosterOf(GetParam());
    const std::string price = std::to_string(booster.price);
    startWithAPour();
    std::string before = standing();
    tapBooster(booster.type);
    expectEffect(booster.type, before);
    // One was used and one is left, so the stock started at two. The next lines take that last one
    // away, because the purchase window opens only with an empty stock.
    EXPECT_EQ(system->getPropCount(booster.asset), 1);
    EXPECT_THAT(host.dailyTaskEvents, testing::ElementsAre(5, 6));
    system->addPropCount(booster.asset, -1, z5GameEventPlacement::unreported, false);

    // Restarting sets the board back, so a move is played again and the snapshot is taken anew
    // before the tap. It relies on the stock being empty, which is why each purchase below has to
    // be used up at once.
    const auto openWindow = [&] {
        protocol().restartGame(false);
        pass(1.5F);
        playSolution(0, 1);
        before = standing();
        tapBooster(booster.type);
    };
    openWindow();
    // One coin short: the press must lead to the shop for coins and leave the window open for the
    // second try.
    host.coins = booster.price - 1;
    press(price);
    EXPECT_EQ(timesHeard("showPurchaseLayer"), 1);
    // The surplus makes the charge visible: starting from price + 4321, exactly 4321 must be left
    // once the price has been paid.
    host.coins = booster.price + 4321;
    // The coins were changed directly in the fake host, so the shown sum has to be refreshed by
    // hand.
    system->updateUI();
    EXPECT_TRUE(shows(std::to_string(host.coins)));
    press(price);
    expectEffect(booster.type, before);
    EXPECT_EQ(host.coins, 4321);

    openWindow();
    press("看视频");
    ASSERT_EQ(host.videos.size(), 1U);
    host.videos.front().reward();
    expectEffect(booster.type, before);
    // The rewarded booster went straight into use, so nothing of it stays in stock.
    EXPECT_EQ(system->getPropCount(booster.asset), 0);

    openWindow();
    press("关闭按钮");
    EXPECT_TRUE(closes("道具购买"));
    // Closing the window without buying must leave the board as it was when the window opened.
    EXPECT_EQ(standing(), before);
}

INSTANTIATE_TEST_SUITE_P(All, BoosterScreens, testing::Values(ItemType::Hammer, ItemType::MagicBar, ItemType::Clock));

class BoosterWallet : public LevelScreens, public testing::WithParamInterface<int> { };

TEST_P(BoosterWallet, liesOnTheLevelsOwnBarAndShowsLivesOnlyWhereThereAreSome)
{
    enter(4, GetParam());
    // Read before the purchase window opens, to have the height of the level's own bar for the
    // comparison below.
    const vestra::Vec2 ownBar = screen_reader::findButton("点击暂停按钮").value();
    // Empties the stock of two, so that the tap opens the purchase window with its coin bar.
    system->addPropCount(z5GameAssetType::timeFreeze, -2, z5GameEventPlacement::unreported, false);
    tapBooster(ItemType::Clock);
    EXPECT_NEAR(screen_reader::findButton("金币栏点击").value().y, ownBar.y, 10);
    // Of the four groups tested, only 90 shows lives beside the coins.
    EXPECT_EQ(screen_reader::shows("lives_full"), GetParam() == 90);
}

INSTANTIATE_TEST_SUITE_P(Groups, BoosterWallet, testing::Values(90, 29, 36, 44));

TEST_F(LevelScreens, lockedAndBlockedBoostersCostNothing)
{
    enter(4, plainGroup);
    // Locked at level 4: the tap must answer with the notice that names level 5, and no purchase
    // may be offered.
    tapBooster(ItemType::MagicBar);
    EXPECT_TRUE(shows("Unlocks at level 5"));
    EXPECT_TRUE(closes("全屏反馈文本"));

    enter(5);
    // With the stock empty, a tap would normally offer a purchase. No move has been made yet, so
    // the hammer could do nothing and must not be sold.
    system->addPropCount(z5GameAssetType::hammer, -2, z5GameEventPlacement::unreported, false);
    tapBooster(ItemType::Hammer);
    EXPECT_FALSE(screen_reader::shows("道具购买")) << "there is no move to take back";
}

TEST_F(LevelScreens, anExtraBottleIsSoldForCoins)
{
    enter(4);
    // Exactly the price on the button, so the purchase has to succeed without a surplus.
    host.coins = 900;
    bool isBought = false;
    system->showAddBottleWnd([&] { isBought = true; });
    press("900");
    EXPECT_TRUE(isBought);
    EXPECT_TRUE(closes("购买确认"));
}

TEST_F(LevelScreens, tipsComeAndGo)
{
    enter(4);
    notify().onTimeChange(60);
    EXPECT_TRUE(shows("booster_bottle_does"));
    // This tip goes away with a tap on the screen, while the one further down closes without any.
    tap({ 540, 1000 });
    EXPECT_TRUE(closes("booster_bottle_does"));
    protocol().addNoArrowTipAnim();
    EXPECT_TRUE(shows("booster_stuck"));
    EXPECT_TRUE(closes("全屏反馈文本"));
}

TEST_F(LevelScreens, thePauseWindowTurnsItsSwitchesAndKeepsTapsFromTheBoard)
{
    constexpr int vibrationGroup = 18;
    enter(4, vibrationGroup);
    const KivWise& sound = *KivWise::getInstance();
    // Reads the three settings afresh on each call, so the same lambda serves for the state before
    // and after the presses.
    const auto switches = [&] { return std::tuple(sound.isBGMEnable(), sound.isSFXEnable(), sound.isVibrateEnable()); };
    const auto [music, effects, vibration] = switches();
    const std::string before = standing();
    press("点击暂停按钮");
    // The second switch is pressed twice and must end where it began. Music and vibration are
    // pressed once and must end reversed.
    for (const char* name : { "切换音乐", "切换音效", "切换震动", "切换音效" })
        press(name);
    EXPECT_EQ(switches(), std::tuple(!music, effects, !vibration));
    // The pause window lies over the board, so this tap must not use the booster; the equal
    // snapshots below prove it.
    tapBooster(ItemType::Clock);
    press("continue");
    EXPECT_TRUE(closes("paused"));
    EXPECT_EQ(standing(), before);
    // A pour from one bottle to another shows that the board takes taps again once the window has
    // closed.
    tapBottle(1);
    tapBottle(7);
    EXPECT_NE(standing(), before);
}

class PriceOfGoingHome : public LevelScreens, public testing::WithParamInterface<std::tuple<int, int, bool>> { };

TEST_P(PriceOfGoingHome, isShownWhereALifeIsTaken)
{
    const auto [group, lives, costs] = GetParam();
    enter(4, group);
    host.setLives(lives);
    press("点击暂停按钮");
    EXPECT_TRUE(shows("pause_home"));
    EXPECT_EQ(screen_reader::shows("-1"), costs);
}

// Group 39 marks the limit: with 2 lives the cost is shown, with 1 it is not. Group 36 shows no
// cost even with 5 lives.
INSTANTIATE_TEST_SUITE_P(GroupsAndLives, PriceOfGoingHome,
    testing::Values(std::tuple(90, 5, true), std::tuple(39, 2, true), std::tuple(39, 1, false), std::tuple(36, 5, false)));

TEST_F(LevelScreens, aBoardLeftForHomeIsTakenUpAgain)
{
    enter(3);
    playSolution(0, 3);
    const std::string left = standing();
    press("点击暂停按钮");
    press("pause_home");
    pass(2);
    EXPECT_EQ(timesHeard("onGameQuit"), 1);
    // An empty log means that leaving the level left no nodes behind.
    EXPECT_EQ(system->getLeakNodeLog(), "");
    system->showButton();
    press("关卡进入按钮点击");
    pass(2);
    // The three moves must still be on the board, so the start button has resumed it instead of
    // dealing a new one.
    EXPECT_EQ(standing(), left);
}

TEST_F(LevelScreens, combosAndActivityBarsShow)
{
    // Set before the level is entered, since the start information is what tells it which
    // activities to show.
    host.startInfo.collectTypes = { z5GameCollectType::goldSheet, z5GameCollectType::cardPack };
    enter(4, comboGroup);
    // The last move of the solution stays unplayed; a win would take the level's bars off the
    // screen.
    playSolution(0, solutionLength() - 1, 1);
    EXPECT_TRUE(shows("combo_count"));
    EXPECT_TRUE(shows("金片目标栏") && shows("收集栏_卡包"));
    EXPECT_GT(protocol().getElemNums()[StashElemType::star], protocol().getElemNums()[StashElemType::combo]);
    EXPECT_TRUE(shows(std::to_string(protocol().getElemNums()[StashElemType::star])));
}

// The plain mode has no shelf of bags, and its bottles stand where that would be.
TEST_F(LevelScreens, withoutBagsNoBottleReachesTheSignsOfTheActivities)
{
    enter(16, plainGroup);
    const vestra::Vec2 sign = kivutils::worldPosition(control().getView().getPosNodes(nodes).goldSheetBar.get());
    for (const auto& bottle : board().getSortController()->getBoardItemControllers()) {
        if (!bottle->getModel()->isVisible())
            continue;
        // Two corners of the sign, 60 to its right and 60 above or below its centre. A bottle that
        // contains either would take taps meant for the sign.
        for (const vestra::Vec2 corner : { vestra::Vec2(60, 60), vestra::Vec2(60, -60) })
            EXPECT_FALSE(bottle->containsPoint(sign + corner));
    }
}

TEST_F(LevelScreens, anUnreadableLevelShowsItsNotice)
{
    enter(4);
    // The level is already loaded at this point, so only the restart below looks into the
    // directory that does not exist.
    tullo::GameConfigLoader::getInstance().onChangePlayMode({ .levelConfigDirectory = "nowhere" });
    protocol().restartGame(false);
    EXPECT_TRUE(shows("level_unreadable"));
    EXPECT_TRUE(closes("关卡无法读取"));
}

TEST_F(LevelScreens, theListOfPicturesToPrefetchNamesOnlyFilesOfThePackage)
{
    const json11::Json list = kivcore::readJsonFile("prefetch.json");
    // Without this check an unreadable list would pass, because the loop would have nothing to
    // look at.
    ASSERT_FALSE(list.array_items().empty());
    for (const json11::Json& entry : list.array_items()) {
        // An entry can hold a {language} placeholder, which is filled in before the file is looked
        // up. fmt::runtime is needed because the pattern is not known when the code is compiled.
        const std::string file = fmt::format(fmt::runtime(entry.string_value()), fmt::arg("language", "zh-cn"));
        EXPECT_FALSE(vestra::FileUtils::getInstance()->getStringFromFile(file).empty()) << file;
    }
}

// A player who taps whatever can be hit, often twice, while videos end in any way, late or never.
class RandomTaps : public PlayedLevel, public testing::WithParamInterface<int> {
protected:
    bool isAtHome() const { return !control().getView().getWindowParent()->hasVisibleParents(); }

    // The application has the start button only while the home page shows.
    void followWithStartButton()
    {
        // exchange stores the new state and returns the old one, so the button is touched only
        // when the player has just come home or just left. Without this, showButton would run
        // again on each step.
        if (std::exchange(wasAtHome, isAtHome()) != isAtHome())
            wasAtHome ? system->showButton() : system->destoryButton();
    }

    void tapSomething()
    {
        // Comes before the search, so that on the home page the start button is among the buttons
        // to choose from.
        followWithStartButton();
        const auto buttons = screen_reader::buttonsThatCanBeHit();
        if (buttons.empty())
            return;
        // Chosen once for both taps: the second one may hit whatever has appeared at that place
        // after the first.
        const vestra::Vec2 place = buttons[os::randomInt(0, static_cast<int>(buttons.size()) - 1)].middle;
        for (int taps = os::randomInt(1, 2); taps > 0; --taps) {
            tap(place);
            pass(0.05F * static_cast<float>(os::randomInt(0, 3)));
        }
    }

    void endAVideo()
    {
        if (host.videos.empty())
            return;
        const FakeHost::Video video = host.videos.front();
        // Removed before its ending runs, because the callback may ask for another video and none
        // may end twice.
        host.videos.pop_front();
        // Five equal chances: two for a reward, one for a failure, one for no video, and an empty
        // entry for a video that never reports back.
        const Done endings[] = { video.reward, video.reward, video.fail, video.noVideo, {} };
        if (const Done& ending = endings[os::randomInt(0, 4)])
            ending();
    }

    // Wins, dead ends and pours come at any moment, also behind a window.
    void moveTheBoard()
    {
        if (!control().getSubSystems().board.hasGame() || isAtHome())
            return;
        tap({ static_cast<float>(os::randomInt(100, 980)), static_cast<float>(os::randomInt(500, 1500)) });
        // A win or a dead end is forced only while a game is running and its pause button can be
        // found.
        if (!screen_reader::findButton("点击暂停按钮") || !protocol().isGamming())
            return;
        // One chance in six for a win and one for a dead end. Otherwise the tap above was all.
        if (const int dice = os::randomInt(0, 5); dice == 0) {
            protocol().succeedGame();
        } else if (dice == 1) {
            z5GameOverParams over = protocol().makeOverParams(z5GameOverType::noMove);
            over.reviveOptions = os::randomInt(0, 3);
            notify().onBeforeFailTasks(over);
        }
    }

    // Whether the level can be paused or started, or a window has a button that leads on.
    bool findsAWayOn()
    {
        // Goes on with random taps for at most 200 rounds. A screen that holds the player longer
        // counts as a dead end.
        for (int tries = 0; tries < 200; ++tries) {
            if (screen_reader::findButton("点击暂停按钮") && protocol().isGamming())
                return true;
            tapSomething();
            tap({ 5, 5 }); // ends a swap
            endAVideo();
            pass(0.5F);
        }
        return false;
    }

    bool wasAtHome = false;
};

TEST_P(RandomTaps, neverLeadIntoAScreenWithoutAWayOnNorSettleAWinTwice)
{
    const int group = GetParam();
    // The group is part of the seed, so the suites take different paths, yet the same random_seed
    // repeats the same run.
    os::seedRandom(group + GTEST_FLAG_GET(random_seed)); // --gtest_random_seed gives other players.
    // INT_MAX keeps the win streak out of reach in the main group. The others have it from level
    // 6, where the run begins.
    settings.winStreakOpenLevel = group == mainGroup ? INT_MAX : 6;
    host.coins = 6000;
    enter(6, group);
    for (int step = 0; step < 250 && !HasFailure(); ++step) {
        const int dice = os::randomInt(0, 5);
        // One step in six ends a video, one moves the board and the other four tap a button.
        dice == 0 ? endAVideo() : dice == 1 ? moveTheBoard() : tapSomething();
        pass(0.1F * static_cast<float>(os::randomInt(0, 4)));
        ASSERT_GE(host.coins, 0);
        // A settlement may lag behind its win during the run, so only an excess is an error here.
        // After findsAWayOn both counts must be equal.
        ASSERT_LE(timesHeard("onSucceedModuleSettled"), timesHeard("onGameSucceed"));
    }
    EXPECT_TRUE(findsAWayOn()) << shows("a way on").message();
    EXPECT_EQ(timesHeard("onSucceedModuleSettled"), timesHeard("onGameSucceed"));
    // Each win raises the level by one: three wins from level 6 must end at level 9.
    EXPECT_EQ(system->getLevelID(), 6 + timesHeard("onGameSucceed"));
    EXPECT_GT(timesHeard("onGameStart"), 2) << "the taps have led nowhere";
    EXPECT_FALSE(system->isRunGameReliveTasks());
}

INSTANTIATE_TEST_SUITE_P(Groups, RandomTaps, testing::Values(90, 58, 12));

}
}
