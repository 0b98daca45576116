// The price-floor algorithm that asks the pool's tree model how likely each layer is to fill.
#pragma once

#include "src/tarvik_sdk/ads/floors/algo_base.h"
#include "src/tarvik_sdk/ads/floors/fill_model.h"

namespace ad {

class AlgoReleaseCandidate : public LadderAlgorithm {
public:
    explicit AlgoReleaseCandidate(const PoolDescription& pool);

    int getRunType() const override { return _runType; }
    void reloadModel() override;

    int _priceToFloor_floor(float price) const { return static_cast<int>(layerOf(price)); }
    int _priceToFloor_round(float price) const;
    static std::vector<double> _pdfTransform(std::vector<double> chances); // Interpolates where the chance rises with price.

private:
    Ladder searchLadder(const PoolHistory& history) override;
    void _predict(const PoolHistory& history);
    void _calculatRequestPricesIterative(Ladder& ladder, int low, int high, int depth) const;
    float layerOf(float price) const;

    const AlgoRCParas parameters;
    const int _runType;
    const std::shared_ptr<FillModel> model = std::make_shared<FillModel>(); // Only the task pool's one worker uses it.
};

}
