/*
 * Both methods drive the bar and its text from the same numbers, so that the two agree: show()
 * sets them at once and run() moves them over the given time.
 */
#include "src/activity_lib/tile_pass/views/key_bar.h"

#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/progress_actions.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/tile_pass/pass_track.h"

#include <fmt/core.h>

namespace actlib {

void KeyBar::show(int value, int whole) const
{
    countUp(label.get(), value, value, 0, [whole](int shown) { return fmt::format("{}/{}", shown, whole); });
    if (!bar)
        return;
    bar->stopAllActions();
    bar->setPercentage(percentOf(value, whole));
}

void KeyBar::run(int from, int to, int whole, float seconds) const
{
    countUp(label.get(), from, to, seconds, [whole](int shown) { return fmt::format("{}/{}", shown, whole); });
    if (!bar)
        return;
    auto* growth = vestra::ProgressFromTo::create(seconds, percentOf(from, whole), percentOf(to, whole));
    // An older growth left running would go on setting its own percentage against the new one.
    bar->stopAllActions();
    // With 10 as the whole, a run from 3 to 10 speeds up and one from 3 to 7 slows down.
    if (to >= whole)
        bar->runAction(vestra::EaseIn::create(growth, 2.5F));
    else
        bar->runAction(vestra::EaseOut::create(growth, 1.8F));
}

}
