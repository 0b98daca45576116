// Tries the units that the rules name for this player, in their order, until one loads.
#pragma once

#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"

class PreloadStrategyGroupping : public ad::PreloadStrategy {
public:
    using PreloadStrategy::PreloadStrategy;

    void start(float) override;
    void onAdPreloadSuccess() override { finish(true); }
    void onAdPreloadFailed() override;

private:
    void finish(bool success);

    std::vector<std::string> _groupIds; // As the rules gave them.
    std::vector<int> groupLayers; // Of those ids that name a unit.
    size_t _groupIdx = 0;
    int64_t _startTime = 0;
};
