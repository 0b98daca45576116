// The overlay's keyboard shortcuts: inspecting, moving and scaling a node, and changing the speed of the game.
#pragma once

#include "platform/engine/input/event.h"
#include "src/debug/overlay/node_inspector.h"

#include <set>

namespace zaroz::libdebug {

class LibKey {
public:
    using Keys = std::set<vestra::KeyCode>;
    using Callback = std::function<void(bool down)>;
    static const char* const help;

    ~LibKey();
    void setEnable(bool on); // once on, it stays on

    // A shortcut fires when one of the triggers goes down while exactly the held keys are down. Ignored while off.
    void click(Keys held, Keys triggers, Callback callback); // true once, false when it is let go
    void press(Keys held, Keys triggers, Callback callback); // true in every frame, false when it is let go

    void update(float);

private:
    struct EventInfo {
        Keys held, triggers;
        Callback onClick, onPress;
        bool pressed = false;
    };

    void listenKeyBoard();
    void keyDown(vestra::KeyCode key);
    void keyUp(vestra::KeyCode key);

    vestra::RefPtr<vestra::KeyboardListener> keyboardListener; // null while off
    vestra::RefPtr<vestra::TouchListener> touchListener;
    Keys heldKeys;
    std::vector<EventInfo> events;
    NodeInspector inspector;
};

}
