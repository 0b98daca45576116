/*
 * Runs a pass over a pool: the strategy names a unit, the unit loads, and its result goes back to
 * the strategy before the next one is named. _preloadCurrentAd and finishAttempt call each other
 * until the strategy has no more, pausing while a unit loads and going on from its callback. The
 * pass counts as running until the delayed _finish.
 */
#include "src/tarvik_sdk/ads/loading/ad_pool.h"

#include "platform/base/completion.h"
#include "platform/engine/action/task_pool.h"
#include "src/tarvik_sdk/ads/units/factories.h"

namespace ad {

AdPoolPreloader::AdPoolPreloader(std::shared_ptr<PreloadStrategy> strategy, const std::string& timing)
    : timing(timing == "ADMOB_SPECIAL_BIND" ? Timing::AdmobSpecialBind
            : timing == "Manual"            ? Timing::Manual
                                            : Timing::Auto)
    , strategy(std::move(strategy))
{
}

void AdPoolPreloader::start(float floor, std::function<void()> whenFinished)
{
    // A call during a pass returns here, and its callback is not stored.
    if (std::exchange(running, true))
        return;
    onFinished = std::move(whenFinished);
    outcomes.clear();

    strategy->saveDataBeforeStart();
    // Captures no `this`, so a worker touches only the strategy, which the copied pointer keeps
    // alive.
    const auto compute = [strategy = strategy, floor] { strategy->start(floor); };
    const auto goOn = lifetime.guard([this] {
        strategy->reportStart();
        _preloadCurrentAd();
    });
    if (strategy->isNeedSubThread())
        return vestra::TaskPool::enqueue(vestra::TaskPool::Others, compute, goOn);
    compute();
    goOn();
}

void AdPoolPreloader::_preloadCurrentAd()
{
    constexpr float secondsToFinish = 0.1F; // The end is never told from inside a load callback.
    if (!strategy->hasNext())
        return finishing.after(secondsToFinish, [this] { _finish(); });

    AdAdapter* unit = AdAdapterFactory::getInstance()->getAdapter(strategy->getCurrentAdKey());
    if (!unit)
        return finishAttempt(false);
    if (unit->isCanLoad() && unit->isReady())
        return finishAttempt(true);
    // Set before the request, or a unit that answers from inside preload() would be dropped as
    // late.
    awaited = unit;
    if (unit->isCanLoad())
        unit->preload(this);
    else
        onLoadFail(unit);
}

void AdPoolPreloader::takeAnswer(AdAdapter* unit, bool success)
{
    if (unit != awaited)
        return;
    // Cleared first, because finishAttempt may already start the next unit and set it again.
    awaited = nullptr;
    reports().addPoolRequestTime(strategy->pool.showType, unit->_platform, unit->_adKey, unit->getRequestTime(), success);
    finishAttempt(success);
}

void AdPoolPreloader::finishAttempt(bool success)
{
    outcomes += success ? '1' : '0';
    if (success)
        strategy->onAdPreloadSuccess();
    else
        strategy->onAdPreloadFailed();
    _preloadCurrentAd();
}

void AdPoolPreloader::_finish()
{
    // Cleared before the callback, which asks isRunning() to learn whether all pools are done.
    running = false;
    RequestInfo info { .outcomes = outcomes };
    strategy->makeRequestEndInfo(info);
    reports().addAdPoolRequestStrategy(strategy->pool.showType, strategy->pool.name, info);
    // Emptied before the call, so the callback can start a new pass and store its own successor.
    os::callIfSet(std::exchange(onFinished, nullptr));
}

void AdPool::resestAdapterState() const
{
    for (AdAdapter* unit : units)
        unit->setUnavailable();
}

}
