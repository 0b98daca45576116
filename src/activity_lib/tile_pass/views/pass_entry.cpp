/*
 * Keeps the ring on the home page in step with the keys won. stepsShown remembers how many filled
 * steps the player has seen, and the difference from filledSteps() decides whether the ring fills
 * up, jumps or glides. Collected keys come in through showCollectAnim() with an animated update,
 * while the first display and the closing detail page ask for a plain one.
 */
#include "src/activity_lib/tile_pass/views/pass_entry.h"

#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/progress_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"

namespace actlib {

namespace {
constexpr int statOfNoSteps = 20;
}

// The row keeps a bare reference, so the runtime must outlive the scene that uses it.
kivutils::ScriptRow seasonCountdown(TPCtlRuntime& pass)
{
    return { "绑定倒计时1",
        [&pass](const ScriptCall& call) { showCountdown(call.node, &pass, [&pass] { return pass.getSecsLeft(); }); } };
}

void TPCtlEntry::showCollectAnim(int count, bool isDouble, Done done)
{
    // Only the update is guarded: if the entry is gone when the animation ends, `done` is still
    // called and the caller is not left waiting.
    ALBaseEntry::showCollectAnim(count, isDouble, [update = vestra::guard(this, [this] { updateProgress(true); }), done] {
        update();
        callIfSet(done);
    });
}

void TPCtlEntry::updateProgress(bool animate)
{
    const int filled = filledSteps();
    const bool hasNewStep = filled > stepsShown;
    if (hasNewStep)
        runtime->report(statOfNoSteps + filled, 0);
    // Say 2 steps were shown and 3 are filled. An animated call runs the ring to 100 and leaves 2
    // here; the next plain call stores 3 and sets the real percentage.
    if (!animate)
        stepsShown = filled;
    refresh();
    if (!progressTimer)
        return;
    const auto percent = static_cast<float>(hasNewStep && animate ? 100 : progressPercent());
    progressTimer->stopAllActions();
    // The ring may stand at 100 from the step before, and gliding to a lower value would run it
    // backwards.
    if (hasNewStep && !animate)
        progressTimer->setPercentage(percent);
    else
        progressTimer->runAction(vestra::EaseOut::create(vestra::ProgressTo::create(0.2F, percent), 1.8F));
}

ScriptTable TPCtlEntry::answers() { return { seasonCountdown(pass()), { "绑定进度条", &progressTimer } }; }

void TPCtlEntry::setZappetVars()
{
    ALBaseEntry::setZappetVars();
    scene.set("P-tCntCanClaim", pass().countClaimable());
    scene.set("P-tProgress", progressPercent());
}

void TPCtlEntry::doWhileDisplayed()
{
    // Set first, so that steps filled earlier do not count as new and the ring glides to its
    // place.
    stepsShown = filledSteps();
    updateProgress(false);
}

int TPCtlEntry::progressPercent() const
{
    const PassTrack track = pass().passConf().track();
    const TrackPosition position = pass().positionOfAllKeys();
    return position.step > track.steps() ? 100 : static_cast<int>(percentOf(position.keys, track.needOf(position.step)));
}

}
