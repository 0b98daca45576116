// A level between phases that a test scripts, on scenes that only keep what is done to them.
#pragma once

#include "tests/marbo_game/support/fake_phases.h"
#include "tests/marbo_game/support/level_fixture.h"
#include "tests/support/board/fake_board_scenes.h"

namespace z5 {

using Lines = std::vector<std::string>;

class ScriptedLevel : public LevelFixture {
protected:
    ~ScriptedLevel() override { system = nullptr; }

    void launch(int group = mainGroup)
    {
        joinGroup(group);
        useFakeScenes();
        LevelFixture::launch(script.makePhases());
    }

    // Launches, and forgets what was logged up to the moment when the board can be played.
    void enter(int level = 10, int group = mainGroup)
    {
        script.level = level;
        if (!system)
            launch(group);
        system->enterGameDirectly();
        advance(2);
        host.log.clear();
        host.itemEvents.clear();
        script.hooks.clear();
    }

    PhaseScript script;
};

}
