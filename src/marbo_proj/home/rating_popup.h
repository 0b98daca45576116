// Asks for a rating every fifteen levels, until the player has rated the game or written to us.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/kivutils/script_scene.h"

namespace z5 {

class RatingPopup {
public:
    static inline std::string supportAddress = "support@bottles.invalid";

    // Calls `done` when the popup has closed, or at once when it is not due at this level.
    void showIfDue(vestra::Node* parent, int level, vestra::Once<void()> done);

private:
    kivutils::ScriptScene scene;
    vestra::Lifetime lifetime;
};

}
