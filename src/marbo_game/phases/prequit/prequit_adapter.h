// Hands the tasks of the PrequitSystem to the level's chains.
#pragma once

#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/prequit/prequit_system.h"

namespace z5 {

class z5GamePrequitAdapter : public PhaseAdapter<PrequitPhase, PrequitDelegate> {
public:
    Task createLifeAndStarTask() override { return system.createLifeAndStarTask(); }
    Task createWinStreakTask() override { return system.createWinStreakTask(); }
    Task createActivityTask() override { return system.createActivityTask(); }
    Task createTryAgainWindow() override { return system.createTryAgainTask(); }
    void createActivityWindow() { system.createActivityWindow(); }

    // The windows keep nothing between two chains, so there is nothing to load, reset or remove.
    void loadRes() override { }
    void reset() override { }
    void removeRes() override { }

private:
    void onPlaced() override { system.setNodes(popupLayer()); }

    PrequitSystem system { *this };
};

}
