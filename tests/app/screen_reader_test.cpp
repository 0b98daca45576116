/*
 * Builds small scenes by hand and compares what the screen reader reports with what the engine's
 * touch dispatch really does. The fixture's buttons write their text into a shared list when
 * tapped, and a helper taps the middle of each reported button to see whether the list agrees. On
 * that basis the tests cover overlapping, hidden and clipped nodes, layers that swallow touches,
 * typing into an edit box, and modal layers that shut out the game below.
 */
#include "app/phone/modal_layer.h"
#include "app/screen_reader.h"
#include "app/script/screen_steps.h"
#include "app/script/scripted_player.h"
#include "platform/engine/text/label.h"
#include "platform/engine/widget/control.h"
#include "platform/engine/widget/edit_box.h"
#include "platform/engine/widget/scroll_view.h"
#include "src/zaroz/node/touch_component.h"
#include "tests/support/touch_stage.h"

using namespace vestra;
using testing::ElementsAre;

namespace {

class ScreenReader : public TouchStage {
protected:
    Control* addButton(Node* parent, const std::string& text, Vec2 corner)
    {
        auto* button = Control::create();
        button->setContentSize({ 100, 50 });
        button->setPosition(corner);
        button->addChild(Label::create(text, "Arial", 20));
        // The text is captured by value because the callback runs long after this call; the
        // fixture is captured by address and must outlive the button.
        button->addTarget(
            nullptr, [this, text](Ref*, int) { tapped.push_back(text); }, Control::TouchUpInside);
        parent->addChild(button);
        return button;
    }

    // Also checks the reader against the real dispatch: a tap reaches exactly the buttons that are said to be hit.
    std::vector<std::string> buttonsThatCanBeHit()
    {
        std::vector<std::string> names;
        for (const screen_reader::Button& button : screen_reader::buttons()) {
            // Emptied before each tap, so the count below belongs to this button alone.
            tapped.clear();
            tap(button.middle);
            // A covered button must not hear the tap at all, and an uncovered one must hear it
            // exactly once.
            EXPECT_EQ(std::ranges::count(tapped, button.names.at(0)), button.coveredBy ? 0 : 1) << button.names.at(0);
            if (!button.coveredBy)
                names.push_back(button.names.at(0));
        }
        return names;
    }

    std::vector<std::string> tapped;
};

TEST_F(ScreenReader, findsTheButtonsThatATapReachesTopmostFirst)
{
    // The first two are 10 apart in both directions and 100 by 50 in size, so a tap on the middle
    // of "under" lands on "over".
    addButton(scene, "under", { 10, 10 });
    addButton(scene, "over", { 20, 20 });
    addButton(scene, "disabled", { 20, 20 })->setEnabled(false);
    addButton(scene, "hidden", { 20, 20 })->setVisible(false);
    // Starts at the right edge of the window, so its middle is outside.
    addButton(scene, "outside", { director->getWindowSize().width, 20 });
    addButton(scene, "apart", { 200, 200 });
    EXPECT_THAT(buttonsThatCanBeHit(), ElementsAre("apart", "over"));

    // The shield comes after the earlier buttons and before "popup", so it covers them and leaves
    // "popup" free.
    auto* shield = QSBlockTouchLayer::create();
    scene->addChild(shield);
    addButton(scene, "popup", { 100, 400 });
    EXPECT_THAT(buttonsThatCanBeHit(), ElementsAre("popup"));

    shield->setVisible(false);
    auto* patch = Node::create();
    // Big enough to cover the middle of "over" but not "apart" at 200 or "popup" at 400.
    patch->setContentSize({ 150, 150 });
    scene->addChild(patch);
    patch->addComponent(zaroz::TouchComponent::createSwallows());
    EXPECT_THAT(buttonsThatCanBeHit(), ElementsAre("popup", "apart"));
}

TEST_F(ScreenReader, leavesOutTextsThatCannotBeSeen)
{
    // The view is 100 high, so the button at 20 shows and the one at 220 is cut off.
    auto* list = ScrollView::create({ 200, 100 }, Node::create());
    scene->addChild(list);
    addButton(list, "in the list", { 20, 20 });
    addButton(list, "scrolled out", { 20, 220 });
    addButton(scene, "transparent", { 200, 300 })->getChildren().front()->setOpacity(0);
    addButton(scene, "shrunk", { 200, 400 })->setScale(0);
    const auto texts = screen_reader::texts();
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_EQ(texts[0].text, "in the list");
}

TEST_F(ScreenReader, aScriptOpensAnEditBoxByItsHintAndTypes)
{
    auto* box = EditBox::create({ 300, 60 }, nullptr);
    box->setPlaceHolder("Your name");
    box->setPosition(200, 200);
    scene->addChild(box);
    ScriptedPlayer player([] { return true; });
    pressButton(player, "Your name");
    player.type("Ada 阿达");
    player.pressKey(KeyCode::Return);
    expectOnScreen(player, "Ada 阿达");
    EXPECT_FALSE(box->isEditing());
}

TEST_F(ScreenReader, aModalLayerKeepsTouchesAndKeysFromTheWholeGame)
{
    int heard = 0;
    auto* touches = TouchListener::create();
    // Counts the touch and then declines it, so the listener itself never keeps a touch from the
    // buttons.
    touches->onTouchBegan = [&](Touch*, Event*) { return ++heard, false; };
    auto* keys = KeyboardListener::create();
    keys->onKeyReleased = [&](KeyCode, Event*) { ++heard; };
    director->getEventDispatcher()->addListener(touches, -1000);
    director->getEventDispatcher()->addListener(keys, -1000);
    addButton(scene, "game", { 10, 10 });
    addButton(ModalLayer::openOver(*scene), "first", { 10, 110 });
    ModalLayer* second = ModalLayer::openOver(*scene);
    addButton(second, "second", { 10, 210 });
    // The Back key sent below removes the second layer through this, and then the first one gets
    // the touches again.
    second->onBack = [second] { second->removeFromParent(); };

    EXPECT_THAT(buttonsThatCanBeHit(), ElementsAre("second"));
    director->getEventDispatcher()->dispatchKey(KeyCode::Back, false);
    EXPECT_THAT(buttonsThatCanBeHit(), ElementsAre("first"));
    EXPECT_EQ(heard, 0);
}

}
