/*
 * Sends touches to buttons, menus, check boxes, sliders and edit boxes in a scene and checks what
 * their listeners hear. Each fixture collects the notifications in a list, so a test compares both
 * their kinds and their order. Some tests call the touch or keyboard methods of a widget directly,
 * to reach cases that a finger alone would not produce.
 */
#include "platform/engine/widget/button.h"
#include "platform/engine/widget/control_button.h"
#include "platform/engine/widget/edit_box.h"
#include "platform/engine/widget/menu.h"
#include "platform/engine/widget/scroll_view.h"

#include "tests/support/touch_stage.h"

using namespace vestra;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ControlTest : public TouchStage {
protected:
    // The button covers 50 to 150 across and 75 to 125 upwards, which decides whether the touches
    // below are inside it. The mask 511 has the lowest nine bits set, so events from 1 to 256 are
    // recorded.
    ControlButton* makeButton()
    {
        auto* button = ControlButton::create();
        button->setPreferredSize({ 100, 50 });
        button->setPosition(100, 100);
        button->addTarget(
            nullptr, [this](Ref*, int event) { events.push_back(event); }, 511);
        scene->addChild(button);
        return button;
    }
    // Empties the list as well, so that the next check sees just what came after this one.
    std::vector<int> takeEvents() { return std::exchange(events, {}); }

    std::vector<int> events;
};

TEST_F(ControlTest, pressFollowsTheFinger)
{
    ControlButton* button = makeButton();
    touch(Phase::Began, { 60, 80 });
    touch(Phase::Moved, { 70, 80 });
    touch(Phase::Moved, { 200, 80 });
    touch(Phase::Moved, { 210, 80 });
    EXPECT_FALSE(button->isHighlighted());
    touch(Phase::Moved, { 70, 80 });
    touch(Phase::Ended, { 70, 80 });
    // One event for each touch call: 1 for the press, 2 for a move inside, 16 on leaving, 4 for a
    // move outside, 8 on coming back and 32 for a release inside.
    EXPECT_THAT(takeEvents(), ElementsAre(1, 2, 16, 4, 8, 32));
    touch(Phase::Began, { 60, 80 });
    touch(Phase::Ended, { 200, 80 });
    // No move came before this release, so the button has to judge the position of the release
    // itself, and 64 reports it as outside.
    EXPECT_THAT(takeEvents(), ElementsAre(1, 64));
}

TEST_F(ControlTest, thePartThatAListHasScrolledOutOfViewTakesNoTouch)
{
    // Holds the button while it has no parent, between leaving the scene and joining the list.
    const RefPtr<ControlButton> button = makeButton();
    ScrollView* list = ScrollView::create({ 100, 200 });
    scene->addChild(list);
    button->removeFromParent();
    list->addChild(button);
    // The list shows 0 to 100 across and the button reaches from 50 to 150. So 120 is on the
    // button but out of view, while 80 is on the part that shows.
    tap({ 120, 100 });
    EXPECT_THAT(takeEvents(), IsEmpty());
    tap({ 80, 100 });
    EXPECT_THAT(takeEvents(), ElementsAre(1, 32));
}

TEST_F(ControlTest, growsWhilePressed)
{
    ControlButton* button = makeButton();
    touch(Phase::Began, { 100, 100 });
    advance(0.05f);
    EXPECT_FLOAT_EQ(button->getScale(), 1.1f);
    // A cancel has to work without a touch or an event, and must bring the scale back just as a
    // release would.
    button->onTouchCancelled(nullptr, nullptr);
    advance(0.05f);
    EXPECT_FLOAT_EQ(button->getScale(), 1);
}

TEST_F(ControlTest, disabledAndHiddenOnesLetTheTouchThrough)
{
    makeButton();
    // Lies exactly over the first button and was added later, so it is the first to be offered a
    // touch.
    auto* upper = makeButton();
    upper->setEnabled(false);
    // A cancel must not put a disabled button back into its normal state. What it may have
    // recorded is thrown away before the tap.
    upper->onTouchCancelled(nullptr, nullptr);
    EXPECT_EQ(upper->getState(), Control::Disabled);
    takeEvents();
    tap({ 100, 100 });
    EXPECT_THAT(takeEvents(), ElementsAre(1, 32));
    upper->setEnabled(true);
    upper->setControlSwallowTouches(false);
    tap({ 100, 100 });
    // The upper button no longer keeps the touch to itself, so both report the press and then both
    // report the release.
    EXPECT_THAT(takeEvents(), ElementsAre(1, 1, 32, 32));
    // Hiding the parent is enough, although both buttons are still visible and enabled themselves.
    scene->setVisible(false);
    tap({ 100, 100 });
    EXPECT_THAT(takeEvents(), IsEmpty());
}

TEST_F(ControlTest, handlersMayRemoveTheButtonAndOutliveNoTarget)
{
    ControlButton* button = makeButton();
    auto target = makeRef<Ref>();
    button->addTarget(
        target, [&](Ref*, int) { events.push_back(-1); }, Control::TouchDown);
    touch(Phase::Began, { 100, 100 });
    EXPECT_THAT(takeEvents(), ElementsAre(1, -1));
    touch(Phase::Ended, { 100, 100 });
    takeEvents();
    // Drops the last reference to the target. Its handler must then stay silent, so no -1 appears
    // in the next press.
    target = nullptr;
    // Removes the button while its handlers are still being called. The one added after it has to
    // run all the same, hence the -2.
    button->addTarget(
        nullptr, [&](Ref*, int) { button->removeFromParent(); }, Control::TouchDown);
    button->addTarget(
        nullptr, [&](Ref*, int) { events.push_back(-2); }, Control::TouchDown);
    touch(Phase::Began, { 100, 100 });
    EXPECT_THAT(takeEvents(), ElementsAre(1, -2));
    // From here on the button may be destroyed, so the pointer is not used again. The release must
    // find nobody to report to.
    frame(0);
    touch(Phase::Ended, { 100, 100 });
    EXPECT_THAT(takeEvents(), IsEmpty());
}

TEST_F(ControlTest, titleOfAStateFallsBackToTheNormalOne)
{
    ControlButton* button = makeButton();
    button->setTitleForState("Play", Control::Normal);
    button->setTitleForState("Wait", Control::Disabled);
    EXPECT_EQ(button->getTitleLabel()->getString(), "Play");
    button->setHighlighted(true);
    // There is no title for the highlighted state, so the normal one is used, whereas the disabled
    // state has its own.
    EXPECT_EQ(button->getCurrentTitle(), "Play");
    button->setEnabled(false);
    EXPECT_EQ(button->getTitleLabel()->getString(), "Wait");
}

TEST_F(ControlTest, menuItemIsActivatedByAReleaseOnIt)
{
    auto* menu = Menu::create();
    // A menu without any area must still pass touches on to its items.
    menu->setContentSize({});
    auto* item = MenuItemImage::create();
    item->setContentSize({ 40, 40 });
    item->setPosition(100, 100);
    int activated = 0;
    // Adds 1 only if the sender is the item itself, so a wrong sender would leave the count too
    // low.
    item->setCallback([&](Ref* sender) { activated += sender == item; });
    menu->addChild(item);
    scene->addChild(menu);
    touch(Phase::Began, { 100, 100 });
    EXPECT_TRUE(item->isSelected());
    touch(Phase::Moved, { 200, 100 });
    EXPECT_FALSE(item->isSelected());
    touch(Phase::Ended, { 200, 100 });
    EXPECT_EQ(activated, 0);
    // The item is 40 wide around 100, so 110 is still on it, though off its centre.
    tap({ 110, 110 });
    EXPECT_EQ(activated, 1);
    item->setEnabled(false);
    tap({ 110, 110 });
    EXPECT_EQ(activated, 1);
}

TEST_F(ControlTest, checkBoxAndSliderTellOfTouchesOnly)
{
    auto* box = CheckBox::create();
    // Otherwise the size would follow the images, and none are loaded here.
    box->ignoreContentAdaptWithSize(false);
    box->setContentSize({ 20, 20 });
    box->addEventListener([this](Ref*, int change) { events.push_back(change); });
    scene->addChild(box);
    // Set by code, so the listener hears nothing. The first tap then clears the box and reports 1,
    // and the second selects it again and reports 0.
    box->setSelected(true);
    tap({ 5, 5 });
    EXPECT_FALSE(box->isSelected());
    tap({ 5, 5 });
    EXPECT_THAT(takeEvents(), ElementsAre(1, 0));

    auto* slider = Slider::create();
    slider->ignoreContentAdaptWithSize(false);
    slider->setContentSize({ 100, 20 });
    slider->setAnchorPoint({});
    slider->setPosition(100, 100);
    slider->addEventListener([&](Ref*, int) { events.push_back(slider->getPercent()); });
    scene->addChild(slider);
    slider->setPercent(50);
    touch(Phase::Began, { 130, 110 });
    touch(Phase::Moved, { 130, 112 });
    touch(Phase::Moved, { 500, 110 });
    touch(Phase::Ended, { 500, 110 });
    // The slider runs from 100 to 200, so 130 means 30 percent. The move to the same x changes
    // nothing and is not reported, and 500 is held at 100. Setting 50 by code is silent too.
    EXPECT_THAT(takeEvents(), ElementsAre(30, 100));
}

// --- Edit box ---------------------------------------------------------------------------------------------------------

class EditBoxTest : public TouchStage, public EditBoxDelegate {
protected:
    EditBoxTest()
    {
        box = EditBox::create({ 100, 30 }, nullptr);
        box->setAnchorPoint({});
        box->setDelegate(this);
        scene->addChild(box);
    }
    void editBoxEditingDidBegin(EditBox*) override { notes.push_back("begin"); }
    void editBoxEditingDidEnd(EditBox*) override { notes.push_back("end"); }
    void editBoxTextChanged(EditBox* changed, const std::string& text) override
    {
        notes.push_back(text);
        // Changes the text from inside the notification about it. This must neither notify again
        // nor be overwritten when the call returns.
        if (text == "no")
            changed->setText("");
    }
    void editBoxReturn(EditBox*) override { notes.push_back("return"); }
    void editBoxEditingDidEndWithAction(EditBox*, EndAction action) override
    {
        notes.push_back("action " + std::to_string(action));
    }

    // Gives the tests the interface through which typed text reaches the box.
    TextInputReceiver& keyboard() { return *box; }

    EditBox* box;
    std::vector<std::string> notes;
};

TEST_F(EditBoxTest, typingAndReturn)
{
    tap({ 50, 15 });
    EXPECT_TRUE(box->isEditing());
    keyboard().insertText("é");
    keyboard().insertText("ab");
    keyboard().deleteBackward();
    keyboard().returnPressed();
    // Each change is reported with the whole text, not with the character typed. Return ends the
    // editing first, with action 1, and is reported itself last.
    EXPECT_THAT(notes, ElementsAre("begin", "é", "éab", "éa", "end", "action 1", "return"));
    EXPECT_EQ(box->getText(), "éa");
}

TEST_F(EditBoxTest, limitOwnChangesAndTouchElsewhere)
{
    box->setMaxLength(3);
    box->openKeyboard();
    keyboard().insertText("öäüß");
    // The limit counts characters, not bytes: the three that are kept take six bytes in UTF-8.
    EXPECT_EQ(box->getText(), "öäü");
    // Not among the notes below, because changes made by code are not reported. The "o" then
    // completes "no", which the delegate clears.
    box->setText("n");
    keyboard().insertText("o");
    EXPECT_EQ(box->getText(), "");
    touch(Phase::Began, { 300, 300 });
    EXPECT_FALSE(box->isEditing());
    // A touch elsewhere ends the editing with action 0 and without a return.
    EXPECT_THAT(notes, ElementsAre("begin", "öäü", "no", "end", "action 0"));
}

}
