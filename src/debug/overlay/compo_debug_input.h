// Puts the overlay's text inputs on a node. An input grows with its text, and keeps it across runs once return is pressed.
#pragma once

#include "platform/engine/widget/edit_box.h"
#include "src/zaroz/node/node_component.h"

namespace zaroz::libdebug {

class CompoDebugInput : public NodeComponent<CompoDebugInput> {
public:
    static constexpr const char* Name = "LibDebug_CompoDebugInput";
    using Tick = std::function<void(vestra::EditBox*)>; // ten times a second
    using Changed = std::function<void(vestra::EditBox*, const std::string&)>;

    // Inputs at the same place, in whole percent, share their stored text.
    vestra::EditBox* addDebugInput(vestra::Vec2 percent, vestra::Vec2 anchor, const std::string& text, const Tick& tick,
        const Changed& changed, int fontSize, int width);
};

}
