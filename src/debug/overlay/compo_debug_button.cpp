/*
 * Lets the owner's CompoButton build the button with its action and title, then passes it through
 * withLargeTitle for font and size. A drag button gets a click handler of its own in between,
 * since the kit's call has no place for the release action.
 */
#include "src/debug/overlay/compo_debug_button.h"

namespace zaroz::libdebug {

namespace {

// The button is fitted to its first title at once; otherwise a click button would keep the size of an empty one.
ControlButton* withLargeTitle(ControlButton* button, const CompoButton::Title& title)
{
    for (const int state : { vestra::Control::Normal, vestra::Control::Highlighted })
        button->setTitleTTFSizeForState(CompoDebugButton::fontSize, state);
    // An untitled button has an empty function here, and calling that would throw.
    looks::setTitle(button, title ? title(button) : "", true);
    return button;
}

std::function<void(bool)> eitherOf(const CompoButton::Action& whenTrue, const CompoButton::Action& whenFalse)
{
    // Captures copies of both actions, because the handler runs long after the references passed
    // in have ended.
    return [=](bool which) {
        if (const CompoButton::Action& action = which ? whenTrue : whenFalse)
            action();
    };
}

}

ControlButton* CompoDebugButton::addDebugClickButton(Vec2 percent, Vec2 anchor, const Action& action, const Title& title)
{
    return withLargeTitle(kit().addDebugClickButton(percent, anchor, action, title), title);
}

ControlButton* CompoDebugButton::addDebugPressButton(Vec2 percent, Vec2 anchor, const Action& action, const Title& title)
{
    return withLargeTitle(kit().addDebugPressButton(percent, anchor, action, title), title);
}

ControlButton* CompoDebugButton::addDebugDragButton(
    Vec2 percent, Vec2 anchor, const Action& up, const Action& down, const Action& release, const Title& title)
{
    constexpr float repeatInterval = 0.08f;
    ControlButton* button = kit().addDebugDragButton(percent, anchor, up, down, title);
    CompoButton::GetOrCreateFrom(button)->setClick([=](Ref* sender, int event) {
        // True runs up or down; false runs release through the first function and nothing through
        // the second.
        CompoButton::drag(sender, event, eitherOf(up, release), eitherOf(down, {}), repeatInterval);
    });
    return withLargeTitle(button, title);
}

}
