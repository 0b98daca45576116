/*
 * Plays the debug overlay the way a user would: a test launches it on a touch stage, registers
 * buttons, inputs or logs under a group name, runs a frame, then finds visible nodes by their
 * title and taps them. The overlay keeps its settings in the user defaults, so they are cleared
 * before each test, and a second launch within a test stands for the next start of the program.
 * The log, the node inspector and the cursor trail are checked through the same stage, partly by
 * calling their helpers directly.
 */
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/widget/control_button.h"
#include "platform/engine/widget/edit_box.h"
#include "src/debug/lib_debug.h"
#include "src/debug/overlay/compo_draw.h"
#include "src/debug/visual_log.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/touch_stage.h"

namespace zaroz {
namespace {

using namespace vestra;

struct Overlay : TouchStage {
    Overlay()
    {
        // Values left by an earlier test would change the titles and places the tests look for.
        // The last key ends in the position of the input used below, { 10.7, 20.2 } cut to 10_20.
        for (const char* key :
            { "2021_11_02_20_14_LibDebugData_NodeVisible", "2022_03_11_15_27_LibDebug_DragMove_mainSwitch__X__",
                "2022_03_11_15_27_LibDebug_DragMove_mainSwitch__Y__", "2024_12_19_14_33_LibDebug_CompoDebugInput_10_20" })
            UserDefaults::getInstance()->deleteValueForKey(key);
        screen->setContentSize({ width, height });
        scene->addChild(screen);
    }

    void launch()
    {
        // The new instance is built before the assignment destroys the old one, so on a relaunch
        // both exist for a moment.
        debug = std::make_unique<LibDebug>();
        debug->setEnable(true);
        frame(0);
    }
    template <typename T = Node> T* find(const std::function<bool(T*)>& fits) const
    {
        T* found = nullptr;
        scene->enumerateChildren("//.*", [&](Node* node) {
            auto* typed = dynamic_cast<T*>(node);
            // Each visited node overwrites the result, so the walk has to stop at the first fit;
            // going on would let a later node that does not fit turn it back to null.
            found = typed && node->isVisible() && node->hasVisibleParents() && fits(typed) ? typed : nullptr;
            return found != nullptr;
        });
        return found;
    }
    ControlButton* button(const std::string& title) const
    {
        return find<ControlButton>([&](ControlButton* candidate) { return candidate->getCurrentTitle() == title; });
    }
    bool shows(const std::string& text) const
    {
        // Unlike button(), which wants the whole title, a part of the label's text is enough here.
        return find<Label>([&](Label* label) { return label->getString().find(text) != std::string::npos; });
    }
    static Vec2 middleOf(const Node* node)
    {
        return node->convertToWorldSpace({ node->getContentSize().width / 2, node->getContentSize().height / 2 });
    }
    void press(const std::string& title)
    {
        // A failed assertion leaves only this helper, not the test that called it, so the title is
        // printed to tell which press went wrong.
        ASSERT_TRUE(button(title)) << title;
        tap(middleOf(button(title)));
        frame(0.4f);
    }
    void key(KeyCode code, bool down) { director->getEventDispatcher()->dispatchKey(code, down); }

    RefPtr<Node> screen = Node::create();
    // Built before the constructor's body deletes the stored keys; launch() puts one in its place
    // that starts after that. Tests that never launch work with this one.
    std::unique_ptr<LibDebug> debug = std::make_unique<LibDebug>();
};

TEST_F(Overlay, whileOffItShowsStoresAndDeletesNothing)
{
    TemporaryFolder folder;
    debug->setEnable(false);
    screen->addChild(Node::create());
    debug->addDebugNodes("A", { screen->getChildren().front() });
    EXPECT_FALSE(debug->addClickButton(
        "A", screen, {}, {}, [] {}, "win"));
    EXPECT_FALSE(debug->addDebugInput("A", screen, {}, {}, "1"));
    EXPECT_FALSE(debug->visualLog("text"));
    debug->clearAppData();
    frame(0);
    // The scene still holds the screen, which makes 1 by itself, so the screen must be empty: the
    // node handed to addDebugNodes is no longer on it.
    EXPECT_EQ(screen->getChildrenCount() + scene->getChildrenCount(), 1u);
    EXPECT_TRUE(FileUtils::getInstance()->isFolderExist(FileUtils::getInstance()->getWritablePath()));
}

TEST_F(Overlay, oneGroupShowsAtATimeAndOnlyWhileItHasNodesOnStage)
{
    launch();
    int wins = 0;
    debug->addClickButton(
        "A", screen, { 0, 10 }, { 0, 0 }, [&] { ++wins; }, "win");
    ControlButton* other = debug->addPressButton("B", screen, { 100, 10 }, { 1, 0 }, {}, "more");
    frame(0);
    // The group's button stays away until the main switch 显示 is turned on, although the group
    // already has a node.
    EXPECT_FALSE(button("A:关"));
    press("显示:关");
    press("日志:关");
    press("A:关");
    press("win");
    EXPECT_EQ(wins, 1);
    press("B:关");
    // Opening B has closed A, whose title is back at 关 (off) and whose button is hidden. The log
    // switch is no group and stays at 开 (on).
    EXPECT_TRUE(button("more") && button("A:关") && button("日志:开") && !button("win"));
    // This was the only node of B, so the next frame has to take away the group's button too.
    other->removeFromParent();
    frame(0);
    EXPECT_FALSE(button("B:开"));
}

TEST_F(Overlay, theMainSwitchKeepsItsStateAndPlaceAcrossLaunches)
{
    launch();
    press("显示:关");
    drag(middleOf(button("显示:开")), { -5, 3000 }, 1);
    touch(Phase::Cancelled, { -5, 3000 });
    launch();
    ASSERT_TRUE(button("显示:开") && button("日志:开"));
    // The finger ended outside the stage at { -5, 3000 }; the stored place is the nearest allowed
    // one, with x raised to 0 and y lowered to height - 10.
    EXPECT_EQ(button("显示:开")->getPosition(), Vec2(0, height - 10));
}

TEST_F(Overlay, aDragButtonRepeatsAboveAndBelowAndTellsOfTheRelease)
{
    launch();
    int value = 0, releases = 0;
    debug->addDragButton(
        "A", screen, { 50, 20 }, { 0.5f, 0.5f }, [&] { ++value; }, [&] { --value; }, [&] { ++releases; },
        [&](ControlButton*) { return "x" + std::to_string(value); });
    frame(0);
    press("显示:关");
    press("A:关");
    press("x0"); // the button listens for drags from its first touch on
    // Taken once, because the title follows the value: as soon as the drag has counted, no button
    // is called "x0" any more.
    const Vec2 start = middleOf(button("x0"));
    drag(start, start + Vec2(0, 100));
    advance(0.5f);
    EXPECT_GE(value, 5);
    touch(Phase::Moved, start - Vec2(0, 100));
    // Held below for twice as long as above, so the steps down outweigh those up and the value
    // passes zero.
    advance(1);
    letGo(start - Vec2(0, 100));
    frame(0);
    EXPECT_LT(value, 0);
    // Only the end of the drag counts; the finger lifted in the earlier press has told nobody.
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(button("x" + std::to_string(value)));
}

TEST_F(Overlay, anInputKeepsItsTextOnlyOnceReturnIsPressed)
{
    launch();
    std::string heard;
    EditBox* box = debug->addDebugInput("A", screen, { 10.7f, 20.2f }, {}, "1", {}, [&](EditBox*, auto& text) { heard = text; });
    frame(0);
    press("显示:关");
    press("A:关");
    tap(middleOf(box));
    ASSERT_TRUE(box->isEditing());
    TextInputReceiver& keyboard = *box;
    keyboard.insertText("2");
    EXPECT_EQ(heard, "12");
    // Another group and another place, but the whole parts are again 10 and 20, so both inputs
    // share one stored text. Nothing is stored yet although the callback has already heard "12",
    // hence the default "1".
    EXPECT_EQ(debug->addDebugInput("B", screen, { 10.2f, 20.9f }, {}, "1")->getText(), "1");
    keyboard.returnPressed();
    EXPECT_EQ(debug->addDebugInput("B", screen, { 10.2f, 20.9f }, {}, "1")->getText(), "12");
}

TEST_F(Overlay, textsOfOneFrameShareAWindowThatItsButtonCloses)
{
    launch();
    debug->visualLog("never shown");
    press("显示:关");
    press("日志:关");
    debug->visualLog("first");
    debug->visualLog("ads", "show", { { "b", "2" }, { "a", "1" }, { "c", "3" } });
    frame(0);
    // Two texts of one frame are parted by an empty line. The parameters come out ordered by key,
    // not as given: b, a, c becomes a, b, c.
    EXPECT_TRUE(shows("first\n\n平台:ads\n事件:show\n参数:a:1,b:2,c:3,\n"));
    EXPECT_FALSE(shows("never"));
    press("点击关闭");
    debug->skipScene();
    debug->visualLog("waits");
    frame(0);
    EXPECT_FALSE(shows("first") || shows("waits"));
}

TEST_F(Overlay, theLogIsWrappedCountedAndWrittenUnderAFreeNumber)
{
    TemporaryFolder folder;
    // Takes number 1, so the log has to move on to VisualLog2 and leave this file alone.
    TemporaryFolder::write(folder.packaged() + "VisualLog1.txt", "earlier");
    launch();
    debug->setLogPath(folder.packaged());
    for (const char* text : { "level 12", "level 7", "level 7" })
        debug->visualLog(text);
    const auto file = [&](const char* name) { return FileUtils::getInstance()->getStringFromFile(folder.packaged() + name); };
    // The newest text stands on top and the numbers count from there, so "level 12", logged first,
    // ends up as [3].
    EXPECT_EQ(file("VisualLog2.txt"), "[1]\nlevel 7\n\n[2]\nlevel 7\n\n[3]\nlevel 12\n\n");
    EXPECT_EQ(file("VisualLog2Report.txt"), "1\tlevel 12\t\n2\tlevel 7\t\n");
    // The second report puts %d for numbers before counting, which joins one "level 12" and two
    // "level 7" into 3.
    EXPECT_EQ(file("VisualLog2Report2.txt"), "3\tlevel %d\t\n");
    debug->logFilesInAndroidWrite("");
    EXPECT_THAT(debug->getLogReport(LibDebug::FullLog), testing::StartsWith("[1]\n\nVisualLog1.txt\nVisualLog2.txt\n"));

    std::string row;
    for (int i = 0; i < 50; ++i)
        row += "瓶";
    // A row of 50 such characters, 150 bytes in UTF-8, is full: "ab" moves to a new row, and a
    // line break right after a full row leaves an empty one. The lone \xe7 is the first byte of a
    // cut character and must pass through unchanged.
    EXPECT_EQ(libdebug::VisualLog().add(row + "ab\n" + row + "\n\xe7"), row + "\nab\n" + row + "\n\n\xe7\n");
    EXPECT_EQ(libdebug::shortTextureSummary("\"assets/ui/b.png\" rc=1 id=2 4 x 4 @ 32 bpp => 1 KB\n\n\"a\" rc=1 => 2 KB\n"),
        "\"a\"  2 KB\n\"b.png\"  1 KB\n");
}

TEST_F(Overlay, theInspectorStepsOutwardsMovesItsPickAndLeavesNoTrace)
{
    launch();
    const RefPtr<Node> hidden = Node::create();
    hidden->setContentSize({ 50, 50 });
    hidden->setVisible(false);
    screen->addChild(hidden);
    key(KeyCode::LeftAlt, true);
    tap({ 20, 20 });
    // Picking with Alt finds even an invisible node and shows it for as long as it is picked.
    EXPECT_TRUE(hidden->isVisible() && shows("vestra::Node"));
    key(KeyCode::D, true);
    key(KeyCode::RightArrow, true);
    // The held arrow moves the pick by one unit a frame, hence x = 5 below.
    for (int i = 0; i < 5; ++i)
        frame(0);
    key(KeyCode::RightArrow, false);
    key(KeyCode::D, false);
    EXPECT_EQ(hidden->getPosition(), Vec2(5, 0));

    // Shift steps from the pick to its parent: the child is hidden again as it was, and the drawn
    // mark now sits in the screen.
    key(KeyCode::LeftShift, true);
    key(KeyCode::LeftShift, false);
    EXPECT_FALSE(hidden->isVisible());
    EXPECT_TRUE(screen->getChildByName("LibDebug_key_DrawNode"));
    key(KeyCode::LeftAlt, false);
    // The one child left is the hidden node itself; the mark went away with the Alt key.
    EXPECT_EQ(screen->getChildrenCount() + hidden->getChildrenCount(), 1u);
}

TEST_F(Overlay, theCursorLeavesATrailThatIsMeasured)
{
    launch();
    debug->setCursorEnable(true);
    touch(Phase::Began, { 0, 0 });
    touch(Phase::Moved, { 3, 4 });
    touch(Phase::Moved, { 3, 10 });
    EXPECT_TRUE(shows("3.0,10.0"));
    letGo({ 3, 10 });
    auto* trail = libdebug::CompoDraw::GetFrom(scene);
    ASSERT_TRUE(trail);
    // The steps are 5 long, from (0,0) to (3,4), and then 6, to (3,10). The last one counts, and
    // the change of 6 - 5 gives the 1 below. Letting go at the same point adds no step of length
    // 0.
    EXPECT_EQ(trail->getDeltaPixel(), 6);
    EXPECT_EQ(trail->getDrawInfoByEnd().deltaAccelerate, 1);
    EXPECT_EQ(trail->getIntensityByIndex(0, 3), std::numeric_limits<float>::max());
}

TEST_F(Overlay, aJerkAtTheEndOfADragIsAMissSlideOnlyAboveTenTimesTheSpeed)
{
    for (const auto& [jerk, missSlides] : { std::pair(30.f, 0), std::pair(33.f, 1) }) {
        auto* trail = libdebug::CompoDraw::GetOrCreateFrom(screen);
        // The second round gets the same trail back from the screen, so the points of the first
        // must go.
        trail->clear();
        for (const float x : { 0.f, 1.f, 2.f, 3.f, 3 + jerk }) {
            trail->addMovePoint({ x, 0 });
            trail->setEndDrawInfoForTovan({ x, 7 }, { x, 0 });
        }
        std::vector<Vec2> heard;
        trail->judgeMissSlideForTovan([&](Vec2 at) { heard.push_back(at); });
        // The reported place is where the jerk began, x = 3, with the y of 7 from the first point
        // given to setEndDrawInfoForTovan, not the 0 of the moves. With a count of 0 the expected
        // list is empty.
        EXPECT_EQ(heard, std::vector<Vec2>(missSlides, { 3, 7 }));
    }
}

}
}
