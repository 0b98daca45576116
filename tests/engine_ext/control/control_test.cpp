/*
 * Plays touches on a button and checks which sounds and events come of them, and in which order.
 * Sounds and events are noted in one shared list, which a test empties whenever it looks at it. A
 * layer placed over the button shows who gets a touch first. The edit box is tested by itself,
 * without a stage.
 */
#include "src/engine_ext/control/block_touch_layer.h"
#include "src/engine_ext/control/kiv_edit_box.h"
#include "src/engine_ext/control/node_button.h"

#include "tests/support/touch_stage.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class NodeButtonTest : public TouchStage {
protected:
    struct Recorder : kivprotocol::KivAudioImpl {
        explicit Recorder(std::vector<std::string>& notes) : notes(notes) { }
        void playAudio(
            const std::string&, const std::string& eventName, bool, const std::vector<kivprotocol::AudioParam>&) override
        {
            notes.push_back(eventName);
        }
        // Refers to the fixture's list, so the recorder must not be used after the fixture is
        // gone.
        std::vector<std::string>& notes;
    };

    NodeButtonTest()
    {
        // The audio object is shared by the whole program and keeps this recorder until the
        // destructor takes it out again, which happens before the notes are destroyed.
        kivprotocol::KivAudio::getInstance()->setAudioImpl(std::make_shared<Recorder>(notes));
        button = quendo::KIVNodeButton::create();
        button->setPreferredSize({ 100, 100 });
        button->setPosition(50, 50);
        // Events go into the same list as the names of the sounds, as numbers, which makes the
        // order between the two visible.
        button->addTarget(
            nullptr, [this](vestra::Ref*, int event) { notes.push_back(std::to_string(event)); }, 511);
        button->setTouchDownAudioData("ui.bnk", "down", {}, false);
        button->setTouchUpInsideAudioData("ui.bnk", "up", {}, false);
        scene->addChild(button);
    }
    ~NodeButtonTest() override { kivprotocol::KivAudio::getInstance()->setAudioImpl(nullptr); }
    // Empties the list as well, so each check sees what came after the previous one.
    std::vector<std::string> takeNotes() { return std::exchange(notes, {}); }

    std::vector<std::string> notes;
    quendo::KIVNodeButton* button;
};

TEST_F(NodeButtonTest, soundsComeBeforeTheirEvents)
{
    tap({ 50, 50 });
    EXPECT_THAT(takeNotes(), ElementsAre("down", "1", "up", "32"));
    button->setTouchDownAudioData("ui.bnk", "", {}, false);
    touch(Phase::Began, { 50, 50 });
    // The button covers x 0 to 100, so the finger is lifted outside. The event is then 64 in place
    // of 32, and no "up" sound is played.
    touch(Phase::Ended, { 150, 50 });
    EXPECT_THAT(takeNotes(), ElementsAre("1", "64"));
}

TEST_F(NodeButtonTest, wanderingFingerGivesThePressUp)
{
    button->setTouchMovedCanceled(true, 20);
    touch(Phase::Began, { 50, 50 });
    takeNotes();
    touch(Phase::Moved, { 75, 50 });
    touch(Phase::Moved, { 76, 50 });
    EXPECT_FALSE(button->isHighlighted());
    touch(Phase::Moved, { 60, 50 });
    EXPECT_TRUE(button->isHighlighted());
    // The distance counts from where the touch began: 75 and 76 are 25 and 26 away, more than the
    // 20 allowed, although the second step is a single pixel. At 60 it is 10 again, and the press
    // comes back.
    EXPECT_THAT(takeNotes(), ElementsAre("16", "16", "8"));
    // 80 is still on the button, but 30 from the start, so this counts as lifted outside.
    touch(Phase::Ended, { 80, 50 });
    EXPECT_THAT(takeNotes(), ElementsAre("64"));
}

TEST_F(NodeButtonTest, blockingLayerTakesEveryTouchWhileVisible)
{
    auto* parent = vestra::Node::create();
    // The layer comes into the scene after the button and so gets the touch before it.
    parent->addChild(QSBlockTouchLayer::create());
    scene->addChild(parent);
    tap({ 50, 50 });
    EXPECT_THAT(takeNotes(), IsEmpty());
    // Hides the parent, not the layer, so the layer has to look at its ancestors too before it
    // takes a touch.
    parent->setVisible(false);
    touch(Phase::Began, { 50, 50 });
    EXPECT_THAT(takeNotes(), ElementsAre("down", "1"));
}

TEST(KIVEditBox, startsWithoutBackground)
{
    const auto box = vestra::RefPtr<KIVEditBox>::adopt(new KIVEditBox);
    ASSERT_TRUE(box->init());
    EXPECT_EQ(box->getContentSize(), (vestra::Size { 100, 30 }));
    box->setInsetLeft(5);
    // There is no background that could hold the inset, so the value is dropped without an error.
    EXPECT_EQ(box->getInsetLeft(), 0);
    box->loadBackgroundTexture("", 0);

    KIVEditBoxDelegate delegate;
    box->setDelegate(&delegate);
    // The delegate has no text event yet, and typing must work all the same.
    static_cast<vestra::TextInputReceiver&>(*box).insertText("a");
    std::string seen;
    delegate.setTextChangeEvent([&](vestra::Ref*) { seen = box->getText(); });
    static_cast<vestra::TextInputReceiver&>(*box).insertText("b");
    // The event comes after the text has changed, so its handler already reads the new character.
    EXPECT_EQ(seen, "ab");
}

}
