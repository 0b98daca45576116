// The price-floor algorithm that works with configured price distributions. The best layer ever filled selects one of them.
#pragma once

#include "src/tarvik_sdk/ads/floors/algo_base.h"

namespace ad {

class AlgoDataCollection : public LadderAlgorithm {
public:
    explicit AlgoDataCollection(const PoolDescription& pool);

private:
    Ladder searchLadder(const PoolHistory& history) override;
    int _priceToFloor(float price) const; // Rounded up to a layer.

    int _maxLayer = 0; // A ladder has 2 to this power, less one, layers.
    std::vector<std::vector<double>> _cdfTables; // The prices at the tenths of each distribution.
};

}
