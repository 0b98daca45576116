// Lets a price-floor algorithm choose the layers of each round from the pool's history, and tries at most three of them.
#pragma once

#include "src/tarvik_sdk/ads/floors/algo_base.h"
#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"

namespace ad {

class PreloadStrategyDynamic : public PreloadStrategy {
public:
    explicit PreloadStrategyDynamic(const PoolDescription& pool);

    void saveDataBeforeStart() override;
    bool isNeedSubThread() const override { return _algorithm->isNeedSubThread(); }
    void start(float startPrice) override;
    void reportStart() override;
    void onAdPreloadSuccess() override;
    void onAdPreloadFailed() override;
    void makeRequestEndInfo(RequestInfo& info) const override;
    void reloadModel() override { _algorithm->reloadModel(); }

private:
    void moveToPosition(int position);
    void step(int nextPosition);
    std::string storageKey(const char* name) const;
    void store(const char* name, int value) const;

    std::unique_ptr<AlgoBase> _algorithm;
    PoolHistory history;
    std::vector<int> _preloadFloors; // The layers chosen for this round.
    std::vector<int> _requestedIdxs;
    int _floorPos = 0; // Among the chosen layers.
};

}
