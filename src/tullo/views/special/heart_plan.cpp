/*
 * Turns a number of units into a target row for each bone of the stages passed on the way, going
 * up the list when filling and down it when draining.
 */
#include "src/tullo/views/special/heart_plan.h"

#include <algorithm>

namespace tullo {

std::vector<HeartAnimStageInfo> planStages(const std::vector<HeartAnimStage>& stages, int fromStage, int units, bool draining)
{
    if (stages.empty())
        return {};
    int last = 0, below = 0; // the stage in which the units end, and how many the stages before it take
    // With spans 3 and 2, 3 units end in stage 0 with rest 3, and 4 units end in stage 1 with rest
    // 1. A boundary counts as the top of the lower stage.
    while (last < static_cast<int>(stages.size()) && below + stages[last].getSpan() < units)
        below += stages[last++].getSpan();
    if (last == static_cast<int>(stages.size()))
        last = below = 0; // more than the stages hold
    const int rest = units - below;

    std::vector<HeartAnimStageInfo> plans;
    const int step = draining ? -1 : 1;
    for (int stage = fromStage; (last - stage) * step >= 0 && stage >= 0 && stage < static_cast<int>(stages.size());
         stage += step) {
        HeartAnimStageInfo plan { stage, {}, stage != last || (draining && rest == 0) };
        for (const HeartBoneAnim& anim : stages[stage].anims) {
            const int end = draining ? anim.levelFrom : anim.levelTo;
            const int level = stage == last ? anim.levelFrom + rest : end;
            plan.levels[anim.bone] = { level, anim.rise, anim.riseOfFullColumn };
            // A last stage that is filled to its top counts as complete too.
            plan.complete = plan.complete || (!draining && level >= anim.levelTo);
        }
        plans.push_back(std::move(plan));
    }
    return plans;
}

}
