// A level with its real phases and scenes on a phone's screen, played by taps.
#pragma once

#include "tests/marbo_game/support/level_fixture.h"
#include "tests/support/screen_test.h"

namespace z5 {

class PlayedLevel : public LevelFixture, public ScreenDriver {
protected:
    PlayedLevel();
    ~PlayedLevel() override;

    void enter(int level, int group = mainGroup); // until the board can be played
    void tapBottle(int id);
    void tapBooster(ItemType type);
    long timesHeard(const std::string& call) const { return std::ranges::count(host.log, call); }
};

}
