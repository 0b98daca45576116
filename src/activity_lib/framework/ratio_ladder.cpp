/*
 * Multiplies the tokens of a won level by the current ratio, then moves that ratio along the
 * ladder. levelFinished stores the new ratio and remembers in ratioLastShown what the player saw
 * last. The next update runs thenShowRatio after the framework's own work, which shows the whole
 * change in one step.
 */
#include "src/activity_lib/framework/ratio_ladder.h"

#include "platform/engine/object/callbacks.h"
#include "platform/store/batch.h"
#include "src/kiv_core/value_lists.h"

#include <algorithm>

namespace actlib {

int nextRatio(const std::vector<int>& ladder, int ratio)
{
    if (ladder.empty() || ratio == ladder.back())
        return ratio;
    // The top rung has returned above, so a rung found here has one after it. On the ladder 1, 2,
    // 4, 8 a ratio of 2 gives 4, 3 also gives 4, and 20 comes down to 8.
    if (const auto rung = std::ranges::find(ladder, ratio); rung != ladder.end())
        return *std::next(rung);
    const auto higher = std::ranges::find_if(ladder, [ratio](int rung) { return rung > ratio; });
    return higher != ladder.end() ? *higher : ladder.back();
}

std::vector<int> RatioSystem::getMagRatios() const
{
    const std::string& ladder = runtime->conf->text("global", "magRatios");
    return ladder.empty() ? std::vector<int>() : kivutils::parseAsIntList(ladder);
}

void RatioSystem::levelFinished(int levelId, bool won, bool doubled, const Collected& collected)
{
    const kv::Batch together;
    Collected multiplied = collected;
    if (won && movesLadder()) {
        for (auto& [token, count] : multiplied)
            count *= ratioData().getCurrentMagRatio();
    }
    ALBaseSystem::levelFinished(levelId, won, doubled, multiplied);
    // Asked again, because the base class has handled the level in between and the round may no
    // longer be valid.
    if (!movesLadder())
        return;

    if (won)
        levelWonOnLadder(doubled, multiplied);
    const int used = ratioData().getCurrentMagRatio(), next = won ? nextRatio(getMagRatios(), used) : 1;
    ratioData().setCurrentMagRatio(next);
    ratioData().setNeedUpdateMagRatioDisplayed(!won || next != used);
    if (next == used)
        return;
    // An older value is kept: after 1 to 2 and 2 to 4 without a display, the player sees 1 to 4.
    ratioLastShown = ratioLastShown.value_or(used);
    if (!won && runtime->delegate)
        runtime->delegate->needUpdateForCollect(true);
}

Done RatioSystem::thenShowRatio(Done done)
{
    return vestra::guard(this, [this, done] {
        const int current = ratioData().getCurrentMagRatio();
        // The exchange clears the waiting change even when there is no entry to show it, so it is
        // not shown later.
        const int previous = std::exchange(ratioLastShown, std::nullopt).value_or(current);
        if (previous != current && runtime->entry)
            showRatioChange({ previous, current }, done);
        else
            callIfSet(done);
    });
}

}
