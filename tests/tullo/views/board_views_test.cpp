// Boards on real views, whose scenes answer at once or after a moment.
#include "app/screen_reader.h"
#include "platform/base/random.h"
#include "platform/engine/text/label.h"
#include "src/tullo/views/bottle/board_item_view.h"
#include "src/tullo/views/game_view.h"
#include "src/tullo/views/spare_slot_view.h"
#include "tests/support/board/fake_board_scenes.h"
#include "tests/tullo/play/board_test.h"

#include <gmock/gmock.h>
#include <random>

namespace tullo {
namespace {

using enum BoardItemModelType;

// Each test runs twice: with a pause of 0 the scenes answer within the call that starts them, with
// 0.1 they answer only while advance() lets time pass. A view must reach the same end both ways,
// so neither an early callback nor a late one may upset its state.
class BoardViews : public BoardTest, public testing::WithParamInterface<float> {
protected:
    BoardViews()
    {
        // The pause is asked for through a function, so a test can replace it. Tests that must
        // catch a movement half way set 0.1 for both parameters.
        scenes.pause = [] { return GetParam(); };
    }
    // The game is dropped here because scenes, a member of this class, is destroyed before
    // anything the base class holds, and the views still use those scenes.
    ~BoardViews() override { game = nullptr; }

    void SetUp() override
    {
        BoardTest::SetUp();
        // Flying things hang on the host's node, and expectRest() counts its children.
        scene->addChild(host.node, 5);
    }

    // Opens a board from strings that run from the bottom unit to the top one, where a capital
    // letter is a hidden unit. A test may call it again: the new controller is built first, then
    // the assignment destroys the former one. Settings such as the mode must be made before the
    // call.
    void open(const Bottles& bottles)
    {
        write("boards/lv30-1.json", levelText(bottles));
        game = std::make_unique<GameController>(GameView::create);
        game->setGameDelegate(&host);
        game->startGame(usualLevel, scene, true, fullBottle);
        game->onGameStarted();
        advance(1);
    }

    // Numbers start at 1. The result is null for a bottle that has no view yet, such as a backup
    // bottle before its booster, and the cast is not checked.
    BoardItemView* view(int number) const { return static_cast<BoardItemView*>(bottle(number)->getView()); }

    // Nothing moves: every bottle stands on the board, at rest, and shows its units.
    void expectRest()
    {
        // Time for running movements to end, so callers need not wait before they call this.
        advance(3);
        for (const auto& controller : game->getSortController()->getBoardItemControllers()) {
            auto* shown = static_cast<BoardItemView*>(controller->getView());
            // Bottles that are not on show are passed over, such as a backup bottle that has not
            // been added.
            if (!shown || !shown->isVisible())
                continue;
            EXPECT_FALSE(shown->isSelected()) << controller->getId();
            EXPECT_FALSE(shown->isPouringIn()) << controller->getId();
            EXPECT_EQ(shown->getLocalZOrder(), 0) << controller->getId();
            // The views are taken off to be compared with the model. They come top unit first
            // while the model lists the bottom one first, hence the mirrored index: for "abb",
            // view 0 is compared with item 2.
            const WaterViews units = shown->pop(static_cast<int>(controller->getModel()->getItems().size()));
            // A wrong count leaves the helper here, before the index below could run past the
            // model's units. The calling test itself goes on.
            ASSERT_EQ(units.size(), controller->getModel()->getItems().size()) << controller->getId();
            for (size_t i = 0; i < units.size(); ++i)
                EXPECT_EQ(static_cast<WaterView*>(units[i].get())->getModel()->getColor(),
                    controller->getModel()->getItems()[units.size() - 1 - i]->getColor());
            // Put back, since tests go on playing after this check.
            shown->push(units);
        }
        EXPECT_EQ(host.node->getChildrenCount(), 0U) << "something still flies";
        EXPECT_FALSE(game->getItemPickManager()->hasActions());
    }

    FakeBoardScenes scenes;
};

INSTANTIATE_TEST_SUITE_P(
    Scenes, BoardViews, testing::Values(0.F, 0.1F), [](auto& info) { return info.param > 0 ? "answerLater" : "answerAtOnce"; });

TEST_P(BoardViews, aRevealedUnitLosesItsCoverAlsoUnderWhatWasPouredSince)
{
    // The hidden A lies at the bottom, under two open units, so front() below is the covered one.
    open({ "Aba", "b", "" });
    const auto covers = [&] {
        int count = 0;
        screen_reader::forEachVisibleNode(view(1), [&](vestra::Node* node) { count += !!dynamic_cast<UnknownView*>(node); });
        return count;
    };
    ASSERT_EQ(covers(), 1);
    // Model first, then view: changing the unit alone does not ask the view to take the cover
    // away.
    bottle(1)->getModel()->getItems().front()->setUnknown(false);
    view(1)->showTopUnknownItems(1);
    advance(1);
    EXPECT_EQ(covers(), 0);
}

TEST_P(BoardViews, aLevelIsPlayedToItsWin)
{
    for (const PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS }) {
        // The new host replaces the node that SetUp() had put into the scene, so its own node must
        // be added again. It also keeps the first win out of the second round.
        host = FakeHost();
        scene->addChild(host.node, 5);
        setMode(mode);
        open({ "abab", "baba", "cdcd", "dcdc", "", "" });
        EXPECT_TRUE(playToWin(3)) << static_cast<int>(mode);
        expectRest();
    }
}

TEST_P(BoardViews, aPourMovesUnitsAndBottlesComeToRest)
{
    // Both b units move in one pour: "abb" keeps "a", and "cb" becomes "cbbb", which is just full
    // at four.
    open({ "abb", "cb", "", "d" });
    pour(1, 2);
    expectRest();
    EXPECT_EQ(units(1), "a");
    EXPECT_EQ(units(2), "cbbb");
}

TEST_P(BoardViews, severalPoursIntoOneBottle)
{
    open({ "ab", "cb", "db", "" });
    // There is no waiting for rest between the pours, so a bottle may arrive while the one before
    // it is still pouring. Each gives one b, which makes three.
    for (int from = 1; from <= 3; ++from)
        pour(from, 4);
    expectRest();
    EXPECT_EQ(units(4), "bbb");
}

TEST_P(BoardViews, undoSwapAndAddedBottle)
{
    open({ "aabb", "bbaa", "", "", { "", BACKUP_BOTTLE } });
    pour(1, 3);
    advance(2);
    EXPECT_EQ(units(3), "bb");
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    // The units are back in the model at once. That the views have followed is what expectRest()
    // checks after it.
    EXPECT_EQ(units(1), "aabb");
    expectRest();

    use(ButtonClickEvent::SWAP);
    // While the swap booster waits for its bottle, the click goes to the swap manager and not to
    // the pick manager.
    game->getSwapManager()->onClick(bottle(2));
    EXPECT_EQ(units(2), "aabb");
    expectRest();

    // The backup bottle is in the model from the start but gets its view only when the booster
    // adds it.
    EXPECT_FALSE(view(5));
    EXPECT_TRUE(use(ButtonClickEvent::ADD_BOTTLE));
    advance(2);
    EXPECT_TRUE(GameInputManager::getInstance().canInput());
    EXPECT_TRUE(view(5)->isVisible());
    expectRest();
}

TEST_P(BoardViews, hiddenUnitsAreRevealedWhenTheirCoverLeaves)
{
    open({ "aBBc", "c", "", "" });
    // The scene is already open for the covered units, before anything has been revealed.
    EXPECT_TRUE(scenes.wasOpened("神秘水解锁"));
    pour(1, 2);
    expectRest();
    EXPECT_EQ(units(1), "abb");
    // Two units are uncovered by the same pour, yet the log must hold a single run.
    EXPECT_EQ(std::ranges::count(scenes["神秘水解锁"].log, "run 解锁"), 1);
}

TEST_P(BoardViews, aSpareSlotShowsItsUnitUntilABottleTakesIt)
{
    // Must be set before open(), which builds the board from the configuration.
    GameConfigLoader::getInstance().spareAreaShown = true;
    open({ "abb", "aab", "ba", "" });
    const auto& slots = game->getSpareAreaController()->getSpareSlotControllers();
    const auto unitsShown = [&] {
        int count = 0;
        for (const auto& child : slots[0]->getView()->getChildren())
            count += !!dynamic_cast<WaterView*>(child.get());
        return count;
    };
    // The slots open the same scene file, so a scene is told apart by the view its root node hangs
    // on. The result is used unchecked: the slot's scene must be open. It is looked up anew at
    // each call.
    const auto sceneOf = [&](size_t slot) {
        return *std::ranges::find_if(scenes.all(), [&](const auto& opened) {
            return opened->file == "备用格子" && opened->getRootNode()
                && opened->getRootNode()->getParent() == slots[slot]->getView();
        });
    };
    EXPECT_EQ(sceneOf(0)->variable("P-显示广告图标"), "false");
    EXPECT_EQ(sceneOf(2)->variable("P-显示广告图标"), "true");
    slots[2]->unlock();
    EXPECT_EQ(sceneOf(2)->variable("P-显示广告图标"), "false");

    // The lifted bottle gives the slot one unit, not its whole run: "abb" becomes "ab" although
    // two b units lay on top.
    tap(1);
    sceneOf(0)->tell("水瓶被点击了");
    expectRest();
    EXPECT_EQ(units(1), "ab");
    EXPECT_EQ(unitsShown(), 1);

    // With no bottle lifted, the same tap selects the slot, and the next bottle tapped takes its
    // unit: "aab" becomes "aabb".
    sceneOf(0)->tell("水瓶被点击了");
    EXPECT_EQ(sceneOf(0)->variable("P-选中"), "true");
    tap(2);
    expectRest();
    EXPECT_EQ(units(2), "aabb");
    EXPECT_EQ(sceneOf(0)->variable("P-选中"), "false");
    EXPECT_EQ(unitsShown(), 0);

    // Undo takes back the last move alone: the unit returns to the slot, not to bottle 1, where it
    // came from first.
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    expectRest();
    EXPECT_EQ(units(2), "aab");
    EXPECT_EQ(unitsShown(), 1);

    sceneOf(0)->tell("水瓶被点击了");
    tap(4);
    expectRest();
    EXPECT_EQ(units(4), "b");
}

TEST_P(BoardViews, aBottleWithNothingToGiveShakesOnceAndCanBeFilledAfterwards)
{
    open({ "ab", "", "" });
    int ends = 0;
    view(2)->playClickAnimation([&] { ++ends; });
    // Of the two callbacks one may run, so ends stays 1. With no pause the first shake is over
    // before this line, and a second call would rightly count again, hence the condition.
    if (GetParam() > 0)
        view(2)->playClickAnimation([&] { ++ends; }); // It is still shaking.
    expectRest();
    EXPECT_EQ(ends, 1);

    // A shake may be started without a callback. The pour then comes while it can still be
    // running.
    view(2)->playClickAnimation(nullptr);
    pour(1, 2);
    expectRest();
    EXPECT_EQ(units(2), "b");
    // If the pour left the bottle marked as shaking, this call would be ignored and ends would
    // stay at 1.
    view(2)->playClickAnimation([&] { ++ends; });
    expectRest();
    EXPECT_EQ(ends, 2) << "the pour has cut a shake short";
}

TEST_P(BoardViews, closedBottlesOpen)
{
    open({ "ccc", "c", { "aabb", CURTAIN, 'c' }, "", { "bbaa", PLASTER }, { "", CLAY } }); // the ice stands beside the first one
    // Bottle 1 becomes "cccc", and this one finished bottle opens both 3 and 5.
    pour(2, 1);
    expectRest();
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
    EXPECT_EQ(bottle(5)->getModel()->getType(), BOTTLE);
    // Bottle 3 gives its bb to 6, bottle 5 puts its aa away into 4 and then gives the bb below
    // them. The fourth b fills bottle 6 and opens it.
    for (auto [from, to] : { std::pair(3, 6), { 5, 4 }, { 5, 6 } }) {
        pour(from, to);
        expectRest();
    }
    EXPECT_EQ(units(6), "bbbb");
    EXPECT_EQ(bottle(6)->getModel()->getType(), BOTTLE);

    setMode(PlayMode::BAGS); // any bottle counts for the paper bag, one of its colour for the ice
    // The last number is how many finished bottles are needed. One is enough here for both, and
    // the label on the ice ends at 0.
    open({ "ccc", "c", { "aabb", CURTAIN, 0, 1 }, { "bbaa", CURTAIN, 'c', 1 }, "", "" });
    pour(2, 1);
    expectRest();
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
    EXPECT_EQ(bottle(4)->getModel()->getType(), BOTTLE);
    EXPECT_EQ(scenes["KIV玩法_冰块_完整版"].variable("P-标签贴纸数值"), "0");
}

TEST_P(BoardViews, aFreedBottleIsPickedWhileItsIceStillFalls)
{
    open({ "ccc", "c", "ab", "", { "bbaa", PLASTER }, "" });
    pour(2, 1);
    // Small steps stop close to the moment the bottle is freed, where expectRest() would run past
    // it. At most 100 steps, five seconds, so a bottle that stays closed fails the test and does
    // not hang it.
    for (int i = 0; i < 100 && (bottle(5)->getModel()->getType() == PLASTER || view(5)->isUnlocking()); ++i)
        advance(0.05F);
    tap(5);
    EXPECT_TRUE(view(5)->isSelected());
    // The standing picture is a child of the view. It must be hidden while the bottle is lifted,
    // or the bottle would be seen twice.
    const auto stands = [](const auto& child) { return dynamic_cast<BottleSpineView*>(child.get()) && child->isVisible(); };
    EXPECT_EQ(std::ranges::count_if(view(5)->getChildren(), stands), 0) << "it is in the player's hand";
    tap(5);
    expectRest();
}

// A booster brings the board to rest. The shaking ice shows the bottle itself, so the resting one must stay hidden.
TEST_P(BoardViews, anUnlockGoesOnWhenTheBoardIsBroughtToRest)
{
    // For both parameters: without a pause the unlocking could end inside the call that starts it,
    // and there would be nothing to interrupt.
    scenes.pause = [] { return 0.1F; };
    open({ "ab", { "aabb", CURTAIN, 'c' }, { "bbaa", PLASTER }, "" });
    const auto visibleNodes = [&](int number) {
        int count = 0;
        screen_reader::forEachVisibleNode(view(number), [&](vestra::Node*) { ++count; });
        return count;
    };
    for (const int number : { 2, 3 }) {
        int ends = 0;
        view(number)->playUnlockAnimation([&] { ++ends; });
        ASSERT_TRUE(view(number)->isUnlocking()) << number;
        // Counted before the stop and compared after it: a resting bottle that came back would
        // raise the count, a cover that vanished would lower it.
        const int shown = visibleNodes(number);
        view(number)->stopAllActionsAndBackToIdle(true);
        EXPECT_EQ(visibleNodes(number), shown) << number;
        // An unlocking bottle stays raised, whereas expectRest() wants 0 once all is over.
        EXPECT_GT(view(number)->getLocalZOrder(), 0) << number;
        advance(3);
        // The callback is neither lost through the stop nor run twice.
        EXPECT_EQ(ends, 1) << number;
    }
    expectRest();
}

TEST_P(BoardViews, aBoardThatIsLeftDropsItsPaperBagsAndItsShakingIce)
{
    scenes.pause = [] { return 0.1F; };
    open({ "ab", { "aabb", CURTAIN, 'c' }, { "bbaa", PLASTER }, "" });
    int ends = 0;
    view(3)->playUnlockAnimation([&] { ++ends; });
    // Bringing a bottle to rest is not leaving the board: the bag survives this call and goes with
    // quitGame().
    view(2)->stopAllActionsAndBackToIdle(true);
    ASSERT_TRUE(scenes["纸袋前层_待机"].isOpen()) << "a booster leaves the bag on";
    game->quitGame();
    // Long enough for the ice to have broken, had its movement survived; then ends would be 1.
    advance(3);
    EXPECT_FALSE(scenes["纸袋前层_待机"].isOpen());
    EXPECT_FALSE(scenes["纸袋后层_待机"].isOpen());
    EXPECT_EQ(ends, 0) << "the ice has gone on to break";
}

// Packing stops whatever the bottle shows, so it must not begin while the board still waits for the ice to break.
TEST_P(BoardViews, aBottleThatLeavesItsIceFinishedIsPacked)
{
    setMode(PlayMode::BAGS);
    // Bottle 3 is already full of one colour under its cover, so it is finished by being opened,
    // without a pour of its own.
    open({ "ccc", "c", { "bbbb", CURTAIN, 'c', 1 }, "" });
    pour(2, 1);
    advance(10);
    EXPECT_EQ(host.wins, 1);
}

TEST_P(BoardViews, aBottleThatIsBeingFinishedStaysSoWhenItIsStopped)
{
    scenes.pause = [] { return 0.1F; };
    open({ "ccc", "c", "ab", "ba", "" });
    pour(2, 1);
    // Stops at the first step in which the bottle receives, within two seconds at most.
    for (int i = 0; i < 100 && !view(1)->isPouringIn(); ++i)
        advance(0.02F);
    // Bottle 1 now holds "cccc" and is being finished, and neither way of stopping may clear that
    // state.
    for (const bool settle : { true, false }) {
        view(1)->stopAllActionsAndBackToIdle(settle);
        EXPECT_TRUE(view(1)->isPouringIn()) << settle;
    }
}

// The node on which bottles fly belongs to the host: it outlives the board.
TEST_P(BoardViews, leavingInTheMiddleOfEverythingLeavesNothingBehind)
{
    // Each round leaves a fresh board 0.05 seconds later than the last, so lifts, flights and
    // pours are cut at different points.
    for (float moment = 0; moment < 0.6F; moment += 0.05F) {
        open({ "abb", "cb", "ccc", "c", "" });
        pour(1, 2);
        pour(4, 3);
        advance(moment);
        // The controller is destroyed without quitGame(). The second that follows would run any
        // callback that still pointed at the dead board.
        game = nullptr;
        advance(1);
        EXPECT_EQ(host.node->getChildrenCount(), 0U) << moment;
        // The one child left is the host's own node.
        EXPECT_EQ(scene->getChildrenCount(), 1U) << moment;
    }
}

// A lift, a way back and another lift: only the last word counts.
TEST_P(BoardViews, aBottleIsPutBackAndLiftedAgain)
{
    open({ "ab", "cb", "" });
    // Lifted, put back, lifted: an odd number of taps, each 0.05 seconds after the last, ends with
    // the bottle selected.
    for (int i = 0; i < 3; ++i) {
        tap(1);
        advance(0.05F);
    }
    advance(1);
    EXPECT_TRUE(view(1)->isSelected());
    tap(1);
    expectRest();
}

// Its liquid still swings when it has been put down, and the board is judged only after that.
TEST_P(BoardViews, aTapOnABottleThatWasJustEmptiedDoesNotHoldUpTheJudge)
{
    constexpr int shakingBottles = 3;
    setMode(PlayMode::PLAIN, true, false, shakingBottles);
    open({ "a", "aa", "a" });
    pour(1, 2);
    // Waits just until the pick manager is free, not for full rest, so that the tap meets a bottle
    // whose liquid still moves.
    while (game->getItemPickManager()->hasActions())
        advance(0.05F);
    tap(1);
    // This pour completes "aaaa" and wins, even though the emptied bottle has just been tapped.
    pour(3, 2);
    advance(3);
    EXPECT_EQ(host.wins, 1);
}

// Plays at random from a seeded generator, so the number of a failing round is enough to repeat
// its board and its taps.
class CarelessPlay : public BoardViews {
protected:
    // Gives 0 to below - 1, so below must be at least 1.
    int roll(int below) { return std::uniform_int_distribution(0, below - 1)(random); }

    // Three bottles without liquid come first, then one for each of the five colours, eight in
    // all, which is the range act() picks from. The board need not be winnable, as the test asks
    // for rest and not for a win.
    Bottles randomBoard(bool bags)
    {
        std::string liquid;
        for (char color = 'a'; color < 'f'; ++color)
            liquid += std::string(fullBottle, color);
        std::ranges::shuffle(liquid, random);
        // About one unit in six is hidden.
        for (char& unit : liquid)
            if (roll(6) == 0)
                unit = static_cast<char>(std::toupper(unit));

        Bottles bottles { "", { "", !bags && roll(2) ? CLAY : BOTTLE }, { "", bags ? AD_BOTTLE : BACKUP_BOTTLE } };
        for (size_t i = 0; i < liquid.size(); i += fullBottle)
            bottles.emplace_back(liquid.substr(i, fullBottle));
        Bottle& closed = bottles.back();
        // With bags the cover is a curtain that any finished bottle counts for, as colour 0 says;
        // otherwise it may be plaster, and the colour is a. One or two bottles are needed.
        closed.type = bags || roll(2) ? CURTAIN : PLASTER;
        closed.color = bags ? 0 : 'a';
        closed.number = 1 + roll(2);
        return bottles;
    }

    // One move: each booster has one chance in 40, and the other 37 are taps.
    void act()
    {
        const auto& input = GameInputManager::getInstance();
        BoardItemController* touched = bottle(1 + roll(8));
        switch (roll(40)) {
        case 0: use(ButtonClickEvent::UNDO); break;
        case 1: use(ButtonClickEvent::ADD_BOTTLE); break;
        case 2:
            use(ButtonClickEvent::SWAP);
            // The booster may be refused, and then no swap waits for a bottle.
            if (input.isInState(GameInputType::SWAP))
                game->getSwapManager()->onClick(touched);
            break;
        default:
            // A player can touch only what is shown, and a backup bottle has no view before it is
            // added.
            if (input.canInput() && touched->getView() && touched->getView()->isVisible())
                game->getItemPickManager()->onItemClick(touched);
        }
    }

    std::mt19937 random;
};

INSTANTIATE_TEST_SUITE_P(Scenes, CarelessPlay, testing::Values(0.F, 0.1F));

// Taps and boosters at any moment of the movements, which take their time.
TEST_P(CarelessPlay, comesToRest)
{
    constexpr int uiVersions[] = { 0, 3, 8 }; // which differ in how bottles move
    // Every answer takes its own time, from 0 to 0.7 seconds, so scenes finish in changing order.
    // With parameter 0 all of them still answer at once.
    scenes.pause = [this] { return GetParam() * static_cast<float>(roll(8)); };
    for (uint32_t round = 0; round < 16 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        // Both generators are seeded, the test's own and the one the program draws from.
        random.seed(round);
        os::seedRandom(round);
        const bool bags = round % 2;
        // Mode, third flag and version change at different rates to mix them: round 2 is plain
        // with the flag and version 8, round 5 has bags, no flag and version 8 again.
        setMode(bags ? PlayMode::BAGS : PlayMode::PLAIN, true, round % 4 == 2, uiVersions[round % 3]);
        host = FakeHost();
        scene->addChild(host.node, 5);
        open(randomBoard(bags));
        for (int step = 0; step < 6 && !host.wins && !host.losses && !HasFailure(); ++step) {
            for (int i = 0; i < 30; ++i) {
                act();
                // May be 0, so two moves can fall on the same moment.
                advance(static_cast<float>(roll(4)) * 0.05F);
            }
            advance(3);
            // A bottle may still be in the player's hand, which expectRest() would report.
            game->getItemPickManager()->cancelPick();
            expectRest();
            EXPECT_FALSE(game->getItemPickManager()->hasOpenActions());
            // Input is open exactly as long as the game is neither won nor lost.
            EXPECT_EQ(GameInputManager::getInstance().canInput(), !host.wins && !host.losses);
        }
    }
}

TEST_P(BoardViews, aBottleTellsOfItsOwnButtonAndCanShowItsIds)
{
    GameConfigLoader::getInstance().debugLabels = GameConfigLoader::bottleId | GameConfigLoader::groupId;
    open({ "ab" });
    int clicks = 0;
    view(1)->setClickCallback([&] { ++clicks; });
    // The tap is reported by the bottle's scene and must reach the callback set on the view.
    scenes["水瓶类型A_待机"].tell("水瓶被点击了");
    EXPECT_EQ(clicks, 1);
    const auto isIds = [](vestra::Node* child) {
        const auto* label = dynamic_cast<vestra::Label*>(child);
        // Bottle 1 in group 0, as both label flags are set.
        return label && label->getString() == "1,0";
    };
    EXPECT_TRUE(std::ranges::any_of(view(1)->getChildren(), isIds));
}

TEST_P(BoardViews, onlyABagsFrontPlacesTheBottleAndItsCoverStaysHidden)
{
    setMode(PlayMode::BAGS);
    open({ "aabb", "bbcc", "ccaa", "" });
    IPackageBagView* bag = game->getPackageBagAreaController()->getControllers().back()->getView();
    const vestra::Vec2 above = bag->getUpNodeWorldPos();
    vestra::Node* elsewhere = vestra::Node::create();
    // A place far enough off to show if the bag took it over. The back scene binds it under the
    // name that counts for the front.
    elsewhere->setPosition(77, 99);
    scene->addChild(elsewhere);
    scenes["KIV玩法_手提袋_通用手提袋_后"].tell("绑定节点", "水瓶上方位置", elsewhere);
    EXPECT_EQ(bag->getUpNodeWorldPos(), above);

    FakeScene& cover = scenes["KIV玩法_手提袋_广告手提袋"];
    cover.tell("广告袋_退出播放完了");
    // The cover's scene stays open after its exit and is merely hidden. Its root node is asked for
    // below, hence the assert.
    ASSERT_TRUE(cover.isOpen());
    EXPECT_FALSE(cover.getRootNode()->isVisible());
}

}
}
