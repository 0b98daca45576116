/*
 * Runs a pool's rounds over a short list of layers that an algorithm picks from the pool's
 * history. Each result updates that history, in memory and in UserDefaults, and then asks the
 * algorithm for the next position in the list. saveDataBeforeStart has to come before start, since
 * it counts the round and prepares the algorithm, and start fills the list that the result
 * handlers index.
 */
#include "src/tarvik_sdk/ads/strategies/dynamic_strategy.h"

#include "platform/engine/file/user_defaults.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/floors/algo_data_collection.h"
#include "src/tarvik_sdk/ads/floors/algo_release_candidate.h"

#include <algorithm>
#include <fmt/core.h>

namespace ad {

namespace {

constexpr char roundsName[] = "ps_preload_count";
constexpr char successesName[] = "ps_preload_success_count";
constexpr char failuresName[] = "ps_preload_fail_count";
constexpr char bestLayerName[] = "ps_max_preload_success_idx";
constexpr char lastLayerName[] = "ps_last_max_filled_price_key";
constexpr size_t mostRequests = 3;

std::unique_ptr<AlgoBase> algorithmFor(const PoolDescription& pool)
{
    if (pool.name == "tarvik")
        return std::make_unique<StrategyAlgorithmTarvik>();
    // Checked once, at construction: a later change of the configured algorithm does not reach an
    // existing strategy.
    if (pool.showType != AdShowType::Video && AdConfig::getInstance()->_dyPricingAlgorithm == AdStrategyType::ReleaseCandidate)
        return std::make_unique<AlgoReleaseCandidate>(pool);
    return std::make_unique<AlgoDataCollection>(pool);
}

}

PreloadStrategyDynamic::PreloadStrategyDynamic(const PoolDescription& pool)
    : PreloadStrategy(pool)
    , _algorithm(algorithmFor(pool))
{
    const auto stored = [this](const char* name, int fallback) {
        return vestra::UserDefaults::getInstance()->getIntegerForKey(storageKey(name), fallback);
    };
    history = { .roundsEver = stored(roundsName, 0),
        .successes = stored(successesName, 0),
        .failures = stored(failuresName, 0),
        .bestLayerEver = stored(bestLayerName, 0),
        .bestLayerOfRound = stored(lastLayerName, -1) };
}

void PreloadStrategyDynamic::saveDataBeforeStart()
{
    ++history.roundsInRun;
    store(roundsName, ++history.roundsEver);
    _algorithm->prepareRound();
}

void PreloadStrategyDynamic::start(float startPrice)
{
    history.startPrice = startPrice;
    _requestedIdxs.clear();
    _preloadFloors = _algorithm->getPreloadFloors(history);
    // For a pool of 10 layers, a choice of -1, 4 and 12 leaves only 4.
    std::erase_if(_preloadFloors, [this](int chosen) { return chosen < 0 || chosen >= pool.size(); });
    if (_preloadFloors.empty())
        return layer.reset();
    // Cleared only after getPreloadFloors has had the previous round's best. The stored value
    // stays until this round's first success.
    history.bestLayerOfRound = -1;
    moveToPosition(_algorithm->getStartIndex(std::ssize(_preloadFloors)));
}

void PreloadStrategyDynamic::reportStart()
{
    _algorithm->reportRound();
    if (!_preloadFloors.empty())
        floors().updateMaxFloor(pool.showType, _preloadFloors.back());
}

void PreloadStrategyDynamic::onAdPreloadSuccess()
{
    // The round starts at -1, so its first success is stored even when an earlier round did
    // better. Successes on 4 and then 6 store both; 6 and then 4 store only 6.
    if (history.bestLayerOfRound < *layer)
        store(lastLayerName, history.bestLayerOfRound = *layer);
    store(successesName, ++history.successes);
    if (history.bestLayerEver < *layer)
        store(bestLayerName, history.bestLayerEver = *layer);
    step(_algorithm->getNextIndexWithSuccess(_floorPos, std::ssize(_preloadFloors)));
}

void PreloadStrategyDynamic::onAdPreloadFailed()
{
    store(failuresName, ++history.failures);
    step(_algorithm->getNextIndexWithFailure(_floorPos, std::ssize(_preloadFloors)));
}

void PreloadStrategyDynamic::step(int nextPosition)
{
    // A negative position ends the round, as does the limit: three requests, or two when only two
    // layers were chosen.
    if (nextPosition >= 0 && _requestedIdxs.size() < std::min(mostRequests, _preloadFloors.size()))
        moveToPosition(nextPosition);
    else
        layer.reset();
}

void PreloadStrategyDynamic::moveToPosition(int position)
{
    _floorPos = position;
    moveTo(_preloadFloors[position]);
    _requestedIdxs.push_back(*layer);
}

void PreloadStrategyDynamic::makeRequestEndInfo(RequestInfo& info) const
{
    info.startPrice = history.startPrice;
    info.chosenLayers = _preloadFloors;
    info.requestedLayers = _requestedIdxs;
    info.recordedLayer = history.bestLayerOfRound;
    info.features = _algorithm->getFeaturesVector();
    info.runType = _algorithm->getRunType();
}

std::string PreloadStrategyDynamic::storageKey(const char* name) const
{
    // The round count of pool "admob" with show type value 2 lies under ps_preload_count_admob_2.
    // Renumbering AdShowType would attach stored histories to other types.
    return fmt::format("{}_{}_{}", name, pool.name, static_cast<int>(pool.showType));
}

void PreloadStrategyDynamic::store(const char* name, int value) const
{
    vestra::UserDefaults::getInstance()->setIntegerForKey(storageKey(name), value);
}

}
