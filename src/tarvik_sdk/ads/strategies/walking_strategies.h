// The strategies that need nothing but the results of their own round.
#pragma once

#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"

namespace ad {

// From the middle of the pool: upwards while loads succeed, or downwards while they fail.
class PreloadStrategyStatic : public PreloadStrategy {
public:
    using PreloadStrategy::PreloadStrategy;

    void start(float) override { moveTo(middle(), pool.size() > 0); }
    void onAdPreloadSuccess() override { moveTo(*layer + 1, layer >= middle() && layer < pool.size() - 1); }
    void onAdPreloadFailed() override { moveTo(*layer - 1, layer <= middle() && layer > 0); }

private:
    int middle() const { return (pool.size() - 1) / 2; }
};

// Halves a range of layers after each result, until nothing lies between its ends.
class PreloadStrategyBinary : public PreloadStrategy {
public:
    static constexpr int topLayer = -1;

    explicit PreloadStrategyBinary(const PoolDescription& pool, int startLow = 0, int startHigh = topLayer);

    void start(float) override;
    void onAdPreloadSuccess() override { narrow(*layer, high); }
    void onAdPreloadFailed() override { narrow(low, *layer); }

private:
    void narrow(int newLow, int newHigh);

    const int startLow, startHigh;
    int low = 0, high = 0;
};

// Steps down until a load succeeds. An "admob" banner whose first load succeeds climbs instead, until one fails.
class PreloadStrategyReduce : public PreloadStrategy {
public:
    PreloadStrategyReduce(const PoolDescription& pool, int step, int startLayer); // Layer 0 or less means the top.

    void start(float) override;
    void onAdPreloadSuccess() override;
    void onAdPreloadFailed() override;

    int getSuccessLayer() const { return successLayer; } // These two are -1 without such a result.
    int getLastFailedLayer() const { return failedLayer; }
    int _findClosestLayer(float ecpm) const; // The lower one of two that are as close; -1 for an empty pool.
    using PricedKey = std::pair<std::string, float>;
    static bool compareBySecondReduce(const PricedKey& a, const PricedKey& b) { return a.second < b.second; }

    // The requests of the present round, in their order.
    struct Access {
        int layerNumber; // The lowest layer is number 1.
        std::string adKey;
        int status; // 1 for a success, 0 for a failure.
    };
    const std::vector<Access>& getAccesses() const { return accesses; }
    void _updateLastAccessStatus(int status);

private:
    void _recordAccess(int requested, int status);

    const int step, startLayer;
    std::vector<Access> accesses;
    int successLayer = -1, failedLayer = -1;
};

}
