/*
 * A run starts two chains on the owner, one that sits out the timeout and one that polls, and both
 * finish in end(). Whichever gets there first clears the running flag and makes its report; the
 * other then finds its run over and does nothing.
 */
#include "src/zaroz/node/compo_load.h"

#include "src/zaroz/node/lib_then.h"

namespace zaroz {

void CompoLoad::run()
{
    if (running)
        return;
    running = true;
    const int run = ++runNumber;
    const vestra::RefPtr<CompoLoad> self(this); // the chains end with the node
    const auto report = [self, run](std::function<void()> CompoLoadParams::*function) {
        return [=] {
            self->end(run, function);
            return 0.f;
        };
    };
    // Turns false as well once the timeout has ended the run, so polling stops then.
    const auto mustWait = [self, run] { return self->running && self->runNumber == run && !self->params.isDone(); };

    params.onStart();
    LibThen(getOwner(), "CompoLoad_timeout").then(params.timeout).then(report(&CompoLoadParams::onTimeout)).exe();
    LibThen(getOwner(), "CompoLoad_poll").then(mustWait, [] { return 0.02f; }).then(report(&CompoLoadParams::onDone)).exe();
}

void CompoLoad::end(int run, std::function<void()> CompoLoadParams::*report)
{
    if (!running || run != runNumber)
        return;
    running = false;
    const auto function = params.*report; // it may set this up anew
    function();
}

}
