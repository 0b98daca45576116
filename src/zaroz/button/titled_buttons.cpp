/*
 * Builds buttons whose titles are asked for again on a timer, and ties each to a click, press or
 * drag. Every public method wraps its actions into one click handler and passes it, with a timer
 * key of its own, to addTitledButton, which creates, places and adds the button. Titles and
 * actions are copied into lambdas that live on with the button, so whatever they refer to must
 * last as long.
 */
#include "src/zaroz/button/compo_button.h"

#include <limits>

namespace zaroz {

namespace {

constexpr float titleSize = 30;
constexpr float repeatInterval = 0.08f, pressThreshold = 0.5f;

using Action = CompoButton::Action;
using ClickHandler = CompoButton::ClickHandler;
using Title = CompoButton::Title;

// Press and drag actions go through here, so an empty one does nothing.
void run(const Action& action)
{
    if (action)
        action();
}

// Sets the title at each tick, changed or not, and fits the button to it from the first one on.
void fitTitle(ControlButton* button, const Title& title)
{
    if (title)
        looks::setTitle(button, title(button), true);
}

// The first title does not change the button's size; later ones do, when they are new.
void refreshTitle(ControlButton* button, const Title& title)
{
    if (!title)
        return;
    // Going from "A" to "AB" resizes the button. After an empty title, the next one counts as the
    // first again.
    const std::string text = title(button), shown = button->getCurrentTitle();
    if (text != shown)
        looks::setTitle(button, text, !shown.empty());
}

ControlButton* addTitledButton(Node* parent, const Vec2& percent, const Vec2& anchor, const Title& title,
    void (*refresh)(ControlButton*, const Title&), const char* timerKey, const ClickHandler& gesture)
{
    ControlButton* button = looks::createDebugButton("", titleSize);
    const vestra::Size size = parent->getContentSize();
    // The percentages are taken of the parent's size at this moment: 50 in a parent 640 wide gives
    // x = 320.
    button->setPosition(size.width * percent.x / 100, size.height * percent.y / 100);
    button->setAnchorPoint(anchor);
    // The lambda copies the title, as the caller's may be gone by the first tick. Until then the
    // button shows the empty title it was created with.
    button->schedule([=](float) { refresh(button, title); }, 0, timerKey);
    parent->addChild(button, std::numeric_limits<int>::max() - 1);
    CompoButton::GetOrCreateFrom(button)->setClick(gesture);
    return button;
}

ClickHandler clickGesture(const Action& action)
{
    return [=](Ref* sender, int event) { CompoButton::click(sender, event, action); };
}

ClickHandler pressGesture(const Action& action)
{
    return [=](Ref* sender, int event) {
        // The flag handed to the callback is ignored: each call runs the action.
        CompoButton::press(
            sender, event, [=](bool) { run(action); }, repeatInterval, pressThreshold);
    };
}

ClickHandler dragGesture(const Action& above, const Action& below)
{
    // The action runs on calls with true only. The inner lambda holds its own copy, so it outlives
    // this function.
    const auto whileOut = [](const Action& action) { return [=](bool isOut) { isOut ? run(action) : void(); }; };
    return [=](Ref* sender, int event) { CompoButton::drag(sender, event, whileOut(above), whileOut(below), repeatInterval); };
}

}

ControlButton* CompoButton::addDebugClickButton(const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title)
{
    return addTitledButton(
        getOwner(), percent, anchor, title, refreshTitle, "CompoButton::addDebugClickButton", clickGesture(action));
}

ControlButton* CompoButton::addDebugPressButton(const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title)
{
    return addTitledButton(
        getOwner(), percent, anchor, title, fitTitle, "CompoButton::addDebugPressButton", pressGesture(action));
}

ControlButton* CompoButton::addDebugDragButton(
    const Vec2& percent, const Vec2& anchor, const Action& above, const Action& below, const Title& title)
{
    return addTitledButton(
        getOwner(), percent, anchor, title, fitTitle, "CompoButton::addDebugDragButton", dragGesture(above, below));
}

ControlButton* CompoButton::addClickButton(
    Node* parent, const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title)
{
    return addTitledButton(parent, percent, anchor, title, fitTitle, "CompoButton::addClickButton", clickGesture(action));
}

ControlButton* CompoButton::addPressButton(
    Node* parent, const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title)
{
    return addTitledButton(parent, percent, anchor, title, fitTitle, "CompoButton::addPressButton", pressGesture(action));
}

ControlButton* CompoButton::addDragButton(
    Node* parent, const Vec2& percent, const Vec2& anchor, const Action& above, const Action& below, const Title& title)
{
    return addTitledButton(parent, percent, anchor, title, fitTitle, "CompoButton::addDragButton", dragGesture(above, below));
}

}
