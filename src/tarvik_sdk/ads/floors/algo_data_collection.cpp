/*
 * Turns configured price distributions into a fill chance for each layer and picks the ladder with
 * the lowest cost. The constructor builds the tables once. Each search selects one by the best
 * layer ever filled, refills fillChances from it and lets cheapestOf compare candidates between
 * two layers. If anything it needs is missing, it throws.
 */
#include "src/tarvik_sdk/ads/floors/algo_data_collection.h"

#include "src/tarvik_sdk/ads/floors/adsa_iterator.h"

#include <algorithm>

namespace ad {

namespace {

// 0, 0.1 and so on. The rounding errors add up, so there is a twelfth value just below 1.1.
std::vector<double> probabilityGrid()
{
    std::vector<double> grid;
    for (double value = 0; value < 1.1; value += 0.1)
        grid.push_back(value);
    return grid;
}

}

AlgoDataCollection::AlgoDataCollection(const PoolDescription& pool) : LadderAlgorithm(pool, "Algorithm_Error_DC")
{
    constexpr double tailFactor = 2.5;
    constexpr int deepestLadder = 10;
    const json11::Json parameters = floors().getAlgoDCParas(pool.name, pool.showType);
    _maxLayer = std::clamp(parameters["Max_layer"].int_value(), 0, deepestLadder);
    for (const auto& [name, values] : parameters["Parameters"].object_items()) {
        // Ten configured values, with the 0 in front and the tail price behind, match the twelve
        // points of probabilityGrid; interpolate returns 0 for any other count. A last price of 40
        // gives a tail of 100.
        std::vector<double>& table = _cdfTables.emplace_back(1, 0.0);
        for (const json11::Json& value : values.array_items())
            table.push_back(value.number_value());
        table.push_back(tailFactor * table.back());
    }
}

AlgoDataCollection::Ladder AlgoDataCollection::searchLadder(const PoolHistory& history)
{
    constexpr int layersAboveBest = 5;
    setFeatures(-1, history);
    if (prices.empty() || _cdfTables.empty() || _maxLayer == 0)
        throw std::runtime_error("unexpected error");

    const int best = std::clamp(history.bestLayerEver, 0, static_cast<int>(prices.size()));
    const std::vector<double>& table = _cdfTables[std::min<size_t>(best, _cdfTables.size() - 1)];
    const std::vector<double> grid = probabilityGrid();
    fillChances.clear();
    for (const float price : prices)
        fillChances.push_back(1 - interpolate<double>(price, table, grid));

    const int low = _priceToFloor(history.startPrice), top = _priceToFloor(highestPrice);
    // With best at 8 and low at 3, the range ends at layer 13 or at the top. Once low is above
    // best, best + 5 could lie below low.
    const int high = low > best ? top : std::min(top, best + layersAboveBest);
    ADSAIterator candidates(
        low, high, (1 << _maxLayer) - 1, mostCandidates, ADSAIterator::Neighbours::AvoidedWherePossible, random);
    return cheapestOf(candidates, low, high);
}

int AlgoDataCollection::_priceToFloor(float price) const
{
    // Above the last price, lower_bound would return an index past the end. With prices 1, 2, 5
    // and 9, a price of 3 gives layer 2, and 100 gives layer 3.
    if (price > prices.front() && price >= prices.back())
        return static_cast<int>(prices.size()) - 1;
    return static_cast<int>(std::ranges::lower_bound(prices, price) - prices.begin());
}

}
