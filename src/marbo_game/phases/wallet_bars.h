// The player's coins and lives, as they stand above a window that sells something.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

class WalletBars {
public:
    explicit WalletBars(PhaseDelegate& delegate) : delegate(delegate) { }

    // The window's table, with the rows added that fill the bars, count down to the next life and open the shop.
    kivutils::ScriptTable addTo(kivutils::ScriptTable table, vestra::Node* shopParent, const std::string& countdownKey);
    void refresh(); // Does nothing once the window has gone.

private:
    void refreshLives();
    void countDown(vestra::Node* label, const std::string& key);

    PhaseDelegate& delegate;
    kivutils::ScriptScene coinBar, lifeBar;
    int shownLifeCount = 0;
};

}
