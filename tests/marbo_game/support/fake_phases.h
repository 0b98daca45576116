// Phases without windows. Their tasks are questions, which the test answers.
#pragma once

#include "src/marbo_game/common/level_phases.h"

namespace z5 {

struct PhaseScript {
    int level = 10;
    int winStreak = 0;
    bool isWinStreakOpen = false;
    bool isRestart = true;

    std::vector<std::string> hooks; // "PHASE HOOK"
    std::vector<std::string> asked;
    std::map<std::string, std::string> answers; // any other question is passed at once, unless it is to wait
    std::string waitsAt;
    TaskPtr waiting;

    Task question(const std::string& name);
    LevelPhases makePhases();
};

}
