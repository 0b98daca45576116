/*
 * Turns a value into a place on the bar by way of thresholds and their permille places, and
 * animates the bar between two such places. A run first reports the state of each stage, then
 * moves the bar and a running stage number side by side, and the stage number decides when a stage
 * counts as reached. The end is told after both. setUp() has to come first, with at least as many
 * permille entries as thresholds.
 */
#include "src/zaroz/node/compo_progress.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/progress_actions.h"
#include "platform/engine/draw/progress_timer.h"

#include <algorithm>
#include <cmath>

namespace zaroz {

using vestra::ProgressTimer;

bool CompoProgress::accepts(Node* node) { return dynamic_cast<ProgressTimer*>(node); }

// Counts the entries that are not above the value and steps back one: in {0, 100, 300}, 100 gives
// 1 and 299 gives 1 too. A value below the first entry and an empty list both give 0.
int CompoProgress::indexIn(const std::vector<int>& list, int value)
{
    const auto above = std::upper_bound(list.begin(), list.end(), value);
    return std::max(static_cast<int>(above - list.begin()) - 1, 0);
}

// Returns tenths of a percent. With thresholds {0, 100, 300} at {0, 400, 1000}, the value 200 lies
// halfway through stage 1, so the result is 400 + 0.5 * 600 = 700. Even mode ignores the places
// and gives 200 / 300, or 666.
unsigned CompoProgress::percent(int value, const std::vector<int>& thresholds, const std::vector<int>& stagePermille, bool even)
{
    if (thresholds.empty())
        return 0;
    const float whole = static_cast<float>(thresholds.back());
    if (even)
        return whole > 0 ? static_cast<unsigned>(std::max(static_cast<float>(value) / whole * 1000, 0.f)) : 0;
    if (value >= thresholds.back())
        return static_cast<unsigned>(stagePermille.back());
    const auto stage = static_cast<size_t>(indexIn(thresholds, value)), next = std::min(stage + 1, thresholds.size() - 1);
    // At least 1, so that two equal thresholds cannot cause a division by zero.
    const float span = static_cast<float>(std::max(thresholds[next] - thresholds[stage], 1));
    const float share = static_cast<float>(value - thresholds[stage]) / span;
    const float start = static_cast<float>(stagePermille[stage]), end = static_cast<float>(stagePermille[next]);
    // A value below the first threshold has a negative share and may land below 0, which must be
    // cut off before the cast to unsigned.
    return static_cast<unsigned>(std::max(std::fma(share, end - start, start), 0.f));
}

float CompoProgress::barPercentage(int value) const
{
    return static_cast<float>(percent(value, params.thresholds, params.stagePermille, evenMode)) * 0.1f;
}

vestra::Vec2 CompoProgress::posAtPercent(float share) const
{
    const vestra::Size size = getOwner()->getContentSize();
    return { size.width * share / 100, size.height * 0.5f };
}

// With wrap, 4 + 1 of 5 gives 0 and 0 - 1 gives 4; the count is added because % keeps the minus
// sign. Without wrap the result stops at either end. A count of 0 gives -1.
int CompoProgress::deltaIndex(int index, int count, int delta, bool wrap)
{
    int result = index + delta;
    if (delta != 0 && wrap && count != 0)
        result = (result % count + count) % count;
    return std::min(std::max(result, 0), count - 1);
}

float CompoProgress::runAni(int from, int to, float secondsAStage)
{
    const vestra::RefPtr<ProgressTimer> bar(dynamic_cast<ProgressTimer*>(getOwner()));
    const int first = getIndex(from), last = getIndex(to);
    bar->setPercentage(barPercentage(from));
    const CompoProgressParams told = params; // the callbacks may set this up anew
    for (int stage = 0; stage < static_cast<int>(told.thresholds.size()); ++stage) {
        if (told.onStageState)
            told.onStageState(first >= stage, stage);
    }
    if (from == to)
        return secondsAStage;

    // Going from stage 1 to 3 at 0.5 s takes 1 s. A run within one stage, or backwards, takes the
    // time of one.
    const float duration = std::max(static_cast<float>(last - first) * secondsAStage, secondsAStage);
    const auto tellStages = [told, last, next = first + 1](float stage) mutable {
        // Stage 2 is told once the number passes 1.9. The loop catches up when one frame crosses
        // several stages, and a backwards run tells none, as next starts above last.
        while (next <= last && stage > static_cast<float>(next) - 0.1f) {
            const int reached = next++;
            if (told.onStageReached)
                told.onStageReached(reached, last - reached);
        }
    };
    const auto tellEnd = [told] {
        if (told.onFinished)
            told.onFinished();
    };
    bar->runAction(vestra::Sequence::create(
        { vestra::Spawn::create({ vestra::ProgressTo::create(duration, barPercentage(to)),
              vestra::FloatTo::create(duration, static_cast<float>(first), static_cast<float>(last), tellStages) }),
            vestra::CallFunc::create(tellEnd) }));
    return duration;
}

}
