/*
 * Keeps the tap text of a button in the node's user object and hands out one fault signal for all
 * scenes.
 */
#include "src/quendo/script/scene_notes.h"

#include "platform/engine/scene/node.h"

namespace quendo {

namespace {

struct TapNote : vestra::Ref {
    std::string tap;
};

}

vestra::Signal<const std::string&>& sceneFaults()
{
    // Made on first use and not deleted, so it still works while other statics are being destroyed
    // at exit.
    static auto* faults = new vestra::Signal<const std::string&>;
    return *faults;
}

std::string tapOf(const vestra::Node* button)
{
    const auto* note = button ? dynamic_cast<TapNote*>(button->getUserObject()) : nullptr;
    return note ? note->tap : "";
}

void noteTap(vestra::Node& button, const std::string& tap)
{
    const auto note = vestra::makeRef<TapNote>();
    note->tap = tap;
    button.setUserObject(note);
}

}
