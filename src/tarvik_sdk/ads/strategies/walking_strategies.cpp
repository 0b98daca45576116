/*
 * Moves through the layers of a pool by the results of the round. The binary strategy closes in on
 * the border between success and failure, while the reduce strategy goes by a fixed step and
 * records its requests. start resets the round's state, so one object can run many rounds.
 */
#include "src/tarvik_sdk/ads/strategies/walking_strategies.h"

#include <algorithm>
#include <cmath>

namespace ad {

namespace {

// In an empty pool the upper bound is -1, so the max has to be applied last to give 0; std::clamp
// is undefined for such bounds.
int clampedLayer(int layer, const PoolDescription& pool) { return std::max(std::min(layer, pool.size() - 1), 0); }

}

PreloadStrategyBinary::PreloadStrategyBinary(const PoolDescription& pool, int startLow, int startHigh)
    : PreloadStrategy(pool)
    , startLow(clampedLayer(startLow, pool))
    , startHigh(clampedLayer(startHigh == topLayer ? pool.size() : startHigh, pool))
{
}

void PreloadStrategyBinary::start(float)
{
    low = startLow;
    high = startHigh;
    moveTo((low + high) / 2, low < high);
}

void PreloadStrategyBinary::narrow(int newLow, int newHigh)
{
    low = newLow;
    high = newHigh;
    // From 0 to 9 the first request is 4. A success leaves 4 to 9 and requests 6; a failure there
    // leaves 4 to 6 and requests 5. Either result on 5 ends the round, as the ends are then
    // neighbours.
    moveTo((low + high) / 2, low < high - 1);
}

// A step of 0 would request a failing layer again and again, and the upper bound keeps layer plus
// step from overflowing.
PreloadStrategyReduce::PreloadStrategyReduce(const PoolDescription& pool, int step, int startLayer)
    : PreloadStrategy(pool)
    , step(std::clamp(step, 1, pool.size() + 1))
    , startLayer(clampedLayer(startLayer > 0 ? startLayer : pool.size(), pool))
{
}

void PreloadStrategyReduce::start(float)
{
    successLayer = failedLayer = -1;
    accesses.clear();
    moveTo(startLayer, pool.size() > 0);
}

void PreloadStrategyReduce::onAdPreloadSuccess()
{
    successLayer = *layer;
    _recordAccess(successLayer, 1);
    const bool climbs = pool.name == "admob" && pool.showType == AdShowType::Banner && failedLayer < 0;
    moveTo(successLayer + step, climbs && successLayer + step < pool.size());
}

// The lowest layer gets its request even where the step passes it.
void PreloadStrategyReduce::onAdPreloadFailed()
{
    failedLayer = *layer;
    _recordAccess(failedLayer, 0);
    // With a step of 3, failures lead from layer 4 to 1, then to 0, and then end the round. After
    // a success, a failure ends it at once.
    moveTo(std::max(failedLayer - step, 0), successLayer < 0 && failedLayer > 0);
}

int PreloadStrategyReduce::_findClosestLayer(float ecpm) const
{
    const auto distance = [ecpm](const std::string& adKey) { return std::abs(worth().getEcpmForAdKey(adKey) - ecpm); };
    return pool.adKeys.empty() ? -1 : static_cast<int>(std::ranges::min_element(pool.adKeys, {}, distance) - pool.adKeys.begin());
}

void PreloadStrategyReduce::_updateLastAccessStatus(int status)
{
    if (!accesses.empty())
        accesses.back().status = status;
}

void PreloadStrategyReduce::_recordAccess(int requested, int status)
{
    if (requested >= 0 && requested < pool.size())
        accesses.push_back({ requested + 1, pool.adKeys[requested], status });
}

}
