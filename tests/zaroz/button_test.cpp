/*
 * Drives buttons with simulated touches and timed frames, and checks what their click, press, drag
 * and shield handlers report. A test adds a button, attaches a handler through CompoButton,
 * touches the shared middle point and lets time pass before it looks at the result. Order and
 * timing are part of what is tested, since a longer or shorter wait changes the counts. The
 * handlers write to locals captured by reference, which the expectations then read.
 */
#include "src/zaroz/button/compo_button.h"

#include "platform/skeleton/spine4.h"
#include "tests/support/log_lines.h"
#include "tests/support/package.h"
#include "tests/support/touch_stage.h"

#include <limits>

using namespace zaroz;
using testing::Each;
using testing::ElementsAre;

namespace {

class KitButtonTest : public TouchStage {
protected:
    // 100 x 40, its middle at (200, 300).
    ControlButton* addButton()
    {
        ControlButton* button = ControlButton::create();
        // With the anchor in the centre, the button covers x 150 to 250 and y 280 to 320, so the
        // points (10, 10), (200, 350) and (200, 250) used below lie outside it.
        button->setAnchorPoint({ 0.5f, 0.5f });
        button->setPreferredSize({ 100, 40 });
        button->setPosition(200, 300);
        scene->addChild(button);
        return button;
    }
    // Runs frames of 10 ms. Half a frame is taken off the limit so that rounding in the float sum
    // cannot add one: pass(0.2f) compares with 0.195 and runs 20 frames.
    void pass(float seconds)
    {
        for (float passed = 0; passed < seconds - 0.005f; passed += 0.01f)
            frame(0.01f);
    }
    const Vec2 middle { 200, 300 };
};

TEST_F(KitButtonTest, clicksAtMostOnceInAWhile)
{
    int clicks = 0;
    CompoButton::GetOrCreateFrom(addButton())->setEasyClick([&] { ++clicks; });
    tap(middle);
    pass(0.2f);
    tap(middle);
    EXPECT_EQ(clicks, 1);
    // The third tap comes 0.35 s after the counted one but just 0.15 s after the swallowed one, so
    // a swallowed tap must not start the wait again.
    pass(0.15f);
    tap(middle);
    EXPECT_EQ(clicks, 2);
}

TEST_F(KitButtonTest, anAnimatedClickLastsAsLongAsItsAnimation)
{
    const ContentPackage package;
    auto* heart = spine4::SkeletonAnimation::createWithBinaryFile("异形瓶_心.skel", "异形瓶_心.atlas");
    scene->addChild(heart);
    const std::string down = "程序调整_水位上涨", click = "完成反馈", release = "程序调整_水位回退";
    const float seconds = CompoButton::getAniTime(heart, click);
    // The tap at seconds - 0.05 must come later than 0.35 s, at which the test above already lets
    // a plain click through. Otherwise it would not show that the animation's length does the
    // blocking.
    ASSERT_GT(seconds, 0.4f);
    const auto playing = [&] { return heart->getCurrent(0)->getName(); };
    int clicks = 0;
    CompoButton::GetOrCreateFrom(addButton())->setClick([&](Ref* sender, int event) {
        CompoButton::click(
            sender, event, [&] { ++clicks; }, heart, down, click, "", release);
    });

    touch(Phase::Began, middle);
    EXPECT_EQ(playing(), down);
    // Sliding off the button plays the release animation at once and gives up the click, so
    // lifting the finger there counts nothing.
    touch(Phase::Moved, { 10, 10 });
    EXPECT_EQ(playing(), release);
    letGo({ 10, 10 });
    EXPECT_EQ(clicks, 0);

    tap(middle);
    EXPECT_EQ(playing(), click);
    pass(seconds - 0.05f);
    tap(middle);
    EXPECT_EQ(clicks, 1);
    pass(0.1f);
    tap(middle);
    EXPECT_EQ(clicks, 2);
}

TEST_F(KitButtonTest, pressedLong)
{
    std::vector<bool> reports;
    CompoButton::GetOrCreateFrom(addButton())->setClick([&](Ref* sender, int event) {
        CompoButton::press(
            sender, event, [&](bool held) { reports.push_back(held); }, 0.08f, 0.5f);
    });
    touch(Phase::Began, middle);
    // Shorter than the 0.5 s passed to press, so the touch yields a single false.
    pass(0.3f);
    letGo(middle);
    pass(0.5f);
    EXPECT_THAT(reports, ElementsAre(false));
    reports.clear();
    touch(Phase::Began, middle);
    pass(1);
    letGo(middle);
    pass(0.5f);
    EXPECT_THAT(reports, Each(true));
    // One second held less the first 0.5 s leaves 0.5 s, and 0.5 / 0.08 is 6.25. The margin of one
    // allows for frame rounding.
    EXPECT_NEAR(reports.size(), 6, 1);
}

TEST_F(KitButtonTest, draggedAboveAndBelow)
{
    std::string reports;
    // Makes a callback that appends the name for true and "-" plus the name for false. The name is
    // copied, as the parameter is gone by the time the callback runs.
    const auto report
        = [&](const char* name) { return [&reports, name](bool out) { reports += out ? name : std::string("-") + name; }; };
    const auto addDragButton = [&] {
        ControlButton* button = addButton();
        CompoButton::GetOrCreateFrom(button)->setClick(
            [=](Ref* sender, int event) { CompoButton::drag(sender, event, report("上"), report("下"), 0.1f); });
        return button;
    };
    ControlButton* button = addDragButton();
    tap(middle);
    EXPECT_EQ(reports, "") << "the first touch only prepares the button";
    tap(middle);
    EXPECT_EQ(reports, "-上-下");

    reports.clear();
    drag(middle, { 200, 350 });
    // At 0.1 s between reports, the 0.35 s from here to the next check hold three.
    pass(0.25f);
    touch(Phase::Moved, middle);
    pass(0.1f);
    EXPECT_EQ(reports, "上上上") << "goes on above the button";
    touch(Phase::Moved, { 200, 250 });
    pass(0.15f);
    letGo({ 200, 250 });
    pass(0.3f);
    EXPECT_EQ(reports, "上上上下-上");

    // A new button is a new one, wherever it lies in memory.
    button->removeFromParent();
    frame(0);
    reports.clear();
    addDragButton();
    // The first tap has to prepare the new button again. State left over from the old one would
    // make this tap report too, and the text would come twice.
    tap(middle);
    tap(middle);
    EXPECT_EQ(reports, "-上-下");
}

TEST_F(KitButtonTest, titledButtonsGrowWithTheirTitle)
{
    std::string title = "按";
    int calls = 0;
    ControlButton* button = CompoButton::addPressButton(
        scene, { 50, 50 }, { 0.5f, 0.5f }, [&] { ++calls; }, [&](auto*) { return title; });
    pass(0.05f);
    const float width = button->getContentSize().width;
    title = "按住不放";
    pass(0.05f);
    EXPECT_GT(button->getContentSize().width, width * 2);
    EXPECT_EQ(button->getPosition(), middle);
    tap(middle);
    EXPECT_EQ(calls, 1);
    draw();
    // Two pixels inside the left edge, to hit the background and not the title.
    EXPECT_EQ(pixel(200 - static_cast<int>(button->getContentSize().width / 2) + 2, 300), (vestra::Color3B { 220, 60, 50 }));
}

TEST_F(KitButtonTest, shieldsStopTouchesAndShieldButtonsMayLetThemThrough)
{
    int clicks = 0;
    CompoButton::GetOrCreateFrom(addButton())->setEasyClick([&] { ++clicks; });
    Node* popup = vestra::Layer::create();
    scene->addChild(popup);
    CompoButton* component = CompoButton::GetOrCreateFrom(popup);
    component->addShield(std::numeric_limits<int>::min(), "甲");
    // The same number again renames the one shield instead of adding a second, and removeShield
    // finds it by that number.
    component->addShield(std::numeric_limits<int>::min(), "乙");
    EXPECT_EQ(popup->getChildrenCount(), 1u);
    EXPECT_EQ(popup->getChildren().front()->getContentSize(), (vestra::Size { 1200, 1800 }));
    const LogLines log;
    tap(middle);
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(log.has("bl/cbas_乙"));
    component->removeShield(std::numeric_limits<int>::min());

    int events = 0;
    component->addCustomShieldButton(false, 0, [&](Ref*, int) { ++events; });
    tap(middle);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(events, 2);
}

}
