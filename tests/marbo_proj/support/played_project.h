// The whole game on its real scenes, played by taps. A scene that misses anything fails the test.
#pragma once

#include "app/script/board_steps.h"
#include "app/script/scripted_player.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/screen_test.h"

namespace z5 {

class PlayedProject : public ProjectFixture, public ScreenDriver {
protected:
    void goOnTo(int level); // Takes whatever leads on, without videos, until that level's board takes taps.
    void solve() { solveLevel(player); }
    bool pressIfThere(const std::vector<std::string>& names); // The topmost button that has one of them.
    void openPack(); // And takes its cards.

    virtual bool settle() { return true; } // Before each of the player's frames.

    ScriptedPlayer player { [this] { return settle(); } };
};

}
