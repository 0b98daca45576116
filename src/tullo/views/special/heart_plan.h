// Which bones of a special-shaped bottle move, and how far, while its parts fill or drain one after another.
#pragma once

#include "src/tullo/views/special/heart_config_loader.h"

namespace tullo {

struct HeartAnimStageLevelInfo {
    int level = 0; // the row to reach
    Frames rise, riseOfFullColumn;
};

struct HeartAnimStageInfo {
    int stage = 0;
    std::map<int, HeartAnimStageLevelInfo> levels; // by bone
    bool complete = false; // leaves the stage full, or empty when draining
};

// The stages to play from `fromStage` until the bottle holds `units`; none if it is past that stage already.
std::vector<HeartAnimStageInfo> planStages(const std::vector<HeartAnimStage>& stages, int fromStage, int units, bool draining);

}
