#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

bool FrameworkAdapter::setUp()
{
    loadedFile = configFile();
    baseSystem = createSystem(loadedFile);
    if (baseSystem)
        baseSystem->setDelegate(this);
    return baseSystem;
}

void FrameworkAdapter::check()
{
    if (const std::string file = configFile(); followsCardState() && file != loadedFile)
        baseSystem->updateCfgInRound(loadedFile = file);
    if (!isOnItsDays() && !(keepsRoundOffItsDays() && baseSystem->runtime->roundIsValid()))
        return baseSystem->removeEntry();
    endRoundOfEarlierDays();
    baseSystem->init(isOnLeft());
    removeEntryUnlessActive();
}

void FrameworkAdapter::settle(const ActivitySettleParam& result)
{
    if (!isOnItsDays())
        return;
    actlib::ALBaseSystem::Collected tokens;
    if (*row.token)
        tokens[row.token] = tokensOf(result) * result.multiplier;
    baseSystem->levelFinished(result.levelId, result.won, result.isDoubleCollect, tokens);
}

void FrameworkAdapter::collect(Done done) { isActive() ? baseSystem->updateForCollect(std::move(done)) : done(); }

void FrameworkAdapter::popup(Outcome done)
{
    isActive() ? baseSystem->updateForPopUp(std::move(done)) : ActBaseDelegateImpl::popup(done);
}

void FrameworkAdapter::removeEntryUnlessActive()
{
    if (!isActive())
        baseSystem->removeEntry();
}

// Ends a round that is left over from the activity's previous days. A new cycle cannot open in the second in which the old one
// has ended, so the end is dated back to just before the new days.
void FrameworkAdapter::endRoundOfEarlierDays()
{
    const std::optional<actlib::Stamp> start = startOfDays();
    actlib::ALBaseRuntime& runtime = *baseSystem->runtime;
    if (!start || !runtime.roundIsValid() || baseSystem->getTSActivated() >= *start)
        return;
    baseSystem->endRound();
    runtime.userData->end(*start - 1);
    if (runtime.userData->getTSCycleEnded() >= *start)
        runtime.userData->cycleEnded(*start - 1);
}

}
