// A panel that shows, in one cell, what the player is about to lose. It has a way to stay and a way to leave.
#pragma once

#include "src/marbo_game/common/scene_helpers.h"

#include <optional>

namespace z5 {

class RetentionPanel {
public:
    struct Look {
        const char* file;
        const char* stayButton; // The notifications of its two buttons.
        const char* leaveButton;
        int price = 0; // Of staying.
    };
    struct Answers {
        std::function<bool()> mayStay = [] { return true; }; // Otherwise the tap is ignored.
        std::function<void(bool stays)> closed; // Called once, when the panel has gone.
    };

    void open(vestra::Node* parent, const Look& look, Answers answers);
    kivutils::ScriptScene showCell(const std::string& file) const { return openCentred(container.get(), file); }

private:
    void choose(bool stay);

    kivutils::ScriptScene panel;
    vestra::Weak<vestra::Node> container;
    std::optional<bool> stays; // The first choice holds, whatever is tapped while the panel leaves.
};

}
