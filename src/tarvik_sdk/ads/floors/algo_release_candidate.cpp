/*
 * Asks a tree model for the fill chance of each layer, evens out the answers and searches for a
 * ladder between two layers. Run types 1 and 2 compare candidate ladders, and other values split
 * the range recursively. The model is loaded by a queued task, so a search that comes before it,
 * or after a failed load, throws and leaves the round to the fixed ladder.
 */
#include "src/tarvik_sdk/ads/floors/algo_release_candidate.h"

#include "platform/engine/action/task_pool.h"
#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/floors/adsa_iterator.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

#include <algorithm>
#include <fmt/core.h>
#include <numeric>

namespace ad {

AlgoReleaseCandidate::AlgoReleaseCandidate(const PoolDescription& pool)
    : LadderAlgorithm(pool, "Algorithm_Error_RC")
    , parameters(floors().getAlgoRCParas(pool.name, pool.showType))
    , _runType(AdConfig::getInstance()->_dyPricingAlgoRunType)
{
    AlgoReleaseCandidate::reloadModel();
}

void AlgoReleaseCandidate::reloadModel()
{
    const std::string path = floors().getConfigPath(fmt::format("xgb_{}_{}.txt", getAdshowTypeString(pool.showType), pool.name));
    // The task holds its own reference to the model, which therefore survives if this object is
    // destroyed before the task runs.
    vestra::TaskPool::enqueue(vestra::TaskPool::Others,
        [model = model, path] { model->load(vestra::FileUtils::getInstance()->getStringFromFile(path), path); });
}

AlgoReleaseCandidate::Ladder AlgoReleaseCandidate::searchLadder(const PoolHistory& history)
{
    constexpr int depth = 3, layerCount = 7;
    const int low = std::max(_priceToFloor_round(history.startPrice), _priceToFloor_floor(parameters.ecpm_unset));
    const int high = _priceToFloor_round(highestPrice);
    // Two prices are the minimum, because _pdfTransform reads the chances of layers 0 and 1.
    if (!model->isReady() || prices.size() < 2 || high < low)
        throw std::runtime_error("unexpected error");
    _predict(history);

    if (_runType == 1 || _runType == 2) {
        using enum ADSAIterator::Neighbours;
        ADSAIterator candidates(low, high, layerCount, mostCandidates, _runType == 1 ? AvoidedWherePossible : Allowed, random);
        return cheapestOf(candidates, low, high);
    }
    Ladder ladder;
    // Three levels give 1 + 2 + 4 = 7 layers. Both halves include the layer that divides them, so
    // the list can hold duplicates until _genValidResult has run.
    _calculatRequestPricesIterative(ladder, low, high, depth);
    _genValidResult(ladder, low, high);
    return ladder;
}

void AlgoReleaseCandidate::_predict(const PoolHistory& history)
{
    setFeatures(std::log(parameters.ecpm_avg), history);
    std::vector<double> chances;
    for (size_t layer = 0; layer < prices.size(); ++layer) {
        _featureVector[layerFeature] = static_cast<float>(layer);
        chances.push_back(model->predict(_featureVector));
    }
    // This has to come after the loop, because predict passes the whole vector to the model.
    _featureVector.push_back(TarvikPlatform::isIOSUserAllowATT()); // For the report only.
    fillChances = _pdfTransform(std::move(chances));
}

std::vector<double> AlgoReleaseCandidate::_pdfTransform(std::vector<double> chances)
{
    chances[0] = chances[1]; // The model has read layer 0 as a missing value.
    std::vector<double> keptLayers, keptChances;
    // Drops a layer that is likelier to fill than the one before it, and later puts it on the line
    // between its kept neighbours. In 0.8, 0.8, 0.5, 0.6, 0.3, layer 3 is dropped and becomes 0.4.
    // Layer 0 is kept in any case, so there is a point to start from.
    for (size_t layer = 0; layer < chances.size(); ++layer) {
        if (layer > 0 && chances[layer - 1] < chances[layer])
            continue;
        keptLayers.push_back(static_cast<double>(layer));
        keptChances.push_back(chances[layer]);
    }
    for (size_t layer = 0; layer < chances.size(); ++layer)
        chances[layer] = interpolate(static_cast<double>(layer), keptLayers, keptChances);
    return chances;
}

// Finds the best single layer of the range, and then those of the two halves.
void AlgoReleaseCandidate::_calculatRequestPricesIterative(Ladder& ladder, int low, int high, int depth) const
{
    if (depth == 0)
        return;
    int best = low;
    for (int layer = low + 1; layer <= high; ++layer) {
        // The cost is negative revenue, so the smaller one wins; on a tie the lower layer stays.
        if (costOf({ layer }, low, high) < costOf({ best }, low, high))
            best = layer;
    }
    _calculatRequestPricesIterative(ladder, low, best, depth - 1);
    ladder.push_back(best);
    _calculatRequestPricesIterative(ladder, best, high, depth - 1);
}

// A price between two layers gives a fraction: with prices 1, 2 and 4, a price of 3 gives 1.5.
// Prices beyond either end give the first or the last layer.
float AlgoReleaseCandidate::layerOf(float price) const
{
    std::vector<float> layers(prices.size());
    std::iota(layers.begin(), layers.end(), 0.0F);
    const float layer = interpolate(price, prices, layers);
    return layer > 0 && layer < static_cast<float>(layers.size()) ? layer : 0;
}

// A value close to a half is rounded to the even neighbour, because the models were trained with that rounding.
int AlgoReleaseCandidate::_priceToFloor_round(float price) const
{
    const float layer = layerOf(price);
    if (std::abs(layer - std::trunc(layer) - 0.5F) >= 0.1F)
        return static_cast<int>(std::lround(layer));
    const int up = static_cast<int>(layer + 0.5F);
    return up % 2 == 0 ? up : static_cast<int>(layer - 0.5F);
}

}
