// A price-floor algorithm chooses which layers of a pool a round should try, and in which order.
#pragma once

#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace ad {

struct PoolHistory {
    float startPrice = 0; // The best price that is loaded already.
    int roundsInRun = 0;
    int roundsEver = 0;
    int successes = 0;
    int failures = 0;
    int bestLayerEver = 0;
    int bestLayerOfRound = -1; // When a round starts, this is still that of the round before.
};

class AlgoBase {
public:
    virtual ~AlgoBase() = default;

    // Only getPreloadFloors may run on a worker. It works on what prepareRound has copied, and leaves its reports to reportRound.
    virtual bool isNeedSubThread() const { return false; }
    virtual void prepareRound() { }
    virtual std::vector<int> getPreloadFloors(const PoolHistory& history) = 0;
    virtual void reportRound() { }

    // Positions among the chosen layers; -1 ends the round.
    virtual int getStartIndex(int count) const = 0;
    virtual int getNextIndexWithSuccess(int position, int count) const = 0;
    virtual int getNextIndexWithFailure(int position, int count) const = 0;

    virtual std::vector<float> getFeaturesVector() const { return {}; }
    virtual int getRunType() const { return 1; }
    virtual void reloadModel() { }
};

// House ads have no prices.
class StrategyAlgorithmTarvik : public AlgoBase {
public:
    std::vector<int> getPreloadFloors(const PoolHistory&) override { return { 0 }; }
    int getStartIndex(int) const override { return 0; }
    int getNextIndexWithSuccess(int, int) const override { return -1; }
    int getNextIndexWithFailure(int, int) const override { return -1; }
};

// Estimates how likely each layer is to fill, and looks for the ladder of layers with the highest expected revenue.
// When that fails, the round goes on with a fixed ladder.
class LadderAlgorithm : public AlgoBase {
public:
    using Ladder = std::vector<int>;

    LadderAlgorithm(const PoolDescription& pool, std::string errorEvent);

    bool isNeedSubThread() const override { return true; }
    void prepareRound() override;
    Ladder getPreloadFloors(const PoolHistory& history) override;
    void reportRound() override;

    int getStartIndex(int count) const override { return count / 2; }
    int getNextIndexWithSuccess(int position, int count) const override;
    int getNextIndexWithFailure(int position, int count) const override;
    std::vector<float> getFeaturesVector() const override { return _featureVector; }

    static void _genValidResult(Ladder& layers, int low, int high); // Makes them rise strictly, and end at `high` or below.

protected:
    static constexpr float highestPrice = 100;
    static constexpr int mostCandidates = 1000;
    static constexpr size_t layerFeature = 10;

    virtual Ladder searchLadder(const PoolHistory& history) = 0; // Throws when it cannot.
    void setFeatures(float first, const PoolHistory& history);
    double costOf(const Ladder& ladder, int low, int high) const; // The negative of its expected revenue.
    Ladder cheapestOf(class ADSAIterator& candidates, int low, int high) const;

    const PoolDescription pool;
    const std::vector<float> prices; // By layer, ascending.
    std::vector<double> fillChances; // By layer.
    std::vector<float> _featureVector = std::vector<float>(layerFeature + 1);
    std::mt19937 random;

private:
    const std::string errorEvent;
    std::string error; // Of the last round.
    float startPrice = 0;
    int daysSinceFirstLaunch = 0, session = 0;
};

// The value at `x` of the line through the points, which ends level on both sides; 0 for lists that do not fit together.
template <typename Number> Number interpolate(Number x, const std::vector<Number>& xs, const std::vector<Number>& ys)
{
    if (xs.empty() || xs.size() != ys.size())
        return 0;
    if (x <= xs.front())
        return ys.front();
    if (x >= xs.back())
        return ys.back();
    if (const auto exact = std::ranges::find(xs, x); exact != xs.end())
        return ys[exact - xs.begin()];
    const size_t i = std::ranges::find_if(xs, [x](Number point) { return x < point; }) - xs.begin();
    if (i == xs.size()) // Not a number.
        return 0;
    const Number slope = (ys[i] - ys[i - 1]) / (xs[i] - xs[i - 1]);
    return std::fma(slope, x, std::fma(-slope, xs[i - 1], ys[i - 1]));
}

}
