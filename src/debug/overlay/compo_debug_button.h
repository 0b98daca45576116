// Puts the overlay's buttons on a node. They are the kit's titled buttons with a larger font.
#pragma once

#include "src/zaroz/button/compo_button.h"

namespace zaroz::libdebug {

class CompoDebugButton : public NodeComponent<CompoDebugButton> {
public:
    static constexpr const char* Name = "LibDebug_CompoDebugButton_";
    static constexpr int fontSize = 50;
    using Action = CompoButton::Action;
    using Title = CompoButton::Title;

    static ControlButton* createDebugButton(const std::string& title, float size)
    {
        return looks::createDebugButton(title, size);
    }

    // Acts at most once in 0.3 s.
    ControlButton* addDebugClickButton(Vec2 percent, Vec2 anchor, const Action& action, const Title& title);
    // Acts once when let go early, and again and again while held.
    ControlButton* addDebugPressButton(Vec2 percent, Vec2 anchor, const Action& action, const Title& title);
    // Repeats `up` or `down` while the finger is above or below it. `release` comes at the end, unless `up` was repeating.
    ControlButton* addDebugDragButton(
        Vec2 percent, Vec2 anchor, const Action& up, const Action& down, const Action& release, const Title& title);

private:
    CompoButton& kit() const { return *CompoButton::GetOrCreateFrom(getOwner()); }
};

}
