// A button that leads to one end of a list. It shows while the list moves, and fades a little later.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/guild/screen/page.h"

namespace guild {

class JumpButton {
public:
    void attach(vestra::Node* button, const char* notification, std::function<void()> jump);
    void listScrolled(bool isAtThisEnd);
    void hide(); // At once, without fading.
    void setAllowed(bool isAllowed) const; // A button that is not allowed stays unseen however the list moves.
    void standAbove(const vestra::Node* marker) const;

private:
    void fade();

    ScriptScene scene;
    bool isShown = false;
    vestra::Lifetime life;
};

}
