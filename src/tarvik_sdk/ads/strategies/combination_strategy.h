// Runs the reduce and binary steps that the rules prescribe, one after the other. Their layers are named by keywords that
// stand for the player's price history or for what an earlier step has found.
#pragma once

#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"

namespace ad {

class PreloadStrategyCombination : public PreloadStrategy {
public:
    explicit PreloadStrategyCombination(const PoolDescription& pool);

    void start(float) override;
    void onAdPreloadSuccess() override { takeResult(true); }
    void onAdPreloadFailed() override { takeResult(false); }

private:
    void startNextStep(bool lastSucceeded);
    std::unique_ptr<PreloadStrategy> createStep(const SubStrategyConfig& entry) const; // Null for an empty range.
    void takeResult(bool success);
    void finish(bool success);

    int _findLayerByEcpm(float price) const;
    int _calculateStartLayer(const std::string& keyword) const;
    int _calculateLayerValue(const std::string& keyword) const;

    std::vector<float> prices; // By layer.
    std::vector<SubStrategyConfig> entries;
    size_t nextEntry = 0;
    std::unique_ptr<PreloadStrategy> step;
    int reduceSuccessLayer = -1, reduceFailedLayer = -1;
    std::vector<int> triedPositions, results; // Positions count from 1.
    int64_t startTime = 0;
};

}
